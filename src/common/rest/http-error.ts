/** A call to the REST API that failed, and helpers to classify the failure. */
import { isJsonObject } from '../text/json-values';

export type TransportCode = 'NETWORK_ERROR' | 'TIMEOUT' | 'EMPTY_ANSWER';

const TRANSPORT_TEXTS: Record<TransportCode, string> = {
  NETWORK_ERROR: 'No hay conexión con el servidor. Revisa el internet y vuelve a intentarlo.',
  TIMEOUT: 'El servidor tardó demasiado en responder. Vuelve a intentarlo en un momento.',
  // Whoever asked says what wasn't confirmed.
  EMPTY_ANSWER: '',
};

const STATUS_TEXTS: Readonly<Record<number, string>> = {
  400: 'El servidor no aceptó los datos enviados. Revísalos y vuelve a intentarlo.',
  401: 'El servidor ya no acepta tu sesión. Vuelve a entrar e inténtalo de nuevo.',
  403: 'Tu usuario no tiene permiso para hacer esto.',
  413: 'Es demasiado para enviarlo de una vez. Hazlo en varias partes.',
};

/** What a server says when nobody wrote a reason: names of statuses, which tell a user nothing. */
const BARE_MESSAGE =
  /^(bad request|unauthorized|forbidden( resource)?|not found|cannot [a-z]+ \/.*|conflict|(payload|request entity) too large|unprocessable (entity|content)|too many requests|internal server error|bad gateway|service unavailable|gateway time-?out)$/i;

/** Holds no headers and hides the response body, so that logging it leaks nothing. */
export class HttpError extends Error {
  override readonly name = 'HttpError';
  /** Absent when no answer came. */
  readonly status?: number;
  readonly transportCode?: TransportCode;
  readonly #body?: unknown;

  constructor(failure: TransportCode | { status: number; body: unknown }) {
    super(
      typeof failure === 'string'
        ? TRANSPORT_TEXTS[failure]
        : (STATUS_TEXTS[failure.status] ?? `El servidor respondió con el error ${failure.status}.`),
    );
    if (typeof failure === 'string') this.transportCode = failure;
    else {
      this.status = failure.status;
      this.#body = failure.body;
    }
  }

  get body(): unknown {
    return this.#body;
  }
}

/** The answer's body when it is a JSON record. */
export function bodyRecordOf(error: unknown): Record<string, unknown> | undefined {
  const body = error instanceof HttpError ? error.body : undefined;
  return isJsonObject(body) ? body : undefined;
}

/** The request was sent and nothing came back: the server is away or too slow. */
export function isNoResponseError(error: unknown): boolean {
  return error instanceof HttpError && error.status === undefined;
}

/** What the server said, also when it gave a list of reasons. */
export function serverMessageOf(error: unknown): string | undefined {
  const message = bodyRecordOf(error)?.message;
  if (!Array.isArray(message)) return typeof message === 'string' && !BARE_MESSAGE.test(message) ? message : undefined;
  return message.filter((reason) => typeof reason === 'string').join(', ') || undefined;
}

export function errorCodeOf(error: unknown): string {
  if (error instanceof HttpError) return error.status?.toString() ?? error.transportCode ?? 'NETWORK_ERROR';
  const code = typeof error === 'object' && error !== null && 'code' in error ? error.code : undefined;
  return typeof code === 'string' || typeof code === 'number' ? String(code) : 'UNKNOWN_ERROR';
}
