/*
 * Checks that the axis ticks are round whole steps covering zero and every value.
 */
import { expect, test } from 'vitest';
import { valueTicks } from './chart-layout';

// For [12] in 5 steps, 2.4 is needed; 2.5 is not whole, so 5.
test.each([
  [[81], 4, [0, 25, 50, 75, 100]],
  [[22_100], 3, [0, 10_000, 20_000, 30_000]],
  [[12], 5, [0, 5, 10, 15]],
  [[2], 5, [0, 1, 2]],
  [[0.4], 5, [0, 1]],
  [[0, 0], 5, [0, 1]],
  [[], 5, [0, 1]],
  [[-95, 450], 5, [-200, 0, 200, 400, 600]],
  [[-7, -3], 2, [-10, -5, 0]],
])('the axis for %j in %i steps is %j', (values, steps, ticks) => {
  expect(valueTicks(values, steps)).toEqual(ticks);
});
