/*
 * Checks that the hook's upload count outlives a failed re-read, and that the adapter
 * registration, which is module state, wakes whoever waits and turns them away in the end.
 */
import { expect, test } from 'vitest';
import { renderScreenHook } from '../testing/render-screen';
import { openTestReplica } from '../testing/test-replica';
import { clearReplicaAdapter, getPowerSyncAdapter, registerReplicaAdapter } from './adapter';
import { usePendingUploadCount } from './use-pending-upload-count';

test('the count of waiting writes stays when a later count fails', async () => {
  const replica = await openTestReplica({ users: [{}, {}, {}] });
  // Without a WHERE this changes all three users, one waiting write a row: hence 3.
  await replica.adapter.execute(`UPDATE "USERS" SET name = 'Ana'`);
  const { result, act, cache } = await renderScreenHook(() => usePendingUploadCount(), { replica });
  await expect.poll(() => result.current).toBe(3);
  await replica.failReads();
  await act(() => cache.refetchQueries());
  expect(result.current).toBe(3);
});

test('code outside components waits for the adapter, but not for ever', async () => {
  const { adapter } = await openTestReplica();
  // A registration left in place would answer the next call at once, and nothing would wait.
  clearReplicaAdapter();
  const waiting = getPowerSyncAdapter();
  registerReplicaAdapter(adapter);
  expect(await waiting).toBe(adapter);
  expect(await getPowerSyncAdapter()).toBe(adapter);
  clearReplicaAdapter();
  await expect(getPowerSyncAdapter(5)).rejects.toThrow('PowerSyncAdapter');
});
