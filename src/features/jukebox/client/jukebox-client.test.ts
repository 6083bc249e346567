/*
 * Checks how a failed jukebox call is described and repeated, and how long a write keeps its
 * operation id. The error cases build an `HttpError` by hand and give it straight to the
 * functions. The id cases run writes through `runWithOpId` with a store of their own and look at
 * which ids were sent or remain. The last test works on the shared queue store instead, because
 * `forgetResolutions` reaches for that one itself.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { HttpError } from '@/common/rest/http-error';
import { createApiClient } from '@/common/session/session';
import { describeJukeboxError, type JukeboxError, jukeboxRetry } from './jukebox-errors';
import {
  forgetResolutions,
  OperationIdStore,
  queueResolutionIds,
  queueResolutionKey,
  runWithOpId,
} from './operation-ids';

// Both are global: a label or a fake clock left behind would change the tests that follow.
afterEach(() => {
  setPreviewLabel(null);
  vi.useRealTimers();
});

const answer = (status: number, body: unknown) => new HttpError({ status, body });
/**
 * Written out again, not imported, so that a changed text fails here. A 404 without a code counts
 * as `not_enabled` only if its message equals this.
 */
const DISABLED = 'La Rockola no está encendida en este gimnasio.';
const DEFAULT = 'No pudimos completar la acción. Vuelve a intentarlo.';

test.each<[string, unknown, Partial<JukeboxError>, boolean]>([
  [
    'not configured',
    answer(404, { code: 'jukebox_partner_not_configured' }),
    { kind: 'not_enabled', message: DISABLED },
    false,
  ],
  ['not configured, told in words', answer(404, { message: DISABLED }), { kind: 'not_enabled' }, false],
  [
    'another 404',
    answer(404, { code: 'other', message: 'Ya no está.' }),
    { kind: 'nubo', code: 'other', message: 'Ya no está.' },
    false,
  ],
  [
    'a failed server',
    answer(503, 'Bad gateway'),
    { kind: 'nubo_unavailable', message: DEFAULT, mayHaveApplied: true },
    true,
  ],
  [
    'a server that did nothing',
    answer(503, { mayHaveApplied: false }),
    { kind: 'nubo_unavailable', mayHaveApplied: false },
    true,
  ],
  [
    'several reasons',
    answer(400, { message: ['Uno', 'dos'] }),
    { kind: 'nubo', message: 'Uno, dos', mayHaveApplied: false },
    false,
  ],
  ['a song without id', answer(409, { existing: { title: 'Alba' } }), { existing: null }, false],
  [
    'a song',
    answer(409, { existing: { id: 's1', title: 'Alba', artist: 7 } }),
    { existing: { id: 's1', title: 'Alba' } },
    false,
  ],
  [
    'a list in place of a record',
    answer(409, { list: [], request: { status: 'approved' } }),
    { list: null, request: { status: 'approved' } },
    false,
  ],
  ['no answer', new HttpError('TIMEOUT'), { kind: 'unknown', status: null, mayHaveApplied: true }, true],
])('%s', (_, error, expected, isRetried) => {
  // `toMatchObject` checks just the fields that a row names.
  expect(describeJukeboxError(error, true)).toMatchObject(expected);
  // The second failure is never repeated, whatever the error.
  expect([jukeboxRetry(0, error), jukeboxRetry(1, error)]).toEqual([isRetried, false]);
});

test('without internet, no answer is told as such', () => {
  // Offline too, the write may have reached the server before the connection broke.
  expect(describeJukeboxError(new HttpError('NETWORK_ERROR'), false)).toMatchObject({
    kind: 'offline',
    message: 'Sin conexión a internet: la Rockola se revisa en Nubo y no funciona sin red.',
    mayHaveApplied: true,
  });
});

test('a write keeps its id for ten minutes after a lost answer, and only then', async () => {
  vi.useFakeTimers();
  const store = new OperationIdStore();
  const sent: string[] = [];
  const run = (outcome: unknown) =>
    runWithOpId(store, 'approve', (id) => {
      sent.push(id);
      return outcome instanceof Error ? Promise.reject(outcome) : Promise.resolve(outcome);
    });
  const lost = new HttpError('TIMEOUT');

  await run(lost);
  // Nine minutes are within the limit and the next run stamps the id anew, so it's still alive
  // eighteen minutes after its first use.
  vi.advanceTimersByTime(9 * MINUTE_MS);
  await run(lost);
  vi.advanceTimersByTime(9 * MINUTE_MS);
  expect(await run('done')).toEqual({ ok: true, value: 'done' });
  expect(new Set(sent).size).toBe(1);

  await run(lost);
  // Exactly ten minutes is already too old.
  vi.advanceTimersByTime(10 * MINUTE_MS);
  expect(store.vivos).toBe(0);
  await run(answer(409, {}));
  await run(lost);
  // One id for the first three runs, one that expired, one dropped by the refusal (409), and one
  // for the last run.
  expect(new Set(sent).size).toBe(4);
});

test('a write refused in the role preview tells the reason and leaves no id behind', async () => {
  setPreviewLabel('Recepción');
  const store = new OperationIdStore();
  const api = createApiClient('/gym-jukebox');
  const result = await runWithOpId(store, 'approve', (reviewId) => api.post('/requests/review', { reviewId }));
  // This pair comes only from an error that isn't an `HttpError`; its own message is kept.
  expect(result).toMatchObject({ ok: false, error: { kind: 'unknown', mayHaveApplied: false } });
  expect(!result.ok && result.error.message).toContain('Estás viendo la app como «Recepción»');
  expect(store.vivos).toBe(0);
});

test('the ids of songs that left the queue of their branch are forgotten', () => {
  const keys = [
    queueResolutionKey('gone', 'centro', 'played'),
    queueResolutionKey('here', 'centro', 'played'),
    queueResolutionKey('gone', 'norte', 'skipped'),
  ];
  for (const key of keys) queueResolutionIds.idPara(key);
  forgetResolutions('centro', ['here']);
  // Only the first key has both the branch 'centro' and a song that isn't left. The third has the
  // same song in another branch.
  expect([...queueResolutionIds.ids.keys()]).toEqual(keys.slice(1));
});
