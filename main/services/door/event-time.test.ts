/*
 * Checks `normalizeEventTime` against one fixed arrival: which terminal times are believed, and
 * which give way to the arrival with a reason.
 */
import { expect, it } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { normalizeEventTime } from './event-time';

const ARRIVAL = '2026-03-09T18:00:00.000Z';
const normalize = (text?: string) => normalizeEventTime(text, Date.parse(ARRIVAL));

// The first case is 17:59:20 UTC, 40 seconds before the arrival. The second lies ahead, so its
// backlog is 0 instead of negative.
it.each([
  ['2026-03-09T11:59:20-06:00', '2026-03-09T17:59:20.000Z', 40_000],
  ['2026-03-09T18:02:00Z', '2026-03-09T18:02:00.000Z', 0],
  ['2026-03-09', '2026-03-09T00:00:00.000Z', 18 * HOUR_MS],
])('believes the terminal time %s', (text, isoUtc, backlogMs) => {
  expect(normalize(text)).toEqual({ instant: Date.parse(isoUtc), isoUtc, source: 'device', backlogMs });
});

it("reads a time without offset on this computer's clock", () => {
  expect(normalize('2026-03-08T10:00:00').isoUtc).toBe(new Date(2026, 2, 8, 10).toISOString());
});

// The last case is one millisecond beyond the 120 seconds allowed ahead; 18:02:00 exactly is still
// believed above.
it.each([
  [undefined, 'ausente'],
  ['ayer', 'no-parseable'],
  ['2019-12-31T23:59:59Z', 'muy-antigua'],
  ['2026-03-09T18:02:00.001Z', 'en-el-futuro'],
])('takes the arrival in place of %s', (text, rejectionReason) => {
  expect(normalize(text)).toMatchObject({ isoUtc: ARRIVAL, source: 'reception', backlogMs: 0, rejectionReason });
});
