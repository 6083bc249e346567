/*
 * Checks the arrival figures on hand-made rows, without a database or a screen. Local times of the
 * gym are turned into stored UTC texts, passed through `computeAfluencia` with a chosen "now", and
 * reduced to the hours that are not zero. The cases sit on the edges of the rules: the 90 minutes
 * of presence, midnight, the four weeks and the thresholds of occupancy.
 */
import { expect, test } from 'vitest';
import { computeAfluencia, type EntryRow, occupancyStatus } from './compute-arrivals';

const ZONE = 'America/Mexico_City';
/** A time of the gym, which is six hours behind UTC. */
const at = (day: string, time: string) => Date.parse(`${day}T${time}:00-06:00`);
const entry = (day: string, time: string, userId: string | null = 'ana', accessType = 'MEMBERSHIP'): EntryRow => ({
  entryTime: new Date(at(day, time)).toISOString(),
  userId,
  accessType,
});
/**
 * Different people at the same minute. The ids start at `p0` on each call, so the same people
 * return on other days and are counted anew on each.
 */
const people = (count: number, day: string, time: string) =>
  Array.from({ length: count }, (_, index) => entry(day, time, `p${index}`));

const TODAY = '2026-03-10';
const summaryOf = (filas: EntryRow[], time: string) =>
  computeAfluencia({ filas, dia: TODAY, zona: ZONE, ahora: at(TODAY, time) });
/** As [hour, people] pairs. */
const hoursOf = (counts: readonly number[] = []) => [...counts.entries()].filter(([, count]) => count > 0);

/**
 * Latest first on purpose: the hour must come from the earliest entry, 07:10, and not from the
 * first row.
 */
const REPEATED = [entry(TODAY, '09:05'), entry(TODAY, '07:40'), entry(TODAY, '07:10')];
const VISITORS = [entry(TODAY, '18:00', null, 'DAY_PASS'), entry(TODAY, '18:00', null, 'DAY_PASS')];
/**
 * Ninety minutes after 23:50 is 01:20. The window excludes its own start, so this person is inside
 * at 01:19 and gone at 01:20.
 */
const LATE = [entry('2026-03-09', '23:50')];

// Each case gives its name, the rows, the time of "now", the expected hours and the number inside.
// In the last case `LATE` is there to keep the summary from being null, since the other two rows
// are skipped.
test.each<[string, EntryRow[], string, [number, number][], number]>([
  ['who enters three times arrives once, at the first hour', REPEATED, '10:00', [[7, 1]], 1],
  ['and has left 90 minutes after the last entry', REPEATED, '10:35', [[7, 1]], 0],
  ['each visitor without a name is a person', VISITORS, '18:30', [[18, 2]], 2],
  ["a late entry of yesterday is still inside, but no arrival of today's", LATE, '01:19', [], 1],
  ['and then gone', LATE, '01:20', [], 0],
  ['a terminal ahead of time', [entry(TODAY, '12:10')], '12:00', [[12, 1]], 0],
  [
    'a stored time without a zone is UTC',
    [{ ...entry(TODAY, '00:00'), entryTime: `${TODAY} 14:05:00` }],
    '08:30',
    [[8, 1]],
    1,
  ],
  [
    'staff and unreadable times',
    [entry(TODAY, '08:00', 'eva', 'EMPLOYEE'), { ...entry(TODAY, '08:00'), entryTime: '?' }, ...LATE],
    '09:00',
    [],
    0,
  ],
])('%s', (_case, filas, time, arrivals, present) => {
  const summary = summaryOf(filas, time)!;
  expect([hoursOf(summary.llegadasHoy), summary.ahoraAprox]).toEqual([arrivals, present]);
});

const WEEKS = [
  ...people(10, '2026-03-03', '08:20'),
  ...people(20, '2026-02-24', '08:20'),
  ...people(30, '2026-02-17', '08:20'),
];

test('a typical day is the average of the earlier ones that had entries', () => {
  // (10 + 20 + 30) / 3 = 20: the fourth Tuesday had no entries and is left out of the divisor.
  expect(hoursOf(summaryOf(WEEKS, '12:00')!.tipico!)).toEqual([[8, 20]]);
  // One entry makes the fourth Tuesday count for every hour: 60 / 4 = 15 at 8, and 1 / 4 = 0.25 at
  // 19.
  const quiet = entry('2026-02-10', '19:00');
  expect(hoursOf(summaryOf([...WEEKS, quiet], '12:00')!.tipico!)).toEqual([
    [8, 15],
    [19, 0.25],
  ]);
});

test('entries of other weekdays make no typical day, and entries before the four weeks no report', () => {
  // March 5 is a Thursday within the 28 days, so there is a report but no typical day.
  expect(summaryOf([entry('2026-03-05', '08:00')], '12:00')).toMatchObject({ tipico: null, ahoraAprox: 0 });
  // February 9 is 29 days before today, one more than the report reaches back.
  expect(summaryOf([entry('2026-02-09', '08:00')], '12:00')).toBeNull();
});

test('the occupancy compares with the capacity', () => {
  // Both sides of each threshold: half, three quarters and the whole capacity belong to the higher
  // status.
  expect([49, 50, 74, 75, 99, 100].map((present) => occupancyStatus(present, 100))).toEqual([
    'low',
    'moderate',
    'moderate',
    'busy',
    'busy',
    'full',
  ]);
});
