/*
 * Runs the hook against the real `restConCodigo` with only `fetch` replaced, so a reply travels
 * the whole way: status and body, envelope, thrown error. `mountAction` mounts the hook once per
 * test; its `run` sets the next reply and presses once, and `keys` reads back which
 * "Idempotency-Key" each order request carried. The key store lives in the mounted hook, so the
 * order of the runs within a test decides which key comes next. Most expectations compare the
 * error's text and certainty, the number of requests or the pattern of keys.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { setPreviewLabel } from '../preview/preview-writes';
import { renderScreenHook } from '../testing/render-screen';
import { restConCodigo } from './rest-calls';
import type { ErrorDelServidor } from './server-error';
import { type ServerActionOptions, useServerAction } from './use-server-action';

beforeEach(() => {
  for (const method of ['warn', 'error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
});

/** A status, with a message or not; or a connection that breaks. */
type Reply = number | [number, string] | 'broken';

/**
 * `options` is spread last, so a test can replace any default, `send` included. Without
 * `targetOf`, all inputs share one target.
 */
async function mountAction(options: Partial<ServerActionOptions<string, unknown>> = {}) {
  const { result, act } = await renderScreenHook(() =>
    useServerAction({
      send: (id: string, key) => restConCodigo('post', `/orders/${id}/approve`, undefined, 'Failed to approve', key),
      mayHaveHappened: 'el pedido sí se haya aprobado',
      ...options,
    }),
  );
  const fetched = vi.spyOn(globalThis, 'fetch');
  // Starts online whatever the test environment reports; `setOnline` later changes this same spy.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
  return {
    result,
    /** Resolves to the error, or to null. */
    run(reply: Reply, id = 'p1') {
      // Replaces the reply for every later fetch, also that of a run still under way. Runs that
      // overlap must therefore use the same reply, as they do below.
      fetched.mockImplementation(async () => {
        if (reply === 'broken') throw new TypeError('Failed to fetch');
        // 502 becomes [502] and a pair stays a pair. Without a message, `JSON.stringify` drops the
        // undefined field and the body is {}.
        const [status, message] = [reply].flat() as [number, string?];
        return new Response(JSON.stringify({ message }), { status });
      });
      // Both outcomes resolve, so that `Promise.all` can collect a refusal beside a success.
      return result.current.mutateAsync(id).then(
        () => null,
        (error: ErrorDelServidor) => error,
      );
    },
    // A 401 may also have the token renewed: the tests that run beside this one share the window's storage.
    keys: () =>
      fetched.mock.calls
        .filter(([address]) => (address as string).includes('/orders/'))
        .map(([, request]) => new Headers(request?.headers).get('Idempotency-Key')),
    // The value changes before the event goes out, so a listener that reads `navigator.onLine`
    // finds the new state.
    setOnline(isOnline: boolean) {
      online.mockReturnValue(isOnline);
      return act(() => void window.dispatchEvent(new Event(isOnline ? 'online' : 'offline')));
    },
  };
}

/**
 * Contains the `mayHaveHappened` text from `mountAction`; the two must change together.
 */
const UNCERTAIN =
  'No hubo respuesta del servidor: puede que el pedido sí se haya aprobado. Revisa antes de reintentar.';

// The server's own Spanish reason is kept, while standard English texts give way to the status
// number. After a 502 or a broken connection nobody knows whether the order was approved, hence
// `incierto`.
test.each<[Reply, string, boolean]>([
  [[409, 'El pedido ya se cerró'], 'El pedido ya se cerró', false],
  [[422, 'Unprocessable Entity'], 'El servidor respondió con el error 422.', false],
  [[404, 'Cannot POST /orders/p1/approve'], 'El servidor respondió con el error 404.', false],
  [[502, 'Bad Gateway'], UNCERTAIN, true],
  ['broken', UNCERTAIN, true],
])('the reply %j is thrown in Spanish; only an uncertain one invalidates', async (reply, message, incierto) => {
  const invalidate = vi.fn();
  const { run } = await mountAction({ invalidate });
  expect(await run(reply)).toMatchObject({ message, incierto });
  expect(invalidate).toHaveBeenCalledTimes(incierto ? 1 : 0);
});

test('a feature has its own texts, but the "Ver como" refusal keeps its text and is certain', async () => {
  // `explain` returns undefined for 409, which falls back to the server's message. For 504 it
  // changes the text only: the certainty still comes from the reply.
  const { run, keys } = await mountAction({ explain: (error) => (error.status === 409 ? undefined : 'Texto propio') });
  expect(await run(504)).toMatchObject({ message: 'Texto propio', incierto: true });
  expect(await run([409, 'Ya se cerró'])).toMatchObject({ message: 'Ya se cerró' });

  setPreviewLabel('Cajero');
  // The label is shared by the whole module, so it must be cleared even when an expectation fails.
  onTestFinished(() => setPreviewLabel(null));
  expect(await run(200)).toMatchObject({ message: expect.stringContaining('como «Cajero»'), incierto: false });
  // Two requests for three runs: the one under "Ver como" was refused before any fetch.
  expect(keys()).toHaveLength(2);
});

test.each([true, false])('offline with blockOffline %s', async (blockOffline) => {
  const { result, run, keys, setOnline } = await mountAction({ blockOffline });
  await setOnline(false);
  expect(result.current.blocked).toBe(blockOffline);
  // Read after going offline, because the refusal must show the same text as the disabled button.
  const refusal = expect.objectContaining({ message: result.current.reason, incierto: false });
  expect(await run(200)).toEqual(blockOffline ? refusal : null);
  expect(keys()).toHaveLength(blockOffline ? 0 : 1);
});

/** Equal keys get equal numbers. */
const pattern = (keys: (string | null)[]) => keys.map((key) => key && [...new Set(keys)].indexOf(key) + 1);

// Traced for `kept`: the broken connection and the 502 leave key 1 in place, and the 409 still
// carries it but settles it. The 504 gets key 2, the first 200 repeats and settles it, and the
// last 200 gets key 3.
test.each<[ServerActionOptions<string, unknown>['key'], unknown[]]>([
  ['fresh', [1, 2, 3, 4, 5, 6]],
  ['kept', [1, 1, 1, 2, 2, 3]],
  [(id) => `aprobar:${id}`, [1, 1, 1, 1, 1, 1]],
  ['none', [null, null, null, null, null, null]],
])('the key mode %s', async (key, expected) => {
  const { run, keys } = await mountAction({ key });
  for (const reply of ['broken', 502, 409, 504, 200, 200] as const) await run(reply);
  expect(pattern(keys())).toEqual(expected);
});

test.each([401, 429])(
  'a kept key outlives the status %d, which says nothing about the earlier attempt',
  async (status) => {
    const { run, keys } = await mountAction({ key: 'kept' });
    // The status in second place is a refusal, yet key 1 goes on to the first 200. Only that
    // success drops it, so the last run gets key 2.
    for (const reply of ['broken', status, 200, 200] as const) await run(reply);
    expect(pattern(keys())).toEqual([1, 1, 1, 2]);
  },
);

test("a kept key outlives a press while offline and another target's answer", async () => {
  const { run, keys, setOnline } = await mountAction({ key: 'kept', targetOf: (id) => id });
  await run('broken');
  await setOnline(false);
  // Sends nothing, so it adds no entry to `keys`, and it must not drop p1's key either.
  await run(200);
  await setOnline(true);
  // A certain answer, but it settles only p2's key; the next run for p1 still carries key 1.
  await run(409, 'p2');
  await run(200);
  expect(pattern(keys())).toEqual([1, 2, 1]);
});

test('changed input under a kept key whose first attempt arrived is explained in Spanish, and invalidates', async () => {
  const invalidate = vi.fn();
  const { run } = await mountAction({ key: 'kept', invalidate });
  await run('broken');
  const reused = 'Idempotency-Key reused with a different payload. Use a new key for a new request.';
  // Without `targetOf`, p2 falls under the same target as p1 and so repeats its key with other
  // data.
  expect((await run([409, reused], 'p2'))?.message).toMatch(/^El intento anterior sí llegó al servidor/);
  // Once for the broken connection and once for the reused key.
  expect(invalidate).toHaveBeenCalledTimes(2);
});

test('while it runs, the same request shares the outcome and a different one is refused', async () => {
  const onSuccess = vi.fn();
  const { run, keys } = await mountAction({ onSuccess });
  // The first two have equal input and share one request. The third has other input under the same
  // target, so it is refused rather than queued.
  const outcomes = await Promise.all([run(200), run(200), run(200, 'p2')]);
  expect(outcomes).toMatchObject([null, null, { code: 'STILL_RUNNING' }]);
  expect(keys()).toHaveLength(1);
  expect(onSuccess).toHaveBeenCalledOnce();
});

test('different targets run side by side', async () => {
  const { run, keys } = await mountAction({ targetOf: (id) => id });
  // Here p2 is a target of its own and gets its own request; the two for p1 still share one, which
  // makes two in all.
  expect(await Promise.all([run(200), run(200), run(200, 'p2')])).toEqual([null, null, null]);
  expect(keys()).toHaveLength(2);
});
