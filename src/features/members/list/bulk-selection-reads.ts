/** The two reads behind a choice of many members. Each tells the user why it has no answer. */
import type { EffectiveQuery } from '@/common/data-table/table-query';
import { readRows } from '@/common/replica/read-rows';
import { MAX_MEMBERS_PER_BATCH } from '@/common/rules/membership/adjustments';
import { formatCount } from '@/common/text/counts';
import { placeholders } from '@/common/text/sql-lists';
import { toast } from '@/common/ui/feedback/toast';
import type { GrantTarget } from '@/features/members/adjustments/public/grant-courtesy-days-dialog';
import { fetchMembersList } from './fetch-members-list';
import { normalizeMemberListFilters } from './member-list-filters';

const LIST_FAILED = 'No se pudo armar la lista de socios.';

/**
 * `null` stands both for a failed read and for too many matches. The toast has already told which,
 * so the caller only has to stop.
 */
export async function readMatchingIds({ filters, globalFilter }: EffectiveQuery): Promise<string[] | null> {
  // Asks for one row more than the cap. With a cap of 1000, getting 1000 rows means they are all
  // there, and 1001 means that there are more.
  const query = { ...normalizeMemberListFilters(filters), search: globalFilter, limit: MAX_MEMBERS_PER_BATCH + 1 };
  // A rejected read becomes `null` and is then handled together with an answer that reports
  // failure.
  const answer = await fetchMembersList(query).catch(() => null);
  if (!answer?.success) {
    toast.error(LIST_FAILED);
    return null;
  }
  if (answer.data.length <= MAX_MEMBERS_PER_BATCH) return answer.data.map(({ id }) => id);
  toast.warning(`Coinciden más de ${formatCount(MAX_MEMBERS_PER_BATCH)} socios`, {
    description:
      'Afina los filtros —por ejemplo, agrega la sucursal— o usa «Días por cierre» si quieres alcanzar a todo el gimnasio.',
  });
  return null;
}

/** With their birthdays, which name the occasion of days given for one. */
export async function readGrantTargets(memberIds: readonly string[]): Promise<GrantTarget[] | null> {
  const marks = placeholders(memberIds);
  // The inner join drops members without a user, and they are put back at the end without a
  // birthday.
  const people = await readRows<{ id: string; birth_date: string | null }>(
    `SELECT m.id, u.birth_date FROM members m JOIN "USERS" u ON u.id = m.user_id WHERE m.id IN (${marks})`,
    memberIds,
  ).catch(() => null);
  // No early return is needed: without rows the map stays empty and the last line gives `null`.
  if (!people) toast.error(LIST_FAILED);
  const birthDates = new Map(people?.map(({ id, birth_date }) => [id, birth_date]));
  // Goes over the ids asked for and not over the rows, so order and number are kept. A member
  // missing from the rows gets an undefined `birthDate` instead of losing the days.
  return people && memberIds.map((memberId) => ({ memberId, birthDate: birthDates.get(memberId) }));
}

/** Notices go to users, not to members. */
export async function readNoticeCandidates(memberIds: readonly string[]): Promise<string[] | null> {
  let rows: { user_id: string | null }[];
  try {
    const marks = placeholders(memberIds);
    // The unary plus keeps SQLite from using an index on `deleted_at`, so the lookup goes by `id`.
    rows = await readRows(`SELECT user_id FROM members WHERE +deleted_at IS NULL AND id IN (${marks})`, memberIds);
  } catch (error) {
    // Only the text of the error tells a local copy that isn't ready from other failures. Changing
    // that wording elsewhere would change the message shown here.
    const isNotReady = /adapter/i.test(String(error));
    toast.error(isNotReady ? 'La copia local no está lista. Espera un momento y vuelve a intentar.' : LIST_FAILED);
    return null;
  }
  // Drops null and empty user ids alike.
  const userIds = rows.flatMap(({ user_id }) => user_id || []);
  if (userIds.length === 0) {
    toast.error('Ninguno de los socios marcados puede recibir avisos.');
    return null;
  }
  // Deleted members and ids without a row count as left out too, since the query doesn't return
  // them. Three ids with two users give 1, and the notice still goes to the two.
  const leftOut = memberIds.length - userIds.length;
  if (leftOut > 0) toast.warning(`${leftOut} de los socios marcados no pueden recibir avisos y quedaron fuera.`);
  return userIds;
}
