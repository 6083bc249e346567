/*
 * Changes the retention through its route and then reads the table itself, so that the answer and
 * the stored value are both checked.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const SAVE = 'PATCH /access-control-config';

/**
 * Gives a list so that a comparison with one element also shows that saving changed the live row
 * and did not add another.
 */
const storedDays = () =>
  store
    .all<{ days: number }>('SELECT terminal_retention_days AS days FROM "GYM_CONFIGURATIONS" WHERE deleted_at IS NULL')
    .map(({ days }) => days);

test.each([0, 3650])('an administrator sets the retention to %i days', async (terminalRetentionDays) => {
  expect((await owner.call(SAVE, { terminalRetentionDays })).body).toEqual({ terminalRetentionDays });
  expect(storedDays()).toEqual([terminalRetentionDays]);
});

test.each([
  ['cashier', { terminalRetentionDays: 30 }, 403],
  ['owner', { terminalRetentionDays: -1 }, 400],
  ['owner', { terminalRetentionDays: 3651 }, 400],
  ['owner', { terminalRetentionDays: 12.5 }, 400],
  ['owner', { terminalRetentionDays: '30' }, 400],
  ['owner', { terminalRetentionDays: 30, currency: 'USD' }, 400],
] as const)('the %s sending %j gets %i and changes nothing', async (role, body, status) => {
  // Read afresh for each case, because the gym is shared and the accepted cases above leave their
  // last value, 3650, behind.
  const before = storedDays();
  expect((await as(role).call(SAVE, body)).status).toBe(status);
  expect(storedDays()).toEqual(before);
});
