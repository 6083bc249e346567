/** When an adapter's USB path is read, and when a path becomes the good one. Each read starts a PowerShell. */
import type { UsbPathChange } from '@main/bridge/types/terminal-status.types';
import { isWithin } from '../probe-schedule';

const USB_PATH_REREAD_MS = 900_000;
const USB_PATH_MIN_REREAD_MS = 180_000;
/** The time that Windows needs to set up an adapter that was just plugged in. */
const USB_CUT_SETTLE_MS = 15_000;
const INTENTOS_SIN_DATOS_POR_CORTE = 3;
const USB_BASELINE_HEALTHY_MS = 1_800_000;

/** A cut ("corte") is a loss of the link, known by its time. Whoever moves the adapter causes one. */
export interface UsbPathWatchState {
  enCurso: boolean;
  /** A read was asked for by hand and hasn't started. */
  forzada: boolean;
  ultimaLecturaAt: number | null;
  /** The cut for which the path was already read. */
  corteCubierto: number | null;
  /** Reads in a row without data, and the cut that they were for. */
  sinDatosSeguidos: number;
  corteSinDatos: number | null;
  /** The key of the path last read, and since when the adapter is on it. */
  firma: string | null;
  caminoDesde: number | null;
}

export const newWatchState = (): UsbPathWatchState => ({
  enCurso: false,
  forzada: false,
  ultimaLecturaAt: null,
  corteCubierto: null,
  sinDatosSeguidos: 0,
  corteSinDatos: null,
  firma: null,
  caminoDesde: null,
});

export function debeLeerCamino(state: UsbPathWatchState, cut: number | null, now: number): boolean {
  if (state.enCurso) return false;
  if (state.forzada || !isWithin(state.ultimaLecturaAt, USB_PATH_REREAD_MS, now)) return true;
  if (isWithin(state.ultimaLecturaAt, USB_PATH_MIN_REREAD_MS, now)) return false;
  return cut !== null && cut !== state.corteCubierto && now - cut >= USB_CUT_SETTLE_MS;
}

/** The adapter may have been unplugged at the very moment of the read, so a cut gets several tries. */
export function contarSinDatos(state: UsbPathWatchState, cut: number | null): void {
  state.sinDatosSeguidos = cut === state.corteSinDatos ? state.sinDatosSeguidos + 1 : 1;
  state.corteSinDatos = cut;
  if (state.sinDatosSeguidos < INTENTOS_SIN_DATOS_POR_CORTE) return;
  state.corteCubierto = cut;
  state.sinDatosSeguidos = 0;
}

/** For a path other than the good one. `healthySince` is null while the terminal is down or its link unstable. */
export const baselineDue = (healthySince: number | null, caminoDesde: number | null, now: number): boolean =>
  healthySince !== null && caminoDesde !== null && now - Math.max(healthySince, caminoDesde) >= USB_BASELINE_HEALTHY_MS;

const noticeKey = (change: UsbPathChange | undefined) =>
  change &&
  JSON.stringify([change.kinds, change.before, change.after, change.nicAlias, change.readByModel, change.baselineAt]);

export const isSameNotice = (a: UsbPathChange | undefined, b: UsbPathChange | undefined): boolean =>
  noticeKey(a) === noticeKey(b);
