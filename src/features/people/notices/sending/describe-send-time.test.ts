/*
 * Checks the wording of an instant against a frozen clock, above all where the UTC date and the
 * gym's date differ.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { describeSendTime } from './describe-send-time';

afterEach(() => void vi.useRealTimers());

test.each([
  ['2026-08-04T02:30:00Z', 'hoy a las 20:30'],
  ['2026-08-04T06:05:00Z', 'mañana a las 00:05'],
  ['2026-08-06T03:00:00Z', 'el miércoles 5 de agosto'],
  ['2026-08-02T18:00:00Z', 'el domingo 2 de agosto'],
  ['pronto', null],
  [null, null],
])("at noon on Monday 3 August, %s is %s in the gym's zone", (instant, text) => {
  // 02:30 UTC on the 4th is still 20:30 on the 3rd there, hence "hoy".
  vi.useFakeTimers({ now: new Date('2026-08-03T18:00:00Z') });
  expect(describeSendTime(instant, 'America/Mexico_City')).toBe(text);
});
