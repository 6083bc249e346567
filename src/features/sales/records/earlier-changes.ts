/**
 * The server gives the cash of a cancelled sale back out of the drawer that it holds for open, and returns the payments
 * that it knows. What this computer did before must have arrived there, or the wrong drawer pays.
 */
import { pause } from '@/common/async/pause';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { unwrapApiResponse } from '@main/bridge/envelope';

/** Longer than the sync client's pause after a failed upload. */
const LIMIT_MS = 6000;
const PAUSE_MS = 100;

const WAITING_SQL = `SELECT 1 FROM ps_crud
  WHERE json_extract(data, '$.type') = 'cash_register_sessions' OR json_extract(data, '$.id') = ?
    OR json_extract(data, '$.data.sale_id') = ? LIMIT 1`;

/** False when steps of a drawer, the sale or its payments still wait for their upload after a few seconds. */
export async function earlierChangesArrived(saleId: string): Promise<boolean> {
  const adapter = await getPowerSyncAdapter();
  const end = performance.now() + LIMIT_MS;
  for (;;) {
    const waiting = await adapter.query(WAITING_SQL, [saleId, saleId]);
    if (unwrapApiResponse(waiting, 'Pending uploads could not be read').data.length === 0) return true;
    if (performance.now() >= end) return false;
    await pause(PAUSE_MS);
  }
}
