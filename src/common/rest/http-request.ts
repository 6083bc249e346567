/** One JSON request over `fetch`, with a time limit that covers the answer's body too. */
import { HttpError } from './http-error';

export type HttpMethod = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

export interface HttpRequest {
  method: HttpMethod;
  url: string;
  headers: Readonly<Record<string, string>>;
  /** Sent as JSON. */
  body?: unknown;
  timeoutMs: number;
  signal?: AbortSignal | undefined;
}

export interface HttpAnswer<T = unknown> {
  status: number;
  data: T;
}

/** Rejects with an `HttpError`, or with the caller's own reason when the caller's signal ended it. */
export async function sendJson(request: HttpRequest): Promise<HttpAnswer> {
  const { method, url, headers, body, timeoutMs, signal } = request;
  const limit = AbortSignal.timeout(timeoutMs);
  let status: number;
  let text: string;
  try {
    const answer = await fetch(url, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
    });
    status = answer.status;
    text = await answer.text();
  } catch {
    signal?.throwIfAborted();
    throw new HttpError(limit.aborted ? 'TIMEOUT' : 'NETWORK_ERROR');
  }
  const { data, isJson } = parse(text);
  if (status < 200 || status > 299) throw new HttpError({ status, body: data });
  // A page that a network puts in the server's place: what was asked may or may not have been done.
  if (!isJson) throw new HttpError('NETWORK_ERROR');
  return { status, data };
}

function parse(text: string): { data: unknown; isJson: boolean } {
  if (text === '') return { data: null, isJson: true };
  try {
    return { data: JSON.parse(text), isJson: true };
  } catch {
    return { data: text, isJson: false };
  }
}
