/** Turns calls to the REST API into results: their failures are returned, never thrown. */
import type { EnvelopeError, FailureEnvelope, ResultEnvelope } from '@main/bridge/envelope';
import { PreviewWriteBlockedError } from '../preview/preview-writes';
import { bodyRecordOf, HttpError, isNoResponseError, serverMessageOf } from './http-error';

const codeOf = (error: unknown) => {
  // Certain that nothing was done, unlike a call without an answer.
  if (error instanceof PreviewWriteBlockedError) return error.code;
  return isNoResponseError(error) ? 'NETWORK_ERROR' : 'REMOTE_API_ERROR';
};

const statusOf = (error: unknown) => (error instanceof HttpError ? error.status : undefined);

const ownMessageOf = (error: unknown) => (error instanceof Error && error.message) || undefined;

/** The server's validation names the request's fields in English. */
const VALIDATION = /\b(must|should) (not )?(be|have|contain|match|exist)\b|: (Invalid|Too|Unrecognized) /;

function reasonForUser(error: unknown): string | undefined {
  const reason = serverMessageOf(error);
  if (!reason || !VALIDATION.test(reason)) return reason;
  console.warn(`[API] ${reason}`);
  return undefined;
}

export function toRemoteError(error: unknown, message: string): EnvelopeError {
  return {
    code: codeOf(error),
    message: reasonForUser(error) ?? ownMessageOf(error) ?? message,
    status: statusOf(error),
  };
}

export async function wrapApiResult<T, Fallback = undefined>(
  call: () => Promise<{ data: T }>,
  message: string,
  fallback?: Fallback,
): Promise<ResultEnvelope<T, Fallback>> {
  try {
    return { success: true, data: (await call()).data };
  } catch (error) {
    return { success: false, data: fallback, error: toRemoteError(error, message) };
  }
}

export interface AuthFailure<Fallback = null> extends FailureEnvelope<Fallback> {
  /** `motivo`: why a token was refused, when the server says so. */
  error: EnvelopeError & { motivo?: string };
}

export function toAuthFailure<Fallback>(error: unknown, fallback: Fallback, message: string): AuthFailure<Fallback> {
  const motivo = bodyRecordOf(error)?.motivo;
  return {
    success: false,
    data: fallback,
    error: {
      code: codeOf(error),
      message: ownMessageOf(error) ?? message,
      status: statusOf(error),
      motivo: typeof motivo === 'string' ? motivo : undefined,
    },
  };
}
