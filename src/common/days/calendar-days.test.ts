/*
 * Checks the day arithmetic against fixed instants, and against the platform's own calendar,
 * mostly in zones where a day can last 23 or 25 hours. The bounds of a day and the day of an
 * instant are tested against each other: the millisecond after a day's end has to fall on the next
 * day. The rest covers days added, whole years, and text that must be refused.
 */
import { expect, test } from 'vitest';
import {
  addDaysToDay,
  dayBoundsInZone,
  dayStringInZone,
  esFechaDeCalendario,
  toDayString,
  wholeYearsSince,
  zonedDayStartUtc,
} from './calendar-days';
import { HOUR_MS } from './time-zones';

// Each row gives the day's first instant and its length in hours. In Amman clocks go from 01:00
// back to 00:00 at 22:00Z. The first two guesses of `zonedDayStartUtc` both give 22:00Z, the
// second midnight; only the offset just before it, three hours, leads to 21:00Z.
test.each([
  ['a zone without clock changes', '2024-03-10', 'America/Mexico_City', '2024-03-10T06:00:00.000Z', 24],
  ['clocks forward at 02:00', '2024-03-10', 'America/Tijuana', '2024-03-10T08:00:00.000Z', 23],
  ['clocks back at 02:00', '2024-11-03', 'America/Tijuana', '2024-11-03T07:00:00.000Z', 25],
  ['midnight skipped, west of Greenwich', '2023-09-03', 'America/Santiago', '2023-09-03T04:00:00.000Z', 23],
  ['midnight skipped, east of Greenwich', '2022-03-27', 'Asia/Beirut', '2022-03-26T22:00:00.000Z', 23],
  ['24:00 set back to 23:00', '2023-04-01', 'America/Santiago', '2023-04-01T03:00:00.000Z', 25],
  ['midnight shown twice, west of Greenwich', '2023-11-05', 'America/Havana', '2023-11-05T04:00:00.000Z', 25],
  ['midnight shown twice, east of Greenwich', '2021-10-29', 'Asia/Amman', '2021-10-28T21:00:00.000Z', 25],
])('a day begins at its first instant and ends before the next: %s', (_case, day, zone, start, hours) => {
  const { startOfDay, endOfDay } = dayBoundsInZone(day, zone);
  expect(startOfDay).toBe(start);
  // `endOfDay` is the last millisecond of the day, so one more gives the start of the next.
  expect(Date.parse(endOfDay) + 1 - Date.parse(startOfDay)).toBe(hours * HOUR_MS);
  expect(dayStringInZone(Date.parse(endOfDay) + 1, zone)).toBe(addDaysToDay(day, 1));
});

test.each(['America/Mexico_City', 'America/Tijuana', 'America/Santiago', 'America/Havana', 'Asia/Amman'])(
  'every half hour of two years falls on the day the platform says: %s',
  (zone) => {
    // Two years are 730 days, or 35,040 half hours.
    const end = Date.UTC(2023, 0, 1);
    // This locale writes yyyy-MM-dd, the form of a `DayString`, so both texts compare directly.
    const formatter = new Intl.DateTimeFormat('en-CA', {
      timeZone: zone,
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
    });
    // Collected first, so that a failure lists all the instants that differ.
    const wrong: string[] = [];
    for (let instant = Date.UTC(2021, 0, 1); instant < end; instant += HOUR_MS / 2)
      if (dayStringInZone(instant, zone) !== formatter.format(instant)) wrong.push(new Date(instant).toISOString());
    expect(wrong).toEqual([]);
  },
);

test('the last millisecond before midnight belongs to the old day, also before 1970', () => {
  for (const day of ['1965-06-01', '2025-01-01']) {
    // In 1965 instants are negative. Cutting off the fraction instead of rounding down would put
    // `start - 1` on the new day.
    const start = zonedDayStartUtc(day, 'America/Mexico_City');
    expect([start - 1, start].map((instant) => dayStringInZone(instant, 'America/Mexico_City'))).toEqual([
      addDaysToDay(day, -1),
      day,
    ]);
  }
});

test("without a zone days are this computer's, 23 hours long when its clocks change", () => {
  // These values hold where the computer's clock is at UTC-8 and goes forward that day, as in
  // America/Tijuana.
  expect(toDayString(new Date('2024-03-10T07:59:59Z'))).toBe('2024-03-09');
  expect(dayBoundsInZone('2024-03-10')).toEqual({
    startOfDay: '2024-03-10T08:00:00.000Z',
    endOfDay: '2024-03-11T06:59:59.999Z',
  });
});

test.each([
  ['2024-02-28', 1, '2024-02-29'],
  ['2024-03-01', -1, '2024-02-29'],
  ['2023-12-31', 1, '2024-01-01'],
  ['2025-12-31', -365, '2024-12-31'],
])('%s plus %i days', (day, days, expected) => expect(addDaysToDay(day, days)).toBe(expected));

test('text that is no day never becomes a made-up date', () => {
  // '2024-13-45' has the right form and fails only when it is parsed; the others already fail the
  // form.
  for (const text of ['2024-3-1', '2024-13-45', '2024-03-10T08:00:00Z', ''])
    expect(() => addDaysToDay(text, 1)).toThrow(RangeError);
  expect(() => dayBoundsInZone('ayer', 'America/Mexico_City')).toThrow(RangeError);
  expect(() => dayStringInZone(new Date('ayer'), 'America/Mexico_City')).toThrow(RangeError);
});

test('only a day that exists is a calendar day', () => {
  // 2000 was a leap year and 1900 was not. '0024-01-15' has the right form but lies below the year
  // 100.
  const texts = ['2024-02-29', '2000-02-29', '2023-02-29', '1900-02-29', '2025-04-31', '2025-1-5', '0024-01-15'];
  expect(texts.filter(esFechaDeCalendario)).toEqual(['2024-02-29', '2000-02-29']);
});

test.each([
  ['2000-06-15T00:00:00Z', '2025-06-14', 24],
  ['2000-06-15', '2025-06-15', 25],
  ['2026-01-01', '2025-06-15', 0],
  ['15/06/2000', '2025-06-15', null],
  [null, '2025-06-15', null],
])('whole years from %s to %s: %s', (day, today, years) => expect(wholeYearsSince(day, today)).toBe(years));
