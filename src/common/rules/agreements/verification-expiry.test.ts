/*
 * Checks the expiry rules at their edges from a fixed today, handing the day count expected of
 * daysUntilDay on to expiryState.
 */
import { expect, test } from 'vitest';
import { daysUntilDay, expiryState, verificationExpiryDay } from './verification-expiry';

test.each([
  [null, null, 'NONE'],
  ['2025-13-45', null, 'NONE'],
  ['2025-01-30', -1, 'EXPIRED'],
  ['2025-01-31T00:00:00Z', 0, 'EXPIRING_SOON'],
  ['2025-03-02', 30, 'EXPIRING_SOON'],
  ['2025-03-03', 31, 'VALID'],
])('on 2025-01-31 an expiry of %s has %s days left and is %s', (day, days, state) => {
  expect(daysUntilDay('2025-01-31', day)).toBe(days);
  expect(expiryState(days)).toBe(state);
});

// Zero, negative and missing lengths fall back to 365 days, which from 2025-01-31 ends on
// 2026-01-31.
test.each([
  [30, '2025-03-02'],
  [0, '2026-01-31'],
  [-5, '2026-01-31'],
  [undefined, '2026-01-31'],
])('a verification of %s days made on 2025-01-31 lasts until %s', (days, expiry) => {
  expect(verificationExpiryDay(days, '2025-01-31')).toBe(expiry);
});
