/** Brings up everything behind the window, in order, and takes it down again. */
import process from 'node:process';
import { startErrorReporting } from '@/common/error-reporting/error-reporting';
import { createUploadPass } from '@/common/powersync/connector';
import { followDetour, type Detours } from '../../platform/detours';
import { createSimulatedHost } from '../../platform/host/simulated-host';
import { systemHost } from '../../platform/host/system-host';
import type { DesktopShell } from '../../platform/port';
import { registerHealthHandlers } from '../api/health/register-health-handlers';
import { registerProductImageDownloadHandler } from '../api/inventory/register-product-image-download-handler';
import { registerNowPlayingHandlers } from '../api/now-playing/register-now-playing-handlers';
import { registerPrinterHandlers } from '../api/printer/register-printer-handlers';
import {
  closeReplica,
  expectNewSync,
  getReplicaStatus,
  initPowerSync,
  isReplicaCurrent,
  isReplicaInitialized,
  replicaExecute,
  replicaGetAll,
  replicaGetOptional,
} from '../powersync/local-replica';
import { registerReplicaHandlers } from '../powersync/register-replica-handlers';
import { registerUsersHandlers } from '../powersync/register-users-handlers';
import { systemClock } from '../services/access/clock';
import { createAccessServices } from '../services/access/create-access-services';
import { createAuditLog } from '../services/audit/audit-log';
import { createHealthService } from '../services/health/health-service';
import { createNowPlayingService } from '../services/now-playing/create-now-playing-service';
import { createDeskUpdater, scheduleUpdateChecks } from '../services/updater/create-desk-updater';
import { registerUpdaterHandlers } from '../services/updater/register-updater-handlers';
import { createUpdateLog } from '../services/updater/update-log';
import { startServices, stopServices } from './background-services';
import { isTestMode, runsBackgroundServices } from './environment';
import { createGymClock } from './gym-clock';
import { createRequestHandlers } from './handle';
import type { MainWindow } from './main-window';
import { createOnboardingStore } from './onboarding/onboarding-store';
import { registerOnboardingHandlers } from './onboarding/register-onboarding-handlers';
import { guardQuitting } from './shutdown';
import { registerSystemHandlers } from './system/register-system-handlers';
import { registerWorkstationHandlers } from './workstation/register-workstation-handlers';
import { createWorkstationConfigStore } from './workstation/workstation-config-store';

/**
 * The order at the end matters. Handlers are registered before the window opens, because its page
 * may ask at once; the replica opens after the window, because it gets its token by asking the
 * windows. Background services come last, and the returned promise waits for them.
 */
export async function startDesk(shell: DesktopShell, mainWindow: MainWindow, detours: Detours): Promise<void> {
  const { app } = shell;
  const { version } = app;
  const { VITE_API_URL: apiUrl, VITE_POWERSYNC_URL: powerSyncUrl } = process.env;

  const auditLog = createAuditLog(() => app.userDataPath);
  // One clock serves the access services, the health report and the printer, so they share one
  // source for the gym's time.
  const gymClock = createGymClock({ replicaGetOptional });
  const workstation = createWorkstationConfigStore(app);
  // An installed desk always uses the real network.
  const simulatedNetwork = app.isPackaged ? undefined : process.env.KORVANE_SIMULATED_NETWORK;
  const nowPlaying = createNowPlayingService(shell, simulatedNetwork);
  // With `simulatedNetwork` undefined, as in every installed build, the real host is used. The
  // access services reach the replica through the functions passed here, which is why it has to
  // outlive them on the way down.
  const access = createAccessServices({
    app,
    env: process.env,
    host: simulatedNetwork ? createSimulatedHost(simulatedNetwork) : systemHost,
    clock: systemClock,
    gymClock,
    replica: {
      isInitialized: isReplicaInitialized,
      isCurrent: isReplicaCurrent,
      getAll: replicaGetAll,
      getOptional: replicaGetOptional,
      execute: replicaExecute,
    },
    secureStorage: shell.secureStorage,
    auditLog,
    // A window can be destroyed and still be listed, so each one is checked before it is sent
    // anything.
    broadcastToWindows(channel, payload) {
      for (const window of shell.windows()) if (!window.isDestroyed) window.send(channel, payload);
    },
  });

  const stopping = new AbortController();
  // Aborting comes first, so that a start still under way gets the signal before its services are
  // stopped. The replica closes after them, since the access services read and write through it.
  // Both ways out, an ordinary quit and an update, use this function.
  async function cleanupServices(): Promise<void> {
    stopping.abort();
    await stopServices([...access.stopOrder, nowPlaying]);
    await closeReplica();
  }

  app.on('window-all-closed', () => {
    // On macOS the program stays alive without a window, and `activate` below opens a new one.
    if (process.platform !== 'darwin') app.quit();
    mainWindow.forget();
  });

  // Set by the updater through `prepararCierre` and read by `guardQuitting` through a function, so
  // a change made later is seen at the next `before-quit`. While it is true, that guard cancels
  // the quit and starts no clean-up of its own.
  let isInstalling = false;
  const updateLog = createUpdateLog(auditLog);
  const updater = createDeskUpdater(app, updateLog, {
    prepararCierre: () => {
      isInstalling = true;
    },
    detenerHuellas: access.fingerprint.stop,
    cerrarServicios: cleanupServices,
  });
  guardQuitting(app, () => isInstalling, cleanupServices);
  app.on('activate', () => {
    if (shell.windows().length === 0) void mainWindow.open();
  });
  // Runs in addition to the listener that `guardQuitting` put on the same event, which relaunches
  // an installed program that is already closing.
  app.on('second-instance', () => mainWindow.reveal());
  app.on('wake-from-sleep', expectNewSync);

  const health = createHealthService({
    version,
    apiUrl,
    downloadPage: process.env.KORVANE_DOWNLOAD_PAGE,
    getReplicaStatus,
    // Asked for at each call instead of passed as a value, so a report can reflect a configuration
    // changed after start-up.
    getWorkstationConfig: () => workstation.getConfig(),
    gymClock,
    terminalFacts: access.terminalFacts,
    fingerprintFacts: access.fingerprint.getStatus,
  });

  // An error is logged and thrown on, which ends `startDesk` before the window opens: a window
  // whose requests nobody answers would be of no use. `openReplica` does the opposite and lets the
  // program go on.
  function initializeIpcHandlers(): void {
    console.log('🚀 Initializing all IPC handlers...');
    try {
      const requests = createRequestHandlers(shell.messages);
      registerReplicaHandlers(requests);
      registerUsersHandlers(requests, {
        tokenKey: process.env.OFFLINE_TOKEN_KEY,
        supplierPortal: process.env.KORVANE_SUPPLIER_PORTAL ?? '',
      });
      access.registerHandlers(requests);
      registerSystemHandlers(requests, shell, access.elevation);
      registerPrinterHandlers(requests, shell, {
        gymTimeZone: () => gymClock.gymTimeZone(),
        // The logo's address passes through `followDetour` before the request, so the detours
        // given to `startDesk` apply to it too.
        fetchLogo: (address, request) => fetch(followDetour(address, detours), request),
      });
      registerWorkstationHandlers(requests, workstation);
      registerOnboardingHandlers(requests, createOnboardingStore(app));
      registerHealthHandlers(requests, health);
      registerProductImageDownloadHandler(requests);
      registerNowPlayingHandlers(requests, nowPlaying);
      registerUpdaterHandlers(requests, updater);
      requests.requireAll();
    } catch (error) {
      console.error('❌ Error initializing IPC handlers:', error);
      throw error;
    }
    console.log('✅ All IPC handlers initialized successfully');
  }

  function openReplica(): void {
    // Both addresses are needed; with either missing, the desk runs on without opening the
    // replica.
    if (!apiUrl || !powerSyncUrl) {
      console.warn('[Main] VITE_POWERSYNC_URL or VITE_API_URL not set — PowerSync init deferred');
      return;
    }
    try {
      initPowerSync({
        powerSyncUrl,
        apiUrl,
        folder: app.userDataPath,
        version,
        upload: createUploadPass({ newUserPasswordPrefix: process.env.KORVANE_NEW_USER_PASSWORD_PREFIX ?? '' }),
        // Returns no token: it merely tells the windows that one is wanted.
        requestToken: () => {
          for (const window of shell.windows()) window.send('db:powersync:refresh-token-request');
        },
        // Whoever can't work until the update is here doesn't wait hours for the next regular check.
        onUploadsPaused: () => void (isTestMode() || updater.comprobar()),
      });
    } catch (error) {
      console.error('[Main] Error initializing PowerSync:', error);
    }
  }

  // Not awaited, so start-up doesn't wait for it. The client sits behind a dynamic import and is
  // loaded only if `startErrorReporting` calls that function.
  void startErrorReporting(
    process.env.VITE_SENTRY_DSN,
    { entorno: process.env.VITE_SENTRY_ENVIRONMENT, version },
    () => import('./error-reporting/client'),
  );
  initializeIpcHandlers();
  await mainWindow.open();
  // Test mode schedules no update checks, just as it ignores paused uploads above.
  if (!isTestMode()) scheduleUpdateChecks(updater, app, updateLog);
  openReplica();
  // If quitting began while the window was opening, the signal is already aborted when it gets
  // here.
  if (runsBackgroundServices()) await startServices([...access.startOrder, nowPlaying], stopping.signal);
}
