/** Where the replica keeps the gym's time zone: each query answers one row with `timezone`, or none. */

export const GYM_ZONE_QUERY = 'SELECT timezone FROM "GYMS" WHERE deleted_at IS NULL LIMIT 1';

export const GYM_ZONE_BY_ID_QUERY = 'SELECT timezone FROM "GYMS" WHERE id = ? AND deleted_at IS NULL LIMIT 1';

/** A removed branch or employee still belongs to its gym. */
const zoneOfTheGymOf = (table: string) =>
  `SELECT g.timezone FROM "${table}" o JOIN "GYMS" g ON g.id = o.gym_id WHERE o.id = ? AND g.deleted_at IS NULL LIMIT 1`;

export const GYM_ZONE_BY_BRANCH_QUERY = zoneOfTheGymOf('BRANCHES');
export const GYM_ZONE_BY_EMPLOYEE_QUERY = zoneOfTheGymOf('EMPLOYEES');
