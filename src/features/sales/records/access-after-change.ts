/** The turnstile follows a membership sale that is paid later or cancelled. Neither function rejects. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { requestTerminalResync } from '@/common/people/terminal-resync';
import { readRows } from '@/common/replica/read-rows';
import { waitForRow } from '@/common/replica/wait-for-row';

/** After that, the periodic comparison of the terminals finds the member. */
const CANCELLATION_WAIT_MS = 30 * MINUTE_MS;

/** One row once the sale is cancelled; with a member when it had given them a period. */
const CANCELLED_SQL = `SELECT (SELECT m.id FROM "MEMBERSHIP_HISTORY" h JOIN members m ON m.user_id = h.user_id
      WHERE h.sale_id = s.id AND +m.deleted_at IS NULL) AS memberId
  FROM (SELECT id, status FROM sales WHERE id = ? UNION ALL SELECT id, status FROM sales_public WHERE id = ?) s
  WHERE s.status = 'CANCELLED' LIMIT 1`;

const PAID_MEMBERSHIP_SQL = `SELECT m.id FROM sales s JOIN members m ON m.user_id = s.user_id AND m.deleted_at IS NULL
  WHERE s.id = ? AND s.payment_status = 'paid'
    AND EXISTS (SELECT 1 FROM sale_details d WHERE d.sale_id = s.id AND d.item_type = 'MEMBERSHIP')`;

const whenCancelled = (saleId: string) => waitForRow(CANCELLED_SQL, [saleId, saleId], CANCELLATION_WAIT_MS);

/** After an attempt whose outcome is uncertain: true once the sale is cancelled after all. */
export const cancellationArrives = async (saleId: string): Promise<boolean> => (await whenCancelled(saleId)) !== null;

/** Not before the replica has the cancellation: until then a sync would write the refunded window again. */
export async function resyncAfterCancellation(saleId: string): Promise<void> {
  if (!window.api?.accessControl) return;
  const memberId = (await whenCancelled(saleId))?.memberId;
  if (typeof memberId === 'string') await requestTerminalResync([memberId]);
}

/** At once, also offline: a member who isn't active yet stays queued until the server's period arrives. */
export async function resyncAfterPayment(saleId: string): Promise<void> {
  if (!window.api?.accessControl) return;
  try {
    const paid = await readRows<{ id: string }>(PAID_MEMBERSHIP_SQL, [saleId]);
    await requestTerminalResync(paid.map(({ id }) => id));
  } catch (error) {
    console.error('[AccessControl] No se pudo leer el socio de la venta pagada:', error);
  }
}
