/** The program's one updater, joined to this computer, and the times at which it looks for updates. */
import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { HOUR_MS } from '@/common/days/time-zones';
import type { ShellApp } from '../../../platform/port';
import { DeskUpdater, type DeskUpdaterDeps } from './desk-updater';
import type { Registro } from './update-log';
import { programarComprobaciones } from './update-schedule';

const UPDATE_FIRST_CHECK_MS = 60_000;
const UPDATE_CHECK_EVERY_MS = 6 * HOUR_MS;
const UPDATE_WAKE_DELAY_MS = 60_000;
const KILL_LIMIT_MS = 5000;
/** The audit log writes behind its callers, and its last lines tell why the program ended. */
const LAST_LINES_MS = 100;

/** The installer can't replace the reader's program while it runs, whoever started it. */
const killFingerprintServiceTree = () =>
  new Promise<void>((resolve) => {
    if (process.platform !== 'win32') return resolve();
    const args = ['/F', '/T', '/IM', 'fingerprint-service.exe'];
    // Most often there is none to end, which counts as a failure here.
    execFile('taskkill', args, { windowsHide: true, timeout: KILL_LIMIT_MS }, () => resolve());
  });

export function createDeskUpdater(
  app: ShellApp,
  registro: Registro,
  hooks: Pick<DeskUpdaterDeps, 'prepararCierre' | 'detenerHuellas' | 'cerrarServicios'>,
): DeskUpdater {
  const rutaDelElevador = path.join(app.resourcesPath, 'elevate.exe');
  return new DeskUpdater({
    ...hooks,
    // Loaded only where there is something to install.
    crearActualizador: async (options) =>
      (await import('./app-updater')).createAppUpdater({
        ...options,
        version: app.version,
        folder: path.join(app.userDataPath, 'updates'),
        elevator: rutaDelElevador,
        environment: app.ownEnvironment,
      }),
    versionActual: app.version,
    canal: process.env.KORVANE_UPDATE_CHANNEL,
    feedBase: process.env.KORVANE_UPDATE_FEED_BASE ?? '',
    empaquetada: app.isPackaged && process.platform === 'win32',
    matarArbolDeHuellas: killFingerprintServiceTree,
    salir: (code) => void setTimeout(() => app.exit(code), LAST_LINES_MS),
    reiniciar: () => app.relaunch(),
    existe: existsSync,
    rutaDelElevador,
    registro,
  });
}

export const scheduleUpdateChecks = (updater: DeskUpdater, app: Pick<ShellApp, 'on'>, registro: Registro) =>
  programarComprobaciones(updater, {
    primeraEnMs: UPDATE_FIRST_CHECK_MS,
    cadaMs: UPDATE_CHECK_EVERY_MS,
    esperaAlDespertarMs: UPDATE_WAKE_DELAY_MS,
    alDespertar: (avisar) => app.on('wake-from-sleep', avisar),
    registro,
  });
