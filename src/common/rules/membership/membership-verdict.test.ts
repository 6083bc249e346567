/*
 * Pins the verdict, and the day count under it, at the days where the answer changes, against a
 * fixed today.
 */
import { expect, test } from 'vitest';
import { daysUntilExpiry, membershipVerdict } from './membership-verdict';

const TODAY = '2025-03-10';

// Seven days left, on the 17th, still count as expiring soon; eight are active. A blocking status
// decides first, in whatever case it is written, then a coverage start in the future, and only
// then the expiration date.
test.each<[string | null, string | null, string | null, string]>([
  ['ACTIVE', '2025-03-09', null, 'expired'],
  ['ACTIVE', '2025-03-10', null, 'expiring-soon'],
  ['ACTIVE', '2025-03-10T23:59:00Z', null, 'expiring-soon'],
  ['ACTIVE', '2025-03-17', '2025-03-10', 'expiring-soon'],
  ['ACTIVE', '2025-03-18', 'unreadable', 'active'],
  ['EXPIRED', '2025-03-18', null, 'active'],
  [null, '2025-03-18', null, 'active'],
  ['ACTIVE', null, null, 'inactive'],
  ['ACTIVE', null, '2025-03-11', 'not-started'],
  ['frozen', '2025-03-18', '2025-03-11', 'inactive'],
])('%s until %s, covered from %s: %s', (status, expiration, coverageStartDate, verdict) =>
  expect(membershipVerdict(status, expiration, { today: TODAY, coverageStartDate })).toBe(verdict),
);

test('days count on the calendar, through a change of the clocks and whatever the time', () => {
  expect(daysUntilExpiry('2025-11-03T01:00:00-05:00', '2025-11-01')).toBe(2);
  expect(daysUntilExpiry('03/11/2025', '2025-11-01')).toBeNull();
  expect(membershipVerdict('ACTIVE', '2025-03-11', { today: TODAY, expiringSoonDays: 0 })).toBe('active');
});
