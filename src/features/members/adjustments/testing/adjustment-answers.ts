/** Answers of the server for the tests of adjustments, and what reaches the terminals. */
import { vi } from 'vitest';
import type { BatchRevertPage, BulkApplyPage } from '@/common/rules/membership/adjustments';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { okResult } from '@main/bridge/envelope';

/**
 * The method and the path in one string: `post('/x')` gives `POST /membership-adjustments/x`.
 */
export const post = (path: string) => `POST /membership-adjustments${path}`;

/**
 * The counts of skipped and failed follow the lists in `more`, so one skipped member gives
 * `skipped: 1`. `more` is spread last and replaces whole fields, `counts` among them.
 */
export const appliedTo = (memberIds: string[], more: Partial<BulkApplyPage> = {}): BulkApplyPage => ({
  batchId: 'lote',
  counts: { applied: memberIds.length, skipped: more.skipped?.length ?? 0, failed: more.failed?.length ?? 0 },
  applied: memberIds.map((memberId) => ({ memberId, newExpirationDate: '2025-03-15', statusRestored: false })),
  skipped: [],
  failed: [],
  notificationsSuppressed: 0,
  ...more,
});

/**
 * Here the counts follow `memberIds` alone. A test that passes `failed` members has to pass
 * matching `counts` as well.
 */
export const revertedFor = (memberIds: string[], more: Partial<BatchRevertPage> = {}): BatchRevertPage => ({
  counts: { reverted: memberIds.length, alreadyReverted: 0, failed: 0 },
  reverted: memberIds.map((memberId) => ({ memberId, outcome: 'REVERTED' })),
  failed: [],
  notificationsSuppressed: 0,
  pending: 0,
  ...more,
});

/** Returns the lists of members that were queued for the terminals so far. */
export function watchResyncs(): () => string[][] {
  // The parameter is declared, though not used, so that the recorded calls are typed.
  const enqueueResync = vi.fn(async (_memberIds: string[]) => okResult({}));
  installFakeBridge({ accessControl: { enqueueResync } });
  // The calls are read when the returned function runs, so it belongs after the action under test.
  // Each call gives one list, in order.
  return () => enqueueResync.mock.calls.map(([memberIds]) => memberIds);
}
