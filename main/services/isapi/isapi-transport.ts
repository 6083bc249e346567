/** What every operation on a terminal goes through: the limiter, the terminal's turn, Digest and the retries. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import { createDigestHttpClient, type DigestRequest } from './digest-http-client';
import { answerOf, transportCodeOf, type HttpRequest } from './http-exchange';
import { IsapiError, mapError, type IsapiErrorInfo } from './isapi-errors';
import { createRateLimiter } from './rate-limiter';
import { terminalKey, type WithTerminalTurn } from './terminal-turns';
import { XML_HEADERS } from './xml-fields';

/** The password is in plain text. A terminal that isn't registered yet takes a made-up id. */
export type IsapiDeviceConfig = Pick<
  AccessControlDevice,
  'id' | 'name' | 'ipAddress' | 'port' | 'username' | 'password'
>;

/** With the defaults, a terminal that doesn't answer holds its caller and its turn for about 47 s. */
export interface ClientOptions {
  /** For each HTTP exchange; 10 s by default. */
  timeoutMs?: number;
  /** Attempts after the first, 1, 2, 4… s apart; 3 by default. */
  retries?: number;
}

/** Asked inside the terminal's turn, just before sending. False cancels the request with "ABORTED". */
export type StillWanted = () => boolean | Promise<boolean>;

interface RequestOptions {
  body?: DigestRequest['data'];
  bodyKind?: 'json' | 'xml';
  stillWanted?: StillWanted;
  /** A failure after which the request must not be repeated. */
  isFinal?: (failure: unknown) => boolean;
  onRetry?: () => void;
}

/** The terminal has answered that it won't, so repeating the request is no use. */
export function isRefusal(failure: unknown): boolean {
  const status = answerOf(failure)?.status ?? 0;
  return status >= 400 && status < 500;
}

export function createIsapiTransport(
  context: Pick<AccessContext, 'host' | 'clock' | 'auditLog'>,
  withTerminalTurn: WithTerminalTurn,
  device: IsapiDeviceConfig,
  { timeoutMs = 10_000, retries: maxRetries = 3 }: ClientOptions = {},
) {
  const { host, clock, auditLog } = context;
  const { id: deviceId, ipAddress, port } = device;
  const key = terminalKey(ipAddress, port);
  const digestAuth = createDigestHttpClient({ host, ipAddress, port, timeoutMs }, device, auditLog);
  const rateLimiter = createRateLimiter(context);

  async function retryWithBackoff<T>(operation: () => Promise<T>, { isFinal, onRetry }: RequestOptions): Promise<T> {
    for (let attempt = 0; ; attempt++) {
      try {
        return await operation();
      } catch (failure) {
        if (attempt >= maxRetries || isRefusal(failure) || isFinal?.(failure)) throw failure;
        const delayMs = 2 ** attempt * 1000;
        const errorCode = transportCodeOf(failure);
        auditLog('ISAPI_RETRY_ATTEMPT', { attempt: attempt + 1, maxRetries, delayMs, errorCode });
        onRetry?.();
        await clock.sleep(delayMs);
      }
    }
  }

  return {
    deviceId,
    ipAddress,
    key,
    clock,
    auditLog,

    /** Gives the answer's body. Failures come as the transport raised them. */
    async request<Body = unknown>(method: HttpRequest['method'], url: string, options: RequestOptions = {}) {
      const { body: data, bodyKind, stillWanted } = options;
      const headers = bodyKind === 'xml' ? XML_HEADERS : undefined;
      await rateLimiter.checkLimit();
      return withTerminalTurn(key, async () => {
        if (stillWanted && !(await stillWanted()))
          throw new IsapiError('ABORTED', 'la operación se canceló antes de enviarse al terminal');
        const answer = await retryWithBackoff(() => digestAuth.request({ method, url, data, headers }), options);
        return answer.body as Body;
      });
    },

    mapError: (failure: unknown): IsapiErrorInfo => mapError(failure, device),

    /** Audits a failure under `action` and gives the error to throw. One of our own passes unchanged. */
    reported(failure: unknown, action: string, details: object): IsapiError {
      if (failure instanceof IsapiError) return failure;
      const { code, message } = mapError(failure, device);
      auditLog(action, { ...details, errorCode: code, errorMessage: message });
      return new IsapiError(code, message);
    },
  };
}

export type IsapiTransport = ReturnType<typeof createIsapiTransport>;
