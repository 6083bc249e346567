/** What moves goods besides the till: corrections, losses that nobody writes down, lots that expire, and counts. */
import { randomUUID } from 'node:crypto';
import { expect } from 'vitest';
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { productBatchesLocalService } from '@/features/inventory/products/product-batches-local-service';
import { productsRemoteService } from '@/features/inventory/products/public/products-remote-service';
import { inventoryCountsLocalWriter } from '@/features/stock/counts/records/count-writer';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import type { Gym, Turn } from '../gym';
import type { Product } from '../records';
import { press } from './press';

/** Moves the goods on the shelf if the backend has booked it. However often the button was pressed, it is booked once. */
async function adjust(
  { gym, desk }: Turn,
  product: Product,
  quantity: number,
  adjustmentType: InventoryAdjustmentType,
  key?: string,
): Promise<boolean> {
  // A fresh text for each call marks the adjustment, so that its row can be found in the backend
  // even if no answer came.
  const notes = randomUUID();
  const who = { userId: desk.person.userId, branchId: gym.branchId };
  // The result is ignored because the books below decide. Without a key from the caller, press
  // draws one and uses it for all of its attempts.
  await press(
    (sameKey) =>
      productsRemoteService.updateStock(
        product.id,
        { quantity, adjustmentType, reason: 'Prueba', notes, ...who },
        sameKey,
      ),
    key,
  );
  const booked = gym.store.all(
    'SELECT quantity_adjustment AS quantity FROM inventory_adjustments WHERE notes = ?',
    notes,
  );
  if (booked.length === 0) return false;
  // One row with the exact quantity proves that repeated presses were booked once; a second row
  // would fail here.
  expect(booked).toEqual([{ quantity }]);
  // The quantity carries its sign, so -3 lowers the shelf and 12 raises it.
  product.left += quantity;
  return true;
}

/**
 * Corrects a random product by a fixed choice of amounts. Negative ones are booked as damage, so
 * -3 is DAMAGE and 2 is OTHER.
 */
export async function adjustStock(turn: Turn): Promise<void> {
  const { gym, random } = turn;
  const quantity = random.pick([-3, -1, 2, 12]);
  await adjust(turn, random.pick(gym.shelf), quantity, quantity < 0 ? 'DAMAGE' : 'OTHER');
}

/** Nobody notices until the next count. */
export async function losePieces({ gym, random }: Turn): Promise<void> {
  // Changes only what really stands on the shelf and sends nothing, so the recorded stock is one
  // too high from here on. The flag marks the product as one whose figures may differ.
  const product = random.pick(gym.shelf);
  product.left -= 1;
  product.hasLosses = true;
}

/**
 * Takes a whole active lot out of stock and then closes it. A lot of 8 pieces is booked as -8.
 */
export async function withdrawLot(turn: Turn): Promise<void> {
  const { gym, desk, random } = turn;
  const lots = await desk.rows<{ id: string; product_id: string; quantity: number }>(
    `SELECT id, product_id, quantity FROM product_batches WHERE status = 'ACTIVE' AND deleted_at IS NULL ORDER BY id`,
  );
  if (lots.length === 0) return;
  const { id, product_id, quantity } = random.pick(lots);
  const product = gym.shelf.find((one) => one.id === product_id)!;
  // The key is built from the lot's id, so a later withdrawal of the same lot repeats the same
  // request. The lot is resolved only after the stock has moved; otherwise it would be closed with
  // its pieces still counted.
  if (!(await adjust(turn, product, -quantity, 'EXPIRATION', `retirar:lote:${id}`))) return;
  const resolution = { resolutionType: 'REMOVED_EXPIRED' as const, resolvedBy: desk.person.userId };
  unwrapApiResponse(await productBatchesLocalService.resolve(id, resolution), '');
}

/** The counter writes down what really stands on the shelf. */
export async function countProducts(
  { gym, desk }: Pick<Turn, 'gym' | 'desk'>,
  products: readonly Product[],
): Promise<void> {
  // The expected figures come from the desk's copy, as the counter would see them, and may differ
  // from the shelf.
  const stock = await desk.rows<{ id: string; current_stock: number }>('SELECT id, current_stock FROM products');
  const expected = new Map(stock.map(({ id, current_stock }) => [id, current_stock]));
  const now = new Date().toISOString();
  const count = {
    countId: randomUUID(),
    branchId: gym.branchId,
    scope: 'SPOT' as const,
    scopeRefId: null,
    startedAt: now,
    submittedAt: now,
    cashSessionId: null,
    plannedCount: products.length,
    notes: null,
  };
  // Sends the real quantity beside the recorded one. If 10 are recorded and one was lost, the line
  // says 9 counted and 10 expected, and the backend sees a difference of one. Each product must be
  // known to the desk.
  const lines = products.map(({ id: productId, left }) => ({
    id: randomUUID(),
    productId,
    countedQty: left,
    notFound: false,
    firstCountedQty: null,
    expectedQty: expected.get(productId)!,
    countedAt: now,
    abcClass: null,
    selectionReason: null,
    reason: null,
    reasonNote: null,
  }));
  unwrapApiResponse(await inventoryCountsLocalWriter.submitCount({ ...count, lines }), '');
}

/**
 * A spot count of one to three different products.
 */
export const countSome = (turn: Turn) =>
  countProducts(turn, turn.random.shuffled(turn.gym.shelf).slice(0, turn.random.int(1, 3)));

const counts = createApiClient('/inventory-counts');

/** Approves every difference that the backend has left open. */
export async function approveDifferences({ store }: Gym): Promise<void> {
  // Read from the backend's store, in the order in which the lines were inserted, so that lines
  // the desk has not yet received are approved too.
  const open = store.all<{ lineId: string; countId: string }>(
    `SELECT id AS lineId, count_id AS countId FROM inventory_count_lines WHERE status = 'PENDING_APPROVAL' ORDER BY rowid`,
  );
  // Each line is resolved by a request of its own with its own key. A refusal by the server ends
  // the attempts for that line, and the loop goes on to the next.
  for (const { lineId, countId } of open)
    await press((key) =>
      restCall(counts, 'post', pathOf(countId, '/resolve'), { decisions: [{ lineId, decision: 'APPROVE' }] }, '', key),
    );
}
