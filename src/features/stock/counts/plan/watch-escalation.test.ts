/*
 * Runs watchState over count lines written as short tuples and compares the watch that comes out.
 * A tuple gives a line's age in days before NOW; linesOf turns it into a full line, and stateOf
 * adds class C and the default policy unless a test picks another. The table covers strikes, clean
 * streaks and time limits, and the later tests cover the class interval and the Spanish
 * explanation.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import { type WatchLine, watchState } from './watch-escalation';

/**
 * At 18:00 UTC the calendar date is the same from UTC-12 to UTC+5, so the day named in an
 * explanation does not depend on where the tests run.
 */
const NOW = Date.parse('2026-03-10T18:00:00Z');

type Line = [daysAgo: number, status: WatchLine['status'], differenceQty?: number, reason?: WatchLine['reason']];

const linesOf = (lines: readonly Line[]) =>
  lines.map(([daysAgo, status, differenceQty, reason]): WatchLine => ({
    status,
    differenceQty: differenceQty ?? null,
    reason: reason ?? null,
    countedAt: new Date(NOW - daysAgo * DAY_MS).toISOString(),
  }));

const stateOf = (lines: readonly Line[], abcClass: 'A' | 'C' | 'Z' = 'C') =>
  watchState(linesOf(lines), abcClass, COUNT_POLICY_DEFAULTS, NOW);

// A clean count must come after the last strike to add to the streak. In the case "in any order"
// the strike is 5 days old, so the match 9 days back is left out and those of 3 days and 1 day
// give 2; NOT_FOUND between them neither adds nor resets. At 45 days the end of the watch equals
// NOW, which still counts as watched.
test.each<[string, Line[], { strikes: number; isWatched: boolean; interval?: number; streak?: number }]>([
  ['never counted', [], { strikes: 0, isWatched: false }],
  ['a shortage nobody explained', [[1, 'PENDING_APPROVAL', -2]], { strikes: 1, isWatched: true, interval: 7 }],
  [
    'one that was approved all the same',
    [[1, 'APPROVED', -2, 'UNKNOWN']],
    { strikes: 1, isWatched: true, interval: 7 },
  ],
  ['an explained shortage', [[1, 'APPROVED', -2, 'BREAKAGE']], { strikes: 0, isWatched: false }],
  ['an approved surplus', [[1, 'APPROVED', 2, 'UNKNOWN']], { strikes: 0, isWatched: false }],
  ['a rejected surplus', [[1, 'REJECTED', 2, 'TRANSFER']], { strikes: 1, isWatched: true, interval: 7 }],
  ['a line that waits for its upload', [[1, null]], { strikes: 0, isWatched: false }],
  [
    'a shortage that came after clean counts, in any order',
    [
      [5, 'PENDING_APPROVAL', -1],
      [9, 'MATCHED'],
      [2, 'NOT_FOUND'],
      [3, 'MATCHED'],
      [1, 'AUTO_ADJUSTED', -1],
    ],
    { strikes: 1, isWatched: true, interval: 7, streak: 2 },
  ],
  [
    'three clean counts since',
    [
      [9, 'PENDING_APPROVAL', -1],
      [3, 'MATCHED'],
      [2, 'MATCHED'],
      [1, 'MATCHED'],
    ],
    { strikes: 1, isWatched: false, streak: 3 },
  ],
  ['the last day of the watch', [[45, 'PENDING_APPROVAL', -1]], { strikes: 1, isWatched: true, interval: 7 }],
  ['the day after', [[46, 'PENDING_APPROVAL', -1]], { strikes: 1, isWatched: false }],
  [
    'a second strike, which lasts longer',
    [
      [100, 'REJECTED'],
      [60, 'REJECTED'],
    ],
    { strikes: 2, isWatched: true, interval: 3 },
  ],
  [
    'a third strike',
    [
      [110, 'REJECTED'],
      [100, 'REJECTED'],
      [90, 'RECOUNT_REQUESTED'],
    ],
    { strikes: 3, isWatched: true, interval: 2 },
  ],
  ['a strike before the lookback window', [[121, 'REJECTED']], { strikes: 0, isWatched: false }],
])('watch: %s', (_case, lines, { interval = 90, streak = 0, ...expected }) => {
  // A case that names no interval expects 90, the interval of class C without a watch, and no
  // streak.
  expect(stateOf(lines)).toMatchObject({ ...expected, effectiveIntervalDays: interval, cleanStreak: streak });
});

test('a watch never makes a product be counted less often than its class', () => {
  // Class A at 5 days is already below the 7 of a first strike, so the smaller one, 5, must win.
  // Class Z has no interval of its own and takes the 7.
  const policy = { ...COUNT_POLICY_DEFAULTS, intervalDaysA: 5 };
  const lines = linesOf([[1, 'REJECTED']]);
  expect(watchState(lines, 'A', policy, NOW).effectiveIntervalDays).toBe(5);
  expect(watchState(lines, 'Z', policy, NOW).effectiveIntervalDays).toBe(7);
  expect(watchState([], 'Z', policy, NOW).effectiveIntervalDays).toBe(Infinity);
});

// The approved line has no reason, and a missing reason counts as unexplained.
test.each<[Line, string]>([
  [[7, 'PENDING_APPROVAL', -1], 'faltó 1 pieza sin explicar'],
  [[7, 'APPROVED', -2], 'faltaron 2 piezas sin explicar'],
  [[7, 'REJECTED', -2], 'la diferencia se rechazó'],
  [[7, 'RECOUNT_REQUESTED', -2], 'se pidió recontarlo'],
])('the explanation of %j', (strike, what) => {
  // Seven days before 10 March is 3 March, and 45 days of watch from there end on 17 April at the
  // same hour.
  expect(stateOf([strike, [1, 'MATCHED']])).toMatchObject({
    explanation: `En vigilancia desde el conteo del 3 de marzo: ${what}. Lleva 1 de 3 conteos limpios.`,
    watchUntil: '2026-04-17T18:00:00.000Z',
  });
});
