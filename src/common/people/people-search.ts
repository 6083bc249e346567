/** Finding a person of the gym by name, e-mail or phone, in whatever function they are known. */
import type { SqlRow, SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import { camelizeRow } from '../powersync/rows';
import { digitsOfNumber, sqlDigits, sqlStripAccents, stripAccents } from '../text/search';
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

const NAMES = ['u.name', 'u.last_name', USER_FULL_NAME_SQL].map(sqlStripAccents);

/** Everybody with the functions they hold; takes the conditions on "USERS" u, and `GROUP BY u.id`. */
export const PEOPLE_SQL = `SELECT u.id AS user_id, u.name, u.last_name, u.email, u.phone, u.birth_date, u.gender,
    MAX(m.id) AS member_id, MAX(m.current_membership_id) AS current_membership_id, MAX(e.id) AS employee_id,
    MAX(s.id) AS specialist_id, MAX(i.id) AS instructor_id
  FROM "USERS" u
  LEFT JOIN members m ON m.user_id = u.id AND m.deleted_at IS NULL
  LEFT JOIN "EMPLOYEES" e ON e.user_id = u.id AND e.deleted_at IS NULL AND e.is_active = 1
  LEFT JOIN "SPECIALISTS" s ON s.user_id = u.id AND s.deleted_at IS NULL
  LEFT JOIN "INSTRUCTORS" i ON i.user_id = u.id AND i.deleted_at IS NULL`;

export function peopleSearchStatement(text: string, limit: number): SqlStatement {
  const word = stripAccents(text.trim());
  const contains = `%${word}%`;
  const digits = digitsOfNumber(word);
  const matches = [...NAMES, 'u.email', 'u.phone'].map((column) => `${column} LIKE ?`);
  const params: SqlValue[] = matches.map(() => contains);
  if (digits) {
    matches.push(`${sqlDigits('u.phone')} LIKE ?`);
    params.push(`%${digits}%`);
  }
  return {
    sql: `${PEOPLE_SQL}
      WHERE u.deleted_at IS NULL AND (${matches.join(' OR ')})
      GROUP BY u.id
      ORDER BY CASE WHEN ${NAMES.map((name) => `${name} LIKE ?`).join(' OR ')} THEN 0 ELSE 1 END,
        u.name COLLATE NOCASE, u.last_name COLLATE NOCASE
      LIMIT ?`,
    params: [...params, ...NAMES.map(() => `${word}%`), limit],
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
