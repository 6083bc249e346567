/*
 * Runs the review of a song request against scripted server answers and checks the bodies sent,
 * the result, the cached lists and the texts shown. The submit helper passes one input through
 * submitReview and records each body, so a test can compare what was sent with what came back.
 * Submissions within a test share one id store, which lets a later one repeat the id of an earlier
 * one. The cache test runs the mutation on a real QueryClient without rendering a hook, and the
 * choice of the next request is tested on plain lists of ids.
 */
import { QueryClient } from '@tanstack/react-query';
import { beforeEach, expect, test, vi } from 'vitest';
import { HttpError } from '@/common/rest/http-error';
import type { RequestsAnswer, ReviewAnswer, ReviewBody } from '../client/jukebox-client';
import { jukeboxQueryKeys } from '../client/jukebox-queries';
import { OperationIdStore } from '../client/operation-ids';
import { sampleRequest, serverRefusal } from '../testing/jukebox-samples';
import {
  type JukeboxReviewInput,
  type JukeboxReviewResult,
  reviewMutationOptions,
  reviewOutcome,
  submitReview,
} from './review-requests';
import { nextSelectedRequest } from './review-selection';

/**
 * The details land beside the request in data, where submitReview looks for autoQueued and
 * autoQueuedBranchId. Without them the result carries neither enCola nor sucursalDelPedido.
 */
const accepted = (details: object = {}): ReviewAnswer => ({
  data: { request: sampleRequest('alba', { status: 'approved' }), replayed: false, ...details },
});

let ids: OperationIdStore;
// Ids kept after a lost answer must not reach the next test, which reviews the same request with
// the same decision.
beforeEach(() => {
  ids = new OperationIdStore();
});

/** `answers` one after another; errors are thrown. */
async function submit(input: Partial<JukeboxReviewInput>, ...answers: (ReviewAnswer | Error)[]) {
  const sent: ReviewBody[] = [];
  const result = await submitReview(
    { requestId: 'alba', decision: 'approve', ...input },
    {
      ids,
      async enviar(body) {
        // Recorded before the answer is taken, so a body whose sending fails is counted too.
        sent.push(body);
        const answer = answers.shift()!;
        if (answer instanceof Error) throw answer;
        return answer;
      },
    },
  );
  return { sent, result };
}

test('each decision sends only what belongs to it', async () => {
  // Every optional field is filled in for all three decisions, so a field that leaks into the
  // wrong body makes the comparison fail. The spaces around the note show that it is trimmed
  // before it is sent.
  const everything = { reason: 'other', note: ' Muy larga ', mergeIntoId: 'r1', authorExternalMemberId: 'm1' } as const;
  const bodies = [];
  for (const decision of ['approve', 'reject', 'merge'] as const)
    bodies.push((await submit({ ...everything, decision }, accepted())).sent[0]);
  const rest = { reviewId: expect.any(String), requestId: 'alba' };
  expect(bodies).toEqual([
    { ...rest, decision: 'approve', authorExternalMemberId: 'm1' },
    { ...rest, decision: 'reject', reason: 'other', note: 'Muy larga' },
    { ...rest, decision: 'merge', mergeIntoId: 'r1' },
  ]);
  // No answer is scripted because validation ends the review before an id is taken or anything is
  // sent.
  expect(await submit({ decision: 'reject' })).toEqual({
    sent: [],
    result: { kind: 'invalid', message: 'Elige un motivo.' },
  });
});

test('a server that does not take the author gets the same review without it', async () => {
  // The retry depends on both the 400 status and the field's name appearing in the server's
  // message.
  const refusal = serverRefusal(400, { message: ['property authorExternalMemberId should not exist'] });
  const { sent, result } = await submit({ authorExternalMemberId: 'm1' }, refusal, accepted());
  expect(result.kind).toBe('ok');
  // The second body keeps the reviewId of the first: both sends happen inside one run of the
  // operation, so the server sees one review and not two.
  expect(sent[1]).toEqual({ reviewId: sent[0]!.reviewId, requestId: 'alba', decision: 'approve' });

  // A 400 that doesn't name the author field is a real refusal. It is sent once and comes back as
  // an error, even though the body had an author to drop.
  const other = await submit({ authorExternalMemberId: 'm1' }, serverRefusal(400, { message: 'No se puede.' }));
  expect([other.sent.length, other.result.kind]).toEqual([1, 'error']);
});

// The third submission repeats the first one's id because its answer was lost. Once that is
// accepted the id is used up, so the fourth, with identical input, gets a new one: four bodies,
// three distinct ids.
test('after a lost answer the same decision repeats its id, and another decision has its own', async () => {
  const lost = new HttpError('TIMEOUT');
  const reject = { decision: 'reject', reason: 'not_found' } as const;
  const sent = [
    await submit({}, lost),
    await submit(reject, lost),
    await submit({}, accepted()),
    await submit({}, accepted()),
  ].map(({ sent: [body] }) => body!.reviewId);
  expect(sent[2]).toBe(sent[0]);
  expect(new Set(sent).size).toBe(3);
});

const PENDING = { status: 'pending' };
const QUEUED = { autoQueued: true, autoQueuedBranchId: null };
const existing = { id: 'r1', title: 'Alba' };

// Each row gives the answer, the part of the result that matters, and the last segment of each
// query key invalidated, in call order. A duplicate in the round and a timeout refresh nothing,
// since neither shows that the lists are out of date.
test.each<[string, ReviewAnswer | Error, Partial<JukeboxReviewResult>, string[]]>([
  ['approved', accepted(), { kind: 'ok' }, ['requests', 'rounds']],
  [
    'approved and queued',
    accepted(QUEUED),
    { kind: 'ok', enCola: true, sucursalDelPedido: null },
    ['requests', 'rounds', 'queue'],
  ],
  [
    'in the round already',
    serverRefusal(409, { code: 'jukebox_duplicate_in_round', message: 'Ya está.', existing }),
    { kind: 'unir', message: 'Ya está.', existing },
    [],
  ],
  [
    'reviewed by somebody else',
    serverRefusal(409, { code: 'jukebox_already_reviewed', request: { status: 'approved' } }),
    { kind: 'error', siguiente: true },
    ['requests', 'rounds'],
  ],
  [
    'reviewed and pending again',
    serverRefusal(409, { code: 'jukebox_already_reviewed', request: PENDING }),
    { kind: 'error', siguiente: false },
    ['requests', 'rounds'],
  ],
  ['gone', serverRefusal(404, {}), { kind: 'error', recargar: true, siguiente: false }, ['requests', 'rounds']],
  ['not answered', new HttpError('TIMEOUT'), { kind: 'error', recargar: false }, []],
])('%s: the result, and the lists that are read again', async (_, answer, expected, refreshed) => {
  const cache = new QueryClient();
  const invalidated = vi.spyOn(cache, 'invalidateQueries');
  // The count is far above the two rows held here, so 129 can only come from lowering the server's
  // total by one, not from counting the rows that are left.
  cache.setQueryData<RequestsAnswer>(jukeboxQueryKeys.pending, {
    data: [sampleRequest('alba'), sampleRequest('brisa')],
    meta: { pendingCount: 130 },
  });
  const review = () => (answer instanceof Error ? Promise.reject(answer) : Promise.resolve(answer));
  const options = reviewMutationOptions(cache, { review }, ids);
  // Building the mutation from the options makes execute run onSuccess as well, which is where the
  // lists change. Refusals also get there, because submitReview resolves with them instead of
  // rejecting.
  const result = await cache
    .getMutationCache()
    .build(cache, options)
    .execute({ requestId: 'alba', decision: 'approve' });
  expect(result).toMatchObject(expected);
  expect(invalidated.mock.calls.map(([filters]) => filters?.queryKey?.at(-1))).toEqual(refreshed);
  const left = cache.getQueryData<RequestsAnswer>(jukeboxQueryKeys.pending)!;
  // The row leaves only when the request is settled. One that was reviewed and is pending again
  // has siguiente false, so it stays with its count of 130 although the lists are refreshed.
  const isGone = result.kind === 'ok' || (result.kind === 'error' && result.siguiente);
  expect([left.data.length, left.meta]).toEqual(isGone ? [1, { pendingCount: 129 }] : [2, { pendingCount: 130 }]);
});

const approve = { requestId: 'alba', decision: 'approve' } as const;
const queuedHere = 'Ya está en la Cola: quien la propuso está hoy en el gimnasio.';

test('an answer is told beside its request, or in a notice once another one is selected', async () => {
  const told = async (answer: ReviewAnswer | Error, selectedId: string) =>
    reviewOutcome((await submit({}, answer)).result, approve, 'Alba', selectedId, 'centro');

  expect(await told(accepted(QUEUED), 'brisa')).toEqual({
    toast: { tipo: 'success', texto: `«Alba» entró a la ronda. ${queuedHere}` },
    panel: null,
  });
  const closed = serverRefusal(409, { code: 'jukebox_round_closed', message: 'La ronda cerró.' });
  expect(await told(closed, 'alba')).toEqual({
    toast: null,
    panel: { aviso: 'La ronda cerró.', unir409: null, cerrarRechazo: false },
  });
  expect(await told(closed, 'brisa')).toEqual({
    toast: { tipo: 'error', texto: '«Alba»: La ronda cerró.' },
    panel: null,
  });
  // The refusal carries no request, so its status is not 'pending' and the review counts as
  // settled by somebody else. That gives an info notice and no panel, even while the request is
  // still selected.
  const taken = serverRefusal(409, { code: 'jukebox_already_reviewed', message: 'Ya la revisaron.' });
  expect(await told(taken, 'alba')).toEqual({ toast: { tipo: 'info', texto: 'Ya la revisaron.' }, panel: null });
});

// Each letter is a request id; the columns are the selection, the list before, the list now and
// the expected choice. With c selected of abcd and xa left, d after it is gone and so is b before
// it, so the search backwards ends at a. When no neighbour is left, the first of the current list
// is taken.
test.each([
  ['b', 'abc', 'abc', 'b'],
  ['b', 'abcd', 'acd', 'c'],
  ['b', 'abcd', 'ad', 'd'],
  ['d', 'abcd', 'abc', 'c'],
  ['c', 'abcd', 'xa', 'a'],
  ['b', 'abc', 'xy', 'x'],
  ['b', 'abc', '', null],
  [null, '', 'ab', 'a'],
])('with %s selected of "%s", "%s" selects %s', (selected, previous, current, next) => {
  const listOf = (letters: string) => Array.from(letters, (id) => ({ id }));
  expect(nextSelectedRequest(listOf(previous), listOf(current), selected)).toBe(next);
});
