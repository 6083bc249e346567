/*
 * Checks how time at the gym becomes shares, and when people are ranked, listed without a rank or
 * not listed at all. Timelines are built from short lists of hours and names, then passed to
 * computeExposure with a reconciliation that has or lacks a shortage.
 */
import { expect, test } from 'vitest';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import type { ReconciliationFlag } from '../reconcile-difference';
import { computeExposure, peopleInOrder } from './exposure';
import type { Corroboration, ShiftTimeline } from './shift-timeline';

type Stretch = [hours: number, ...people: string[]];

/**
 * Lays the stretches end to end from zero. All their time counts as attributable, even a stretch
 * whose person has no id, while the uncovered time is fixed at 90 minutes.
 */
function timeline(stretches: Stretch[], daysWithoutAnySource = 0, corroboration: Corroboration = 'SOLO_OPENER') {
  let end = 0;
  const segments = stretches.map(([hours, ...people]) => {
    const startMs = end;
    end += hours * HOUR_MS;
    return { startMs, endMs: end, present: people.map((id) => ({ userId: id, userName: id, corroboration })) };
  });
  return {
    segments,
    attributableMinutes: end / MINUTE_MS,
    uncoveredMinutes: 90,
    daysWithoutAnySource,
    hasPresenceData: true,
  } satisfies ShiftTimeline;
}

const shortage = (...flags: ReconciliationFlag[]) => ({ signal: 'REVIEW', reason: null, flags }) as const;

test('time is shared among those present, and whoever was there clearly longer comes first', () => {
  const exposure = computeExposure(
    timeline([
      [6, 'Beto'],
      [4, 'Ana', 'Beto'],
      [2, 'Ana'],
    ]),
    10,
    shortage(),
  );
  // The four shared hours count as two for each, so Beto has 6 + 2 of the 12 hours and Ana 2 + 2.
  // Only the hours alone go into soloMinutes.
  expect(exposure).toMatchObject({
    signal: 'EXPOSURE_ONLY',
    reason: null,
    uncoveredHours: 1.5,
    attributableHours: 12,
    people: [
      { userId: 'Beto', minutes: 480, soloMinutes: 360, share: 2 / 3 },
      { userId: 'Ana', minutes: 240, soloMinutes: 120, share: 1 / 3 },
    ],
  });
});

// With a window of ten days, five without a trace are over the limit of 0.4 and four are exactly
// on it, which still passes. Shares of 60 and 40 percent differ by 0.2, more than the 0.15 needed
// to rank. Somebody alone has no second to be compared with.
test.each([
  ['no shortage', timeline([[5, 'Ana']]), { signal: 'NONE', reason: 'IMMATERIAL', flags: [] }, 'NONE', 'IMMATERIAL'],
  ['nothing reconciled', timeline([[5, 'Ana']]), null, 'NONE', null],
  ['nobody recorded', timeline([]), shortage(), 'NONE', 'NO_SHIFT_DATA'],
  ['half of the days without a trace', timeline([[5, 'Ana']], 5), shortage(), 'NONE', 'LOW_COVERAGE'],
  ['four of ten days without a trace', timeline([[5, 'Ana']], 4), shortage(), 'EXPOSURE_ONLY', null],
  ['people without an id', timeline([[5, '']]), shortage(), 'NONE', 'NO_PEOPLE'],
  ['sales that came late', timeline([[5, 'Ana']]), shortage('LATE_SYNCED_SALES'), 'TIED', 'LATE_SYNCED_SALES'],
  [
    'equal shares',
    timeline([
      [5, 'Beto'],
      [5, 'Ana'],
    ]),
    shortage(),
    'TIED',
    'WEAK_SEPARATION',
  ],
  [
    '60 and 40 percent',
    timeline([
      [4, 'Beto'],
      [6, 'Ana'],
    ]),
    shortage(),
    'EXPOSURE_ONLY',
    null,
  ],
] as const)('%s', (_case, shifts, reconciliation, signal, reason) => {
  const exposure = computeExposure(shifts, 10, reconciliation);
  expect(exposure).toMatchObject({ signal, reason, hasSeparation: signal === 'EXPOSURE_ONLY' });
  expect(exposure.people.length > 0).toBe(signal !== 'NONE');
});

test('people who can’t be told apart are listed by name', () => {
  const exposure = computeExposure(
    timeline([
      [5.2, 'Zoe'],
      [5, 'Ángel'],
      [5.1, 'Beto'],
    ]),
    10,
    shortage(),
  );
  // The shares differ by less than 0.01, so the signal is `TIED`. The exposure itself keeps the
  // order by share; only peopleInOrder lists by name, in a sorted copy.
  expect(exposure.people.map(({ userId }) => userId)).toEqual(['Zoe', 'Beto', 'Ángel']);
  expect(peopleInOrder(exposure).map(({ userId }) => userId)).toEqual(['Ángel', 'Beto', 'Zoe']);
});
