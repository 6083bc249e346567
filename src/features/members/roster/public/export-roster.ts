/** Saves every member of the gym as a spreadsheet, from the replica. */
import { ActionError } from '@/common/async/action-error';
import { pause } from '@/common/async/pause';
import { readGymTimeZone } from '@/common/clock/read-gym-days';
import { todayInZone } from '@/common/days/calendar-days';
import { formatMoment } from '@/common/days/date-texts';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRow, readRows } from '@/common/replica/read-rows';
import { saveSpreadsheet } from '@/common/spreadsheets/write-spreadsheet';
import { buildRosterWorkbook, rosterExportRow, rosterFileName, type RosterRow } from '../roster-layout';

// A deleted plan goes without its name, because an import would not find it.
const ROSTER_SQL = `SELECT m.member_number, m.join_date, m.membership_status, m.membership_expiration_date,
    m.membership_coverage_start_date, m.membership_start_date, m.last_check_in, m.total_check_ins,
    ${USER_FULL_NAME_SQL} AS user_name, u.email AS user_email, u.phone AS user_phone, u.address AS user_address,
    u.birth_date AS user_birth_date, u.gender AS user_gender, plan_actual.name AS current_membership_name
  FROM members m ${joinUserSql('m')}
    LEFT JOIN "MEMBERSHIPS" plan_actual ON plan_actual.id = m.current_membership_id AND +plan_actual.deleted_at IS NULL
  WHERE +m.deleted_at IS NULL ORDER BY length(m.member_number), m.member_number`;

/**
 * The cause goes to the console and the user gets a readable message. The rejection ends the
 * export before anything is saved, so a failed read can't pass for a gym without members.
 */
const readRosterMembers = () =>
  readRows(ROSTER_SQL).catch((cause: unknown) => {
    console.error('[Roster] Read failed:', cause);
    throw new ActionError('No se pudo leer el padrón de la réplica');
  });

async function readGymNameForRoster(): Promise<string> {
  // Unlike the members, the name is not worth stopping for: a failed read, no gym or a blank name
  // all end in «Gimnasio».
  const gym = await readRow('SELECT name FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1').catch(() => null);
  return String(gym?.name ?? '').trim() || 'Gimnasio';
}

/** Rows converted between two frames. */
const ROWS_AT_ONCE = 2000;

/** Rejects with an error whose message is for the user. */
export async function exportRoster(): Promise<{ socios: number; archivo: string }> {
  const [zone, members, gymName] = await Promise.all([readGymTimeZone(), readRosterMembers(), readGymNameForRoster()]);
  // Taken once, so that the states, the file name and the summary agree even if midnight passes
  // during a long export.
  const today = todayInZone(zone);
  const rows: RosterRow[] = [];
  // With 4500 members the slices are 0–1999, 2000–3999 and 4000–4499, with a pause after each so
  // that the window can respond. Slicing also bounds how many arguments the spread hands to push.
  // Without members the loop is skipped, and a workbook with a count of 0 is still saved.
  for (let from = 0; from < members.length; from += ROWS_AT_ONCE) {
    rows.push(...members.slice(from, from + ROWS_AT_ONCE).map((member) => rosterExportRow(member, today, zone)));
    await pause(0);
  }
  const generated = formatMoment(new Date(), zone);
  const archivo = rosterFileName(gymName, today);
  await saveSpreadsheet(archivo, buildRosterWorkbook(rows, { gymName, generated, today }));
  // Reached only once the save has resolved, so the count describes a file that was handed over.
  return { socios: rows.length, archivo };
}
