/*
 * Pins two different wordings of a plan's length: for 14 days durationLabel gives "2 semanas" but
 * formatPlanDuration gives "14 días", so neither can replace the other.
 */
import { expect, test } from 'vitest';
import { durationLabel, formatPlanDuration } from './public/plan-duration';

test.each([
  [1, '1 día'],
  [5, '5 días'],
  [7, '1 semana'],
  [14, '2 semanas'],
  [30, '1 mes'],
  [364, '12 meses'],
  [365, '1 año'],
  [730, '2 años'],
])('%i days are "%s"', (days, label) => expect(durationLabel(days)).toBe(label));

test.each([
  [7, 'Semanal'],
  [14, '14 días'],
  [45, '1 Mes'],
  [364, '12 Meses'],
  [730, '730 días'],
])('the badge of a plan of %i days reads "%s"', (days, label) => expect(formatPlanDuration(days)).toBe(label));
