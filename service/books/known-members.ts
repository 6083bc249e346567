/** Whether the gym knows the person of a roster's row: from an earlier import, by their e-mail, by name or by phone. */
import type {
  MemberProbeRow,
  MemberReference,
  RowClassification,
  SkipReason,
} from '@/common/rules/membership/member-import';
import { normalizarIdentidad } from '@/common/text/identity';
import { phoneDigits } from '@/common/text/phone';
import type { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowOf } from '../core/rows';
import type { Store } from '../core/store';

/** One row for each imported one, under whom it names. A member without `period_id` still lacks their membership. */
export function createMemberImportsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _member_imports (
    gym_id TEXT, person TEXT, member_id TEXT NOT NULL, period_id TEXT, request TEXT NOT NULL,
    PRIMARY KEY (gym_id, person)
  ) WITHOUT ROWID`);
  // Thousands of rows are looked up at once.
  store.sql.exec('CREATE INDEX IF NOT EXISTS users_lower_email ON "USERS" (lower(email))');
}

export type RosterPerson = Pick<MemberProbeRow, 'email' | 'firstName' | 'lastName' | 'phone' | 'joinDate'>;

const nameOf = ({ firstName, lastName }: RosterPerson) => normalizarIdentidad(firstName, lastName);

/**
 * Under whom the row is recorded. A family may share an e-mail, so the name is part of it. Somebody without one is known by
 * all that doesn't change with a membership.
 */
export const personKeyOf = (row: RosterPerson): string =>
  row.email
    ? ['email', row.email.toLowerCase(), nameOf(row)].join(':')
    : ['name', nameOf(row), phoneDigits(row.phone ?? ''), row.joinDate].join(':');

export interface KnownMember {
  id: string;
  member_number: string;
  user_id: string;
  name: string;
  last_name: string | null;
  phone: string | null;
  /** When the member left the gym. */
  deleted_at: string | null;
}

const KNOWN_MEMBERS = `SELECT m.id, m.member_number, m.user_id, m.deleted_at, u.name, u.last_name, u.phone
  FROM members m JOIN "USERS" u ON u.id = m.user_id`;

const referenceTo = ({ member_number, name, last_name, deleted_at }: KnownMember): MemberReference => ({
  memberNumber: member_number,
  nombre: [name, last_name].filter(Boolean).join(' '),
  deBaja: deleted_at !== null,
});

export const findLiveMember = ({ store }: Bookkeeper, userId: string) =>
  store.get<KnownMember>(`${KNOWN_MEMBERS} WHERE m.user_id = ? AND m.deleted_at IS NULL`, userId);

export const findAccount = ({ store }: Bookkeeper, email: string) =>
  store.get<Pick<RowOf<typeof users>, 'id' | 'gym_id' | 'deleted_at'>>(
    'SELECT id, gym_id, deleted_at FROM "USERS" WHERE lower(email) = lower(?)',
    email,
  );

export const hasNameOf = (row: RosterPerson, { name, last_name }: KnownMember): boolean =>
  normalizarIdentidad(name, last_name) === nameOf(row);

export interface EarlierImport {
  member: KnownMember;
  /** Null while the membership is still missing. */
  skipReason: SkipReason | null;
}

export function findEarlierImport(keeper: Bookkeeper, row: RosterPerson): EarlierImport | null {
  const { store, session } = keeper;
  const record = store.get<{ member_id: string; period_id: string | null }>(
    'SELECT member_id, period_id FROM _member_imports WHERE gym_id = ? AND person = ?',
    session.gymId,
    personKeyOf(row),
  );
  if (!record) {
    // A child who was imported without the parent's e-mail still has it in the file.
    const withoutEmail = row.email ? findEarlierImport(keeper, { ...row, email: undefined }) : null;
    return withoutEmail?.member.deleted_at === null ? withoutEmail : null;
  }
  const member = store.get<KnownMember>(`${KNOWN_MEMBERS} WHERE m.id = ?`, record.member_id)!;
  return { member, skipReason: skipReasonOf(keeper, member, record.period_id) };
}

/** What became of an imported member since. */
function skipReasonOf(keeper: Bookkeeper, member: KnownMember, periodId: string | null): SkipReason | null {
  const { store } = keeper;
  const { user_id, deleted_at } = member;
  if (store.get('SELECT 1 FROM "USERS" WHERE id = ? AND deleted_at IS NOT NULL', user_id))
    return deleted_at ? 'account-removed' : 'alive-without-account';
  if (deleted_at) return findLiveMember(keeper, user_id) ? 'already-member' : 'member-removed';
  if (!periodId)
    return store.get('SELECT 1 FROM "MEMBERSHIP_HISTORY" WHERE user_id = ?', user_id) ? 'has-membership' : null;
  const stands = store.get(
    `SELECT 1 FROM "MEMBERSHIP_HISTORY" WHERE id = ? AND deleted_at IS NULL AND status <> 'CANCELLED'`,
    periodId,
  );
  return stands ? 'already-imported' : 'membership-removed';
}

/** Everybody who is or was a member, by name and by phone. Read once for a whole request. */
export class MemberIndex {
  readonly #byName = new Map<string, KnownMember[]>();
  readonly #byPhone = new Map<string, KnownMember[]>();

  constructor({ store, session }: Bookkeeper) {
    // Those who left come last: a living namesake matters more.
    const all = store.all<KnownMember>(
      `${KNOWN_MEMBERS} WHERE m.gym_id = ? ORDER BY m.deleted_at IS NOT NULL`,
      session.gymId,
    );
    for (const member of all) this.add(member);
  }

  add(member: KnownMember): void {
    const addUnder = (index: Map<string, KnownMember[]>, key: string) => {
      const same = index.get(key);
      if (same) same.push(member);
      else if (key !== '') index.set(key, [member]);
    };
    addUnder(this.#byName, normalizarIdentidad(member.name, member.last_name));
    addUnder(this.#byPhone, phoneDigits(member.phone ?? ''));
  }

  /** Somebody else than `userId`. */
  withName(row: RosterPerson, userId?: string): KnownMember | undefined {
    return this.#byName.get(nameOf(row))?.find((member) => member.user_id !== userId);
  }

  withPhone({ phone }: RosterPerson, userId?: string): KnownMember | undefined {
    return this.#byPhone.get(phoneDigits(phone ?? ''))?.find((member) => member.user_id !== userId);
  }
}

/** With the user whom the row names, if the gym knows them. */
function stateOf(
  keeper: Bookkeeper,
  index: MemberIndex,
  row: RosterPerson,
): RowClassification & { userId?: string | undefined } {
  const earlier = findEarlierImport(keeper, row);
  if (earlier) {
    const { member, skipReason } = earlier;
    const next = skipReason ? { motivoDeOmision: skipReason } : { seCompletara: true };
    return { estado: 'importada', socio: referenceTo(member), ...next, userId: member.user_id };
  }
  if (!row.email) {
    const namesake = index.withName(row);
    return namesake && !namesake.deleted_at
      ? { estado: 'posible-duplicado', socio: referenceTo(namesake) }
      : { estado: 'nueva' };
  }
  const account = findAccount(keeper, row.email);
  if (account?.gym_id !== keeper.session.gymId) return { estado: 'nueva' };
  const userId = account.id;
  if (account.deleted_at) return { estado: 'cuenta-eliminada', userId };
  const member = findLiveMember(keeper, userId);
  if (!member) return { estado: 'usuario', userId };
  return { estado: hasNameOf(row, member) ? 'socio' : 'correo-de-otro', socio: referenceTo(member), userId };
}

export function classifyRoster(keeper: Bookkeeper, rows: readonly MemberProbeRow[]) {
  const index = new MemberIndex(keeper);
  return rows.map((row): RowClassification & { rowNumber: number } => {
    const { userId, ...classification } = stateOf(keeper, index, row);
    const [namesake, phoneOwner] = [index.withName(row, userId), index.withPhone(row, userId)];
    return {
      rowNumber: row.rowNumber,
      ...classification,
      ...(namesake && { nombreDe: referenceTo(namesake) }),
      ...(phoneOwner && { telefonoDe: referenceTo(phoneOwner) }),
    };
  });
}
