/** How many of each product the gym sold lately, less what came back. */
import { useState } from 'react';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useGymContext } from '@/common/session/use-gym-context';
import { RETURNED_QTY_BY_SALE_DETAIL_SQL } from '@/features/inventory/records/public/returned-units';
import type { SqlStatement } from '@main/bridge/types/db.types';

const WINDOW_MS = 30 * DAY_MS;

/** By product id. */
export type UnitsSold = ReadonlyMap<string, number>;

/** These two tables hold everybody's sales; of the others a cashier has only their own. */
export function productSalesRankingQuery(gymId: string, since: string): Required<SqlStatement> {
  const { clause, params } = instanteDesde('d.created_at', since);
  return {
    sql: `SELECT d.item_reference_id AS product_id, SUM(d.quantity - COALESCE(r.returned, 0)) AS unidades
      FROM sale_details_public d
      JOIN sales_public s ON s.id = d.sale_id AND s.status != 'CANCELLED'
      LEFT JOIN (${RETURNED_QTY_BY_SALE_DETAIL_SQL}) r ON r.sale_detail_id = d.id
      WHERE d.gym_id = ? AND d.item_type = 'PRODUCT' AND ${clause}
      GROUP BY d.item_reference_id HAVING unidades > 0`,
    params: [gymId, ...params],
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
    staleTime: 5 * 60_000,
  });
  const [unitsSold, setUnitsSold] = useState<UnitsSold | null>(null);
  // Without a ranking the products are sold by name.
  if (!unitsSold && (data || !isFetching)) setUnitsSold(data ?? NONE);
  return unitsSold;
}
