/**
 * The server gives the cash of a cancelled sale back out of the drawer that it holds for open, and returns the payments
 * that it knows. What this computer did before must have arrived there, or the wrong drawer pays.
 */
import { waitForUploads } from '@/common/replica/wait-for-uploads';

const WAITING = `json_extract(data, '$.type') = 'cash_register_sessions' OR json_extract(data, '$.id') = ?
  OR json_extract(data, '$.data.sale_id') = ?`;

/** False when steps of a drawer, the sale or its payments still wait for their upload after a few seconds. */
export const earlierChangesArrived = (saleId: string): Promise<boolean> => waitForUploads(WAITING, [saleId, saleId]);
