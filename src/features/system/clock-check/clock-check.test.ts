/*
 * Tests the clock check in its three stages: measuring the skew against a stamped answer, putting
 * it into words, and deciding when to measure. Time is faked and set to 18:00:00 UTC before each
 * test, so request times, intervals and limits pass without waiting. The scheduler gets its
 * measuring function, callback and event source from the test, which can so send events and count
 * calls without a window.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { clockSkewNotice, wrongDateNotice } from './clock-notice-texts';
import { measureClockSkew } from './measure-clock-skew';
import { startClockCheck } from './start-clock-check';

const ZONE_HINT = 'revisa también la zona horaria';

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-12-26T18:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The request runs from 18:00:00 to 18:00:02. Stamps within it give 0, its very end included;
// 17:57:00 is measured from the start and 18:10:02 from the end. Month 13 fits the STAMP pattern,
// so it is up to leerMarcaDeTiempo to turn it down.
test.each([
  ['2026-12-26T18:00:01.500Z', 0],
  ['2026-12-26 12:00:02-06:00', 0],
  ['2026-12-26T17:57:00Z', 3 * MINUTE_MS],
  ['2026-12-26T18:10:02+0000', -10 * MINUTE_MS],
  ['2026-12-26T18:00:01', null],
  ['2026-13-26T18:00:01Z', null],
  [1_798_308_000_000, null],
])('an answer stamped %s after a request of two seconds gives %s', async (timestamp, skew) => {
  // Moving the clock inside fetch is what puts the end two seconds after the start.
  vi.stubGlobal('fetch', async () => {
    vi.advanceTimersByTime(2000);
    return Response.json({ timestamp });
  });
  expect(await measureClockSkew('https://api.test')).toBe(skew);
});

// 90 seconds stay below the two-minute limit. 55 minutes miss an hour by 5, just within the zone
// tolerance, while 3 hours 20 miss by 20. 15 hours exceed ZONE_HOURS_MAX, and from two days on the
// odd hours are dropped.
test.each([
  [90_000, null, false],
  [3 * MINUTE_MS, 'va 3 minutos adelantada', false],
  [-(6 * HOUR_MS + 2 * MINUTE_MS), 'va 6 horas y 2 minutos atrasada', true],
  [-(3 * HOUR_MS + 20 * MINUTE_MS), 'va 3 horas y 20 minutos atrasada', false],
  [HOUR_MS - 5 * MINUTE_MS, 'va 55 minutos adelantada', true],
  [15 * HOUR_MS, 'va 15 horas adelantada', false],
  [36 * HOUR_MS, 'va 1 día y 12 horas adelantada', false],
  [50 * HOUR_MS, 'va 2 días adelantada', false],
])('%i ms off: %s', (skew, words, blamesZone) => {
  const notice = clockSkewNotice(skew, false);
  expect(notice?.titulo ?? null).toBe(words && `La hora de esta computadora ${words}`);
  expect(notice?.detalle.includes(ZONE_HINT) ?? false).toBe(blamesZone);
});

test('a wrong date is told as this computer shows it', () => {
  // In Tijuana it is still the ninth.
  expect(wrongDateNotice(Date.parse('2024-03-10T03:00:00Z')).detalle).toMatch(/^Marca el 9 de marzo de 2024\. /);
});

test('the clock is measured after the start, now and then, and when it may have changed', async () => {
  const medir = vi.fn<() => Promise<number | null>>().mockResolvedValue(7);
  medir.mockResolvedValueOnce(5).mockResolvedValueOnce(null);
  const alMedir = vi.fn();
  const eventos = new EventTarget();
  const stop = startClockCheck({ medir, alMedir, eventos });
  const focus = () => eventos.dispatchEvent(new Event('focus'));
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

  // The interval doesn't exist before the first check, and until then remeasure ignores events.
  focus();
  await pass(14_999);
  expect(medir).toHaveBeenCalledTimes(0);
  await pass(1);
  expect(medir).toHaveBeenCalledTimes(1);
  await pass(10_000);
  focus();
  expect(medir).toHaveBeenCalledTimes(1);
  // Moves the wall clock alone: its offset to performance.now changes by 2000 ms, no longer below
  // CLOCK_MOVED_MS, so a measurement only 10 seconds old stops counting as fresh.
  vi.setSystemTime(Date.now() + 2000);
  focus();
  expect(medir).toHaveBeenCalledTimes(2);
  await pass(0);
  // That one brought nothing, so the clock's change is still to be looked at.
  focus();
  expect(medir).toHaveBeenCalledTimes(3);
  // The interval began at 15 seconds, so a single tick falls within this stretch.
  await pass(15 * MINUTE_MS);
  expect(medir).toHaveBeenCalledTimes(4);
  expect(alMedir.mock.calls).toEqual([[5], [7], [7]]);

  stop();
  eventos.dispatchEvent(new Event('online'));
  await pass(HOUR_MS);
  expect(medir).toHaveBeenCalledTimes(4);
});

test('a measurement that hangs ends after ten seconds; what happened meanwhile is looked at once', async () => {
  const signals: AbortSignal[] = [];
  const medir = vi.fn((signal: AbortSignal) => {
    signals.push(signal);
    return new Promise<null>(() => {});
  });
  const eventos = new EventTarget();
  const stop = startClockCheck({ medir, alMedir: () => expect.unreachable(), eventos });
  await vi.advanceTimersByTimeAsync(15_000);
  // Three events during a measurement set the same flag, so one repeat follows, not three.
  for (const event of ['focus', 'online', 'focus']) eventos.dispatchEvent(new Event(event));
  await vi.advanceTimersByTimeAsync(9_999);
  expect(signals.map(({ aborted }) => aborted)).toEqual([false]);
  await vi.advanceTimersByTimeAsync(1);
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, false]);
  stop();
  expect(signals[1]!.aborted).toBe(true);
});
