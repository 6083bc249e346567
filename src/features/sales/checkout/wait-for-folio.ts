/** The server numbers a sale once it has been uploaded: often within a second, and never without a network. */
import { waitForRow } from '@/common/replica/wait-for-row';

const FOLIO_WAIT_MS = 2500;
const FOLIO_SQL = `SELECT folio FROM sales WHERE id = ? AND deleted_at IS NULL AND folio <> '' LIMIT 1`;

/** Null when it doesn't come in time. Never rejects. */
export async function waitForFolio(saleId: string, limitMs = FOLIO_WAIT_MS): Promise<string | null> {
  const folio = (await waitForRow(FOLIO_SQL, [saleId], limitMs))?.folio;
  return typeof folio === 'string' ? folio : null;
}
