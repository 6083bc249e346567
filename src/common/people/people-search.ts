/** Finding a person of the gym by name, e-mail or phone, in whatever function they are known. */
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import { camelizeRow } from '../powersync/rows';
import { sqlSpanishOrder } from '../text/collation';
import { phoneDigits } from '../text/phone';
import { digitsOfNumber, globContaining, globExactly, sqlContainsWords, sqlDigits } from '../text/search';
import { USER_FULL_NAME_SQL } from './user-columns';

export interface PersonRow {
  userId: string;
  name: string;
  lastName: string | null;
  email: string;
  phone: string | null;
  birthDate: string | null;
  gender: string | null;
  memberId: string | null;
  currentMembershipId: string | null;
  employeeId: string | null;
  specialistId: string | null;
  instructorId: string | null;
  isMember: boolean;
  isEmployee: boolean;
  isSpecialist: boolean;
  isInstructor: boolean;
}

const idOfFunction = (column: string, table: string, condition = '') =>
  `(SELECT MAX(${column}) FROM "${table}" WHERE user_id = u.id AND +deleted_at IS NULL ${condition})`;

/** People with the functions that they hold; takes the conditions on "USERS" u. */
export const PEOPLE_SQL = `SELECT u.id AS user_id, u.name, u.last_name, u.email, u.phone, u.birth_date, u.gender,
    ${idOfFunction('id', 'members')} AS member_id,
    ${idOfFunction('current_membership_id', 'members')} AS current_membership_id,
    ${idOfFunction('id', 'EMPLOYEES', 'AND +is_active = 1')} AS employee_id,
    ${idOfFunction('id', 'SPECIALISTS')} AS specialist_id,
    ${idOfFunction('id', 'INSTRUCTORS')} AS instructor_id
  FROM "USERS" u`;

/**
 * The ids of the people whom a condition on the name, last name, e-mail and phone of `u` meets. An index holds these
 * columns; the order, and the limit that limits nothing, make SQLite read it alone.
 */
export const userIdsSql = (condition: string): string =>
  `SELECT u.id FROM "USERS" u WHERE ${condition} ORDER BY u.name, u.last_name LIMIT -1`;

/** The ids of the people whose name contains each word of the text, or whose e-mail or phone contains it whole. */
export function userIdsContaining(text: string): Required<SqlStatement> {
  const named = sqlContainsWords(text, [USER_FULL_NAME_SQL]);
  const pattern = globContaining(text);
  const digits = phoneDigits(digitsOfNumber(text));
  return {
    sql: userIdsSql(
      `${named.clause} OR u.email GLOB ? OR u.phone GLOB ? ${digits && `OR ${sqlDigits('u.phone')} GLOB ?`}`,
    ),
    params: [...named.params, pattern, pattern, ...(digits ? [`*${digits}*`] : [])],
  };
}

/** First whoever has exactly this name, then those whose name or last name begins with it. */
export function peopleSearchStatement(text: string, limit: number): SqlStatement {
  const found = userIdsContaining(text.trim());
  const name = globExactly(text.trim().replace(/\s+/g, ' '));
  const beginning = `${name}*`;
  return {
    sql: `${PEOPLE_SQL}
      WHERE u.id IN (${found.sql}) AND +u.deleted_at IS NULL
      ORDER BY CASE WHEN ${USER_FULL_NAME_SQL} GLOB ? THEN 0
          WHEN ${USER_FULL_NAME_SQL} GLOB ? OR u.last_name GLOB ? THEN 1 ELSE 2 END,
        ${sqlSpanishOrder('u.name', 'u.last_name')}
      LIMIT ?`,
    params: [...found.params, name, beginning, beginning, limit],
  };
}

export function toPersonRow(row: SqlRow): PersonRow {
  const person = camelizeRow<PersonRow>(row);
  return {
    ...person,
    name: person.name ?? '',
    email: person.email ?? '',
    isMember: Boolean(person.memberId),
    isEmployee: Boolean(person.employeeId),
    isSpecialist: Boolean(person.specialistId),
    isInstructor: Boolean(person.instructorId),
  };
}
