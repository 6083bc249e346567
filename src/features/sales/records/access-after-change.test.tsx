/*
 * Checks for which cancelled sale, and at which moment, a resync is enqueued, with a test replica
 * and a fake bridge.
 */
import { expect, test, vi } from 'vitest';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { openTestReplica } from '@/common/testing/test-replica';
import { okResult } from '@main/bridge/envelope';
import { resyncAfterCancellation } from './access-after-change';

test('the terminals hear of a cancelled membership once the cancellation is in the replica, and of no other sale', async () => {
  const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
  installFakeBridge({ accessControl: { enqueueResync } });
  const replica = await openTestReplica({
    sales: [{ id: 'plan' }, { id: 'water', status: 'CANCELLED' }],
    members: [{ id: 'ana', user_id: 'u-ana' }],
    membershipHistory: [{ user_id: 'u-ana', sale_id: 'plan' }],
  });

  // Cancelled from the start, so this doesn't wait; no membership period belongs to it, so there
  // is no member to enqueue.
  await resyncAfterCancellation('water');
  const cancelled = resyncAfterCancellation('plan');
  // The wait has really begun, so the next check doesn't pass just by being early.
  await expect.poll(replica.watches).toHaveLength(1);
  expect(enqueueResync).not.toHaveBeenCalled();
  await replica.sync({ sales: [{ id: 'plan', status: 'CANCELLED' }] });
  await cancelled;
  expect(enqueueResync).toHaveBeenCalledExactlyOnceWith(['ana']);
});
