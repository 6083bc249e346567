/** Failures of writes that the server must confirm: refused for certain, or perhaps done after all. */
import { type EnvelopeError, errorResult, okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { ActionError } from '../async/action-error';
import { blockWriteInPreview } from '../preview/preview-writes';

interface ServerErrorFacts {
  /** The server's own code when it gave one. */
  code?: string;
  detalle?: Record<string, unknown>;
  /** Absent when no answer came. */
  status?: number;
}

/** Refusals made on this computer, before any request left. */
const NEVER_SENT: readonly unknown[] = ['PREVIEW_WRITE_BLOCKED', 'OFFLINE', 'NOT_SENT'];

/** Refusals made before the server looks at what is asked: no valid session, too slow, too many requests. */
const NOT_LOOKED_AT: readonly unknown[] = [401, 408, 429];

/** The code of a server action that failed because an earlier attempt with its key, and other data, was carried out. */
export const KEY_REUSED = 'KEY_REUSED';

/** The server carried out an earlier attempt with this key, and other data. */
export const isKeyReused = ({ status, message }: EnvelopeError): boolean =>
  status === 409 && message.startsWith('Idempotency-Key reused');

/** A service's own refusal of a server action, with a message for the user. It is never uncertain. */
export const notSentResult = (message: string) => refusedResult(message, 'NOT_SENT');

/** For a save that changed nothing. "Ver como" refuses it too, or the screen would say that it was saved. */
export function nothingToSend<T>(data: T): ResultEnvelope<T> {
  const refusal = blockWriteInPreview('rest', 'un guardado sin cambios');
  return refusal ? errorResult(refusal.code, refusal.message) : okResult(data);
}

export class ErrorDelServidor extends ActionError {
  override readonly name: string = 'ErrorDelServidor';
  readonly detalle?: Record<string, unknown>;
  readonly status?: number;

  constructor(message: string, { code, detalle, status }: ServerErrorFacts = {}) {
    super(message, code);
    this.detalle = detalle;
    this.status = status;
  }

  /** True when the server may have carried out the write all the same (425 is "Too Early"). */
  get incierto(): boolean {
    if (NEVER_SENT.includes(this.code)) return false;
    return this.status === undefined || this.status >= 500 || this.status === 425;
  }

  /** True when the answer is certain for earlier attempts with the same key too. */
  get settlesAttempts(): boolean {
    return this.status !== undefined && !this.incierto && !NOT_LOOKED_AT.includes(this.status);
  }
}

/** The data of an answer; a failure is thrown. */
export function datosOError<T>(envelope: ResultEnvelope<T>, fallback: string): T {
  if (envelope.success) return envelope.data;
  const { error, detalle } = envelope;
  throw new ErrorDelServidor(error?.message ?? fallback, { code: error?.code, status: error?.status, detalle });
}

/** True when the server surely did not carry out the write. */
export function esRechazoSeguro(error: unknown): boolean {
  return error instanceof ErrorDelServidor && !error.incierto;
}

/** `what` is the clause of what may have happened, as "el acceso sí se haya quitado". */
export function mensajeDeError(error: unknown, what: string, fallback: string): string {
  const { incierto, message } = (typeof error === 'object' && error !== null ? error : {}) as Partial<ErrorDelServidor>;
  if (incierto === true) return `No hubo respuesta del servidor: puede que ${what}. Revisa antes de reintentar.`;
  return (typeof message === 'string' && message) || fallback;
}
