/** Gathers from the replica what the analysis of one counted product needs. */
import { instanteEntre, instanteHasta } from '@/common/days/instant-clauses';
import type { MaybeMasked } from '@/common/money/money-display';
import { readRow, readRows } from '@/common/replica/read-rows';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow } from '@main/bridge/types/db.types';
import { columnasDeCostoDelRenglon, joinDeCostoDelRenglon, valorDeEspejo } from '../records/count-costs';
import { type AnalysisWindow, buildAnalysisWindow, type CountedLine } from './analysis-window';
import { type CountReconciliation, type KardexMovement, reconcileCountDifference } from './reconcile-difference';
import { readSalesGap } from './sales-gap';
import { hasCashCutClaim } from './sales-history';

export interface DiscrepancyAnalysis {
  productName: string | null;
  productSku: string | null;
  unitAbbreviation: string | null;
  /** Null when the product wasn't found. */
  countedQty: number | null;
  window: AnalysisWindow;
  /** Null without an earlier count to compare with, and when the product wasn't found. */
  reconciliation: CountReconciliation | null;
  /** Within the window, the oldest first. */
  movements: KardexMovement[];
}

const LINE_COLUMNS = `l.id, l.status, l.counted_qty AS countedQty, l.counted_at AS countedAt,
  l.adjustment_id AS adjustmentId`;

/** A deleted product keeps its name. */
const LINE_SQL = `
  SELECT ${LINE_COLUMNS}, l.gym_id AS gymId, COALESCE(l.expected_qty_server, l.expected_qty) AS expectedQty,
    p.name AS productName, p.sku AS productSku, u.abbreviation AS unitAbbreviation, ${columnasDeCostoDelRenglon()},
    ${columnasDeCosto('pcost', 'current_cost', 'current_cost_visible')}
  FROM inventory_count_lines l
    LEFT JOIN products p ON p.id = l.product_id
    LEFT JOIN unit_of_measures u ON u.id = p.unit_id AND u.deleted_at IS NULL
    ${joinDeCostoDelRenglon()}
    ${joinDeCostoDelProducto('p', 'pcost')}
  WHERE l.count_id = ? AND l.product_id = ? AND +l.deleted_at IS NULL LIMIT 1`;

interface LineRow extends CountedLine, Pick<DiscrepancyAnalysis, 'productName' | 'productSku' | 'unitAbbreviation'> {
  gymId: string;
  expectedQty: number | null;
}

const MAX_PREVIOUS_LINES = 20;

/** Newer counts of the product are left out here: they would push out the earlier one that is looked for. */
function previousLinesQuery({ id, gymId, countedAt }: LineRow, productId: string) {
  const { clause, params } = instanteHasta('l.counted_at', countedAt);
  return {
    sql: `SELECT ${LINE_COLUMNS} FROM inventory_count_lines l
      WHERE l.gym_id = ? AND l.product_id = ? AND l.id <> ? AND +l.deleted_at IS NULL AND ${clause}
      ORDER BY datetime(l.counted_at) DESC LIMIT ${MAX_PREVIOUS_LINES}`,
    params: [gymId, productId, id, ...params],
  };
}

async function readMovements(productId: string, startsAt: string, endsAt: string): Promise<KardexMovement[]> {
  const { clause, params } = instanteEntre('date_time', startsAt, endsAt);
  return readRows<KardexMovement>(
    `SELECT id, adjustment_type AS adjustmentType, quantity_adjustment AS quantityAdjustment, date_time AS dateTime
      FROM inventory_adjustments WHERE product_id = ? AND +deleted_at IS NULL AND ${clause} ORDER BY datetime(date_time)`,
    [productId, ...params],
  );
}

/** The cost at the time of the count, else the present one. */
const countLineCostPerUnit = (row: SqlRow): MaybeMasked | null =>
  valorDeEspejo(row, 'espejo_cost_per_unit') ?? leerCosto(row, 'current_cost', 'current_cost_visible');

/** Not being able to check the sales makes the analysis less certain, but not impossible. */
async function checkSales(...window: Parameters<typeof readSalesGap>) {
  if (!hasCashCutClaim()) return null;
  try {
    return await readSalesGap(...window);
  } catch (error) {
    console.warn('[Counts] The sales of a difference could not be checked:', error);
    return null;
  }
}

/** Null when this computer doesn't have the line. Throws when a read fails: without its movements every loss is unexplained. */
export async function loadDiscrepancyAnalysis(
  countId: string,
  productId: string,
  branchCount: number,
): Promise<DiscrepancyAnalysis | null> {
  const line = await readRow<LineRow & SqlRow>(LINE_SQL, [countId, productId]);
  if (!line) return null;
  const earlier = previousLinesQuery(line, productId);
  const [previous, history] = await Promise.all([
    readRows<CountedLine>(earlier.sql, earlier.params),
    readRow('SELECT 1 FROM inventory_adjustments WHERE product_id = ? AND +deleted_at IS NULL LIMIT 1', [productId]),
  ]);
  const window = buildAnalysisWindow({ current: line, previous, hasKardexHistory: history !== null });
  const { productName, productSku, unitAbbreviation, countedQty } = line;
  const known = { productName, productSku, unitAbbreviation, countedQty, window };
  if (window.kind !== 'ANCHORED' || countedQty === null) return { ...known, reconciliation: null, movements: [] };

  const { startsAt, endsAt, excludedAdjustmentIds, anchor } = window;
  const [moved, salesGap] = await Promise.all([
    readMovements(productId, startsAt, endsAt),
    checkSales(productId, startsAt, endsAt),
  ]);
  // What an earlier count missed may have been corrected only after the anchor, which found it gone already.
  const corrections = new Set([...excludedAdjustmentIds, ...previous.map(({ adjustmentId }) => adjustmentId)]);
  const movements = moved.filter(({ id }) => !corrections.has(id));
  const reconciliation = reconcileCountDifference({
    countedQty,
    expectedQtySnapshot: line.expectedQty,
    anchorPhysicalQty: anchor.physicalQty,
    movements,
    costPerUnit: countLineCostPerUnit(line),
    branchCount,
    salesGap,
  });
  return { ...known, reconciliation, movements };
}
