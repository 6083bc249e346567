/**
 * Sorts a copy of rows by id as text, so 10 precedes 9.
 */
export const byId = <T extends { id: unknown }>(rows: readonly T[]) =>
  rows.toSorted((a, b) => (String(a.id) < String(b.id) ? -1 : 1));
