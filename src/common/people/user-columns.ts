/** What reads of members, staff and specialists take from the person behind them. The alias `u` is "USERS". */

/** Name and last name as one text. */
export const USER_FULL_NAME_SQL =
  "CASE WHEN u.last_name IS NOT NULL AND u.last_name <> '' THEN u.name || ' ' || u.last_name ELSE u.name END";

/** `alias` is the table that names the person in `user_id`. */
export const joinUserSql = (alias: string): string => `LEFT JOIN "USERS" u ON u.id = ${alias}.user_id`;

export const USER_COLUMNS_SQL = `${USER_FULL_NAME_SQL} AS user_name, u.name AS user_first_name,
  u.last_name AS user_last_name, u.email AS user_email, u.phone AS user_phone, u.birth_date AS user_birth_date,
  u.gender AS user_gender, u.address AS user_address, u.colony_id AS user_colony_id,
  u.profile_picture_url AS user_profile_picture_url, u.is_active AS user_is_active`;

/** Whether the person works at the gym now. */
export const isStaffSql = (alias: string): string =>
  `(${alias}.user_id, ${alias}.gym_id) IN
    (SELECT e.user_id, e.gym_id FROM "EMPLOYEES" e WHERE e.is_active = 1 AND e.deleted_at IS NULL)`;

export const isStaffColumnSql = (alias: string): string => `${isStaffSql(alias)} AS is_staff`;
