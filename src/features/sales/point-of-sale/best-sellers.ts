/** How many of each product the gym sold lately, less what came back. */
import { useState } from 'react';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useGymContext } from '@/common/session/use-gym-context';
import { RETURNED_QTY_BY_SALE_DETAIL_SQL } from '@/features/inventory/records/public/returned-units';
import type { SqlStatement } from '@main/bridge/types/db.types';

const WINDOW_MS = 30 * DAY_MS;

/** By product id. */
export type UnitsSold = ReadonlyMap<string, number>;

/**
 * The public tables hold the sales of others, and perhaps all of them; `sales` has the user's own, and everybody's for
 * whoever may see the gym's money. Of those only the missing ones are looked into, because each row must be parsed.
 */
export function productSalesRankingQuery(gymId: string, since: string): Required<SqlStatement> {
  const line = instanteDesde('d.created_at', since);
  const sale = instanteDesde('s.created_at', since);
  const columns = 'SELECT d.id, d.item_reference_id, d.quantity';
  return {
    sql: `SELECT d.item_reference_id AS product_id, SUM(d.quantity - COALESCE(r.returned, 0)) AS unidades
      FROM (
        ${columns} FROM sale_details_public d JOIN sales_public s ON s.id = d.sale_id AND s.status != 'CANCELLED'
        WHERE d.gym_id = ? AND d.item_type = 'PRODUCT' AND ${line.clause}
        UNION ALL
        ${columns} FROM sales s CROSS JOIN sale_details d ON d.sale_id = s.id
        WHERE s.gym_id = ? AND ${sale.clause} AND NOT EXISTS (SELECT 1 FROM sales_public p WHERE p.id = s.id)
          AND +s.status != 'CANCELLED' AND +s.deleted_at IS NULL AND +d.item_type = 'PRODUCT' AND +d.deleted_at IS NULL
      ) d LEFT JOIN (${RETURNED_QTY_BY_SALE_DETAIL_SQL}) r ON r.sale_detail_id = d.id
      GROUP BY d.item_reference_id HAVING unidades > 0`,
    params: [gymId, ...line.params, gymId, ...sale.params],
  };
}

async function readUnitsSold(gymId: string): Promise<UnitsSold> {
  const { sql, params } = productSalesRankingQuery(gymId, new Date(Date.now() - WINDOW_MS).toISOString());
  const rows = await readRows(sql, params);
  return new Map(rows.map(({ product_id, unidades }) => [String(product_id), Number(unidades)]));
}

const NONE: UnitsSold = new Map();

/**
 * Null until it is known, so that the tiles are drawn in their order at once. It then stays as it is while the screen is
 * open, also when a newer ranking is read: no tile may move away under the cashier's hand.
 */
export function useBestSellerUnits(): UnitsSold | null {
  const gymId = useGymContext().gymId ?? '';
  const { data, isFetching } = useReport(['sales', 'product-sales-ranking', gymId], () => readUnitsSold(gymId), {
    staleTime: 5 * MINUTE_MS,
  });
  const [unitsSold, setUnitsSold] = useState<UnitsSold | null>(null);
  // Without a ranking the products are sold by name.
  if (!unitsSold && (data || !isFetching)) setUnitsSold(data ?? NONE);
  return unitsSold;
}
