/*
 * Holds the readers of stored instants to one meaning per text, whatever form it is written in.
 * Each form goes through the parser and the formatters built on it; sorting and the stored day
 * follow.
 */
import { expect, test } from 'vitest';
import { storedDay } from './calendar-days';
import { tiempoRelativo } from './clock-times';
import { formatDayLocale, formatDayTime, formatShortDateTime, formatTime, parseDateTime } from './date-texts';
import { MINUTE_MS } from './time-zones';
import { compareInstants, leerMarcaDeTiempo, toIsoInstant } from './timestamps';

const GYM = 'America/Mexico_City';
const INSTANT = Date.UTC(2026, 2, 9, 7, 16, 50, 270);

// Decimals past the third are cut, not rounded (.270999 stays 270), and an offset of hours alone,
// +00, gets :00 added before Date.parse.
test.each([
  '2026-03-09T07:16:50.270Z',
  '2026-03-09 07:16:50.27Z',
  '2026-03-09T07:16:50.270999z',
  '2026-03-09 07:16:50.27',
  '2026-03-09T07:16:50.270000',
  ' 2026-03-09 07:16:50.27+00 ',
  '2026-03-09T01:16:50.27-0600',
])('%s is the same instant for every reader', (text) => {
  expect(leerMarcaDeTiempo(text)).toBe(INSTANT);
  expect(parseDateTime(text)).toEqual(new Date(INSTANT));
  expect(toIsoInstant(text)).toBe('2026-03-09T07:16:50.270Z');
  expect(formatTime(text, GYM)).toBe('01:16');
  expect(formatDayTime(text, GYM)).toBe('09/03/2026 01:16');
  expect(formatShortDateTime(text, GYM)).toMatch(/01:16$/);
  expect(formatDayLocale(text, { hour: '2-digit', minute: '2-digit', timeZone: GYM })).toBe('01:16');
  expect(tiempoRelativo(text, INSTANT + 5 * MINUTE_MS)).toBe('hace 5 min');
});

// Month 13 fits the pattern and fails only in Date.parse; the other texts never get that far.
test.each([null, undefined, '', 'ayer', '1', '2026-13-09 07:16:50', '09/03/2026 07:16', new Date(NaN)])(
  '%s is no instant',
  (value) => expect(leerMarcaDeTiempo(value)).toBeNull(),
);

test('instants sort by time whatever their form, missing ones first', () => {
  // Sorted as text, the form with T would land after the two with a space, although it is the
  // earliest.
  const inOrder = [null, '2026-03-09T02:00:00.000Z', '2026-03-09 02:16:50Z', '2026-03-09 02:16:50.27Z'];
  expect(inOrder.toReversed().sort(compareInstants)).toEqual(inOrder);
  expect([compareInstants('2026-03-09 02:16:50', '2026-03-09T02:16:50.000Z'), compareInstants(null, '')]).toEqual([
    0, 0,
  ]);
});

// Midnight UTC stands for the day written, though at the gym it is still 18:00 on the 30th. The
// last row is read as an instant: 23:59:59.999 on the 31st there.
test.each([
  '2026-03-31',
  '2026-03-31T00:00:00.000Z',
  '2026-03-31 00:00:00Z',
  '2026-03-31T00:00:00.000000Z',
  '2026-03-31 00:00:00',
  '2026-04-01 05:59:59.999',
])('the stored day of %s is March 31st at the gym', (text) => expect(storedDay(text, GYM)).toBe('2026-03-31'));
