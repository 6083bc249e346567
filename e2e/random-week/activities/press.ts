/** Pressing a button whose action the server must confirm. */
import { randomUUID } from 'node:crypto';
import { datosOError, ErrorDelServidor } from '@/common/server/server-error';
import type { ResultEnvelope } from '@main/bridge/envelope';

const PRESSES = 3;

/**
 * Presses again, under the same key, until the answer is certain, as a screen with a kept key lets its user do. The
 * caller must look at the backend's books for what has become of it: the user may give up without an answer.
 */
export async function press<T>(
  send: (key: string) => Promise<ResultEnvelope<T>>,
  key: string = randomUUID(),
): Promise<T | null> {
  for (let presses = 1; presses <= PRESSES; presses++)
    try {
      return datosOError(await send(key), '');
    } catch (error) {
      if (!(error instanceof ErrorDelServidor)) throw error;
      if (error.settlesAttempts || error.code === 'NOT_SENT') return null;
    }
  return null;
}
