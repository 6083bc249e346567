import type { ClauseWithParams } from '@/common/days/day-clauses';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
/** Reads for figures of money: all of what they are made of, or none. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';

/** Throws when the read fails: a figure without a part of its rows is a wrong one, and somebody would sign for it. */
export async function readRows<Row = SqlRow>(sql: string, params: readonly SqlValue[]): Promise<Row[]> {
  const adapter = await getPowerSyncAdapter();
  return unwrapApiResponse(await adapter.query(sql, params), 'La lectura local falló').data as Row[];
}

/** Conditions that must all hold. */
export const allOf = (...conditions: readonly (ClauseWithParams | string | false | undefined)[]): ClauseWithParams => {
  const given = conditions.filter((one) => one !== false && one !== undefined);
  return {
    clause: given.map((one) => (typeof one === 'string' ? one : one.clause)).join(' AND '),
    params: given.flatMap((one) => (typeof one === 'string' ? [] : one.params)),
  };
};
