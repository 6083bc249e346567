/** The people of the gym as the replica has them, in whatever function. */
import { userIdsContaining } from '@/common/people/people-search';
import { camelizeRow } from '@/common/powersync/rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';

type Text = string | null;

export interface UserListRow {
  id: string;
  name: string;
  lastName: Text;
  email: string;
  phone: Text;
  /** A key in the object storage. */
  profilePictureUrl: Text;
  isActive: boolean;
  isMember: boolean;
  isEmployee: boolean;
  isSpecialist: boolean;
  isInstructor: boolean;
  isProvider: boolean;
}

/**
 * Each key is the alias of a column and, camelized, a field of UserListRow that toUserListRow
 * reads: is_member becomes isMember. A new kind needs its entry here and its field there.
 */
const KIND_TABLES = {
  is_member: 'members',
  is_employee: 'EMPLOYEES',
  is_specialist: 'SPECIALISTS',
  is_instructor: 'INSTRUCTORS',
  is_provider: 'maintenance_providers',
};

/**
 * Works only inside a query that calls the user's table `u`. A deleted record counts as none, so a
 * former member isn't a member.
 */
const liveRowsOf = (table: string) => `FROM "${table}" k WHERE k.user_id = u.id AND +k.deleted_at IS NULL`;

/**
 * EXISTS gives one row per user however many records they have, where a join would repeat them.
 * The text ends inside its WHERE, so that userListStatement can go on with AND.
 */
const USERS_SQL = `SELECT u.id, u.name, u.last_name, u.email, u.phone, u.profile_picture_url, u.is_active,
    ${Object.entries(KIND_TABLES)
      .map(([flag, table]) => `EXISTS (SELECT 1 ${liveRowsOf(table)}) AS ${flag}`)
      .join(', ')}
  FROM "USERS" u WHERE +u.deleted_at IS NULL`;
const BY_NAME = `ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`;

/**
 * A blank search lists everybody and binds nothing. Otherwise the search becomes a subquery of
 * ids, whose params are the only ones of the statement.
 */
export function userListStatement(search: string): SqlStatement {
  const text = search.trim();
  if (text === '') return { sql: `${USERS_SQL} ${BY_NAME}`, params: [] };
  const found = userIdsContaining(text);
  return { sql: `${USERS_SQL} AND u.id IN (${found.sql}) ${BY_NAME}`, params: found.params };
}

/**
 * SQLite has no boolean type, so a flag comes as a number or as text. Null and undefined count as
 * false.
 */
const isSet = (value: unknown) => value === 1 || value === true || value === '1';

/**
 * The casts check nothing at run time; only a missing name or email is replaced, and the flags
 * become real booleans.
 */
export function toUserListRow(row: SqlRow): UserListRow {
  const user = camelizeRow<Record<keyof UserListRow, unknown>>(row);
  return {
    id: user.id as string,
    name: (user.name as Text) ?? '',
    lastName: user.lastName as Text,
    email: (user.email as Text) ?? '',
    phone: user.phone as Text,
    profilePictureUrl: user.profilePictureUrl as Text,
    isActive: isSet(user.isActive),
    isMember: isSet(user.isMember),
    isEmployee: isSet(user.isEmployee),
    isSpecialist: isSet(user.isSpecialist),
    isInstructor: isSet(user.isInstructor),
    isProvider: isSet(user.isProvider),
  };
}

export interface UserDetail {
  id: string;
  name: string;
  lastName: Text;
  email: string;
  phone: Text;
  birthDate: Text;
  gender: Text;
  address: Text;
  colonyId: Text;
  profilePictureUrl: Text;
  isActive: boolean;
  memberId: Text;
  employeeId: Text;
  specialistId: Text;
  instructorId: Text;
}

/**
 * Null when the user has no live record in the table. Without an ORDER BY, nothing fixes which of
 * several is taken.
 */
const firstIdOf = (table: string) => `(SELECT k.id ${liveRowsOf(table)} LIMIT 1)`;

/**
 * Binds one value, the user's id, and gives no row for a deleted user.
 */
export const USER_DETAIL_SQL = `SELECT u.id, u.name, u.last_name, u.email, u.phone, u.birth_date, u.gender, u.address,
    u.colony_id, u.profile_picture_url, u.is_active, ${firstIdOf('members')} AS member_id,
    ${firstIdOf('EMPLOYEES')} AS employee_id, ${firstIdOf('SPECIALISTS')} AS specialist_id,
    ${firstIdOf('INSTRUCTORS')} AS instructor_id
  FROM "USERS" u WHERE u.id = ? AND u.deleted_at IS NULL LIMIT 1`;

/**
 * Camelizing alone leaves `isActive` as it was stored, so it is converted after the spread, which
 * would otherwise overwrite it.
 */
export function toUserDetail(row: SqlRow): UserDetail {
  const user = camelizeRow<UserDetail>(row);
  return { ...user, name: user.name ?? '', email: user.email ?? '', isActive: isSet(user.isActive) };
}
