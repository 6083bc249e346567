/*
 * Checks what the remote sales service sends and how it reports failures, with fetch replaced by a
 * mock. Tests queue the answers they need; once the queue is used up, a call fails as it would
 * without a network. The requests recorded by the mock then show what was sent, or that nothing
 * was.
 */
import { beforeEach, expect, type MockInstance, onTestFinished, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult } from '@main/bridge/envelope';
import { salesRemoteService } from './public/sales-remote-service';
import { cancelSale } from './public/use-cancel-sale';

let requests: MockInstance<typeof fetch>;
/**
 * Answers are used up in the order given, one per request.
 */
const answers = (...given: [status: number, message: unknown][]) => {
  for (const [status, message] of given)
    requests.mockResolvedValueOnce(new Response(JSON.stringify({ message }), { status }));
};
const sent = () => requests.mock.calls.map(([, options]) => JSON.parse(options!.body as string) as unknown);

beforeEach(() => {
  for (const level of ['debug', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // The fallback when no answer is queued, so no test reaches a real network.
  requests = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'));
});

test('a cancellation sends only what was asked for, and its failure tells the cases apart', async () => {
  // Three answers for four requests: the last cancellation meets the network failure.
  answers([200, 'ok'], [200, 'ok'], [422, ['Sin turno', 'abierto']]);
  await salesRemoteService.cancel('a/b');
  await salesRemoteService.cancel('a', 'Se arrepintió', true);
  expect(requests.mock.calls[0]![0]).toMatch(/\/sales\/a%2Fb\/cancel$/);
  expect(sent()).toEqual([{}, { reason: 'Se arrepintió', cancelReservations: true }]);

  const codeAndText = async () => {
    const answer = await salesRemoteService.cancel('a', 'x');
    // A success yields true, which can't equal the expected pair, so it fails the test.
    return answer.success || [answer.error.code, answer.error.message];
  };
  expect(await codeAndText()).toEqual(['422', 'Sin turno, abierto']);
  expect(await codeAndText()).toEqual(['NETWORK_ERROR', expect.stringContaining('No hay conexión')]);

  const calls = requests.mock.calls.length;
  setPreviewLabel('Caja');
  expect(await codeAndText()).toEqual(['PREVIEW_WRITE_BLOCKED', expect.any(String)]);
  // The label outlives the call, so it is cleared before other tests write.
  setPreviewLabel(null);
  expect(requests).toHaveBeenCalledTimes(calls);
});

test('nothing is cancelled while earlier changes of this computer stay behind', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Whatever is asked, one row comes back, which reads as changes still waiting.
  registerReplicaAdapter({ query: async () => okResult([{ 1: 1 }]) } as unknown as PowerSyncAdapter);
  // Awaited together because the fake clock has to advance while the cancellation is still
  // waiting.
  await Promise.all([
    expect(cancelSale({ id: 'a' })).resolves.toMatchObject({
      error: { message: expect.stringContaining('la venta NO se anuló') },
    }),
    vi.advanceTimersByTimeAsync(10_000),
  ]);
  expect(requests).not.toHaveBeenCalled();
});

test('a sale is sent again only when its folio was taken, and as a new request', async () => {
  // The first sale uses two answers; the second gets a 409 that does not mention the folio and is
  // not repeated.
  answers([409, 'El Folio V-000012 ya existe'], [201, 'ok'], [409, 'Ya existe']);
  expect(await salesRemoteService.create({ total: 1 })).toMatchObject({ success: true });
  expect(await salesRemoteService.create({ total: 2 })).toMatchObject({ success: false, error: { code: '409' } });
  const keys = requests.mock.calls.map(([, options]) => new Headers(options!.headers).get('Idempotency-Key'));
  expect(sent()).toEqual([{ total: 1 }, { total: 1 }, { total: 2 }]);
  // Three requests, three keys: the repeated sale does not reuse its first one.
  expect(new Set(keys).size).toBe(3);
});
