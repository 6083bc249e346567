/** A locker stays in the cart for longer than the server holds it, and another desk may free it and rent it again. */
import { readRows } from '@/common/replica/read-rows';
import type { CartItem } from './cart-item';

/** The numbers of the lockers in these lines that were rented, taken out of use or deleted meanwhile. */
export async function lockersLostMeanwhile(lines: readonly CartItem[]): Promise<string[]> {
  const ids = lines.flatMap(
    ({ lockerData }) => (lockerData?.lockerId && !lockerData.rentalId && lockerData.lockerId) || [],
  );
  if (ids.length === 0) return [];
  const rows = await readRows<{ number: string }>(
    `SELECT number FROM "LOCKERS" WHERE id IN (${ids.map(() => '?').join(', ')})
     AND (+status IN ('OCCUPIED', 'MAINTENANCE') OR +deleted_at IS NOT NULL)`,
    ids,
  );
  return rows.map(({ number }) => number);
}
