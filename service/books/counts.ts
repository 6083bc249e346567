/** What a physical count does to the stock, and how its open differences are resolved. */
import { roundMoney } from '@/common/money/cents';
import { type CountTolerance, isWithinCountTolerance } from '@/common/rules/counts/count-tolerance';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import {
  inventoryCountCosts,
  inventoryCountLineCosts,
  inventoryCountLines,
  inventoryCounts,
} from '@main/powersync/tables/inventory.tables';
import { productCosts, products } from '@main/powersync/tables/products.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import type { RowInput, RowOf } from '../core/rows';
import { countPolicyOf } from './count-classes';
import { happenedAt } from './desk-times';
import { isSettledSince, moveStock, stockAt } from './stock';

type Count = RowOf<typeof inventoryCounts>;
type Line = RowOf<typeof inventoryCountLines>;

/** A product as it was found on the shelf. */
export type CapturedLine = RowInput<typeof inventoryCountLines> & {
  id: string;
  product_id: string;
  counted_at: string;
};

export interface Decision {
  lineId: string;
  decision: 'APPROVE' | 'REJECT' | 'RECOUNT';
  resolutionNote?: string | null;
}

function costOf({ store }: Bookkeeper, productId: string): number | null {
  const cost = usableUnitCost(store.find(productCosts, productId)?.cost);
  return typeof cost === 'number' ? cost : null;
}

/** Somebody may delete a product, or make it a service, while it is being counted. */
function isCountable({ store, session }: Bookkeeper, productId: string): boolean {
  const product = store.find(products, productId);
  return product?.gym_id === session.gymId && !product.deleted_at && !product.is_service;
}

/** The columns that compare a count with the stock at its own instant, and what they are worth. */
function compare(keeper: Bookkeeper, { id, product_id, counted_qty, counted_at }: CapturedLine) {
  const { stock, moved } = stockAt(keeper, product_id, happenedAt(keeper, id, counted_at));
  const difference = Number(counted_qty) - stock;
  const result = { expected_qty_server: stock, movements_since_count: moved, difference_qty: difference };
  const cost = costOf(keeper, product_id);
  const costs = { cost_per_unit: cost, difference_value: cost === null ? null : roundMoney(difference * cost) };
  return { difference, result, costs };
}

/** A later count of the same product knows better: this difference must not undo it. */
const isOutdated = (keeper: Bookkeeper, { id, product_id, counted_at }: CapturedLine, difference: number): boolean =>
  difference !== 0 && isSettledSince(keeper, product_id, happenedAt(keeper, id, counted_at));

/** Null when there is nothing to correct. */
function correctStock(keeper: Bookkeeper, count: Count, productId: string, difference: number): string | null {
  if (difference === 0) return null;
  return moveStock(keeper, {
    productId,
    branchId: count.branch_id!,
    userId: keeper.session.userId,
    quantity: difference,
    type: 'CORRECTION',
    reason: 'Conteo de inventario',
  });
}

function applyLine(keeper: Bookkeeper, count: Count, tolerance: CountTolerance, line: CapturedLine): void {
  const { store, session } = keeper;
  const add = (outcome: RowInput<typeof inventoryCountLines>, costs: RowInput<typeof inventoryCountLineCosts> = {}) => {
    const common = { gym_id: session.gymId, count_id: count.id, branch_id: count.branch_id };
    store.insert(inventoryCountLines, { ...line, ...common, ...outcome });
    store.insert(inventoryCountLineCosts, { id: line.id, gym_id: session.gymId, ...costs });
  };
  if (!isCountable(keeper, line.product_id)) return add({ status: 'VOIDED' });
  if (line.not_found) return add({ status: 'NOT_FOUND' }, { cost_per_unit: costOf(keeper, line.product_id) });
  const { difference, result, costs } = compare(keeper, line);
  if (difference === 0) return add({ ...result, status: 'MATCHED' }, costs);
  if (isOutdated(keeper, line, difference)) return add({ ...result, status: 'VOIDED' }, costs);
  if (!isWithinCountTolerance(difference, costs.cost_per_unit, tolerance))
    return add({ ...result, status: 'PENDING_APPROVAL' }, costs);
  const adjustment_id = correctStock(keeper, count, line.product_id, difference);
  add({ ...result, status: 'AUTO_ADJUSTED', adjustment_id }, costs);
}

/** Corrects small differences at once and leaves the others for an administrator. */
export function applyCount(keeper: Bookkeeper, countId: string, lines: readonly CapturedLine[]): void {
  const { store, session, clock } = keeper;
  const tolerance = countPolicyOf(keeper);
  const count = store.find(inventoryCounts, countId)!;
  for (const line of lines) applyLine(keeper, count, tolerance, line);
  store.insert(inventoryCountCosts, { id: countId, gym_id: session.gymId });
  store.update(inventoryCounts, countId, {
    tolerance_units: tolerance.toleranceUnits,
    tolerance_value: tolerance.toleranceValue,
    applied_at: clock.iso(),
  });
  sumUp(keeper, countId);
}

/** Differences that stand: a rejected one isn't a shortage, and a recount will tell. */
const STANDING = "status IN ('AUTO_ADJUSTED', 'PENDING_APPROVAL', 'APPROVED')";

/** The count's totals and status, from its lines. A value is NULL when no difference on that side has a cost. */
function sumUp({ store }: Bookkeeper, countId: string): void {
  const { shrink_value, surplus_value, ...totals } = store.get<Record<string, number>>(
    `SELECT count(*) AS lines_total, total(status = 'MATCHED') AS lines_matched,
       total(status IN ('AUTO_ADJUSTED', 'APPROVED')) AS lines_adjusted, total(status = 'PENDING_APPROVAL') AS lines_pending,
       total(status = 'REJECTED') AS lines_rejected, total(status = 'NOT_FOUND') AS lines_not_found,
       total(iif(${STANDING}, max(0, -difference_qty), 0)) AS shrink_units,
       total(iif(${STANDING}, max(0, difference_qty), 0)) AS surplus_units,
       round(sum(-difference_value) FILTER (WHERE ${STANDING} AND difference_qty < 0), 2) AS shrink_value,
       round(sum(difference_value) FILTER (WHERE ${STANDING} AND difference_qty > 0), 2) AS surplus_value
     FROM inventory_count_lines JOIN inventory_count_line_costs USING (id) WHERE count_id = ?`,
    countId,
  )!;
  const status = totals.lines_pending ? 'PENDING_REVIEW' : 'APPLIED';
  store.update(inventoryCounts, countId, { ...totals, status });
  store.update(inventoryCountCosts, countId, { shrink_value, surplus_value });
}

/** Sales and other counts since then are taken into account: what is still missing now is taken out of the stock. */
function approve(keeper: Bookkeeper, count: Count, line: Line): RowInput<typeof inventoryCountLines> {
  const productId = line.product_id!;
  if (!isCountable(keeper, productId)) return { status: 'VOIDED' };
  const { difference, result, costs } = compare(keeper, line as CapturedLine);
  if (isOutdated(keeper, line as CapturedLine, difference)) return { status: 'VOIDED' };
  keeper.store.update(inventoryCountLineCosts, line.id, costs);
  return { ...result, status: 'APPROVED', adjustment_id: correctStock(keeper, count, productId, difference) };
}

/** All of the decisions or none. A line is decided once, so that a repeated request moves no stock again. */
export function resolveCount(keeper: Bookkeeper, count: Count, decisions: readonly Decision[]): void {
  const { store, session, clock } = keeper;
  for (const { lineId, decision, resolutionNote } of decisions) {
    const line = store.find(inventoryCountLines, lineId);
    if (line?.count_id !== count.id) throw new Refusal(404, 'Una de las diferencias no es de este conteo.');
    if (line.status !== 'PENDING_APPROVAL')
      throw new Refusal(409, 'Alguna de estas diferencias ya estaba resuelta. No se cambió nada.');
    const outcome =
      decision === 'APPROVE'
        ? approve(keeper, count, line)
        : { status: decision === 'REJECT' ? 'REJECTED' : 'RECOUNT_REQUESTED' };
    store.update(inventoryCountLines, lineId, {
      ...outcome,
      resolution_note: resolutionNote ?? null,
      resolved_by_user_id: session.userId,
      resolved_at: clock.iso(),
    });
  }
  sumUp(keeper, count.id);
  if (store.find(inventoryCounts, count.id)!.status === 'APPLIED')
    store.update(inventoryCounts, count.id, { resolved_by_user_id: session.userId, resolved_at: clock.iso() });
}
