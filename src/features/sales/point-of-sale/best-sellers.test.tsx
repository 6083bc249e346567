/*
 * Checks that the sales page waits for the ranking before it draws its tiles, and doesn't reorder
 * them afterwards. The test holds back the ranking's query while the catalogue loads, then
 * releases it, and later syncs a sale that would turn the order round. An observer records each
 * order that reaches the page, so even a brief wrong one fails the test.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { deferred } from '@/common/testing/deferred';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import { SalesPage } from './sales-page';

const product = { sale_price: 20, current_stock: 9 };

const sold = (item_reference_id: string, quantity: number): TestRows => {
  const [id, created_at] = [`sale of ${item_reference_id}`, new Date().toISOString()];
  return {
    salesPublic: [{ id, status: 'COMPLETED' }],
    saleDetailsPublic: [{ sale_id: id, created_at, item_type: 'PRODUCT', item_reference_id, quantity }],
  };
};

test('the tiles are drawn in the order of the sales at once, and stay where they are', async () => {
  const replica = await openTestReplica({
    products: [
      { ...product, id: 'water', name: 'Agua' },
      { ...product, id: 'bar', name: 'Barra' },
    ],
    ...sold('bar', 5),
  });
  const { query } = replica.adapter;
  const ranking = deferred<void>();
  // Only queries that name the ranking's table wait; the catalogue's pass straight through.
  replica.adapter.query = async (sql, params) => {
    if (sql.includes('sale_details_public')) await ranking.promise;
    return query(sql, params);
  };
  // A set keeps one entry for each distinct order, however often the page changes.
  const orders = new Set<string>();
  new MutationObserver(() => {
    const tiles = [...document.querySelectorAll('[data-tile]')];
    if (tiles.length > 0) orders.add(tiles.map((tile) => tile.getAttribute('aria-label')).join());
  }).observe(document.body, { subtree: true, childList: true });

  const { cache } = await renderScreen(<SalesPage />, { replica });
  await expect.poll(() => cache.getQueryData(productsQueryKeys.CATALOG)).toMatchObject({ success: true });
  // Gives the page a frame in which to draw too early, which the observer would record.
  await new Promise(requestAnimationFrame);
  ranking.resolve();
  await expect.element(page.getByRole('button', { name: 'Barra', exact: true })).toBeVisible();

  // Water now leads by 9 to 5, so a page that followed the new ranking would add "Agua,Barra" to
  // the set.
  await replica.sync(sold('water', 9));
  await cache.refetchQueries({ queryKey: ['sales', 'product-sales-ranking'] });
  await new Promise(requestAnimationFrame);
  expect([...orders]).toEqual(['Barra,Agua']);
});
