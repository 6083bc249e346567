/** Compares this computer's clock with the server's. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

/** A stamp without a zone could be anybody's time. */
const STAMP = /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})$/;

const pingAddress = (apiBase: string) => `${apiBase}/health/ping`;

/**
 * Milliseconds that this computer is ahead (or, below zero, behind); null when that can't be told. How long the request
 * took never counts.
 */
export async function measureClockSkew(apiBase: string, signal?: AbortSignal): Promise<number | null> {
  try {
    const start = Date.now();
    const answer = await fetch(pingAddress(apiBase), { cache: 'no-store', signal });
    const end = Date.now();
    if (!answer.ok) return null;
    const { timestamp } = (await answer.json()) as { timestamp?: unknown };
    const server = typeof timestamp === 'string' && STAMP.test(timestamp) ? leerMarcaDeTiempo(timestamp) : null;
    if (server === null || end < start) return null;
    if (server < start) return start - server;
    return server > end ? end - server : 0;
  } catch {
    return null;
  }
}

export interface ClockMeasurement {
  desfaseMs: number | null;
  /** The server can't be reached only because its certificate isn't valid on this computer's date. */
  certificadoFueraDeFecha: boolean;
}

/** Asks the main process, which sees why a secure connection fails; the page never learns it. */
async function isCertificateOutOfDate(apiBase: string): Promise<boolean> {
  const answer = await window.api?.system.diagnosticarHttps({ url: pingAddress(apiBase) }).catch(() => null);
  return answer?.success === true && answer.data.certificadoFueraDeFecha;
}

export async function measureClockSkewOrCertificate(apiBase: string, signal: AbortSignal): Promise<ClockMeasurement> {
  const desfaseMs = await measureClockSkew(apiBase, signal);
  const certificadoFueraDeFecha = desfaseMs === null && !signal.aborted && (await isCertificateOutOfDate(apiBase));
  return { desfaseMs, certificadoFueraDeFecha };
}
