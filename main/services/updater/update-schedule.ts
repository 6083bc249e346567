/** When the update feed is asked: soon after the start, every few hours, after sleep, and again when the network was down. */
import type { DeskUpdater } from './desk-updater';
import type { Registro } from './update-log';

const MINUTO_MS = 60_000;

const UPDATE_RETRY_DELAYS_MS = [2, 5, 15, 30].map((minutos) => minutos * MINUTO_MS);

export interface OpcionesDeComprobacion {
  primeraEnMs: number;
  /** Counted from the start of the schedule. */
  cadaMs: number;
  /** One delay a retry. */
  reintentosMs?: readonly number[];
  /** Subscribes to the computer's waking and answers how to unsubscribe. */
  alDespertar: (avisar: () => void) => () => void;
  esperaAlDespertarMs?: number;
  registro: Registro;
}

const enPalabras = (ms: number) => (ms % MINUTO_MS === 0 ? `${ms / MINUTO_MS} min` : `${Math.round(ms / 1000)} s`);

/** Answers how to stop it. */
export function programarComprobaciones(
  updater: Pick<DeskUpdater, 'iniciar' | 'comprobar' | 'alFallarLaRed'>,
  {
    primeraEnMs,
    cadaMs,
    reintentosMs = UPDATE_RETRY_DELAYS_MS,
    alDespertar,
    esperaAlDespertarMs = primeraEnMs,
    registro,
  }: OpcionesDeComprobacion,
): () => void {
  let reintentos = 0;
  let reintento: NodeJS.Timeout | undefined;
  let trasDespertar: NodeJS.Timeout | undefined;

  function olvidarReintento(): void {
    clearTimeout(reintento);
    reintento = undefined;
  }

  function comprobarDelCiclo(): void {
    olvidarReintento();
    reintentos = 0;
    void updater.comprobar();
  }

  void updater.iniciar();
  const dejarDeOirLaRed = updater.alFallarLaRed(() => {
    if (reintento) return;
    const espera = reintentosMs[reintentos];
    if (espera === undefined) {
      registro.info(`Sin red tras ${reintentos} reintentos: se vuelve a preguntar con el ciclo`);
      return;
    }
    reintentos++;
    registro.info(`Se reintenta en ${enPalabras(espera)} (reintento ${reintentos} de ${reintentosMs.length})`);
    reintento = setTimeout(() => {
      reintento = undefined;
      void updater.comprobar();
    }, espera).unref();
  });
  const dejarDeOirDespertar = alDespertar(() => {
    olvidarReintento();
    clearTimeout(trasDespertar);
    registro.info(`La PC volvió de la suspensión: se pregunta en ${enPalabras(esperaAlDespertarMs)}`);
    trasDespertar = setTimeout(comprobarDelCiclo, esperaAlDespertarMs).unref();
  });
  const primera = setTimeout(comprobarDelCiclo, primeraEnMs).unref();
  const ciclo = setInterval(comprobarDelCiclo, cadaMs).unref();

  return () => {
    for (const timer of [primera, ciclo, reintento, trasDespertar]) clearTimeout(timer);
    dejarDeOirLaRed();
    dejarDeOirDespertar();
  };
}
