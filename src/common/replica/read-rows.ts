/** Single reads of the replica, for reports and for code outside components. A failed read throws. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { atMostAtOnce } from '../async/at-most-at-once';
import { getPowerSyncAdapter } from './adapter';

/** The hooks repeat a failed read this often: a local read works soon or not at all. */
export const READ_RETRIES = 2;

export const retryDelayMs = (retriesSoFar: number): number => 150 * (retriesSoFar + 1);

/** The rows as stored: snake_case columns, 1 and 0, JSON as text. */
export async function readRows<Row = SqlRow>(sql: string, params: readonly SqlValue[] = []): Promise<Row[]> {
  const adapter = await getPowerSyncAdapter();
  return unwrapApiResponse(await adapter.query(sql, params), 'Replica query failed').data as Row[];
}

export type ReadRows = typeof readRows;

/** As many reads of the window as the replica carries out at once. */
const inTurn = atMostAtOnce(2);

/**
 * For a report of many long reads. The replica carries out whatever it has been sent, so these are sent a few at a time:
 * the reads of other screens pass between them, and what is left when `signal` aborts is never read.
 */
export const longReads =
  (signal: AbortSignal): ReadRows =>
  (sql, params) =>
    inTurn(() => {
      signal.throwIfAborted();
      return readRows(sql, params);
    });

/** The first row; null when there is none. */
export async function readRow<Row = SqlRow>(sql: string, params: readonly SqlValue[] = []): Promise<Row | null> {
  return (await readRows<Row>(sql, params))[0] ?? null;
}
