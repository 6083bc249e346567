/** Computes the day's plan from the replica. */
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { compareInstants } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { readRow, readRows } from '@/common/replica/read-rows';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { CATEGORY_JOIN } from '@/features/inventory/products/public/product-list-item';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import { classifyCountCandidates, type PlanCandidateRow } from './count-classes';
import { buildCyclePlan, type CyclePlan } from './cycle-plan';
import { type WatchLine, watchState } from './watch-escalation';

/** Also inactive products: they may still have stock. */
const PLAN_CANDIDATES_SQL = `
  SELECT p.id, p.name, p.category_id, COALESCE(c.name, 'Sin categoría') AS category_name, p.current_stock, p.is_active,
    k.id AS clase_id, k.abc_class AS clase_abc, k.reason AS clase_motivo, ${columnasDeCosto()}
  FROM products p ${CATEGORY_JOIN}
    LEFT JOIN inventory_count_classes k ON k.id = p.id AND k.deleted_at IS NULL
    ${joinDeCostoDelProducto()}
  WHERE p.deleted_at IS NULL AND p.is_service = 0`;

/** Without the LIMIT, SQLite merges the subquery and sorts each row's whole JSON to group it. */
function saleUnitsSinceQuery(since: string): SqlStatement {
  // Each sale is cut off at 0 before the sum: -6 and +2 give 6 units, not 4. LIMIT -1 sets no
  // limit on the rows. The unary plus keeps SQLite from using an index on deleted_at for that
  // condition.
  const { clause, params } = instanteDesde('date_time', since);
  return {
    sql: `SELECT product_id AS productId, SUM(MAX(0, -quantity)) AS units FROM (
        SELECT product_id, quantity_adjustment AS quantity FROM inventory_adjustments
        WHERE adjustment_type = 'SALE' AND ${clause} AND +deleted_at IS NULL LIMIT -1)
      GROUP BY product_id`,
    params,
  };
}

/**
 * Returns the single lines and not one total per product, because both the watch state and the
 * last count are worked out from them. A product last counted before since has no line here.
 */
function countLinesSinceQuery(since: string): SqlStatement {
  const { clause, params } = instanteDesde('counted_at', since);
  return {
    sql: `SELECT product_id AS productId, status, difference_qty AS differenceQty, reason, counted_at AS countedAt
      FROM inventory_count_lines WHERE ${clause} AND +deleted_at IS NULL`,
    params,
  };
}

/**
 * Has no time window, unlike the query above, and takes lines of every status. Its total decides
 * between a first count and a normal cycle.
 */
const EVER_COUNTED_SQL =
  'SELECT COUNT(DISTINCT product_id) AS total FROM inventory_count_lines WHERE deleted_at IS NULL';

/**
 * A null clase_id means that the join found no class row, which gives a null claseDelServidor. A
 * stock that is null or not a number becomes 0.
 */
const toPlanCandidateRow = (row: SqlRow, soldUnits: number): PlanCandidateRow => ({
  id: String(row.id),
  name: String(row.name),
  currentStock: Number(row.current_stock) || 0,
  isActive: row.is_active === 1,
  categoryId: row.category_id as string | null,
  categoryName: String(row.category_name),
  soldUnits,
  claseDelServidor:
    row.clase_id === null
      ? null
      : { abcClass: row.clase_abc as string | null, reason: row.clase_motivo as string | null },
  cost: leerCosto(row),
});

/** Whoever couldn't find a product hasn't counted it. */
const lastCountOf = (lines: readonly WatchLine[]): string | null =>
  lines
    .filter(({ status }) => status !== 'NOT_FOUND')
    .reduce<string | null>((last, { countedAt }) => (compareInstants(countedAt, last) > 0 ? countedAt : last), null);

type ProductLine = WatchLine & { productId: string };

/** Throws when any of its reads fails: a plan without the sales or the earlier counts would be a wrong one. */
export async function loadCyclePlan(policy: CountPolicy, branchCount: number, nowMs: number): Promise<CyclePlan> {
  // Both windows are measured from nowMs and not from the system clock, so the plan for a given
  // instant can be computed again.
  const daysAgo = (days: number) => new Date(nowMs - days * DAY_MS).toISOString();
  const sales = saleUnitsSinceQuery(daysAgo(policy.rotationWindowDays));
  const counts = countLinesSinceQuery(daysAgo(policy.watchLookbackDays));
  // The reads don't depend on one another and run together. The first one to fail rejects the
  // whole plan.
  const [catalogue, soldRows, lines, everCounted] = await Promise.all([
    readRows(PLAN_CANDIDATES_SQL),
    readRows<{ productId: string; units: number }>(sales.sql, sales.params),
    readRows<ProductLine>(counts.sql, counts.params),
    readRow<{ total: number }>(EVER_COUNTED_SQL),
  ]);

  // Holds only products with a sale row in the window; the others are read as 0 units below.
  const sold = new Map(soldRows.map(({ productId, units }) => [productId, units]));
  const linesOf = groupBy(lines, ({ productId }) => productId);
  // What remains in found are the two totals, whose names match the inputs of buildCyclePlan, so
  // they can be spread into it.
  const { products: classified, ...found } = classifyCountCandidates(
    catalogue.map((row) => toPlanCandidateRow(row, sold.get(String(row.id)) ?? 0)),
    policy,
  );
  const candidates = classified.map((product) => {
    // Without lines in the lookback window the list is empty and lastCountedAt becomes null, which
    // the plan treats as never counted.
    const own = linesOf.get(product.id) ?? [];
    // Gets the lines of every status, whereas lastCountOf leaves out NOT_FOUND. The interval it
    // returns is what the plan measures delay against.
    const { effectiveIntervalDays, isWatched, explanation } = watchState(own, product.abcClass, policy, nowMs);
    return {
      ...product,
      effectiveIntervalDays,
      isWatched,
      watchExplanation: explanation,
      lastCountedAt: lastCountOf(own),
    };
  });
  const everCountedCount = everCounted?.total ?? 0;
  // The full list is added here because buildCyclePlan returns only the chosen lines, without
  // class Z and without whatever isn't due or doesn't fit.
  return { ...buildCyclePlan({ candidates, policy, nowMs, branchCount, ...found, everCountedCount }), classified };
}
