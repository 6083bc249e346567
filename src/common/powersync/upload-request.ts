/** One upload to the REST API: its key, its headers, its time limit, and what a failure means for the queue. */
import { isForeignAnswer, isJson } from '../async/foreign-answer';
import type { UploadOp, UploadSession } from './upload-contract';
import { DispatcherTerminalError, type DispatcherDeps } from './upload-dispatcher';

/** While an upload hangs, no change of the server reaches the replica. */
const TIME_LIMIT_MS = 30_000;

/** These depend on the body alone: the same request would be refused for ever. */
const TERMINAL_HTTP_STATUSES = new Set([400, 403, 404, 409, 413, 422]);

/** Status of a dead letter that the desk itself refused. */
const CLIENT_REJECTION_STATUS = 0;

export class DispatcherHttpError extends Error {
  override readonly name = 'DispatcherHttpError';
  readonly status: number;
  readonly bodyText: string;

  constructor(status: number, method: string, url: string, bodyText: string) {
    super(`[PowerSync dispatcher] ${method} ${url} → ${status}: ${bodyText}`);
    this.status = status;
    this.bodyText = bodyText;
  }

  get isTerminal(): boolean {
    return TERMINAL_HTTP_STATUSES.has(this.status);
  }
}

/** What answered wasn't the API, as the sign-in page of a public network: the change may not have arrived. */
class NoAnswerError extends Error {
  override readonly name = 'NoAnswerError';

  constructor(status: number, method: string, url: string) {
    super(`[PowerSync dispatcher] ${method} ${url} → ${status}, but not from the API`);
  }
}

/** The dead letter's status when the transaction can never be uploaded; null when it may be tried again. */
export function terminalStatusOf(error: unknown): number | null {
  if (error instanceof DispatcherTerminalError) return CLIENT_REJECTION_STATUS;
  return error instanceof DispatcherHttpError && error.isTerminal ? error.status : null;
}

/**
 * The same at every attempt, so that the server does the change once. Two changes of one row in one transaction are two
 * requests: the later one adds its own number.
 */
function idempotencyKey(op: UploadOp, { session, transaccion }: DispatcherDeps): string {
  const key = `psync:${session.replicaId}:${op.id}:${op.transactionId ?? op.clientId}`;
  const first = transaccion.find(({ table, id }) => table === op.table && id === op.id);
  return first && first.clientId !== op.clientId ? `${key}:${op.clientId}` : key;
}

/** For a row that shares its id with the row it belongs to, which may change in the same transaction. */
export const mirrorIdempotencyKey = (op: UploadOp, deps: DispatcherDeps) => `${idempotencyKey(op, deps)}:${op.table}`;

/** The address of the changed row. */
export const rowPath = (endpointBase: string, { id }: UploadOp) => `${endpointBase}/${encodeURIComponent(id)}`;

type Method = 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** Whether the API itself answers at its address. */
async function reachesApi({ apiUrl, signal }: UploadSession): Promise<boolean> {
  try {
    const response = await fetch(`${apiUrl}/health`, {
      redirect: 'error',
      signal: AbortSignal.any([signal, AbortSignal.timeout(TIME_LIMIT_MS)]),
    });
    return response.ok && typeof (await response.json()) === 'object';
  } catch {
    return false;
  }
}

/**
 * Whether a success without a body comes from the API. It answers a creation with "201 Created"; an empty 200 is also what
 * a proxy gives that lets nothing through.
 */
async function isEmptyAnswerOfApi(method: Method, status: number, session: UploadSession): Promise<boolean> {
  return status !== 200 || (method !== 'POST' && (await reachesApi(session)));
}

/** Resolves once the server has accepted the change. */
export async function sendUploadRequest(
  op: UploadOp,
  deps: DispatcherDeps,
  method: Method,
  path: string,
  body?: Readonly<Record<string, unknown>>,
  key = idempotencyKey(op, deps),
): Promise<void> {
  const { session } = deps;
  const token = session.getToken();
  if (!token) throw new Error('[PowerSync dispatcher] No auth token — refusing to upload (user logged out?)');
  const url = session.apiUrl + path;
  const response = await fetch(url, {
    method,
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${token}`,
      'Idempotency-Key': key,
      'X-Client-Version': session.clientVersion,
      // The server tells by it how wrong the clock is that timed these changes.
      'X-Client-Time': new Date().toISOString(),
    },
    ...(body && { body: JSON.stringify(body) }),
    // Followed, it would take the token and the data to another address.
    redirect: 'error',
    signal: AbortSignal.any([session.signal, AbortSignal.timeout(TIME_LIMIT_MS)]),
  });
  const { ok, status } = response;
  const text = await response.text();
  // A failure is a failure, whoever reports it.
  if (status < 500 && isForeignAnswer(response, text)) throw new NoAnswerError(status, method, url);
  if (!ok) throw new DispatcherHttpError(status, method, url, text);
  const isOfApi = text.trim() === '' ? await isEmptyAnswerOfApi(method, status, session) : isJson(text);
  if (!isOfApi) throw new NoAnswerError(status, method, url);
}

const NETWORK_ERROR_CODES = new Set<unknown>([
  'ECONNREFUSED',
  'ECONNRESET',
  'ETIMEDOUT',
  'ENETUNREACH',
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'UND_ERR_SOCKET',
  'UND_ERR_CONNECT_TIMEOUT',
]);

const MAX_CAUSES = 5;

/** Why the server couldn't be reached; null for any other failure. */
export function networkErrorCode(error: unknown): string | null {
  if (!(error instanceof Error)) return null;
  let cause: unknown = error;
  for (let depth = 0; depth < MAX_CAUSES && cause instanceof Error; depth++) {
    const { code, errors = [] } = cause as { code?: unknown; errors?: { code?: unknown }[] };
    const known = [code, ...errors.map((one) => one.code)].find((one) => NETWORK_ERROR_CODES.has(one));
    if (known) return known as string;
    cause = cause.cause;
  }
  if (error.name === 'TimeoutError') return 'ETIMEDOUT';
  return error.message.includes('fetch failed') ? 'FETCH_FAILED' : null;
}
