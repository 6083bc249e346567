/*
 * Joins the given conditions with AND into one clause and gathers their params in the same order,
 * so that placeholders and values match.
 */
import type { ClauseWithParams } from '@/common/days/day-clauses';

/** Conditions that must all hold. */
export const allOf = (...conditions: readonly (ClauseWithParams | string | false | undefined)[]): ClauseWithParams => {
  // False and undefined drop out, so callers can write `wanted && condition`. With none left the
  // clause is empty.
  const given = conditions.filter((one) => one !== false && one !== undefined);
  return {
    clause: given.map((one) => (typeof one === 'string' ? one : one.clause)).join(' AND '),
    params: given.flatMap((one) => (typeof one === 'string' ? [] : one.params)),
  };
};
