/** The result type of every call across a process or network boundary, and its constructors. */

export interface EnvelopeError<Code extends string = string> {
  code: Code;
  message: string;
  /** HTTP status of a REST answer; calls over the bridge carry none. */
  status?: number;
  /** Only on the refusal of the preview write lock: the channel that was refused. */
  channel?: string;
  /** Only on `refusedResult`. */
  isForUser?: true;
}

export interface SuccessEnvelope<T> {
  success: true;
  data: T;
  /** Only on lists that say how many records there are in all. */
  totalRecords?: number;
}

export interface FailureEnvelope<Fallback = unknown> {
  success: false;
  data?: Fallback;
  error: EnvelopeError;
  /** The body with which the REST API explained its refusal, when it was a JSON record. */
  detalle?: Record<string, unknown>;
}

export type ResultEnvelope<T, Fallback = unknown> = SuccessEnvelope<T> | FailureEnvelope<Fallback>;

export function okResult<T>(data: T): SuccessEnvelope<T> {
  return { success: true, data };
}

export function okListResult<T>(data: T[], totalRecords: number): SuccessEnvelope<T[]> {
  return { success: true, data, totalRecords };
}

export function errorResult(code: string, message: string): FailureEnvelope<never> {
  return { success: false, error: { code, message } };
}

export function validationErrorResult(message: string): FailureEnvelope<never> {
  return errorResult('VALIDATION_ERROR', message);
}

export function notFoundResult(entity: string, identifier?: string | null): FailureEnvelope<never> {
  return errorResult(
    'RECORD_NOT_FOUND',
    identifier ? `${entity} with identifier '${identifier}' not found` : `${entity} not found`,
  );
}

/** A local write that failed for a technical reason: the message is logged, and the user gets a general text. */
export function failedResult(message: string): FailureEnvelope<null>;
export function failedResult<Fallback>(message: string, data: Fallback): FailureEnvelope<Fallback>;
export function failedResult(message: string, data: unknown = null): FailureEnvelope {
  return { success: false, data, error: { code: 'NETWORK_ERROR', message } };
}

/** A local write that was refused for a reason that the user must read: the message is Spanish and is shown as it is. */
export function refusedResult(message: string, code = 'NETWORK_ERROR'): FailureEnvelope<null> {
  return { success: false, data: null, error: { code, message, isForUser: true } };
}

/** For code that prefers exceptions: a failure is thrown as an error that carries its code. */
export function unwrapApiResponse<T>(envelope: ResultEnvelope<T>, fallback: string): SuccessEnvelope<T> {
  if (envelope.success) return envelope;
  throw Object.assign(new Error(envelope.error?.message || fallback), { code: envelope.error?.code });
}

/** The message of an error object, even an empty one; anything else that was thrown gives the fallback. */
export function errorMessageOr(caught: unknown, fallback: string): string {
  return caught instanceof Error ? caught.message : fallback;
}

/** For logs and technical messages: whatever was thrown, as text. */
export const errorText = (caught: unknown): string => errorMessageOr(caught, String(caught));
