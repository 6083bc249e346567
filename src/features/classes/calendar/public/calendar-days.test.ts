/*
 * Checks which days a calendar view shows, the title made from them, and the step to another day.
 * Each table row turns a view and a day into a list, then compares its two ends and its title at
 * once.
 */
import { expect, it } from 'vitest';
import { calendarDaysOf, calendarTitle, type CalendarView, stepDay } from './calendar-days';

// February 2021 begins on a Monday and ends on a Sunday, so it borrows no days; March 2026 begins
// on a Sunday and takes six from February.
it.each<[CalendarView, string, string, string, string]>([
  ['week', '2026-02-08', '2026-02-02', '2026-02-08', '2 - 8 de febrero, 2026'],
  ['week', '2025-09-29', '2025-09-29', '2025-10-05', '29 de septiembre - 5 de octubre, 2025'],
  ['week', '2026-01-01', '2025-12-29', '2026-01-04', '29 de diciembre 2025 - 4 de enero 2026'],
  ['day', '2025-12-29', '2025-12-29', '2025-12-29', 'Lunes, 29 de diciembre de 2025'],
  ['month', '2025-12-29', '2025-12-01', '2026-01-04', 'Diciembre de 2025'],
  ['month', '2021-02-14', '2021-02-01', '2021-02-28', 'Febrero de 2021'],
  ['month', '2026-03-31', '2026-02-23', '2026-04-05', 'Marzo de 2026'],
])('the %s of %s goes from %s to %s: %s', (view, day, first, last, title) => {
  const days = calendarDaysOf(view, day);
  expect([days[0], days.at(-1), calendarTitle(view, days)]).toEqual([first, last, title]);
});

it('a month further than the 31st is the end of a shorter month', () => {
  expect(stepDay('month', '2026-01-31', 1)).toBe('2026-02-28');
  expect(stepDay('week', '2026-03-02', -1)).toBe('2026-02-23');
});
