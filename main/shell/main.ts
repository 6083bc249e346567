/**
 * Entry of the main process. The browser behind the window needs the longest to start, so this file loads only what the
 * window needs; everything else loads while the browser starts.
 */
import { accessSync, readFileSync } from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { createBrowserShell } from '../../platform/browser/browser-shell';
import { readDetours } from '../../platform/detours';
import { CannotStart } from '../../platform/port';
import { isTestMode, loadEnvironmentFile, prepareServerAddresses } from './environment';
import { requireDataFolder } from './files/data-folder';
import { createMainWindow } from './main-window';

const MAIN_DIST = import.meta.dirname;
const APP_ROOT = path.dirname(MAIN_DIST);
const RENDERER_DIST = path.join(APP_ROOT, 'dist');

const { version } = JSON.parse(readFileSync(path.join(APP_ROOT, 'package.json'), 'utf8')) as { version: string };
const shell = createBrowserShell({ name: 'Nubo Desk', version, appRoot: APP_ROOT });
const { app } = shell;

// Before the environment file is read: only the real environment may move this computer's files.
app.userDataPath = process.env.KORVANE_USERDATA_DIR || path.join(app.appDataPath, 'Nubo Desk');
loadEnvironmentFile(app.isPackaged, app.resourcesPath);

// Once the output is closed every write fails. Unhandled, that failure would be logged below, and fail again, for ever.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});
process.on('unhandledRejection', (error) => console.error('[Main] Promesa rechazada sin capturar:', error));
process.on('uncaughtException', (error) => console.error('[Main] Excepción sin capturar:', error));

async function start(): Promise<void> {
  const settings = app.isPackaged ? `${path.join(app.resourcesPath, '.env')}, como administrador` : 'el archivo .env';
  prepareServerAddresses(process.env, settings);
  if (!isTestMode() && !(await app.requestSingleInstanceLock())) {
    console.warn('[Main] Otra instancia ya está corriendo — cerrando esta.');
    app.exit(0);
    return;
  }
  requireDataFolder(app.userDataPath);
  const developmentServer = app.isPackaged ? undefined : process.env.VITE_DEV_SERVER_URL;
  // Without it the window would stay empty.
  if (!developmentServer) accessSync(path.join(RENDERER_DIST, 'index.html'));
  const detours = app.isPackaged ? {} : readDetours(process.env.KORVANE_DETOURS);
  const mainWindow = createMainWindow(shell, {
    mainFolder: MAIN_DIST,
    publicFolder: developmentServer ? path.join(APP_ROOT, 'public') : RENDERER_DIST,
    source: developmentServer ? { address: developmentServer } : { folder: RENDERER_DIST },
    apiAddress: process.env.VITE_API_URL,
    hasSyncAddress: Boolean(process.env.VITE_POWERSYNC_URL),
    storageAddresses: (process.env.KORVANE_STORAGE_ORIGINS ?? '').split(',').filter((origin) => URL.canParse(origin)),
    detours,
    downloadPage: process.env.KORVANE_DOWNLOAD_PAGE,
    providerPortal: process.env.KORVANE_SUPPLIER_PORTAL,
    memberApp: process.env.KORVANE_MEMBER_APP,
    gymAnnouncements: process.env.KORVANE_GYM_ANNOUNCEMENTS === 'true',
  });
  mainWindow.warmUp();
  // Only now, so that reading source maps doesn't delay the browser's start.
  process.setSourceMapsEnabled(true);
  const { startDesk } = await import('./start-desk');
  await startDesk(shell, mainWindow, detours);
}

start().catch((error: unknown) => {
  // The installed program's starter reads this line, and shows its reason.
  const reason = error instanceof CannotStart ? error.message : error;
  console.error('[Main] FALLO EN EL ARRANQUE — la ventana no se creará:', reason);
  // Without a window nobody could end the program, and the single-instance lock would block the next launch.
  app.exit(1);
});
