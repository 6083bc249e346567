/*
 * Drives the desktop adapter over a stubbed bridge: the `db` mocks answer its calls, and `push`
 * plays the main process by calling the listener that the adapter subscribed. The same adapter is
 * then wrapped in the preview block, to see which calls still reach `db`. The last test polls
 * `getStatus` alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { errorResult, okResult } from '@main/bridge/envelope';
import { setPreviewLabel } from '../preview/preview-writes';
import { createDesktopPowerSyncAdapter } from './desktop-adapter';
import { withPreviewWriteBlock } from './preview-write-block';
import { waitForReplicaReady } from './replica-ready';

/**
 * The adapter subscribes once, at the first watch, so these listeners must outlast each test;
 * `push` fails before that watch.
 */
const listeners = new Map<string, (event: unknown, payload: unknown) => void>();
const push = (watchId: string, ...rows: object[]) => listeners.get('db:powersync:watch-result')!({}, { watchId, rows });

const db = {
  query: vi.fn(async () => okResult([])),
  execute: vi.fn(async () => okResult({ rowsAffected: 1 })),
  executeBatch: vi.fn(async () => okResult({ rowsAffected: 3 })),
  getStatus: vi.fn(),
  watch: vi.fn(),
  unwatch: vi.fn(async () => okResult(undefined)),
};

vi.stubGlobal('window', {
  api: { db },
  rawChannelBridge: { on: (channel: string, listener: never) => listeners.set(channel, listener) },
});

beforeEach(() => {
  // Forgets the recorded calls but keeps the implementations given above.
  vi.clearAllMocks();
  setPreviewLabel(null);
});

const startWatch = () => {
  const callbacks = { onResult: vi.fn(), onError: vi.fn() };
  return { ...callbacks, stop: createDesktopPowerSyncAdapter().watch('SELECT 1', [], callbacks) };
};

test('a live read gets its first rows even when they arrive with the answer that names it, and none after its end', async () => {
  db.watch.mockImplementationOnce(async () => {
    // This microtask is queued before the adapter goes on with the answer, so the rows come while
    // 'a' is still unknown. They are kept in `early` because a start is under way, and handed over
    // once the id is registered.
    queueMicrotask(() => push('a', { n: 1 }));
    return okResult({ watchId: 'a' });
  });
  const live = startWatch();
  await vi.waitFor(() => expect(live.onResult.mock.calls).toEqual([[[{ n: 1 }]]]));
  push('a', { n: 2 });
  push('other', { n: 9 });
  live.stop();
  // The first stop dropped the id, so the second sends no other `unwatch`.
  live.stop();
  push('a', { n: 3 });
  expect(live.onResult.mock.calls).toEqual([[[{ n: 1 }]], [[{ n: 2 }]]]);
  expect(db.unwatch.mock.calls).toEqual([['a']]);
});

test('a live read that ends before its start was answered leaves nothing running', async () => {
  db.watch.mockResolvedValueOnce(okResult({ watchId: 'late' }));
  const live = startWatch();
  // No id is known yet, so this only marks the read as cancelled; the start itself unwatches
  // 'late' when its answer comes.
  live.stop();
  await vi.waitFor(() => expect(db.unwatch).toHaveBeenCalledExactlyOnceWith('late'));
  push('late', { n: 1 });
  expect(live.onResult).not.toHaveBeenCalled();
});

// A refusal arrives as a failure envelope, a lost answer as a rejection: two paths to the same
// `onError`.
test.each([
  [
    'refused',
    async () => errorResult('POWERSYNC_WATCH_ERROR', 'Solo se permiten lecturas'),
    'Solo se permiten lecturas',
  ],
  ['lost', async () => Promise.reject(new Error('no answer')), 'no answer'],
])('a start that is %s is told once', async (_, start, message) => {
  db.watch.mockImplementationOnce(start);
  const live = startWatch();
  await vi.waitFor(() => expect(live.onError.mock.calls).toEqual([[message]]));
});

test('a role preview refuses writes before they leave, logs no more than their beginning, and lets reads through', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const adapter = withPreviewWriteBlock(createDesktopPowerSyncAdapter());
  expect(withPreviewWriteBlock(adapter)).toBe(adapter);

  setPreviewLabel('Caja');
  const sql = `UPDATE members\n   SET notes = ? ${'x'.repeat(90)}`;
  expect(await adapter.execute(sql, ['secret'])).toMatchObject({
    success: false,
    error: { code: 'PREVIEW_WRITE_BLOCKED', message: expect.stringContaining('«Caja»') },
  });
  expect((await adapter.executeBatch([{ sql: 'DELETE FROM a' }, { sql }, { sql }])).success).toBe(false);
  expect(db.execute).not.toHaveBeenCalled();
  expect(db.executeBatch).not.toHaveBeenCalled();
  const [[first], [second]] = warn.mock.calls as [[string], [string]];
  // The line break and its indent shrink to one space, which leaves 29 characters before the x's;
  // the cut at 60 keeps 31 of the 90. The value 'secret' is not part of it.
  expect(first).toBe(`[Ver como] Escritura bloqueada (replica): UPDATE members SET notes = ? ${'x'.repeat(31)}`);
  expect(second).toContain('3 sentencias (DELETE FROM a…)');
  expect((await adapter.query('SELECT 1')).success).toBe(true);

  // The label is asked for at each write, so the same wrapped adapter writes again.
  setPreviewLabel(null);
  expect((await adapter.execute(sql)).success).toBe(true);
});

test('the wait for the replica outlasts failed answers, and gives up', async () => {
  // A rejection and a replica not yet open each use up one attempt; the third and last one
  // succeeds.
  db.getStatus
    .mockRejectedValueOnce(new Error('busy'))
    .mockResolvedValueOnce(okResult({ initialized: false }))
    .mockResolvedValueOnce(okResult({ initialized: true }));
  expect(await waitForReplicaReady(3, 1)).toBe(true);
  db.getStatus.mockResolvedValue(errorResult('POWERSYNC_STATUS_ERROR', 'closed'));
  expect(await waitForReplicaReady(2, 1)).toBe(false);
});
