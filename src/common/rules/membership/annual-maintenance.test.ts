/*
 * Checks the yearly fee through its yes-or-no answer alone, with a fixed moment passed as now, so
 * the result doesn't depend on when the tests run.
 */
import { expect, test } from 'vitest';
import { isMaintenanceDue } from './annual-maintenance';

// A payment on 10 May 2024 falls due on 9 May 2025, and the deadline itself already counts as due.
// From 29 February the year lands on 28 February, less a day: the 27th.
test.each<[string, Parameters<typeof isMaintenanceDue>[0], Date, boolean]>([
  ['the evening before the deadline', { lastMaintenancePaidAt: '2024-05-10' }, new Date(2025, 4, 8, 23, 59), false],
  ['at midnight of the deadline', { lastMaintenancePaidAt: '2024-05-10' }, new Date(2025, 4, 9), true],
  ['paid on 29 February', { inscriptionPaidAt: '2024-02-29' }, new Date(2025, 1, 27), true],
  [
    'a maintenance payment counts before the inscription',
    { inscriptionPaidAt: '2020-01-01', lastMaintenancePaidAt: '2025-01-10 18:00:00Z' },
    new Date(2025, 5, 1),
    false,
  ],
  [
    'an instant without a zone is UTC',
    { inscriptionPaidAt: '2024-05-10 18:00:00' },
    new Date('2025-05-09T18:00Z'),
    true,
  ],
  ['nothing was ever paid', {}, new Date(2030, 0, 1), false],
])('the annual maintenance: %s', (_, member, now, due) => {
  expect(isMaintenanceDue(member, now)).toBe(due);
});
