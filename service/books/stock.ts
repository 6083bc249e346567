/** Stock movements, and the current stock that follows from them. */
import type { Pesos } from '@/common/money/cents';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import { inventoryAdjustments, productCosts, products } from '@main/powersync/tables/products.tables';
import type { Bookkeeper } from '../core/bookkeeper';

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

/** Stock below zero stays visible: something was sold whose arrival was never recorded. */
export function moveStock({ store, clock }: Bookkeeper, movement: StockMovement): void {
  const { productId, branchId, userId, quantity, type, reason, notes } = movement;
  const { gym_id, current_stock } = store.find(products, productId)!;
  const after = current_stock! + quantity;
  store.insert(inventoryAdjustments, {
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
}

/** Every product has its cost row, also without a cost: a missing one means that the viewer may not see it. */
export function storeProductCost({ store, session }: Bookkeeper, productId: string, cost?: Pesos | null): void {
  if (!store.find(productCosts, productId))
    store.insert(productCosts, { id: productId, gym_id: session.gymId, cost: cost ?? null });
  else if (cost !== undefined) store.update(productCosts, productId, { cost });
}

/** Desks find a sale's movements by this note. */
const noteOf = (saleId: string) => `sale:${saleId}`;

interface Seller {
  saleId: string;
  branchId: string;
  userId: string;
}

/** One movement for each product, however many lines name it. */
export function takeSoldGoods(keeper: Bookkeeper, { saleId, ...who }: Seller): void {
  const sold = keeper.store.all<{ productId: string; quantity: number }>(
    `SELECT p.id AS productId, SUM(d.quantity) AS quantity
     FROM sale_details d JOIN products p ON p.id = d.item_reference_id
     WHERE d.sale_id = ? AND d.item_type = 'PRODUCT' AND p.gym_id = ? AND p.is_service = 0 GROUP BY p.id`,
    saleId,
    keeper.session.gymId,
  );
  for (const { productId, quantity } of sold)
    moveStock(keeper, { ...who, productId, quantity: -quantity, type: 'SALE', reason: 'Venta', notes: noteOf(saleId) });
}

export function putBackSoldGoods(keeper: Bookkeeper, { saleId, ...who }: Seller): void {
  const taken = keeper.store.all<{ productId: string; quantity: number }>(
    `SELECT product_id AS productId, -SUM(quantity_adjustment) AS quantity FROM inventory_adjustments
     WHERE product_id IN (SELECT item_reference_id FROM sale_details WHERE sale_id = ?) AND notes = ?
     GROUP BY product_id HAVING quantity > 0`,
    saleId,
    noteOf(saleId),
  );
  for (const { productId, quantity } of taken)
    moveStock(keeper, { ...who, productId, quantity, type: 'SALE', reason: 'Venta anulada', notes: noteOf(saleId) });
}
