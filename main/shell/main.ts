/** Entry of the main process: the order in which the program comes up and goes down. */
import { readFileSync } from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import process from 'node:process';
import { createBrowserShell } from '../../platform/browser/browser-shell';
import type { InterfaceSource } from '../../platform/port';
import { startServices, stopServices, type BackgroundService } from './background-services';
import { isTestMode, loadEnvironmentFile } from './environment';
import { createRequestHandlers } from './handle';
import { createMainWindow } from './main-window';
import { createOnboardingStore } from './onboarding/onboarding-store';
import { registerOnboardingHandlers } from './onboarding/register-onboarding-handlers';
import { guardQuitting } from './shutdown';
import { elevationNotAvailable, registerSystemHandlers } from './system/register-system-handlers';
import { windowMaterial } from './window-material';
import { registerWorkstationHandlers } from './workstation/register-workstation-handlers';
import { createWorkstationConfigStore } from './workstation/workstation-config-store';

const MAIN_DIST = import.meta.dirname;
const APP_ROOT = path.dirname(MAIN_DIST);
const RENDERER_DIST = path.join(APP_ROOT, 'dist');

const { version } = JSON.parse(readFileSync(path.join(APP_ROOT, 'package.json'), 'utf8')) as { version: string };
const shell = createBrowserShell({ name: 'Nubo Desk', version, appRoot: APP_ROOT });
const { app } = shell;

app.userDataPath = process.env.KORVANE_USERDATA_DIR || path.join(app.appDataPath, 'Nubo Desk');
loadEnvironmentFile(app.isPackaged, app.resourcesPath);

const developmentServer = process.env.VITE_DEV_SERVER_URL;
const source: InterfaceSource = developmentServer ? { address: developmentServer } : { folder: RENDERER_DIST };
const material = windowMaterial(process.platform, os.release());
const mainWindow = createMainWindow(shell, {
  mainFolder: MAIN_DIST,
  publicFolder: developmentServer ? path.join(APP_ROOT, 'public') : RENDERER_DIST,
  source,
  material,
  apiAddress: process.env.VITE_API_URL,
});

const services: BackgroundService[] = [];

process.on('unhandledRejection', (error) => console.error('[Main] Promesa rechazada sin capturar:', error));
process.on('uncaughtException', (error) => console.error('[Main] Excepción sin capturar:', error));

app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit();
  mainWindow.forget();
});
guardQuitting(
  app,
  () => false,
  () => stopServices(services),
);
app.on('activate', () => {
  if (shell.windows().length === 0) void mainWindow.open();
});

function initializeIpcHandlers(): void {
  console.log('🚀 Initializing all IPC handlers...');
  try {
    const requests = createRequestHandlers(shell.messages);
    registerSystemHandlers(requests, shell, elevationNotAvailable);
    registerWorkstationHandlers(requests, createWorkstationConfigStore(app));
    registerOnboardingHandlers(requests, createOnboardingStore(app));
    requests.refuseTheRest();
  } catch (error) {
    console.error('❌ Error initializing IPC handlers:', error);
    throw error;
  }
  console.log('✅ All IPC handlers initialized successfully');
}

async function start(): Promise<void> {
  if (!isTestMode() && !(await app.requestSingleInstanceLock())) {
    console.warn('[Main] Otra instancia ya está corriendo — cerrando esta.');
    app.exit(0);
    return;
  }
  app.on('second-instance', () => mainWindow.reveal());
  mainWindow.warmUp();
  initializeIpcHandlers();
  await mainWindow.open();
  if (!isTestMode()) await startServices(services);
}

start().catch((error: unknown) => {
  console.error('[Main] FALLO EN EL ARRANQUE — la ventana no se creará:', error);
  if (isTestMode()) app.exit(1);
});
