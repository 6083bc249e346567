/** The server numbers a sale once it has been uploaded: often within a second, and never without a network. */
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { waitForRow } from '@/common/replica/wait-for-row';

const FOLIO_WAIT_MS = 2500;
const FOLIO_SQL = `SELECT folio FROM sales WHERE id = ? AND deleted_at IS NULL AND folio <> '' LIMIT 1`;

async function isOffline(limitMs: number): Promise<boolean> {
  try {
    const status = await (await getPowerSyncAdapter(limitMs)).getStatus();
    return status.success && !status.data.connected;
  } catch {
    return false;
  }
}

/** Null when it doesn't come in time, and at once without a connection: the next customer waits too. Never rejects. */
export async function waitForFolio(saleId: string, limitMs = FOLIO_WAIT_MS): Promise<string | null> {
  if (await isOffline(limitMs)) return null;
  const folio = (await waitForRow(FOLIO_SQL, [saleId], limitMs))?.folio;
  return typeof folio === 'string' ? folio : null;
}
