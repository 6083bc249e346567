/** A locker stays in the cart for longer than the server holds it, and another desk may free it and rent it again. */
import { readRows } from '@/common/replica/read-rows';
import { placeholders } from '@/common/text/sql-lists';

/** The hold of a cart has an end; that of a sale on credit has none. */
const ON_CREDIT = `(+status = 'RESERVED' AND +reserved_until IS NULL)`;

/** The numbers of those lockers that were sold, taken out of use or deleted meanwhile. */
export async function lockersLostMeanwhile(ids: readonly string[], areInCart = true): Promise<string[]> {
  if (ids.length === 0) return [];
  const rows = await readRows<{ number: string }>(
    `SELECT number FROM "LOCKERS" WHERE id IN (${placeholders(ids)})
     AND (+status IN ('OCCUPIED', 'MAINTENANCE') OR +deleted_at IS NOT NULL ${areInCart ? `OR ${ON_CREDIT}` : ''})`,
    ids,
  );
  return rows.map(({ number }) => number);
}
