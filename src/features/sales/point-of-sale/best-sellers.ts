/** How many of each product the gym sold lately, less what came back. */
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { RETURNED_QTY_BY_SALE_DETAIL_SQL } from '@/features/inventory/records/public/returned-units';
import type { SqlStatement } from '@main/bridge/types/db.types';

const WINDOW_MS = 30 * DAY_MS;

/** By product id. */
export type UnitsSold = ReadonlyMap<string, number>;

/** These two tables hold everybody's sales; of the others a cashier has only their own. */
export function productSalesRankingQuery(since: string): Required<SqlStatement> {
  const { clause, params } = instanteDesde('d.created_at', since);
  return {
    sql: `SELECT d.item_reference_id AS product_id, SUM(d.quantity - COALESCE(r.returned, 0)) AS unidades
      FROM sale_details_public d
      JOIN sales_public s ON s.id = d.sale_id AND s.status != 'CANCELLED'
      LEFT JOIN (${RETURNED_QTY_BY_SALE_DETAIL_SQL}) r ON r.sale_detail_id = d.id
      WHERE d.item_type = 'PRODUCT' AND ${clause}
      GROUP BY d.item_reference_id HAVING unidades > 0`,
    params,
  };
}

async function readUnitsSold(): Promise<UnitsSold> {
  const { sql, params } = productSalesRankingQuery(new Date(Date.now() - WINDOW_MS).toISOString());
  const rows = await readRows(sql, params);
  return new Map(rows.map(({ product_id, unidades }) => [String(product_id), Number(unidades)]));
}

const NONE: UnitsSold = new Map();

/** Not live: no tile may move away under the cashier's hand because somebody sold something. */
export function useBestSellerUnits(): UnitsSold {
  return useReport(['sales', 'product-sales-ranking'], readUnitsSold, { staleTime: 5 * 60_000 }).data ?? NONE;
}
