/** Stock movements, and the current stock that follows from them. */
import type { Pesos } from '@/common/money/cents';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import { inventoryAdjustments, productCosts, products } from '@main/powersync/tables/products.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { happenedAt, happenedAtSql } from './desk-times';

export interface StockMovement {
  productId: string;
  branchId: string;
  userId: string;
  /** Negative for what leaves. */
  quantity: number;
  type: InventoryAdjustmentType;
  reason: string;
  notes?: string | null;
}

/** The reason of a product's first movement. */
export const FIRST_STOCK = 'Existencia inicial';

/** Returns the movement's id. Stock below zero stays visible: something was sold whose arrival was never recorded. */
export function moveStock({ store, clock }: Bookkeeper, movement: StockMovement): string {
  const { productId, branchId, userId, quantity, type, reason, notes } = movement;
  const { gym_id, current_stock } = store.find(products, productId)!;
  const after = current_stock! + quantity;
  const id = store.insert(inventoryAdjustments, {
    gym_id,
    product_id: productId,
    branch_id: branchId,
    user_id: userId,
    adjustment_type: type,
    quantity_before: current_stock,
    quantity_adjustment: quantity,
    quantity_after: after,
    reason,
    notes,
    date_time: clock.iso(),
  });
  store.update(products, productId, { current_stock: after });
  return id;
}

/** What was on the shelf when the product was entered. The stock book names some branch also when the user has none. */
export function storeFirstStock(
  keeper: Bookkeeper,
  { productId, branchId, quantity }: Pick<StockMovement, 'productId' | 'quantity'> & { branchId: string | null },
): void {
  if (quantity === 0) return;
  const { store, session } = keeper;
  const anyBranch = () => store.get('SELECT id FROM "BRANCHES" WHERE gym_id = ?', session.gymId)!.id;
  moveStock(keeper, {
    productId,
    branchId: String(branchId ?? anyBranch()),
    userId: session.userId,
    quantity,
    type: 'OTHER',
    reason: FIRST_STOCK,
  });
}

/**
 * How much of a product there was at an instant, worked out from the present stock. Goods left with their sale, however
 * late it arrived here. The corrections of counts don't count as movements: a second count of the same shelf would
 * otherwise find the same goods missing again.
 */
export function stockAt({ store }: Bookkeeper, productId: string, instant: string): { stock: number; moved: number } {
  const { moved } = store.get<{ moved: number }>(
    `SELECT coalesce(sum(quantity_adjustment), 0) AS moved FROM inventory_adjustments a
     WHERE product_id = ? AND deleted_at IS NULL
       AND id NOT IN (SELECT adjustment_id FROM inventory_count_lines WHERE product_id = ? AND adjustment_id IS NOT NULL)
       AND date_time > ? AND coalesce(
         CASE WHEN notes LIKE 'sale:%' AND (quantity_adjustment < 0 OR adjustment_type = 'CORRECTION') THEN
         ${happenedAtSql('substr(a.notes, 6)', '(SELECT created_at FROM sales s WHERE s.id = substr(a.notes, 6))')}
         END, date_time) > ?`,
    productId,
    productId,
    instant,
    instant,
  )!;
  return { stock: store.find(products, productId)!.current_stock! - moved, moved };
}

/**
 * Whether a count from after this instant has settled the stock. `applied_at` guards against a desk whose clock is ahead.
 */
export const isSettledSince = ({ store, session }: Bookkeeper, productId: string, instant: string): boolean =>
  store.get(
    `SELECT 1 FROM inventory_count_lines l JOIN inventory_counts c ON c.id = l.count_id
     WHERE l.gym_id = ? AND l.product_id = ? AND ${happenedAtSql('l.id', 'l.counted_at')} > ? AND c.applied_at > ?
       AND l.status IN ('MATCHED', 'AUTO_ADJUSTED', 'APPROVED')`,
    session.gymId,
    productId,
    instant,
    instant,
  ) !== undefined;

/** Every product has its cost row, also without a cost: a missing one means that the viewer may not see it. */
export function storeProductCost({ store, session }: Bookkeeper, productId: string, cost?: Pesos | null): void {
  if (!store.find(productCosts, productId))
    store.insert(productCosts, { id: productId, gym_id: session.gymId, cost: cost ?? null });
  else if (cost !== undefined) store.update(productCosts, productId, { cost });
}

/**
 * What a delivery cost, given with its adjustment, says little of the others on the shelf: a free piece would take away the
 * value of all of them. It only fills a missing cost.
 */
export function fillMissingCost(keeper: Bookkeeper, productId: string, cost: Pesos | null): void {
  const known = keeper.store.find(productCosts, productId)?.cost;
  if (usableUnitCost(known) === null && usableUnitCost(cost) !== null) storeProductCost(keeper, productId, cost);
}

/** Desks find a sale's movements by this note. */
const noteOf = (saleId: string) => `sale:${saleId}`;

interface Seller {
  saleId: string;
  branchId: string;
  userId: string;
}

/**
 * One movement for each product, however many lines name it. A count may have found the goods gone before the sale arrived
 * from an offline desk: the stock is right already, and a second movement keeps it so.
 */
export function takeSoldGoods(keeper: Bookkeeper, { saleId, soldAt, ...who }: Seller & { soldAt: string }): void {
  const sold = keeper.store.all<{ productId: string; quantity: number }>(
    `SELECT p.id AS productId, SUM(d.quantity) AS quantity
     FROM sale_details d JOIN products p ON p.id = d.item_reference_id
     WHERE d.sale_id = ? AND d.item_type = 'PRODUCT' AND p.gym_id = ? AND p.is_service = 0 GROUP BY p.id`,
    saleId,
    keeper.session.gymId,
  );
  for (const { productId, quantity } of sold) {
    const goods = { ...who, productId, notes: noteOf(saleId) };
    moveStock(keeper, { ...goods, quantity: -quantity, type: 'SALE', reason: 'Venta' });
    if (isSettledSince(keeper, productId, happenedAt(keeper, saleId, soldAt)))
      moveStock(keeper, { ...goods, quantity, type: 'CORRECTION', reason: 'Venta ya descontada por un conteo' });
  }
}

export function putBackSoldGoods(keeper: Bookkeeper, { saleId, ...who }: Seller): void {
  const taken = keeper.store.all<{ productId: string; quantity: number }>(
    `SELECT product_id AS productId, -SUM(quantity_adjustment) AS quantity FROM inventory_adjustments
     WHERE product_id IN (SELECT item_reference_id FROM sale_details WHERE sale_id = ?) AND notes = ?
       AND adjustment_type = 'SALE'
     GROUP BY product_id HAVING quantity > 0`,
    saleId,
    noteOf(saleId),
  );
  for (const { productId, quantity } of taken)
    moveStock(keeper, { ...who, productId, quantity, type: 'SALE', reason: 'Venta anulada', notes: noteOf(saleId) });
}
