/** Failures of writes that the server must confirm: refused for certain, or perhaps done after all. */
import type { ResultEnvelope } from '@main/bridge/envelope';

interface ServerErrorFacts {
  /** The server's own code when it gave one. */
  code?: string;
  detalle?: Record<string, unknown>;
  /** Absent when no answer came. */
  status?: number;
}

export class ErrorDelServidor extends Error {
  override readonly name = 'ErrorDelServidor';
  readonly code?: string;
  readonly detalle?: Record<string, unknown>;
  readonly status?: number;

  constructor(message: string, { code, detalle, status }: ServerErrorFacts = {}) {
    super(message);
    this.code = code;
    this.detalle = detalle;
    this.status = status;
  }

  /** True when the server may have carried out the write all the same (425 is "Too Early"). */
  get incierto(): boolean {
    // The role preview refuses a write before it leaves.
    if (this.code === 'PREVIEW_WRITE_BLOCKED') return false;
    return this.status === undefined || this.status >= 500 || this.status === 425;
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
