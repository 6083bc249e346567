/*
 * Checks the wording for when an expense is due and for expenses that fall outside the window
 * shown.
 */
import { expect, test } from 'vitest';
import { notesBeyondWindow, scheduledDueLabel } from './expense-window';

// The date is the same in each row, so the day count picks the wording; the date itself appears
// just for the 4.
test.each([
  [0, 'hoy'],
  [1, 'mañana'],
  [-1, 'esperado ayer'],
  [-3, 'esperado hace 3 días'],
  [4, 'vie 13 mar'],
])('due in %i days: %s', (days, label) => {
  expect(scheduledDueLabel(days, '2026-03-13')).toBe(label);
});

// A window of zero days gets its own phrase instead of 'más de 0 días', and a count of zero yields
// no note.
test.each([
  [7, 7, 1, 2, ['1 gasto vencido hace más de 7 días', '2 gastos programados dentro de más de 7 días']],
  [0, 0, 2, 1, ['2 gastos vencidos de días anteriores', '1 gasto programado de días posteriores']],
  [1, 1, 1, 0, ['1 gasto vencido hace más de 1 día']],
])('a window of %i days back and %i ahead', (lookbackDays, lookaheadDays, overdue, upcoming, notes) => {
  expect(notesBeyondWindow({ lookbackDays, lookaheadDays }, overdue, upcoming)).toEqual(notes);
});
