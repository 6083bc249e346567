/*
 * Pins the day and clock helpers to one frozen instant at which two calendars disagree: already 10
 * March at the gym, still 9 March on a computer at UTC-7. Calls that pass a zone must answer on
 * that zone's clock; calls without one use the computer's, so expectations such as 23:05 and 420
 * need a process that runs at UTC-7 at that instant.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  clockBucket,
  durationBetweenTimes,
  hasMomentPassed,
  hourInZone,
  tiempoRelativo,
  timeOfDayInZone,
} from './clock-times';
import {
  formatDay,
  formatDayLocale,
  formatDayRange,
  formatDayShort,
  formatDayTime,
  formatInZone,
  formatMoment,
  formatShortDateTime,
  parseDateTime,
} from './date-texts';
import {
  DEFAULT_TIME_ZONE,
  HOUR_MS,
  MINUTE_MS,
  normalizeTimeZone,
  zoneOffsetMinutes,
  zoneOffsetMsAt,
} from './time-zones';

const GYM = 'America/Mexico_City';
const FIVE_PAST_MIDNIGHT = Date.parse('2025-03-10T06:05:00Z');

beforeEach(() => void vi.useFakeTimers({ now: FIVE_PAST_MIDNIGHT }));
afterEach(() => void vi.useRealTimers());

test('only a region that the platform knows is a gym zone', () => {
  // UTC fails for want of a slash and both Etc names by their prefix; the unknown region and the
  // leading space get as far as the Intl constructor, which throws.
  for (const zone of ['UTC', 'Etc/GMT+6', 'etc/utc', 'America/Atlantida', ' America/Tijuana', '', null, undefined, 6])
    expect(normalizeTimeZone(zone)).toBe(DEFAULT_TIME_ZONE);
  expect(normalizeTimeZone('Europe/Madrid')).toBe('Europe/Madrid');
});

test('offsets: milliseconds to add to UTC, minutes with the sign of the platform', () => {
  expect(zoneOffsetMsAt(FIVE_PAST_MIDNIGHT, GYM)).toBe(-6 * HOUR_MS);
  // Subtracting from 0 matters for Abidjan: a plain negation would give -0, which toEqual tells
  // apart from 0. Kolkata is at +5:30, hence -330.
  expect(
    [GYM, 'Asia/Kolkata', 'Africa/Abidjan', null].map((zone) => zoneOffsetMinutes(FIVE_PAST_MIDNIGHT, zone)),
  ).toEqual([360, -330, 0, 420]);
});

test('clocks run from 00:00 to 23:59, in the gym or on this computer', () => {
  const clock = { hour: '2-digit', minute: '2-digit' } as const;
  expect(timeOfDayInZone(FIVE_PAST_MIDNIGHT, GYM)).toBe('00:05');
  expect(timeOfDayInZone(FIVE_PAST_MIDNIGHT)).toBe('23:05');
  expect(hourInZone(FIVE_PAST_MIDNIGHT - 6 * MINUTE_MS, GYM)).toBe(23);
  expect(formatInZone(FIVE_PAST_MIDNIGHT, clock, GYM)).toBe('00:05');
  expect(formatInZone(FIVE_PAST_MIDNIGHT, { ...clock, hour12: false }, GYM)).toBe('00:05');
  expect(formatInZone(FIVE_PAST_MIDNIGHT, clock, 'America/Tijuana')).toBe('23:05');
  expect(() => timeOfDayInZone(new Date('ayer'))).toThrow(RangeError);
});

test('a day shows as the day it names, an instant on the calendar asked for', () => {
  // A bare day returns from dayOf before the zone is read, so Tokyo can't move it.
  expect(formatDayShort('2025-03-09', 'Asia/Tokyo')).toBe('09/03/2025');
  expect(formatDayTime('2025-03-10T06:05:00Z', GYM)).toBe('10/03/2025 00:05');
  expect(formatDayTime('2025-03-10T06:05:00Z')).toBe('09/03/2025 23:05');
  expect(formatShortDateTime('2025-03-10T06:05:00Z', GYM)).toMatch(/^lun.*10.*mar.*00:05$/);
  expect(formatDayLocale('2025-03-09', { day: 'numeric', month: 'long' })).toBe('9 de marzo');
  expect(() => formatDayTime('ayer')).toThrow(RangeError);
});

test('days, moments and ranges have one form', () => {
  expect([formatDay('2025-03-09', 'Asia/Tokyo'), formatDay('2025-03-10T06:05:00Z'), formatDay(null)]).toEqual([
    '9 mar 2025',
    '9 mar 2025',
    '—',
  ]);
  expect(formatMoment('2025-03-10 06:05:00Z', GYM)).toBe('10 mar 2025, 00:05');
  // Years are compared before months: in the third row both ends say dic, yet nothing is left out
  // because the years differ. In the first row, month and year are shared and only the 1 remains.
  for (const [from, to, text] of [
    ['2026-12-01', '2026-12-15', '1 – 15 dic 2026'],
    ['2026-11-28', '2026-12-03', '28 nov – 3 dic 2026'],
    ['2025-12-03', '2026-12-03', '3 dic 2025 – 3 dic 2026'],
    ['2026-12-03', '2026-12-03', '3 dic 2026'],
  ] as const)
    expect(formatDayRange(from, to)).toBe(text);
});

test("a typed date and time is read on this computer's clock", () => {
  const local = new Date(2025, 2, 9, 14, 30);
  expect(parseDateTime('2025-03-09 14:30')).toEqual(local);
  expect(parseDateTime('2025-03-09T14:30')).toEqual(local);
  expect([parseDateTime(''), parseDateTime(null), parseDateTime('ayer')]).toEqual([null, null, null]);
});

// On the computer's clock it is 23:05 on the 9th, so 23:59 would still lie ahead; the gym's clock
// makes the first row true. The current minute itself counts as passed.
test.each([
  ['2025-03-09', '23:59', true],
  ['2025-03-10', '00:05', true],
  ['2025-03-10', '00:05:00', true],
  ['2025-03-10T08:00:00', '00:06', false],
  ['2025-03-11', '00:00', false],
])('whether %s %s has passed in the gym', (day, time, passed) => expect(hasMomentPassed(day, time, GYM)).toBe(passed));

// Units round to the nearest, halves up: 89 min gives 1 h, 90 min gives 2 h, and 23 h 30 min
// reaches 24 and leaves the hours form. A future instant reads as just now.
test.each([
  [-60, 'hace un momento'],
  [29, 'hace un momento'],
  [30, 'hace 1 min'],
  [89 * 60, 'hace 1 h'],
  [90 * 60, 'hace 2 h'],
  [(23 * 60 + 29) * 60, 'hace 23 h'],
  [(23 * 60 + 30) * 60, 'hace más de un día'],
])('%i seconds ago: %s', (seconds, text) =>
  expect(tiempoRelativo(new Date(FIVE_PAST_MIDNIGHT - seconds * 1000).toISOString())).toBe(text),
);

test('durations and clock steps', () => {
  expect(durationBetweenTimes('09:45', '11:15')).toBe('1h 30m');
  expect(durationBetweenTimes('10:00', '10:00')).toBe('0h 0m');
  // One millisecond short of the next minute still falls in the bucket that began at 00:05.
  vi.setSystemTime(FIVE_PAST_MIDNIGHT + 59_999);
  expect(clockBucket(60_000)).toBe(FIVE_PAST_MIDNIGHT);
});
