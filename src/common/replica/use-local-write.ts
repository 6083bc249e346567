/** How a screen writes to the replica: the service returns an envelope, this hook throws, the screen shows the message. */
import { diskFailureText } from '@main/bridge/disk-failure';
import {
  errorMessageOr,
  failedResult,
  type FailureEnvelope,
  refusedResult,
  type ResultEnvelope,
} from '@main/bridge/envelope';
import { ActionError } from '../async/action-error';
import { type Action, type ActionOptions, useAction } from '../async/use-action';
import { blockWriteInPreview } from '../preview/preview-writes';

export interface LocalWriteOptions<Input, Data> extends ActionOptions<Input, Data> {
  /** A service function that ends in `writeLocally`. */
  write: (input: Input) => Promise<ResultEnvelope<Data>>;
  /** Shown in place of a technical reason, such as SQLite's. The message of a `refusedResult` is shown as it is. */
  failure?: string;
  /** For features that throw an error class of their own. */
  toError?: (error: ActionError, answer: FailureEnvelope) => ActionError;
}

const NOT_SAVED = 'No se pudo guardar en este equipo. Vuelve a intentarlo; si sigue fallando, reinicia Nubo Desk.';

export function useLocalWrite<Input, Data>(options: LocalWriteOptions<Input, Data>): Action<Input, Data> {
  const { write, toError = (error) => error } = options;
  /** What failed, and the disk's part in it. */
  const failureOf = (reason: string): string => {
    const { failure } = options;
    const cause = diskFailureText(reason);
    if (!failure || !cause) return failure ?? cause ?? NOT_SAVED;
    return `${failure.replace(/\.?$/, '.')} ${cause}`;
  };
  return useAction(async (input: Input) => {
    // Here too, because a service that finds nothing to write would answer that it is done.
    const refusal = blockWriteInPreview('replica', 'un cambio en este equipo');
    const answer = refusal
      ? refusedResult(refusal.message)
      : await write(input).catch((error: unknown) => failedResult(errorMessageOr(error, NOT_SAVED)));
    if (answer.success) return answer.data;
    const { code, message, isForUser } = answer.error;
    const isDiskFailure = diskFailureText(message) !== null;
    if (!isForUser) console.error('[Replica] Write failed:', message);
    throw toError(new ActionError(isForUser && !isDiskFailure ? message : failureOf(message), code), answer);
  }, options);
}
