/*
 * Checks that weekdayLabels sorts names and numbers alike, with "0" as Sunday, at the end.
 */
import { expect, test } from 'vitest';
import { weekdayLabels } from './class-labels';

test('the days of a class read from Monday on, in whatever order and form they are stored', () => {
  expect(weekdayLabels(['friday', '0', 'Monday', 'wednesday'])).toEqual(['Lunes', 'Miércoles', 'Viernes', 'Domingo']);
});
