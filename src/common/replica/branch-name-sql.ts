/** Where something takes place, for lists that mix the branches. Null in a gym with one, which needs no name. */
export const branchNameSql = (branchId: string): string =>
  `iif((SELECT COUNT(*) FROM "BRANCHES" WHERE is_active = 1 AND deleted_at IS NULL) > 1,
    (SELECT b.name FROM "BRANCHES" b WHERE b.id = ${branchId}), NULL)`;
