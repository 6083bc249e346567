import { expect, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useResolverLote } from './public/product-batches';

test('a withdrawn lot moves the stock first, under the same key however often it is tried', async () => {
  for (const method of ['error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  const { result, replica } = await renderScreenHook(useResolverLote, {
    rows: { productBatches: [{ id: 'l', product_id: 'p', status: 'ACTIVE' }] },
  });
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const batch = { id: 'l', productId: 'p', productName: 'Agua' };
  const withdraw = () => result.current.mutateAsync({ batch, action: { type: 'remove', quantity: 3 } });

  await expect(withdraw()).rejects.toThrow('puede que el stock sí se haya retirado');
  expect(await replica.rows('productBatches')).toMatchObject([{ status: 'ACTIVE', resolution_type: null }]);

  fetched.mockResolvedValueOnce(new Response('{}'));
  await withdraw();
  expect(await replica.rows('productBatches')).toMatchObject([
    { status: 'RESOLVED', resolution_type: 'REMOVED_EXPIRED' },
  ]);
  const [first, second] = fetched.mock.calls.map(([, request]) => ({
    key: new Headers(request!.headers).get('Idempotency-Key'),
    body: JSON.parse(request!.body as string) as unknown,
  }));
  expect(first).toMatchObject({
    key: expect.any(String),
    body: { quantity: -3, adjustmentType: 'EXPIRATION', branchId: 'b1' },
  });
  expect(second).toEqual(first);
});
