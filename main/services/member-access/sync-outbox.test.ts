/*
 * Runs the outbox against a file in the test context's user data folder, with a stubbed sweep
 * request and a sale lookup that takes each sale as alive except the one named void. The tests
 * enqueue members and mostly read the saved JSON back, so they check what a restart would find.
 * The table sends two requests for one member at once; the tests after it cover bulk requests, a
 * file that can't be read and one of another version.
 */
import { mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestContext } from '../access/testing/test-context';
import { createSyncOutbox, type EnqueueOptions, type OutboxEntry } from './sync-outbox';

/**
 * Both start dates are equal here, so a differing coverageStartDate in an expectation can only
 * come from merging two sales.
 */
const days = (first: string, last: string) => ({ startDate: first, coverageStartDate: first, expirationDate: last });
const JUNE = days('2026-06-01', '2026-06-30');
const JULY = days('2026-07-01', '2026-07-31');

/**
 * The outbox loads its file on the first call, not on creation, so a test can still put something
 * at that path after this.
 */
function openOutbox() {
  vi.spyOn(console, 'log').mockReturnValue();
  const { context } = createTestContext();
  const file = path.join(context.app.userDataPath, 'access-sync-outbox.json');
  const kick = vi.fn();
  const outbox = createSyncOutbox(context, { saleAlive: async (saleId) => saleId !== 'void', kick });
  const saved = () => JSON.parse(readFileSync(file, 'utf8')) as { version: number; entries: OutboxEntry[] };
  return { outbox, file, kick, saved };
}

const sale = (saleId: string, vigenciaProvisional = JUNE) => ({ saleId, vigenciaProvisional });
const waiting = (saleId: string, validity = JUNE) => ({
  action: 'sync',
  ...sale(saleId, validity),
  provisionalPendiente: true,
});
const REVOKE = { action: 'revoke' } as const;

// The last column tells whether the second request asks for a sweep of its own; the first one
// always does, since it creates the entry.
test.each<[string, EnqueueOptions, EnqueueOptions, object, boolean]>([
  ['a sync after a sync', {}, {}, { action: 'sync' }, false],
  [
    'a sale after a live sale',
    sale('a'),
    sale('b', JULY),
    waiting('b', { ...JULY, coverageStartDate: '2026-06-01' }),
    false,
  ],
  ['a sale after a void sale', sale('void'), sale('b', JULY), waiting('b', JULY), false],
  ['a revoke after a sale', sale('a'), REVOKE, waiting('a'), false],
  ['a revoke after a rewrite', { firmaExPersonal: 'x' }, REVOKE, REVOKE, true],
  ['a sync after a revoke', REVOKE, {}, REVOKE, false],
  ['a sale after a revoke', REVOKE, sale('a'), waiting('a'), true],
  ['a rewrite after a revoke', REVOKE, { firmaExPersonal: 'x' }, { action: 'sync', firmaExPersonal: 'x' }, true],
])('%s', async (_, first, second, entry, asksForSweep) => {
  const { outbox, kick, saved } = openOutbox();
  // Started together, so the second request must find the first one's entry by waiting its turn,
  // not because a save has finished.
  await Promise.all([outbox.enqueue('ana', first), outbox.enqueue('ana', second)]);
  expect(saved().entries).toEqual([{ memberId: 'ana', enqueuedAt: expect.any(String), attempts: 0, ...entry }]);
  expect(kick).toHaveBeenCalledTimes(asksForSweep ? 2 : 1);
});

test('a bulk enqueue re-arms a sale, leaves revokes alone and asks for one sweep', async () => {
  const { outbox, kick, saved } = openOutbox();
  await outbox.enqueue('ana', { ...sale('a'), kick: false });
  await outbox.provisionalAplicada('ana', 'a');
  await outbox.enqueue('beto', { ...REVOKE, kick: false });
  // The first call finds only a revoke and returns before saving or asking for a sweep. The second
  // counts ana and caro.
  expect([await outbox.enqueueMany(['beto']), await outbox.enqueueMany(['ana', 'beto', 'caro'])]).toEqual([0, 2]);
  expect(saved().entries).toMatchObject([waiting('a'), REVOKE, { memberId: 'caro' }]);
  expect(kick).toHaveBeenCalledOnce();
});

test('a file that cannot be read is an error, and is read again later', async () => {
  const { outbox, file, saved } = openOutbox();
  mkdirSync(file);
  await expect(outbox.miembrosPendientes()).rejects.toThrow('EISDIR');
  await expect(outbox.enqueue('beto')).rejects.toThrow('EISDIR');

  rmdirSync(file);
  writeFileSync(file, JSON.stringify({ version: 1, entries: [{ memberId: 'ana' }] }));
  // The failed load was forgotten, so this reads the file afresh and ana isn't overwritten.
  await outbox.enqueue('beto');
  expect(saved().entries.map(({ memberId }) => memberId)).toEqual(['ana', 'beto']);
});

test('a file of another version counts as empty', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { outbox, file } = openOutbox();
  writeFileSync(file, JSON.stringify({ version: 2, entries: [{ memberId: 'ana' }] }));
  expect(await outbox.getQueueStatus()).toEqual({ pending: 0, oldestEnqueuedAt: null });
});
