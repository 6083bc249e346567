/*
 * Pins down the locker rules by worked dates and numbers: what a door shows on a given day, which
 * tab lists it, how bulk labels are padded and when a rental ends. The display cases run through
 * `locker` and `show`, which build a partial row and judge it against the fixed TODAY and ZONE, so
 * no result depends on the real clock. The numbering and period cases call the shared rules
 * directly with literal input.
 */
import { expect, test } from 'vitest';
import { bulkCount, bulkPreview } from '@/common/rules/lockers/bulk-numbers';
import { rentalEndDay, renewedEndDay, type RentalPeriod } from '@/common/rules/lockers/rental-periods';
import {
  type CurrentRental,
  filterLockers,
  lockerDisplayStatus,
  type LockerFilter,
  lockerStats,
  type LockerWithRental,
} from './locker-display';

const ZONE = 'America/Mexico_City';
const TODAY = '2026-03-10';

/**
 * The overrides are spread last, so a case names just what differs from an active rental. A null
 * rental stays null. The cast lets a case leave fields out or use a status the app doesn't know.
 */
const locker = (number: string, status: string, rental: Partial<CurrentRental> | null = null) =>
  ({
    id: number,
    number,
    status,
    rental: rental && { status: 'ACTIVE', startDate: '2026-03-01', renterName: 'Ana Ruiz', ...rental },
  }) as LockerWithRental;

const show = (one: LockerWithRental) => lockerDisplayStatus(one, TODAY, ZONE);

test.each([
  ['ends today', 'OCCUPIED', { endDate: '2026-03-10' }, 'expiring-soon', 0],
  ['ends in a week', 'OCCUPIED', { endDate: '2026-03-17' }, 'expiring-soon', 7],
  ['ends after that', 'OCCUPIED', { endDate: '2026-03-18' }, 'occupied', 8],
  ['ended yesterday', 'OCCUPIED', { endDate: '2026-03-09' }, 'expired', -1],
  // 20:00 at the gym, when it is the next day in UTC.
  ['ends at an instant', 'OCCUPIED', { endDate: '2026-03-11 02:00:00+00' }, 'expiring-soon', 0],
  ['has no end', 'OCCUPIED', { endDate: null }, 'occupied', undefined],
  ['is reserved and unpaid', 'RESERVED', { endDate: '2026-03-01', status: 'PENDING' }, 'reserved', undefined],
  ['is new to this version', 'BROKEN', null, 'available', undefined],
] as const)('a locker whose rental %s', (_, status, rental, displayStatus, daysLeft) => {
  // Where a row gives no daysLeft, spreading false adds nothing, so that row checks the display
  // status alone.
  expect(show(locker('1', status, rental))).toMatchObject({
    displayStatus,
    ...(daysLeft !== undefined && { daysLeft }),
  });
});

test('the doors are in the order of their numbers, and each tab has its own', () => {
  const all = [
    locker('10', 'AVAILABLE'),
    locker('2', 'RESERVED'),
    locker('3B', 'OCCUPIED', { endDate: '2026-03-09' }),
    locker('A-01', 'MAINTENANCE'),
  ].map(show);
  // Sorted as plain text, '10' would come before '2'; here digits compare as numbers. The reserved
  // door belongs to the occupied tab, the expired one to the expiring tab.
  const numbers = (filter: LockerFilter) => filterLockers(all, filter).map(({ number }) => number);
  expect(numbers('all')).toEqual(['A-01', '2', '3B', '10']);
  expect([numbers('available'), numbers('occupied'), numbers('expiring')]).toEqual([['10'], ['2'], ['3B']]);
  // The rate is 50 because two of four doors are taken, the reserved and the expired one.
  expect(lockerStats(all)).toMatchObject({ total: 4, occupied: 1, expired: 1, expiringSoon: 0, occupancyRate: 50 });
  expect(lockerStats([]).occupancyRate).toBe(0);
});

// Long ranges are shortened to three labels, dots and the last one. Padding is a minimum width: 1
// becomes '01', while 1000 keeps its four digits. A range that ends before it starts gives no
// labels.
test.each([
  [1, 10, 'A-', 2, ['A-01', 'A-02', 'A-03', '...', 'A-10']],
  [7, 8, '', 1, ['7', '8']],
  [1000, 1000, '', 2, ['1000']],
  [10, 9, '', 2, []],
])('lockers %i to %i are numbered', (startNumber, endNumber, prefix, padLength, labels) => {
  expect(bulkPreview({ startNumber, endNumber, prefix, suffix: '', padLength })).toEqual(labels);
  // Both ends count: 1 to 10 makes 10 doors, although the preview shows five entries.
  expect(bulkCount({ startNumber, endNumber })).toBe(Math.max(0, endNumber - startNumber + 1));
});

// Periods are fixed numbers of days, not calendar steps: 31 January plus 30 days is 2 March, and
// 365 days from 1 January of a leap year end on 31 December.
test.each([
  ['DAILY', '2026-03-10', '2026-03-11'],
  ['MONTHLY', '2026-01-31', '2026-03-02'],
  ['YEARLY', '2028-01-01', '2028-12-31'],
] as [RentalPeriod, string, string][])('%s from %s ends on %s', (period, start, end) => {
  expect(rentalEndDay(start, period)).toBe(end);
});

test('a renewal follows the running week, and an expired one starts today', () => {
  // Two days are still left, and they aren't lost: 12 March plus 7.
  expect(renewedEndDay('2026-03-12', 'WEEKLY', TODAY)).toBe('2026-03-19');
  // The lapsed weeks aren't charged for: 10 March plus 7.
  expect(renewedEndDay('2026-02-12', 'WEEKLY', TODAY)).toBe('2026-03-17');
});
