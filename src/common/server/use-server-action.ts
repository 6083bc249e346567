/** How a screen runs a write that the server must confirm: the service returns an envelope, this hook throws. */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import type { FailureEnvelope, ResultEnvelope } from '@main/bridge/envelope';
import { type Action, type ActionOptions, useAction } from '../async/use-action';
import type { IdempotencyKey } from '../rest/api-client';
import { toRemoteError } from '../rest/api-result';
import { ErrorDelServidor, isKeyReused, KEY_REUSED, mensajeDeError } from './server-error';
import { isOnline, OFFLINE_REASON, type OnlineOnlyAction, useOnlineOnlyAction } from './use-online-only-action';

export interface ServerActionOptions<Input, Data> extends ActionOptions<Input, Data> {
  /** A service function, which hands `key` on to `restCall` or `restConCodigo`. */
  send: (input: Input, key: IdempotencyKey) => Promise<ResultEnvelope<Data>>;
  /**
   * The "Idempotency-Key". `fresh` (the default): a new one for each call. `kept`: the same one, for each target and while
   * this hook is mounted, until the server answers for certain. A function derives it from the input. `none`: no header.
   */
  key?: 'fresh' | 'kept' | 'none' | ((input: Input) => string);
  /** Where keys live that must outlast the screen, as those of a charge: the user may look elsewhere whether it arrived. */
  keptKeys?: Map<string, string>;
  /** False sends the request even while the window is offline. */
  blockOffline?: boolean;
  /** Shown when a refusal comes without a reason. */
  failure?: string;
  /** Completes "No hubo respuesta del servidor: puede que …", as in "el acceso sí se haya quitado". */
  mayHaveHappened?: string;
  /** The feature's own text for a failure; undefined keeps the default. Not asked about "Ver como" or a reused key. */
  explain?: (error: ErrorDelServidor, input: Input) => string | undefined;
  /** For features that throw an error class of their own. */
  toError?: (error: ErrorDelServidor) => ErrorDelServidor;
}

/** While `blocked`, disable the button and show `reason`. */
export type ServerAction<Input, Data> = Action<Input, Data> & OnlineOnlyAction;

const OFFLINE: FailureEnvelope = { success: false, error: { code: 'OFFLINE', message: OFFLINE_REASON } };

/** The services' fallback texts, which are for the log. */
const isTechnical = (message: string) => message === '' || message.startsWith('Failed to ');

const EARLIER_ATTEMPT_ARRIVED =
  'El intento anterior sí llegó al servidor, con otros datos: este no se guardó. Revisa antes de reintentar.';

export function useServerAction<Input, Data>(options: ServerActionOptions<Input, Data>): ServerAction<Input, Data> {
  const {
    send,
    key = 'fresh',
    blockOffline = true,
    targetOf,
    invalidate,
    explain,
    toError = (error) => error,
  } = options;
  const { failure = 'No se pudo guardar el cambio.', mayHaveHappened = 'el cambio sí se haya guardado' } = options;
  const cache = useQueryClient();
  const network = useOnlineOnlyAction();
  const [ownKeys] = useState(() => new Map<string, string>());
  const keptKeys = options.keptKeys ?? ownKeys;

  function keyFor(input: Input, target: string): IdempotencyKey {
    if (typeof key === 'function') return key(input);
    if (key === 'none') return null;
    const next = keptKeys.get(target) ?? crypto.randomUUID();
    if (key === 'kept') keptKeys.set(target, next);
    return next;
  }

  function errorOf(answer: FailureEnvelope, input: Input): ErrorDelServidor {
    const { code, message, status } = answer.error;
    const facts = { code, status, detalle: answer.detalle };
    if (isKeyReused(answer.error)) return new ErrorDelServidor(EARLIER_ATTEMPT_ARRIVED, { ...facts, code: KEY_REUSED });
    const error = new ErrorDelServidor(isTechnical(message) ? '' : message, facts);
    const own = code === 'PREVIEW_WRITE_BLOCKED' ? undefined : explain?.(error, input);
    return new ErrorDelServidor(own ?? mensajeDeError(error, mayHaveHappened, failure), facts);
  }

  const action = useAction(async (input: Input) => {
    const target = targetOf?.(input) ?? '';
    const answer =
      blockOffline && !isOnline()
        ? OFFLINE
        : await send(input, keyFor(input, target)).catch((error: unknown): FailureEnvelope => ({
            success: false,
            error: toRemoteError(error, failure),
          }));
    if (answer.success) {
      keptKeys.delete(target);
      return answer.data;
    }
    const error = errorOf(answer, input);
    // The user is told to check what happened, so what the screen shows must be current.
    if (error.incierto || isKeyReused(answer.error)) void invalidate?.(cache, input);
    if (error.settlesAttempts) keptKeys.delete(target);
    throw toError(error);
  }, options);

  return { ...action, ...(blockOffline ? network : { blocked: false }) };
}
