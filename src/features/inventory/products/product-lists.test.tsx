/*
 * Checks that the product and supplier lists follow the replica, search within rows already read,
 * and survive a failing projection. The hooks run against a test replica whose rows are synced or
 * whose reads are made to fail while a list is mounted, and polling waits for the list to catch
 * up.
 */
import { expect, test } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useProveedoresQuery } from './public/suppliers';
import { useProductosQuery } from './public/use-products-query';

test.each([
  ['products', useProductosQuery],
  ['suppliers', useProveedoresQuery],
] as const)('the list of %s is live, and a search reads nothing again', async (table, useList) => {
  const { result, replica, rerender } = await renderScreenHook((globalFilter: string) => useList({ globalFilter }), {
    rows: { [table]: [{ name: 'Proteína' }, { name: 'Barra' }] },
    initialProps: '',
  });
  await expect.poll(() => result.current).toMatchObject({ data: { totalRecords: 2 }, isFetching: false });
  await rerender('proteina');
  // Checked without polling: the search must be done as soon as the hook has rendered again.
  // "proteina" also has to find the accented name.
  expect(result.current).toMatchObject({ data: { data: [{ name: 'Proteína' }] }, isFetching: false });
  await replica.sync({ [table]: [{ name: 'Proteína vegana' }] });
  // The new row matches the search still in force; "Barra" stays out, so the total is 2 and not 3.
  await expect.poll(() => result.current.data?.totalRecords).toBe(2);
});

/**
 * Defined once outside the hook, so each render passes the same object.
 */
const EXPIRED = { filters: { 'pf.caducidad': 'CADUCADO' } };

test('an expiry filter works without the projection, but not without the lots', async () => {
  const { result, replica } = await renderScreenHook(() => useProductosQuery(EXPIRED), {
    rows: {
      products: [
        { id: 'old', name: 'Yogur', current_stock: 2 },
        { id: 'fresh', name: 'Agua', current_stock: 2 },
      ],
      productBatches: [{ product_id: 'old', quantity: 2, expiration_date: '2020-01-31' }],
    },
  });
  const names = () => result.current.data?.data.map(({ name }) => name);
  // "Agua" is in stock but has no lot yet, so nothing of it can have expired.
  await expect.poll(names).toEqual(['Yogur']);
  // Takes the projection away. From here on the days come from the lots and the current stock.
  await replica.failReads('inventoryAdjustments');
  await replica.sync({ productBatches: [{ product_id: 'fresh', quantity: 2, expiration_date: '2020-01-31' }] });
  // The new lot of 2 is covered by the stock of 2, so "Agua" now counts as expired.
  await expect.poll(names).toEqual(['Agua', 'Yogur']);
  await replica.failReads('productBatches');
  // Without the lots nothing can stand in, so the list reports an error and not an empty result.
  await expect.poll(() => result.current.error?.message).toBe('No se pudieron leer los lotes de la réplica');
});
