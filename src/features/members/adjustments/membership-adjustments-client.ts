/** The server computes every adjustment; its rows and the members' new dates come back by sync. */
import { pathOf } from '@/common/rest/api-client';
import type {
  AdjustmentApplyResult,
  AdjustmentPreview,
  AdjustmentRequest,
  BatchNotice,
  BatchNoticeResult,
  BatchRevertPage,
  BulkAdjustmentPreview,
  BulkApplyPage,
  PenaltyRequest,
  PenaltyResult,
  RevertResult,
} from '@/common/rules/membership/adjustments';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';

const client = createApiClient('/membership-adjustments');

const post = <T>(path: string, body: unknown, key: string, failure: string): Promise<ResultEnvelope<T>> =>
  restCall<T>(client, 'post', path, body, failure, key);

const FIRST_PAGE = 'inicio';
const NOT_PREVIEWED = 'No se pudo calcular a cuántos socios afecta.';
const NOT_GRANTED = 'No se pudieron otorgar los días.';
export const BATCH_NOT_REVERTED = 'No se pudo deshacer el lote.';

/** The form changes between the previews of one operation, and the server refuses a known key with another body. */
const preview = <T>(path: string, request: AdjustmentRequest) =>
  post<T>(path, request, `${request.operationId}:${path}:${crypto.randomUUID()}`, NOT_PREVIEWED);

/**
 * Grants, sanctions and notices have the same key at every repetition. An undo has a new one: the server undoes a row only
 * once anyway, and a stored answer would hide what is still pending.
 */
export const membershipAdjustmentsClient = {
  preview: (request: AdjustmentRequest) => preview<AdjustmentPreview>('/preview', request),
  previewBulk: (request: AdjustmentRequest) => preview<BulkAdjustmentPreview>('/preview-bulk', request),
  apply: (request: AdjustmentRequest) =>
    post<AdjustmentApplyResult>('/apply', request, `${request.operationId}:/apply`, NOT_GRANTED),
  applyBulk: (request: AdjustmentRequest) =>
    post<BulkApplyPage>(
      '/apply-bulk',
      request,
      `${request.operationId}:/apply-bulk:${request.cursor ?? FIRST_PAGE}`,
      NOT_GRANTED,
    ),
  applyPenalty: (request: PenaltyRequest) =>
    post<PenaltyResult>(
      '/apply-penalty',
      request,
      `${request.operationId}:/apply-penalty`,
      'No se pudieron quitar los días.',
    ),
  revertOne: (id: string) =>
    post<RevertResult>(
      pathOf(id, '/revert'),
      {},
      `revert:${id}:${crypto.randomUUID()}`,
      'No se pudo deshacer el ajuste.',
    ),
  revertBatch: (batchId: string, cursor?: string) =>
    post<BatchRevertPage>(
      `/batches${pathOf(batchId, '/revert')}`,
      { cursor },
      `revert-batch:${batchId}:${cursor ?? FIRST_PAGE}:${crypto.randomUUID()}`,
      BATCH_NOT_REVERTED,
    ),
  notifyBatch: ({ batchId, ...notice }: BatchNotice) =>
    post<BatchNoticeResult>(
      `/batches${pathOf(batchId, '/notify')}`,
      notice,
      `notify:${batchId}`,
      'No se pudo avisar a los socios.',
    ),
};
