import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { now } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const cashier = as('cashier');
const owner = as('owner');
const { branchId } = cashier;

test('a count is compared with the stock; a difference waits for approval', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Botanas' });
  const productId = randomUUID();
  await owner.call('POST /products', {
    id: productId,
    name: 'Barra',
    sku: 'B-1',
    categoryId,
    salePrice: 45,
    currentStock: 8,
  });
  const countedLine = (countedQty?: number) => ({ id: randomUUID(), productId, countedQty, countedAt: now() });
  const lines = [countedLine(8), countedLine(6), countedLine()];
  const count = { id: randomUUID(), branchId, scope: 'SPOT', startedAt: now(), submittedAt: now(), lines };
  expect((await cashier.call('POST /inventory-counts', count)).body).toMatchObject({
    status: 'PENDING_REVIEW',
    linesMatched: 1,
  });
  expect(
    store.all('SELECT status, difference_qty FROM inventory_count_lines WHERE count_id = ? ORDER BY rowid', count.id),
  ).toEqual([
    { status: 'MATCHED', difference_qty: 0 },
    { status: 'PENDING_APPROVAL', difference_qty: -2 },
    { status: 'NOT_FOUND', difference_qty: null },
  ]);
});
