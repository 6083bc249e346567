/** The one answer shape of every call that crosses a boundary, and the builders that make it. */

export interface EnvelopeError<Code extends string = string> {
  code: Code;
  message: string;
  /** HTTP status of a REST answer; calls over the bridge carry none. */
  status?: number;
  /** Only on the refusal of the preview write lock: the channel that was refused. */
  channel?: string;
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

/** The message of an error object, even an empty one; anything else that was thrown gives the fallback. */
export function errorMessageOr(caught: unknown, fallback: string): string {
  return caught instanceof Error ? caught.message : fallback;
}
