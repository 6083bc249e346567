import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { errorResult } from '@main/bridge/envelope';
import { useBranches, useBranchFeeConfigQuery } from './public/branches';

test('a branch that is older than a setting has its default; what may be unset stays so', async () => {
  const { wrapper } = createFakeReplica(() =>
    rowsOf({ id: 'b1', name: 'Centro', visit_price: 90, maintenance_critical_days: null, max_occupancy: null }),
  );
  const { result } = await renderHook(() => useBranchFeeConfigQuery('b1'), { wrapper });
  await vi.waitFor(() => expect(result.current.data).not.toBeNull());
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

test('a list that could not be read is empty and says why, until the replica gives it', async () => {
  const replica = createFakeReplica(() => errorResult('X', 'disk I/O error'));
  const { result, act } = await renderHook(() => useBranches('g1'), { wrapper: replica.wrapper });
  await vi.waitFor(() => expect(result.current).toMatchObject({ data: [], error: { message: 'disk I/O error' } }));
  await act(() => replica.push([{ id: 'b1', name: 'Centro', is_active: 1 }]));
  await vi.waitFor(() =>
    expect(result.current).toMatchObject({ data: [{ name: 'Centro', isActive: true }], error: null }),
  );
});
