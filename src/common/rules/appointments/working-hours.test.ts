/*
 * Passes stored days through normalizeWorkingHours to check which days and breaks survive, and in
 * what order they come out.
 */
import { expect, test } from 'vitest';
import { normalizeWorkingHours } from './working-hours';

const NINE_TO_FIVE = { start: '09:00', end: '17:00' };

// Undefined means that the day is left out of the result. Times are compared as text, which needs
// two-digit hours: "9:00" would sort after "17:00".
test.each([
  ['a day off of older rows', { isWorking: false, ...NINE_TO_FIVE }, undefined],
  ['an hour of one digit', { start: '9:00', end: '17:00' }, undefined],
  ['the hour 24', { start: '09:00', end: '24:00' }, undefined],
  ['no length', { start: '09:00', end: '09:00' }, undefined],
  ['no object', 'closed', undefined],
  ['names of older rows', { startTime: '08:00', endTime: '12:00' }, { start: '08:00', end: '12:00' }],
  [
    'a break within the day',
    { ...NINE_TO_FIVE, breakStart: '09:00', breakEnd: '10:00' },
    { ...NINE_TO_FIVE, breakStart: '09:00', breakEnd: '10:00' },
  ],
  ['a break that begins too early', { ...NINE_TO_FIVE, breakStart: '08:00', breakEnd: '09:30' }, NINE_TO_FIVE],
  ['half a break', { ...NINE_TO_FIVE, breakStart: '12:00' }, NINE_TO_FIVE],
])('%s', (_case, stored, hours) => {
  expect(normalizeWorkingHours({ monday: stored })).toEqual(hours ? { monday: hours } : {});
});

test('the days come from Monday on, however the server orders them', () => {
  const stored = { friday: NINE_TO_FIVE, sunday: NINE_TO_FIVE, wednesday: NINE_TO_FIVE, monday: NINE_TO_FIVE };
  // The keys are compared as a list because toEqual on two objects ignores the order of their
  // keys.
  expect(Object.keys(normalizeWorkingHours(stored))).toEqual(['monday', 'wednesday', 'friday', 'sunday']);
});
