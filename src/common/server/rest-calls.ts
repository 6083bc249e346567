/** Writes that only the server can confirm, and reads of what only the server knows. Failures come back as results. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { isDeleted } from '../replica/synced-outcome';
import {
  type ApiClient,
  type IdempotencyKey,
  type IsDone,
  pathOf,
  type RequestOptions,
  withKey,
} from '../rest/api-client';
import { wrapApiResult } from '../rest/api-result';
import { bodyRecordOf } from '../rest/http-error';
import { createApiClient } from '../session/session';

type WriteMethod = 'post' | 'put' | 'patch' | 'delete';

/** Without a key of its own every call is a new request. */
function write<T>(client: ApiClient, method: WriteMethod, path: string, body: unknown, options: RequestOptions) {
  return method === 'delete' ? client.delete<T>(path, options) : client[method]<T>(path, body, options);
}

/** A write must be answered with data. Where the server may answer with nothing, `isDone` tells whether it was done. */
export function restCall<T = unknown>(
  client: ApiClient,
  method: WriteMethod,
  path: string,
  body: unknown,
  failureText: string,
  key?: IdempotencyKey,
  isDone?: IsDone,
): Promise<ResultEnvelope<T, null>> {
  return wrapApiResult(() => write<T>(client, method, path, body, withKey(key, isDone)), failureText, null);
}

/** `table` holds the record, whose absence confirms an empty answer. */
export const restDelete = (
  client: ApiClient,
  table: Pick<TableDefinition, 'name'>,
  id: string,
  failureText: string,
  key?: IdempotencyKey,
) => restCall(client, 'delete', pathOf(id), undefined, failureText, key, isDeleted(table, id));

const wholeApi = createApiClient('');

/** The failure carries the server's own code and body, so that the screen can explain it (see `datosOError`). */
export async function restConCodigo<T = unknown>(
  method: Exclude<WriteMethod, 'put'>,
  path: string,
  body: unknown,
  failureText: string,
  key?: IdempotencyKey,
  isDone?: IsDone,
): Promise<ResultEnvelope<T>> {
  let detalle: Record<string, unknown> | undefined;
  const answer = await wrapApiResult(async () => {
    try {
      return await write<T>(wholeApi, method, path, body ?? {}, withKey(key, isDone));
    } catch (error) {
      detalle = bodyRecordOf(error);
      throw error;
    }
  }, failureText);
  if (answer.success) return answer;
  const code = typeof detalle?.code === 'string' ? detalle.code : answer.error.code;
  return { ...answer, error: { ...answer.error, code }, detalle };
}

export function getConCodigo<T = unknown>(
  path: string,
  params: RequestOptions['params'],
  failureText: string,
): Promise<ResultEnvelope<T>> {
  return wrapApiResult(() => wholeApi.get<T>(path, { params }), failureText);
}
