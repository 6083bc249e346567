/*
 * Checks the wording of an entry's age on both sides of the minute and hour borders, and for an
 * entry slightly ahead of the clock.
 */
import { expect, it } from 'vitest';
import { timeAgoText } from './monitor-entries';

it.each([
  [-90, 'hace un momento'],
  [59, 'hace un momento'],
  [3599, 'hace 59 min'],
  [3600, 'hace 1 h'],
  [7500, 'hace 2 h 5 min'],
])('%s seconds ago reads "%s"', (seconds, text) => {
  expect(timeAgoText(0, seconds * 1000)).toBe(text);
});
