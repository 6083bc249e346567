/** The server's minimum version of the desk: fetched, kept over restarts, and judged for the running version. */
import type { NivelDePolitica, VeredictoDeVersion } from '@main/bridge/types/db.types';
import type { PlainTextStore } from '../shell/files/plain-text-store';
import { compararVersiones } from './compare-versions';

export interface PoliticaDelCliente {
  minVersion: string | null;
  nivel: string;
}

const HEALTH_LIMIT_MS = 5_000;
const POLL_MS = 120_000;
/** Pauses between two fetches, after one that brought a policy and after one that didn't. */
const PAUSE_MS = 60_000;
const FAILURE_PAUSE_MS = 10_000;
/** An upload pass trusts a policy of this age. */
const FRESH_MS = 300_000;
/** After a fetch that found no answer in time, upload passes don't wait for another one so soon. */
const TIMEOUT_PAUSE_MS = 120_000;
const UPLOAD_WAIT_MS = 8_000;

/** The verdict where no policy applies. */
export const NOTHING_DEMANDED: VeredictoDeVersion = {
  puedeEscribir: true,
  bloqueoTotal: false,
  aviso: null,
  nivel: null,
  versionActual: null,
  minVersion: null,
};

const NOTICES: Record<NivelDePolitica, (version: string, minimum: string) => string> = {
  'bloquear-todo': (version, minimum) =>
    `Esta versión (${version}) ya no puede usarse: la mínima es ${minimum}. Actualiza la aplicación para seguir. Lo que ya registraste está guardado en esta caja y se enviará al actualizar.`,
  'bloquear-escrituras': (version, minimum) =>
    `Esta versión (${version}) quedó por detrás de la mínima (${minimum}). Puedes seguir trabajando: lo que registres se guarda en esta caja y se enviará al actualizar. Pero mientras quede algo sin enviar, esta caja no recibe los cambios de las demás cajas (socios, renovaciones, pagos): lo que ves puede estar desactualizado. Actualiza en cuanto puedas.`,
  avisar: (version, minimum) =>
    `Esta versión (${version}) quedó por detrás de la mínima (${minimum}). Actualiza en cuanto puedas.`,
};

const isLevel = (nivel: string): nivel is NivelDePolitica => Object.hasOwn(NOTICES, nivel);

export function veredictoDeVersion(politica: PoliticaDelCliente | null, version: string): VeredictoDeVersion {
  const minVersion = politica?.minVersion;
  // Also where one of the two can't be read.
  if (!politica || !minVersion || !(compararVersiones(version, minVersion) < 0)) return NOTHING_DEMANDED;
  const nivel = isLevel(politica.nivel) ? politica.nivel : 'avisar';
  return {
    puedeEscribir: nivel === 'avisar',
    bloqueoTotal: nivel === 'bloquear-todo',
    aviso: NOTICES[nivel](version, minVersion),
    nivel,
    versionActual: version,
    minVersion,
  };
}

function policyOf(value: unknown): PoliticaDelCliente | null {
  if (typeof value !== 'object' || value === null) return null;
  const { minVersion, nivel } = value as Record<string, unknown>;
  if ((minVersion !== null && typeof minVersion !== 'string') || typeof nivel !== 'string') return null;
  return { minVersion, nivel };
}

async function consultarPoliticaDelCliente(
  apiUrl: string,
): Promise<{ politica: PoliticaDelCliente | null; corte: boolean }> {
  const signal = AbortSignal.timeout(HEALTH_LIMIT_MS);
  try {
    const answer = await fetch(`${apiUrl}/health`, { signal });
    const body = answer.ok ? ((await answer.json()) as { clientPolicy?: unknown } | null) : null;
    return { politica: policyOf(body?.clientPolicy), corte: false };
  } catch {
    return { politica: null, corte: signal.aborted };
  }
}

export interface VersionPolicy {
  /** Fetches when the last fetch is old enough; never two at once. */
  refrescarPoliticaDeVersion(): Promise<VeredictoDeVersion>;
  /** What an upload pass must obey: refreshes a stale policy, but waits no longer than this for it. */
  esperarVeredictoDeVersion(waitMs?: number): Promise<VeredictoDeVersion>;
  /** By the policy known last. */
  veredictoActual(): VeredictoDeVersion;
  stop(): void;
}

export interface VersionPolicyOptions {
  apiUrl: string;
  version: string;
  almacen: PlainTextStore;
  /** Called when the server stops taking changes from this version. */
  onUploadsPaused?: () => void;
  intervaloMs?: number;
}

export function iniciarPoliticaDeVersion({
  apiUrl,
  version,
  almacen,
  onUploadsPaused,
  intervaloMs = POLL_MS,
}: VersionPolicyOptions): VersionPolicy {
  let politica: PoliticaDelCliente | null = null;
  let fetching: Promise<VeredictoDeVersion> | null = null;
  // Moments of a clock that nobody can set.
  let nextFetchAt = -Infinity;
  let fetchedAt = -Infinity;
  let timedOutAt = -Infinity;
  const age = (moment: number) => performance.now() - moment;

  const veredictoActual = () => veredictoDeVersion(politica, version);

  async function load(): Promise<void> {
    try {
      politica = policyOf(JSON.parse((await almacen.leer()) ?? 'null')?.politica);
    } catch {
      // It is fetched again.
    }
  }
  /** The first verdict waits for the stored policy: a blocked version stays blocked from the start. */
  const loaded = load();

  async function fetchPolicy(): Promise<VeredictoDeVersion> {
    await loaded;
    const answer = await consultarPoliticaDelCliente(apiUrl);
    const now = performance.now();
    timedOutAt = answer.corte ? now : -Infinity;
    nextFetchAt = now + (answer.politica ? PAUSE_MS : FAILURE_PAUSE_MS);
    if (answer.politica) {
      const couldWrite = veredictoActual().puedeEscribir;
      politica = answer.politica;
      if (couldWrite && !veredictoActual().puedeEscribir) onUploadsPaused?.();
      fetchedAt = now;
      void almacen.escribir(JSON.stringify({ politica, consultadaEn: Date.now() }));
    }
    return veredictoActual();
  }

  async function refrescarPoliticaDeVersion(): Promise<VeredictoDeVersion> {
    if (!fetching && age(nextFetchAt) < 0) return veredictoActual();
    fetching ??= fetchPolicy().finally(() => (fetching = null));
    return fetching;
  }

  void refrescarPoliticaDeVersion();
  const poll = setInterval(() => void refrescarPoliticaDeVersion(), intervaloMs).unref();

  return {
    refrescarPoliticaDeVersion,
    async esperarVeredictoDeVersion(waitMs = UPLOAD_WAIT_MS) {
      await loaded;
      if (!fetching && age(fetchedAt) > FRESH_MS && age(timedOutAt) >= TIMEOUT_PAUSE_MS) {
        nextFetchAt = -Infinity;
        void refrescarPoliticaDeVersion();
      }
      if (!fetching) return veredictoActual();
      let timer: NodeJS.Timeout | undefined;
      const limit = new Promise<void>((resolve) => (timer = setTimeout(resolve, waitMs).unref()));
      await Promise.race([fetching, limit]);
      clearTimeout(timer);
      return veredictoActual();
    },
    veredictoActual,
    stop: () => clearInterval(poll),
  };
}
