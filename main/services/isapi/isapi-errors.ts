/** Why a terminal operation failed. Its error text is "<code>: <Spanish message>", and callers decide by the code. */
import { errorMessageOr } from '@main/bridge/envelope';
import { loggableJson } from './digest-http-client';
import { answerOf, TIMED_OUT, transportCodeOf } from './http-exchange';

type IsapiErrorCode =
  | 'DEVICE_OFFLINE'
  | 'INVALID_CREDENTIALS'
  | 'PERSON_NOT_FOUND'
  | 'PERSON_ALREADY_EXISTS'
  | 'DEVICE_FULL'
  | 'INVALID_REQUEST'
  | 'UNKNOWN_ERROR';

export type TerminalErrorCode =
  | IsapiErrorCode
  | 'DEVICE_LIST_INCOMPLETE'
  | 'ABORTED'
  | 'PC_CLOCK_IMPLAUSIBLE'
  | 'FINGERPRINT_REJECTED'
  | 'FINGERPRINT_DUPLICATE';

export interface IsapiErrorInfo {
  code: IsapiErrorCode;
  message: string;
}

export class IsapiError extends Error {
  readonly code: TerminalErrorCode;

  constructor(code: TerminalErrorCode, message: string) {
    super(`${code}: ${message}`);
    this.code = code;
  }
}

export const hasErrorCode = (error: unknown, code: TerminalErrorCode): boolean =>
  errorMessageOr(error, '').startsWith(`${code}:`);

const UNREACHABLE: IsapiErrorInfo = {
  code: 'DEVICE_OFFLINE',
  message: 'No se pudo conectar con el dispositivo. Verifique que esté encendido y conectado a la red.',
};
const WRONG_CREDENTIALS: IsapiErrorInfo = {
  code: 'INVALID_CREDENTIALS',
  message: 'Credenciales inválidas. Verifique usuario y contraseña del dispositivo.',
};

/** Not "DEVICE_OFFLINE": a terminal that goes off in the middle of a request may have carried it out. */
const CONNECTION_LOST: IsapiErrorInfo = {
  code: 'UNKNOWN_ERROR',
  message: 'Se perdió la conexión con el dispositivo. Verifique que esté encendido y conectado a la red.',
};

const BY_TRANSPORT_CODE: Record<string, IsapiErrorInfo> = {
  ECONNREFUSED: UNREACHABLE,
  ETIMEDOUT: UNREACHABLE,
  ECONNRESET: CONNECTION_LOST,
  EPIPE: CONNECTION_LOST,
  EHOSTUNREACH: CONNECTION_LOST,
  ENETUNREACH: CONNECTION_LOST,
};

const BY_SUB_STATUS = new Map<string | null, IsapiErrorInfo>([
  [
    'deviceUserFull',
    { code: 'DEVICE_FULL', message: 'El terminal está lleno: ya tiene el máximo de personas que admite.' },
  ],
  [
    'employeeNoAlreadyExist',
    { code: 'PERSON_ALREADY_EXISTS', message: 'Ya hay una persona con ese número en el terminal.' },
  ],
]);

const BY_HTTP_STATUS: Record<number, IsapiErrorInfo> = {
  400: { code: 'INVALID_REQUEST', message: 'Petición inválida. Verifique los datos enviados.' },
  401: WRONG_CREDENTIALS,
  403: WRONG_CREDENTIALS,
  404: { code: 'PERSON_NOT_FOUND', message: 'Persona no encontrada en el dispositivo.' },
  409: { code: 'PERSON_ALREADY_EXISTS', message: 'La persona ya existe en el dispositivo.' },
  507: { code: 'DEVICE_FULL', message: 'El dispositivo alcanzó su capacidad máxima de usuarios.' },
};

function extractSubStatusCode(body: unknown): string | null {
  if (typeof body === 'string') {
    const found = /"subStatusCode"\s*:\s*"([^"]+)"/.exec(body) ?? /<subStatusCode>\s*([^<\s]+)\s*</.exec(body);
    return found?.[1] ?? null;
  }
  const code = (body as { subStatusCode?: unknown } | null | undefined)?.subStatusCode;
  return typeof code === 'string' && code !== '' ? code : null;
}

export function mapError(failure: unknown, { ipAddress, port }: { ipAddress: string; port: number }): IsapiErrorInfo {
  const transportCode = transportCodeOf(failure);
  if (transportCode === TIMED_OUT)
    return {
      code: 'DEVICE_OFFLINE',
      message: `No se pudo contactar al terminal en ${ipAddress}:${port} (tiempo de espera agotado). Verifique la IP y que el dispositivo esté en la misma red.`,
    };
  const answer = answerOf(failure);
  const known = answer
    ? (BY_SUB_STATUS.get(extractSubStatusCode(answer.body)) ?? BY_HTTP_STATUS[answer.status])
    : BY_TRANSPORT_CODE[transportCode ?? ''];
  if (known) return known;
  return {
    code: 'UNKNOWN_ERROR',
    message: errorMessageOr(failure, '') || 'Error desconocido al comunicarse con el dispositivo.',
  };
}

/** What the terminal answered to a failed request, for the audit log: it names the field that was rejected. */
export function detalleDelTerminal(failure: unknown): string | null {
  const body = answerOf(failure)?.body;
  if (!body) return null;
  return (typeof body === 'string' ? body : loggableJson(body)).slice(0, 600);
}
