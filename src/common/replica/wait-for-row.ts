/** Waits for something that the server sends back by sync. */
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { withTimeout } from '../async/with-timeout';
import { getPowerSyncAdapter } from './adapter';

/** The statement's first row, as soon as it has one. Null when none comes in time, or the read fails. */
export async function waitForRow(sql: string, params: SqlValue[], limitMs: number): Promise<SqlRow | null> {
  const ended = new AbortController();
  const first = getPowerSyncAdapter(limitMs).then(
    (adapter) =>
      new Promise<SqlRow | null>((resolve) => {
        if (ended.signal.aborted) return;
        const stop = adapter.watch(sql, params, {
          onResult: ([row]) => row && resolve(row),
          onError: () => resolve(null),
        });
        ended.signal.addEventListener('abort', stop);
      }),
  );
  const nothing = () => null;
  try {
    return await withTimeout(first, limitMs, nothing).catch(nothing);
  } finally {
    ended.abort();
  }
}
