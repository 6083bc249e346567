/** The review of a proposed song: the write, what it does to the lists on screen, and how its outcome is told. */
import { type QueryClient, useMutation, type UseMutationOptions, useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { refreshUnwatched } from '@/common/query-keys';
import { HttpError, serverMessageOf } from '@/common/rest/http-error';
import {
  type JukeboxRejectReason,
  type JukeboxReviewDecision,
  validateReviewDecision,
} from '@/common/rules/jukebox/review-rules';
import { jukeboxClient, type RequestsAnswer, type ReviewBody } from '../client/jukebox-client';
import type { ExistingSong, JukeboxError } from '../client/jukebox-errors';
import { jukeboxQueryKeys } from '../client/jukebox-queries';
import type { JukeboxRequest } from '../client/jukebox-records';
import { type OperationIdStore, operationKey, reviewIds, runWithOpId } from '../client/operation-ids';
import { queuedAfterApprovalText, reviewDoneText } from '../songs/jukebox-texts';

export interface JukeboxReviewInput {
  requestId: string;
  decision: JukeboxReviewDecision;
  /** To reject and to remove. */
  reason?: JukeboxRejectReason;
  note?: string;
  /** The request already in the round. */
  mergeIntoId?: string;
  /** To approve: the author's member id when known. */
  authorExternalMemberId?: string | undefined;
}

export interface MergeOffer {
  existing: ExistingSong;
  message: string;
}

export type JukeboxReviewResult =
  | {
      kind: 'ok';
      request: JukeboxRequest;
      replayed: boolean;
      /** The server also put the song into the queue, */
      enCola?: true;
      /** of this branch. Absent when the server doesn't say. */
      sucursalDelPedido?: string | null;
    }
  | ({ kind: 'unir' } & MergeOffer)
  | { kind: 'invalid'; message: string }
  | {
      kind: 'error';
      error: JukeboxError;
      /** The lists on screen are out of date. */
      recargar: boolean;
      /** Somebody else reviewed the request. */
      siguiente: boolean;
    };

const writtenNote = ({ note = '' }: JukeboxReviewInput) => note.trim();

function buildReviewBody(input: JukeboxReviewInput, reviewId: string): ReviewBody {
  const { requestId, decision, reason, mergeIntoId, authorExternalMemberId } = input;
  const body = { reviewId, requestId, decision };
  if (decision === 'merge') return { ...body, mergeIntoId: mergeIntoId! };
  if (decision === 'approve') return authorExternalMemberId ? { ...body, authorExternalMemberId } : body;
  const note = writtenNote(input);
  return { ...body, reason: reason!, ...(note && { note }) };
}

type SendReview = typeof jukeboxClient.review;

const refusesAuthor = (error: unknown) =>
  error instanceof HttpError && error.status === 400 && serverMessageOf(error)?.includes('authorExternalMemberId');

/** Some servers don't take the author yet. */
async function sendWithOrWithoutAuthor(body: ReviewBody, enviar: SendReview) {
  try {
    return await enviar(body);
  } catch (error) {
    if (!body.authorExternalMemberId || !refusesAuthor(error)) throw error;
    const { authorExternalMemberId: _, ...rest } = body;
    return enviar(rest);
  }
}

const OUTDATED_LISTS: readonly (string | null)[] = [
  'jukebox_already_reviewed',
  'jukebox_duplicate_in_official',
  'jukebox_round_closed',
  'jukebox_merge_target_unavailable',
];

/** Never rejects. */
export async function submitReview(
  input: JukeboxReviewInput,
  { ids, enviar }: { ids: OperationIdStore; enviar: SendReview },
): Promise<JukeboxReviewResult> {
  const problem = validateReviewDecision(input);
  if (problem) return { kind: 'invalid', message: problem };

  const { requestId, decision, mergeIntoId = null, reason = null } = input;
  const key = operationKey(requestId, decision, mergeIntoId, reason, writtenNote(input));
  const result = await runWithOpId(ids, key, (id) => sendWithOrWithoutAuthor(buildReviewBody(input, id), enviar));
  if (result.ok) {
    const { request, replayed, autoQueued, autoQueuedBranchId } = result.value.data;
    return {
      kind: 'ok',
      request,
      replayed,
      ...(autoQueued === true && {
        enCola: true,
        ...(autoQueuedBranchId !== undefined && { sucursalDelPedido: autoQueuedBranchId }),
      }),
    };
  }

  const { error } = result;
  const { code, existing, message, request, status } = error;
  if (code === 'jukebox_duplicate_in_round' && existing) return { kind: 'unir', message, existing };
  return {
    kind: 'error',
    error,
    recargar: OUTDATED_LISTS.includes(code) || status === 404,
    siguiente: code === 'jukebox_already_reviewed' && request?.status !== 'pending',
  };
}

/** At once, so that the next request can be reviewed before the server has been asked again. */
function takeFromPending(cache: QueryClient, requestId: string) {
  cache.setQueryData<RequestsAnswer>(jukeboxQueryKeys.pending, (answer) => {
    const data = answer?.data.filter(({ id }) => id !== requestId);
    if (!answer || !data || data.length === answer.data.length) return answer;
    const { pendingCount } = answer.meta ?? {};
    return {
      ...answer,
      data,
      ...(pendingCount !== undefined && { meta: { ...answer.meta, pendingCount: Math.max(0, pendingCount - 1) } }),
    };
  });
}

function showResult(cache: QueryClient, result: JukeboxReviewResult, { requestId, decision }: JukeboxReviewInput) {
  const isDone = result.kind === 'ok';
  const isTakenElsewhere = result.kind === 'error' && result.siguiente;
  if ((isDone && decision !== 'remove') || isTakenElsewhere) takeFromPending(cache, requestId);
  if (isDone || (result.kind === 'error' && result.recargar))
    void refreshUnwatched(cache, jukeboxQueryKeys.requests, jukeboxQueryKeys.rounds);
  if (isDone && (decision === 'remove' || result.enCola)) void refreshUnwatched(cache, jukeboxQueryKeys.queues);
}

export const reviewMutationOptions = (
  cache: QueryClient,
  client: { review: SendReview } = jukeboxClient,
  store = reviewIds,
): UseMutationOptions<JukeboxReviewResult, Error, JukeboxReviewInput> => ({
  networkMode: 'always',
  mutationFn: (input) => submitReview(input, { ids: store, enviar: client.review }),
  onSuccess: (result, input) => showResult(cache, result, input),
});

export function useReviewRequestMutation() {
  const { mutateAsync, isPending, variables } = useMutation(reviewMutationOptions(useQueryClient()));
  // Not React state: a second press can arrive before the next render.
  const isSending = useRef(false);

  /** Null while another review is being sent: nothing is sent then. */
  async function review(input: JukeboxReviewInput): Promise<JukeboxReviewResult | null> {
    if (isSending.current) return null;
    isSending.current = true;
    try {
      return await mutateAsync(input);
    } finally {
      isSending.current = false;
    }
  }

  return { review, isPending, sending: isPending ? variables?.decision : undefined };
}

export interface ReviewOutcome {
  toast: { tipo: 'success' | 'info' | 'error'; texto: string } | null;
  /** What changes beside the request; null leaves everything as it is. */
  panel: { aviso: string | null; unir409: MergeOffer | null; cerrarRechazo: boolean } | null;
}

/** An answer about a request that is no longer selected must not touch what is on screen by then. */
export function reviewOutcome(
  result: JukeboxReviewResult,
  { requestId, decision }: JukeboxReviewInput,
  title: string,
  selectedId: string | null,
  queueBranchId: string | null,
): ReviewOutcome {
  const isSelected = requestId === selectedId;
  if (result.kind === 'ok') {
    const queued = result.enCola ? ` ${queuedAfterApprovalText(result.sucursalDelPedido, queueBranchId)}` : '';
    return {
      toast: { tipo: 'success', texto: reviewDoneText(decision, title) + queued },
      panel: isSelected ? { aviso: null, unir409: null, cerrarRechazo: true } : null,
    };
  }
  const message = result.kind === 'error' ? result.error.message : result.message;
  if (result.kind === 'error' && result.siguiente) return { toast: { tipo: 'info', texto: message }, panel: null };
  if (!isSelected) return { toast: { tipo: 'error', texto: `«${title}»: ${message}` }, panel: null };
  const offer = result.kind === 'unir' ? { existing: result.existing, message } : null;
  return { toast: null, panel: { aviso: offer ? null : message, unir409: offer, cerrarRechazo: false } };
}
