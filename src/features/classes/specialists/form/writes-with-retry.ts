/** Many small writes, one after the other; those whose failure may pass are tried again. */
import { pause } from '@/common/async/pause';
import { errorMessageOr, type FailureEnvelope, type ResultEnvelope } from '@main/bridge/envelope';

const RETRYABLE_WRITE_STATUSES: ReadonlySet<number | undefined> = new Set([408, 425, 429, 500, 502, 503, 504]);
const ATTEMPTS = 3;
const PAUSE_MS = 300;

const UNKNOWN = 'Error desconocido';

const isRetryableWriteError = ({ code, status }: FailureEnvelope['error']) =>
  code === 'NETWORK_ERROR' || RETRYABLE_WRITE_STATUSES.has(status);

const textOf = ({ status, message }: FailureEnvelope['error']) =>
  (status === undefined ? '' : `(HTTP ${status}) `) + (message || UNKNOWN);

interface Outcome<Item> {
  item: Item;
  /** Why it failed at last; null when it was done. */
  error: string | null;
}

/** `operation` must send the same key at each attempt, or repeating it must do no harm. Failures stop no other item. */
export async function runWritesWithRetry<Item>(
  items: readonly Item[],
  operation: (item: Item) => Promise<ResultEnvelope<unknown>>,
  label = 'escritura',
): Promise<Outcome<Item>[]> {
  const outcomes: Outcome<Item>[] = [];
  for (const item of items) {
    let error: FailureEnvelope['error'] | null = null;
    for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
      const answer = await operation(item).catch((thrown: unknown): FailureEnvelope => ({
        success: false,
        error: { code: 'UNKNOWN_ERROR', message: errorMessageOr(thrown, UNKNOWN) },
      }));
      error = answer.success ? null : answer.error;
      if (!error || !isRetryableWriteError(error) || attempt === ATTEMPTS) break;
      await pause(PAUSE_MS * attempt);
    }
    if (error) console.error(`[especialistas] ${label} falló`, item, error.code, error.status, error.message);
    outcomes.push({ item, error: error && textOf(error) });
  }
  return outcomes;
}
