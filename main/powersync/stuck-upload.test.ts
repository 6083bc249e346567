/*
 * Plays failed and successful uploads through the watcher, which follows one change at a time by
 * its `clientId`.
 */
import { expect, test } from 'vitest';
import type { UploadTransaction } from '@/common/powersync/upload-contract';
import { watchForStuckUpload } from './stuck-upload';

const WRITTEN = '2026-03-09T16:30:00.000Z';
const transaction = (clientId: number): UploadTransaction => ({
  crud: [{ table: 'sales', op: 'PUT', id: 's', opData: { created_at: WRITTEN }, clientId }],
  complete: async () => {},
  drop: async () => {},
});

test('what fails three times is stuck since it was written, until it leaves the queue', async () => {
  const queue = watchForStuckUpload();
  const fail = (clientId: number, error?: object) => {
    queue.tried(transaction(clientId));
    queue.ended(error);
  };
  // Client 2 replaces client 1 and starts counting afresh. After three failures its count is 3,
  // which isn't above the limit yet; the fourth `tried` makes it 4, and the 503 of the last
  // failure is still kept.
  for (const clientId of [1, 2, 2, 2]) fail(clientId, { status: 503 });
  expect(queue.current).toBeNull();
  const retried = queue.tried(transaction(2));
  expect(queue.current).toEqual({ tableName: 'sales', opType: 'PUT', since: WRITTEN, statusCode: 503 });
  queue.ended();
  expect(queue.current).toMatchObject({ statusCode: null });
  await retried.complete();
  expect(queue.current).toBeNull();
});
