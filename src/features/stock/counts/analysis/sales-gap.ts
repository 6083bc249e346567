/** Checks that the sales of a product within a window left the stock as they should have. */
import { instanteEntre } from '@/common/days/instant-clauses';
import { readRows } from '@/common/replica/read-rows';
import type { SalesGap } from './reconcile-difference';
import { saleInstantSql } from './sales-history';

/**
 * Only the sales whose movements don't add up, so that nearly all sales of a product are never looked up. The LIMITs keep
 * SQLite from sorting whole rows to group them.
 */
const SALES_GAP_SQL = `
  WITH exits AS (
    SELECT notes, SUM(quantity) AS units, SUM(CASE WHEN left_at > datetime(?) THEN quantity ELSE 0 END) AS late
    FROM (SELECT notes, -quantity_adjustment AS quantity, datetime(date_time) AS left_at FROM inventory_adjustments
      WHERE product_id = ? AND +adjustment_type = 'SALE' AND quantity_adjustment < 0 AND +deleted_at IS NULL LIMIT -1)
    WHERE left_at IS NOT NULL GROUP BY notes),
  sold AS (
    SELECT sale_id, SUM(quantity) AS units
    FROM (SELECT sale_id, quantity FROM sale_details WHERE item_reference_id = ? AND +deleted_at IS NULL LIMIT -1)
    GROUP BY sale_id),
  doubtful AS MATERIALIZED (
    SELECT sold.sale_id, sold.units AS sold, COALESCE(exits.units, 0) AS exited, COALESCE(exits.late, 0) AS late
    FROM sold LEFT JOIN exits ON exits.notes = 'sale:' || sold.sale_id
    WHERE sold.units > COALESCE(exits.units, 0) OR exits.late > 0)
  SELECT COALESCE(s.is_synced, 1) AS isSynced, d.sold, d.exited, d.late
  FROM doubtful d CROSS JOIN sales s ON s.id = d.sale_id
  WHERE +s.deleted_at IS NULL AND `;

interface DoubtfulSale {
  /** 0 or 1. */
  isSynced: number;
  sold: number;
  /** Ever, also before or after the window. */
  exited: number;
  /** Of these, after the window. */
  late: number;
}

/**
 * By sale, so that one cancelled within the window left nothing out of the stock. A desk sends its sales within minutes,
 * unless it is offline.
 */
const PRE_ANCHOR_EXITS_SQL = `
  SELECT -SUM(quantity) AS units FROM (
    SELECT a.notes, a.quantity_adjustment AS quantity
    FROM inventory_adjustments a CROSS JOIN sales s ON s.id = substr(a.notes, 6)
    WHERE a.product_id = ? AND +a.adjustment_type = 'SALE' AND a.notes LIKE 'sale:%' AND +a.deleted_at IS NULL
      AND +s.deleted_at IS NULL AND datetime(s.created_at) <= datetime(?, '-15 minutes') AND `;

const sumOf = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0);

/** Throws when a read fails. */
export async function readSalesGap(productId: string, startsAt: string, endsAt: string): Promise<SalesGap> {
  const sold = instanteEntre(saleInstantSql('s'), startsAt, endsAt);
  const left = instanteEntre('a.date_time', startsAt, endsAt);
  const [sales, earlier] = await Promise.all([
    readRows<DoubtfulSale>(SALES_GAP_SQL + sold.clause, [endsAt, productId, productId, ...sold.params]),
    readRows<{ units: number }>(`${PRE_ANCHOR_EXITS_SQL}${left.clause} LIMIT -1) GROUP BY notes`, [
      productId,
      startsAt,
      ...left.params,
    ]),
  ]);

  const withoutExit = (isSynced: number) =>
    sumOf(
      sales.filter((sale) => sale.isSynced === isSynced).map(({ sold: units, exited }) => Math.max(0, units - exited)),
    );
  return {
    syncedUnits: withoutExit(1),
    pendingUploadUnits: withoutExit(0),
    // A repeated exit after a complete one isn't late: nothing was left to leave.
    lateSyncedUnits: sumOf(
      sales.map(({ sold: units, exited, late }) => Math.max(0, Math.min(late, units - (exited - late)))),
    ),
    preAnchorUnits: sumOf(earlier.map(({ units }) => Math.max(0, units))),
  };
}
