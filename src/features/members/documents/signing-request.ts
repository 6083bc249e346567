/** Asking the server for a signing request, also for a member whose registration is still on its way there. */
import { pause } from '@/common/async/pause';
import type { EnvelopeError, ResultEnvelope } from '@main/bridge/envelope';

export interface SocioQueFirma {
  memberId: string;
  nombre: string;
  telefono: string | null;
}

const WAIT_FOR_UPLOAD_MS = 60_000;

/** Asks again while the server doesn't know the member. Null once `signal` is aborted. */
export async function esperarAltaEnServidor<T>(
  ask: () => Promise<ResultEnvelope<T>>,
  signal: AbortSignal,
): Promise<ResultEnvelope<T> | null> {
  const deadline = Date.now() + WAIT_FOR_UPLOAD_MS;
  for (let attempt = 1; !signal.aborted; attempt++) {
    const answer = await ask();
    if (signal.aborted) break;
    if (answer.success || answer.error.status !== 404 || Date.now() >= deadline) return answer;
    await pause(Math.min(2000 * attempt, 8000));
  }
  return null;
}

export type FaseDeFalla = 'pendiente' | 'sinAlta' | 'nada' | 'error';

export function faseDeFalla({ code, status }: EnvelopeError): FaseDeFalla {
  if (code === 'NETWORK_ERROR') return 'pendiente';
  return status === 404 ? 'sinAlta' : status === 409 ? 'nada' : 'error';
}
