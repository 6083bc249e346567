import { expect, test } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useProveedoresQuery } from './public/suppliers';
import { useProductosQuery } from './public/use-products-query';

test.each([
  ['products', useProductosQuery],
  ['suppliers', useProveedoresQuery],
] as const)('the list of %s is live, and a search reads nothing again', async (table, useList) => {
  const { result, replica, rerender } = await renderScreenHook((globalFilter: string) => useList({ globalFilter }), {
    rows: { [table]: [{ name: 'Agua' }, { name: 'Barra' }] },
    initialProps: '',
  });
  await expect.poll(() => result.current).toMatchObject({ data: { totalRecords: 2 }, isFetching: false });
  await rerender('agua');
  expect(result.current).toMatchObject({ data: { data: [{ name: 'Agua' }] }, isFetching: false });
  await replica.sync({ [table]: [{ name: 'Agua mineral' }] });
  await expect.poll(() => result.current.data?.totalRecords).toBe(2);
});
