/** A locker stays in the cart for longer than the server holds it, and another desk may free it and rent it again. */
import { readRows } from '@/common/replica/read-rows';

/** The numbers of those lockers that were rented, taken out of use or deleted meanwhile. */
export async function lockersLostMeanwhile(ids: readonly string[]): Promise<string[]> {
  if (ids.length === 0) return [];
  const rows = await readRows<{ number: string }>(
    `SELECT number FROM "LOCKERS" WHERE id IN (${ids.map(() => '?').join(', ')})
     AND (+status IN ('OCCUPIED', 'MAINTENANCE') OR +deleted_at IS NOT NULL)`,
    ids,
  );
  return rows.map(({ number }) => number);
}
