/**
 * The client of the REST API that every feature uses: it adds the session's token, refuses writes in the role preview,
 * and sends a request again once when the session had to be renewed.
 */
import { blockWriteInPreview } from '../preview/preview-writes';
import { clientVersionHeader } from './client-version';
import { errorCodeOf, HttpError, isNoResponseError } from './http-error';
import { type HttpAnswer, type HttpMethod, sendJson } from './http-request';

interface ApiClientOptions {
  timeout?: number;
  enableLogging?: boolean;
  customHeaders?: Readonly<Record<string, string>>;
}

type QueryValue = string | number | boolean | null | undefined;

export interface RequestOptions {
  headers?: Readonly<Record<string, string>>;
  /** The query; what is null or undefined stays out of it. */
  params?: Readonly<Record<string, QueryValue | readonly QueryValue[]>>;
  signal?: AbortSignal;
  /**
   * For a write whose answer may hold nothing. An empty answer proves nothing, because a proxy may have given it: this tells
   * whether the write was done (see `src/common/replica/synced-outcome.ts`).
   */
  isDone?: IsDone;
}

export type IsDone = () => Promise<boolean>;

/** Null for the few routes that take none. */
export type IdempotencyKey = string | null;

/** The server does a write once for each key, so a write may only be repeated with its key. */
export const withKey = (key: IdempotencyKey = crypto.randomUUID(), isDone?: IsDone): RequestOptions => ({
  ...(key !== null && { headers: { 'Idempotency-Key': key } }),
  ...(isDone && { isDone }),
});

/** The path of one record, and of what is done with it ("/suspend"). Ids may be typed text: they are encoded. */
export const pathOf = (id: string, action = '') => `/${encodeURIComponent(id)}${action}`;

/** Paths lie below the client's own; whatever is typed or comes from outside must be encoded before it enters one. */
export interface ApiClient {
  get<T = unknown>(path: string, options?: RequestOptions): Promise<HttpAnswer<T>>;
  post<T = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<HttpAnswer<T>>;
  put<T = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<HttpAnswer<T>>;
  patch<T = unknown>(path: string, body?: unknown, options?: RequestOptions): Promise<HttpAnswer<T>>;
  delete<T = unknown>(path: string, options?: RequestOptions): Promise<HttpAnswer<T>>;
}

export type CreateApiClient = (path: string, options?: ApiClientOptions) => ApiClient;

/** The session as the clients need it. */
export interface ClientSession {
  /** Changes with every sign-out: a request sent before it must not affect the new session. */
  epoch(): number;
  getToken(): string | null;
  onAuthenticatedAnswer(): void;
  /** True when the refused request shall be sent again, with the token that the session holds by then. */
  recoverFrom401(refused: RefusedRequest): Promise<boolean>;
}

export interface RefusedRequest {
  token: string | null;
  epoch: number;
  /** It had already been sent again after an earlier refusal. */
  isResend: boolean;
}

const TIMEOUT_MS = 10_000;

/** Signing in and out must work in a preview, and signing the address of a photo to look at changes nothing. */
const PREVIEW_EXEMPT_PATHS = new Set([
  '/auth/login',
  '/auth/refresh',
  '/auth/validate',
  '/auth/logout',
  '/storage/presigned-download-url',
]);

/** The path below the API's address, in one form however it was put together. */
function requestPathOf(path: string): string {
  return `/${path.replace(/[?#].*$/s, '')}`.replace(/\/{2,}/g, '/').replace(/(.)\/$/, '$1');
}

const isAuthPath = (path: string) => path.includes('/auth/');

function queryOf(params: RequestOptions['params'] = {}): string {
  const query = new URLSearchParams();
  for (const [name, values] of Object.entries(params))
    for (const value of [values].flat()) if (value !== null && value !== undefined) query.append(name, String(value));
  return query.size > 0 ? `?${query}` : '';
}

export function apiClientsOf(baseUrl: string, session: ClientSession): CreateApiClient {
  return (clientPath, { timeout = TIMEOUT_MS, enableLogging = true, customHeaders } = {}) => {
    async function send(
      method: HttpMethod,
      ownPath: string,
      body: unknown,
      options: RequestOptions,
      isResend = false,
    ): Promise<HttpAnswer> {
      const path = requestPathOf(clientPath + ownPath);
      const action = `${method} ${path}`;
      if (method !== 'GET' && !PREVIEW_EXEMPT_PATHS.has(path)) {
        const refusal = blockWriteInPreview('rest', action);
        if (refusal) throw refusal;
      }
      const token = session.getToken();
      const epoch = session.epoch();
      try {
        const answer = await sendJson({
          method,
          url: baseUrl + clientPath + ownPath + queryOf(options.params),
          headers: {
            'Content-Type': 'application/json',
            ...clientVersionHeader,
            ...customHeaders,
            ...options.headers,
            ...(token && { Authorization: `Bearer ${token}` }),
          },
          body,
          timeoutMs: timeout,
          signal: options.signal,
        });
        const owesData = method !== 'GET' && path !== '/auth/logout' && answer.data === null;
        if (owesData && !(await options.isDone?.()))
          // A session begins and goes on without the server, as when it can't be reached.
          throw new HttpError(isAuthPath(path) ? 'NETWORK_ERROR' : 'EMPTY_ANSWER');
        if (enableLogging) console.debug(`[API] ${action} → ${answer.status}`);
        if (token && token === session.getToken() && !isAuthPath(path)) session.onAuthenticatedAnswer();
        return answer;
      } catch (error) {
        if (enableLogging) logFailure(action, error);
        const isRefused = error instanceof HttpError && error.status === 401 && !isAuthPath(path);
        if (!isRefused || !(await session.recoverFrom401({ token, epoch, isResend }))) throw error;
      }
      // Its own outcome counts from here on: the first refusal would pass off a write that was perhaps done as refused.
      return send(method, ownPath, body, options, true);
    }

    // The response is not validated: the caller is responsible for its type.
    return {
      get: (path, options = {}) => send('GET', path, undefined, options) as Promise<HttpAnswer<any>>,
      post: (path, body, options = {}) => send('POST', path, body, options) as Promise<HttpAnswer<any>>,
      put: (path, body, options = {}) => send('PUT', path, body, options) as Promise<HttpAnswer<any>>,
      patch: (path, body, options = {}) => send('PATCH', path, body, options) as Promise<HttpAnswer<any>>,
      delete: (path, options = {}) => send('DELETE', path, undefined, options) as Promise<HttpAnswer<any>>,
    };
  };
}

function logFailure(action: string, error: unknown) {
  if (isNoResponseError(error)) console.error(`[Network] ${action} sin respuesta: ${errorCodeOf(error)}`);
  else if (error instanceof HttpError && error.status! >= 500) console.error(`[API] ${action} → ${error.status}`);
  else if (error instanceof HttpError) console.warn(`[API] ${action} → ${error.status}`);
}
