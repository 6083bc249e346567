/*
 * Checks whose drawers the session hooks give on a computer that still holds a colleague's rows.
 * Each test fills a replica with sessions of other users, renders a hook and polls its result
 * until the live read settles. What changes between them is the right to read cuts and whether the
 * user's own rows are still awaited.
 */
import { expect, test } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { useCashRegisterSessions, useCurrentCashSession } from './use-cash-sessions';

const READS_CUTS = [{ module: 'cash_cut', accessLevel: 'read', description: null }] as const;

test.each([
  ['somebody who reads the cuts', READS_CUTS, 'theirs'],
  ['a cashier who took over the computer', [], null],
])("%s: a colleague's open drawer", async (_who, permissions, expected) => {
  const { result } = await renderScreenHook(() => useCurrentCashSession({ branchId: 'b1' }), {
    rows: { cashRegisterSessions: [{ id: 'theirs', user_id: 'u2', branch_id: 'b1', status: 'OPEN' }] },
    session: { isSuperAdmin: false, permissions },
  });
  // The fallback keeps null apart from undefined: null means that the read ended without a
  // session, so the second case can't pass while the hook is still loading.
  await expect.poll(() => result.current.data?.id ?? result.current.data).toBe(expected);
});

test('a cashier who took over the computer lists only their own drawers', async () => {
  const { result } = await renderScreenHook(() => useCashRegisterSessions({ branchId: 'b1' }), {
    rows: {
      cashRegisterSessions: ['u1', 'u2'].map((id) => ({ id, user_id: id, branch_id: 'b1', status: 'CLOSED' })),
    },
    session: { isSuperAdmin: false, permissions: [] },
  });
  await expect.poll(() => result.current.data).toMatchObject({ data: [{ id: 'u1' }] });
});

test("after a change of user, a colleague's drawer counts only once the own rows are here", async () => {
  const status = { connected: true, awaitsOwnRows: true };
  const replica = await replicaWithStatus(status, {
    cashRegisterSessions: [{ id: 'theirs', user_id: 'u2', branch_id: 'b1', status: 'OPEN' }],
  });
  const { result } = await renderScreenHook(() => useCurrentCashSession({ branchId: 'b1' }), { replica });
  // `isFetching` is false because the read itself has ended; the hook withholds the colleague's
  // drawer and reports loading instead.
  await expect.poll(() => result.current).toMatchObject({ data: undefined, isLoading: true, isFetching: false });
  status.awaitsOwnRows = false;
  await expect.poll(() => result.current).toMatchObject({ data: { id: 'theirs' }, isLoading: false });
});
