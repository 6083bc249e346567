/*
 * Checks that withdrawing a lot stays correct when it fails halfway. The hook sends a stock
 * adjustment to the server and then closes the lot in the replica, so either step can fail alone.
 * Each test breaks one step by replacing `fetch` or stopping replica writes, tries again, and
 * looks at the quantity, the requests or the stored lot. What matters is that a retry never takes
 * the stock out twice.
 */
import { expect, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useResolverLote } from './public/product-batches';

test('a withdrawn lot moves the stock first, under the same key however often it is tried', async () => {
  for (const method of ['error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  const { result, replica } = await renderScreenHook(useResolverLote, {
    rows: { productBatches: [{ id: 'l', product_id: 'p', status: 'ACTIVE' }] },
  });
  // A `TypeError` is what `fetch` gives when the connection fails. It does not tell whether the
  // request arrived, hence the careful wording of the message expected below.
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  const batch = { id: 'l', productId: 'p', productName: 'Agua' };
  const withdraw = () => result.current.mutateAsync({ batch, action: { type: 'remove', quantity: 3 } });

  await expect(withdraw()).rejects.toThrow('puede que el stock sí se haya retirado');
  // The lot must stay open while the stock movement is uncertain, or nobody could try again.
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
  // Withdrawing 3 is sent as an adjustment of -3.
  expect(first).toMatchObject({
    key: expect.any(String),
    body: { quantity: -3, adjustmentType: 'EXPIRATION', branchId: 'b1' },
  });
  // Key and body must both match, since the same key with another body is refused by the server.
  expect(second).toEqual(first);
});

test('a lot that was withdrawn but not closed is only closed by the next attempt', async () => {
  vi.spyOn(console, 'debug').mockReturnValue();
  const { result, replica } = await renderScreenHook(useResolverLote, {
    rows: { productBatches: [{ id: 'half', product_id: 'p', status: 'ACTIVE' }] },
  });
  // Builds a new response for each call, because the body of a response can be read only once.
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}'));
  const resolve = (action: Parameters<typeof result.current.mutateAsync>[0]['action']) =>
    result.current.mutateAsync({ batch: { id: 'half', productId: 'p', productName: 'Agua' }, action });
  // The stock request still succeeds, and only closing the lot fails.
  replica.failWrites();
  await expect(resolve({ type: 'remove', quantity: 3 })).rejects.toThrow('No se pudo resolver el lote');
  replica.repair();
  // Asks for 2 but gets 3, the quantity that already left the stock in the first attempt.
  expect(await resolve({ type: 'remove', quantity: 2 })).toBe(3);
  // The one request is that of the first attempt; the second only wrote to the replica.
  expect(fetched).toHaveBeenCalledOnce();
  expect(await replica.rows('productBatches')).toMatchObject([{ resolution_type: 'REMOVED_EXPIRED' }]);
});

test('an attempt whose answer was lost and that arrived all the same is the one that counts', async () => {
  for (const method of ['error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
  const { result } = await renderScreenHook(useResolverLote, {
    rows: { productBatches: [{ id: 'lost', product_id: 'p', status: 'ACTIVE' }] },
  });
  const withdraw = (quantity: number) =>
    result.current.mutateAsync({
      batch: { id: 'lost', productId: 'p', productName: 'Agua' },
      action: { type: 'remove', quantity },
    });
  // The server's answer to a known key with another body. Here it proves that the first request
  // arrived.
  const reused = { message: 'Idempotency-Key reused with a different payload. Use a new key for a new request.' };
  vi.spyOn(globalThis, 'fetch')
    .mockRejectedValueOnce(new TypeError('Failed to fetch'))
    .mockResolvedValueOnce(Response.json(reused, { status: 409 }));
  await expect(withdraw(3)).rejects.toThrow('puede que el stock sí se haya retirado');
  // The changed quantity goes out under the key of the first attempt, so the server refuses it,
  // and the message explains why.
  await expect(withdraw(2)).rejects.toThrow('El intento anterior sí llegó al servidor');
  // From now on the first attempt counts: 2 is asked for, and 3 is reported.
  expect(await withdraw(2)).toBe(3);
});
