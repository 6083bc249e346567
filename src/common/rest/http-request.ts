/** One JSON request over `fetch`, with a time limit that covers the answer's body too. */
import { isForeignAnswer } from '../async/foreign-answer';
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
  let answer: Response;
  let text: string;
  try {
    answer = await fetch(url, {
      method,
      headers,
      body: body === undefined ? undefined : JSON.stringify(body),
      // Followed, it would take the session's token and the data to another address.
      redirect: 'error',
      signal: signal ? AbortSignal.any([signal, limit]) : limit,
    });
    text = await answer.text();
  } catch {
    signal?.throwIfAborted();
    throw new HttpError(limit.aborted ? 'TIMEOUT' : 'NETWORK_ERROR');
  }
  const { status, ok } = answer;
  const { data, isJson } = parse(text);
  if (isForeignAnswer(answer, text) || (ok && !isJson)) throw new HttpError('NETWORK_ERROR');
  if (!ok) throw new HttpError({ status, body: data });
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
