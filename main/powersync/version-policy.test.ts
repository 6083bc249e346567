/*
 * Checks the order of versions, the verdict drawn from one policy, and the running service with
 * its store, polling and time limits. The service tests share a mocked `fetch`, a store kept in a
 * variable and fake timers, all set anew before each test. The service measures ages with
 * `performance.now`, so the fake clock has to move that too.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { compararVersiones } from './compare-versions';
import { iniciarPoliticaDeVersion, veredictoDeVersion, type PoliticaDelCliente } from './version-policy';

const VERSION = '1.0.0-rc.20';

test('versions from old to new', () => {
  const ordered = ['0.9', '1.0.0-2', '1.0.0-10', '1.0.0-alpha', '1.0.0-rc.9', VERSION, '1.0.0-rc.20.1', 'v1', '1.0.1'];
  // Compares every pair in both directions, so the sign must match the distance in the list:
  // `1.0.0-2` against `1.0.0-10` gives -1, as numbers and not as text.
  for (const [i, a] of ordered.entries())
    for (const [j, b] of ordered.entries())
      expect([a, b, Math.sign(compararVersiones(a, b))]).toEqual([a, b, Math.sign(i - j)]);
  expect(compararVersiones(' V1.2 ', '1.2.0+7')).toBe(0);
  // NaN is not below 0, so a version that can't be read never blocks the desk.
  for (const text of ['', '1.x', '1.2.3.4', 'latest']) expect(compararVersiones(text, '1.0.0')).toBeNaN();
});

test('what a minimum version means', () => {
  const verdict = (minVersion: string | null, nivel: string) => veredictoDeVersion({ minVersion, nivel }, VERSION);
  // An unknown level falls back to a mere notice, so a misspelt one can't stop uploads.
  expect(verdict('1.0.0', 'bloquear')).toMatchObject({ puedeEscribir: true, bloqueoTotal: false, nivel: 'avisar' });
  expect(verdict('1.0.0', 'bloquear-escrituras')).toMatchObject({ puedeEscribir: false, bloqueoTotal: false });
  expect(verdict('1.0.0', 'bloquear-todo')).toMatchObject({
    puedeEscribir: false,
    bloqueoTotal: true,
    aviso: expect.stringContaining('(1.0.0-rc.20) ya no puede usarse: la mínima es 1.0.0.'),
  });
  // No minimum, an unreadable one, and one that equals the running version.
  for (const none of [verdict(null, 'bloquear-todo'), verdict('pronto', 'bloquear-todo'), verdict(VERSION, 'avisar')])
    expect(none).toMatchObject({ puedeEscribir: true, aviso: null, nivel: null });
});

let stored: string | null = null;
const almacen = { leer: async () => stored, escribir: async (text: string) => void (stored = text) };
const health = vi.fn<() => Promise<Response>>();
/**
 * Builds a new response for each call, since a body can be read only once.
 */
const serves = (clientPolicy: PoliticaDelCliente) =>
  health.mockImplementation(async () => Response.json({ status: 'ok', clientPolicy }));
const paused = vi.fn();
const start = () =>
  iniciarPoliticaDeVersion({ apiUrl: 'http://api', version: VERSION, almacen, onUploadsPaused: paused });

beforeEach(() => {
  stored = null;
  health.mockReset();
  paused.mockReset();
  vi.stubGlobal('fetch', health);
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('the last policy holds after a restart without network, from the first upload on', async () => {
  serves({ minVersion: '2.0.0', nivel: 'bloquear-escrituras' });
  expect((await start().esperarVeredictoDeVersion()).puedeEscribir).toBe(false);

  // From here on only the stored policy can give the verdict.
  health.mockRejectedValue(new TypeError('fetch failed'));
  const restarted = start();
  expect((await restarted.esperarVeredictoDeVersion()).puedeEscribir).toBe(false);
  expect(restarted.veredictoActual()).toMatchObject({ minVersion: '2.0.0' });

  serves({ minVersion: null, nivel: 'avisar' });
  // Exactly the pause after a failed fetch; any sooner, the refresh would answer from the old
  // policy.
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await restarted.refrescarPoliticaDeVersion()).puedeEscribir).toBe(true);
});

test('a pause of uploads is reported when it begins, not again after a restart', async () => {
  serves({ minVersion: '2.0.0', nivel: 'avisar' });
  const policy = start();
  const reportsAfter = async (nivel: string) => {
    serves({ minVersion: '2.0.0', nivel });
    // One poll interval, so each step fetches the level just served.
    await vi.advanceTimersByTimeAsync(120_000);
    return paused.mock.calls.length;
  };
  expect(await reportsAfter('avisar')).toBe(0);
  expect(await reportsAfter('bloquear-escrituras')).toBe(1);
  // Uploads were already paused, so a stricter level is no new beginning.
  expect(await reportsAfter('bloquear-todo')).toBe(1);
  policy.stop();
  start();
  // The restarted service loads the stored block before it fetches, and so sees no change.
  expect(await reportsAfter('bloquear-todo')).toBe(1);
});

test('the service is asked once a minute at most, sooner only after a failure', async () => {
  serves({ minVersion: null, nivel: 'avisar' });
  const policy = start();
  const ask = async (laterMs: number) => {
    await vi.advanceTimersByTimeAsync(laterMs);
    await policy.refrescarPoliticaDeVersion();
    return health.mock.calls.length;
  };
  // Joins the fetch that the start began, so the count stays at one.
  expect(await ask(0)).toBe(1);
  expect(await ask(59_000)).toBe(1);
  health.mockRejectedValueOnce(new TypeError('fetch failed'));
  // 61 seconds after the first fetch, past the pause of 60. This one fails, which shortens the
  // next pause to 10: 9 seconds are too few, 11 enough.
  expect(await ask(2_000)).toBe(2);
  expect(await ask(9_000)).toBe(2);
  expect(await ask(2_000)).toBe(3);
});

test('an upload waits eight seconds at most for a service that does not answer', async () => {
  // Ignores the abort signal as well, so only the limit on waiting can end the wait.
  health.mockImplementation(() => new Promise(() => {}));
  const policy = start();
  let answered = false;
  const waiting = policy.esperarVeredictoDeVersion().then(() => (answered = true));
  await vi.advanceTimersByTimeAsync(7_900);
  expect(answered).toBe(false);
  await vi.advanceTimersByTimeAsync(200);
  await waiting;
});
