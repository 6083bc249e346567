/** The gym's coupons and promotions, as the replica holds them. */
import { readRow } from '@/common/replica/read-rows';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { discounts } from '@main/powersync/tables/discounts.tables';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

const ruleOf = (row: SqlRow): DiscountRecord => recordOf(discounts, row);

/**
 * Filters by the active flag and deletion only. Branch, dates and times aren't looked at here, so
 * a rule in this list may still not hold for the present sale.
 */
export const useActiveDiscounts = () =>
  useRows(
    ['pos-discounts'],
    `SELECT * FROM discounts WHERE is_active = 1 AND deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    {
      transform: ruleOf,
    },
  );

/**
 * Unlike the list, this also finds a rule that is switched off, so the caller must look at
 * `is_active` itself. A deleted rule gives null, like an unknown id.
 */
export async function readDiscountById(id: string): Promise<DiscountRecord | null> {
  const row = await readRow('SELECT * FROM discounts WHERE id = ? AND deleted_at IS NULL', [id]);
  return row && ruleOf(row);
}
