/** The statements that read counts and their lines, and the order in which lines are shown. */
import { type ClauseWithParams } from '@/common/days/day-clauses';
import { expresionDeInstante, instanteDesde, instanteHasta } from '@/common/days/instant-clauses';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { readRows } from '@/common/replica/read-rows';
import { compareSpanish } from '@/common/text/collation';
import { quotedCodes } from '@/common/text/sql-lists';
import type { InventoryCountStatus } from '@main/powersync/tables/enums';
import {
  columnasDeCostoDelConteo,
  columnasDeCostoDelRenglon,
  type CountLineWithCosts,
  joinDeCostoDelConteo,
  joinDeCostoDelRenglon,
  leerRenglonConCostos,
  magnitudDeValor,
} from './count-costs';
import { UNEXPLAINED_REASONS } from './count-texts';

const COUNTS_SQL = `
  SELECT c.*, ${USER_FULL_NAME_SQL} AS counted_by_name, b.name AS branch_name, ${columnasDeCostoDelConteo()}
  FROM inventory_counts c
    LEFT JOIN "USERS" u ON u.id = c.counted_by_user_id AND u.deleted_at IS NULL
    LEFT JOIN "BRANCHES" b ON b.id = c.branch_id AND b.deleted_at IS NULL
    ${joinDeCostoDelConteo()}`;

export const ONE_COUNT_SQL = `${COUNTS_SQL} WHERE c.id = ? AND c.deleted_at IS NULL LIMIT 1`;

/** `dateFrom` and `dateTo` are instants, both included. */
export interface CountListFilters {
  dateFrom?: string;
  dateTo?: string;
  countedByUserId?: string;
  status?: InventoryCountStatus;
  /** Whether something was missing, over, or still waits for approval. */
  withDifference?: boolean;
  limit?: number;
}

const HAS_DIFFERENCE = '(c.shrink_units > 0 OR c.surplus_units > 0 OR c.lines_pending > 0)';

/** Newest first. */
export function countListQuery(filters: CountListFilters = {}) {
  const { dateFrom, dateTo, countedByUserId, status, withDifference, limit = 200 } = filters;
  const conditions: ClauseWithParams[] = [
    { clause: 'c.deleted_at IS NULL', params: [] },
    ...(dateFrom ? [instanteDesde('c.submitted_at', dateFrom)] : []),
    ...(dateTo ? [instanteHasta('c.submitted_at', dateTo)] : []),
    ...(countedByUserId ? [{ clause: 'c.counted_by_user_id = ?', params: [countedByUserId] }] : []),
    ...(status ? [{ clause: 'c.status = ?', params: [status] }] : []),
    ...(withDifference === undefined
      ? []
      : [{ clause: withDifference ? HAS_DIFFERENCE : `NOT ${HAS_DIFFERENCE}`, params: [] }]),
  ];
  return {
    sql: `${COUNTS_SQL} WHERE ${conditions.map(({ clause }) => clause).join(' AND ')}
      ORDER BY ${expresionDeInstante('c.submitted_at', 'DESC')} LIMIT ?`,
    params: [...conditions.flatMap(({ params }) => params), limit],
  };
}

/** A deleted product keeps its name in old records. */
const LINES_SQL = `
  SELECT l.*, p.name AS product_name, p.sku AS product_sku, pc.name AS category_name, ${columnasDeCostoDelRenglon()}
  FROM inventory_count_lines l
    LEFT JOIN products p ON p.id = l.product_id
    LEFT JOIN product_categories pc ON pc.id = p.category_id AND pc.deleted_at IS NULL
    ${joinDeCostoDelRenglon()}`;

export const COUNT_LINES_SQL = `${LINES_SQL} WHERE l.count_id = ? AND +l.deleted_at IS NULL`;

export const PENDING_LINES_SQL = `${LINES_SQL} WHERE l.status = 'PENDING_APPROVAL' AND +l.deleted_at IS NULL`;

/** By line, the pieces that somebody corrected by hand since it was counted, on the side of its difference. */
export const CORRECTED_SINCE_SQL = `
  SELECT l.id, SUM(a.quantity_adjustment) AS units
  FROM json_each(?) wanted CROSS JOIN inventory_count_lines l ON l.id = wanted.value
    CROSS JOIN inventory_adjustments a ON a.product_id = l.product_id
  WHERE +a.deleted_at IS NULL AND +a.adjustment_type NOT IN ('SALE', 'PURCHASE')
    AND a.quantity_adjustment * l.difference_qty > 0 AND datetime(a.date_time) > datetime(l.counted_at)
    AND COALESCE(a.notes, '') NOT LIKE 'sale:%'
    AND NOT EXISTS (SELECT 1 FROM inventory_count_lines c WHERE c.product_id = l.product_id AND c.adjustment_id = a.id)
  GROUP BY l.id`;

export interface LineOrder {
  /** False where the viewer may not see the values, which their order would give away. */
  byValue?: boolean;
}

/** Those that wait for approval come first, then the largest value, then by name. */
export function sortCountLines(lines: readonly CountLineWithCosts[], { byValue = true }: LineOrder = {}) {
  const pending = ({ status }: CountLineWithCosts) => Number(status === 'PENDING_APPROVAL');
  const size = ({ differenceValue }: CountLineWithCosts) => (byValue ? magnitudDeValor(differenceValue) : 0);
  return lines.toSorted(
    (a, b) => pending(b) - pending(a) || size(b) - size(a) || compareSpanish(a.productName ?? '', b.productName ?? ''),
  );
}

/** For an export. A failed read throws. */
export async function readCountLines(countId: string, order?: LineOrder): Promise<CountLineWithCosts[]> {
  const rows = await readRows(COUNT_LINES_SQL, [countId]);
  return sortCountLines(rows.map(leerRenglonConCostos), order);
}

const IS_UNEXPLAINED_SHORTAGE = `l.difference_qty < 0 AND (
  l.status IN ('REJECTED', 'RECOUNT_REQUESTED') OR (l.status IN ('PENDING_APPROVAL', 'APPROVED') AND
    COALESCE(l.reason, 'UNKNOWN') IN (${quotedCodes(UNEXPLAINED_REASONS)})))`;

/**
 * Shortages that nobody explained with something harmless, from an instant on. Until one is approved the stock isn't
 * corrected, and each later count finds the same pieces missing again. So of those that weren't approved only a product's
 * last one counts, and in it are those that were approved after it.
 */
export function unexplainedShortagesQuery(from: string) {
  const { clause, params } = instanteDesde('l.counted_at', from);
  return {
    sql: `WITH judged AS MATERIALIZED (
        SELECT l.id, l.product_id, l.count_id, l.status, l.resolved_at, ${IS_UNEXPLAINED_SHORTAGE} AS is_shortage,
          ${expresionDeInstante('l.counted_at')} AS at
        FROM inventory_count_lines l WHERE ${clause} AND +l.deleted_at IS NULL),
      last AS (
        SELECT id, product_id, count_id, is_shortage AND status <> 'APPROVED' AS is_open, MAX(at) FROM judged
        WHERE is_shortage OR status IN ('MATCHED', 'AUTO_ADJUSTED', 'PENDING_APPROVAL', 'APPROVED') GROUP BY product_id)
      SELECT l.product_id, ${columnasDeCostoDelRenglon()}
      FROM judged l JOIN last ON last.product_id = l.product_id LEFT JOIN inventory_counts c ON c.id = last.count_id
        ${joinDeCostoDelRenglon()}
      WHERE l.is_shortage AND (l.id = last.id OR (l.status = 'APPROVED' AND NOT (last.is_open AND
        COALESCE(${expresionDeInstante('c.applied_at')} < ${expresionDeInstante('l.resolved_at')}, FALSE))))`,
    params,
  };
}
