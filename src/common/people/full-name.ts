/** A person's name and last name as one text, in SQL over the alias `u` of "USERS". */
export const USER_FULL_NAME_SQL =
  "CASE WHEN u.last_name IS NOT NULL AND u.last_name <> '' THEN u.name || ' ' || u.last_name ELSE u.name END";
