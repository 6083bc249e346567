/*
 * Runs the branch queries as hooks against a test replica filled with chosen rows. The reads are
 * asynchronous, so each test polls until the result settles. Together they fix what callers may
 * rely on: filled-in defaults, Spanish order, and an empty list with an error when reading fails.
 */
import { expect, test, vi } from 'vitest';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreenHook } from '@/common/testing/render-screen';
import { useBranches, useBranchFeeConfigQuery } from './public/branches';

test('a branch that is older than a setting has its default; what may be unset stays so', async () => {
  // Covers the three cases: a stored value, a null that has a default, and a null that must stay
  // null.
  const { result } = await renderScreenHook(() => useBranchFeeConfigQuery('b1'), {
    rows: { branches: [{ id: 'b1', visit_price: 90, maintenance_critical_days: null, max_occupancy: null }] },
  });
  await vi.waitFor(() => expect(result.current.data).not.toBeNull());
  // The stored 90 is kept and the null critical days become 7, but null occupancy remains null, as
  // does the top-up rate beside a card rate of 3.2.
  expect(result.current.data).toEqual({
    inscriptionAmount: 0,
    annualMaintenanceAmount: 0,
    expirationWarningDays: 3,
    loyaltyGracePeriodDays: 15,
    cardCommissionRate: 3.2,
    visitPrice: 90,
    visitCreditsPerPurchase: 1,
    maintenanceCriticalDays: 7,
    maintenanceWarningDays: 15,
    maxOccupancy: null,
    topupCommissionRate: null,
  });
});

test('branches are in Spanish order, whatever their accents and capitals', async () => {
  // This is the order a plain comparison by character code would leave: 'Z', then 'c', then 'Á'.
  const branches = ['Zavala', 'centro', 'Álamos'].map((name) => ({ id: name, name }));
  const { result } = await renderScreenHook(() => useBranches('g1'), { rows: { branches } });
  await expect.poll(() => result.current.data.map(({ name }) => name)).toEqual(['Álamos', 'centro', 'Zavala']);
});

test('a list that could not be read is empty and says why, until the replica gives it', async () => {
  const { result, replica } = await renderScreenHook(() => useBranches('g1'), { unreadable: ['branches'] });
  await vi.waitFor(() => expect(result.current).toMatchObject({ data: [], error: { message: READ_FAILED_TEXT } }));
  // The repair alone is not relied upon; the refetch that follows reads again and must also clear
  // the error.
  replica.repair();
  await result.current.refetch();
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ data: [{ name: 'Centro', isActive: true }], error: null }),
  );
});
