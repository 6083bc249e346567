/**
 * Runs the daemon of the USB fingerprint reader. One that already answers on its port is adopted: it is used and never
 * killed. Otherwise, on Windows, it is started as a child process and restarted when it crashes.
 */
import type { FingerprintServiceStatus } from '@main/bridge/types/fingerprint.types';
import type { BackgroundService } from '@main/shell/background-services';
import type { RunningProgram } from '../../../platform/host/host';
import type { AccessContext } from '../access/access-context';
import { messageOf } from '../access/message-of';
import { createDaemonApi, DAEMON_PORT as port } from './daemon-api';
import { createDaemonLauncher, type DaemonCommand } from './daemon-launcher';
import { DAEMON_SILENT, readerOperations, WINDOWS_ONLY } from './reader-operations';
import { createReaderWatch, READER_NOT_PLUGGED } from './reader-watch';

/** Short, so that a silent program on the port doesn't delay the start. */
const ADOPTION_TIMEOUT_MS = 1500;
/**
 * Not a hard limit, because the last question is put after it. If the questions run to their own
 * timeout, one begun at 9,999 ms ends at 10,999, the pause ends at 11,499 and the last question at
 * 12,499.
 */
const STARTUP_TIMEOUT_MS = 10_000;
const READINESS_TIMEOUT_MS = 1000;
const READINESS_PAUSE_MS = 500;
const DAEMON_MAX_RESTARTS = 3;
const RESTART_DELAY_MS = 5000;

const NOT_STARTED = 'No se pudo iniciar el servicio';
/**
 * The 3 is written out here, as are the 5 seconds in the retry log, so these texts change together
 * with DAEMON_MAX_RESTARTS and RESTART_DELAY_MS.
 */
const RESTARTS_EXHAUSTED =
  'El servicio de huellas no pudo iniciarse después de 3 intentos. Verifique la conexión del dispositivo.';

type RestartResult = { success: true } | { success: false; error: string };

export function createFingerprintService(context: AccessContext) {
  const { host, clock, auditLog, broadcastToWindows } = context;
  // One object shared with the watch and the reader operations, so it is changed in place and not
  // replaced. getStatus hands out copies.
  const status: FingerprintServiceStatus = {
    isRunning: false,
    pythonProcessId: null,
    port,
    lastHealthCheck: null,
    error: null,
    deviceConnected: null,
    deviceBusy: false,
    lastDeviceError: null,
    unsupportedPlatform: host.os !== 'win32',
  };
  const daemon = createDaemonApi(host);
  const launcher = createDaemonLauncher(context);
  const watch = createReaderWatch(context, daemon, status);

  // The process this service owns, null while an adopted daemon is used. Handlers and waits
  // compare their own process with it, so clearing it also disowns whatever the old process still
  // reports.
  let child: RunningProgram | null = null;
  let adoptedExternalService = false;
  // Not cleared by a stop: it decides whether a silent port is reported as a lost daemon or as an
  // unsupported platform.
  let everAdoptedExternal = false;
  /** Automatic restarts since the last good start. */
  let retryCount = 0;
  // Makes start throw until restart clears it. A plain stop leaves it set.
  let maxRetriesReached = false;
  // Set while a delayed restart is pending, and start declines as long as it is.
  let cancelRetry: (() => void) | null = null;
  let restarting: Promise<RestartResult> | null = null;
  /** Grows with each start and stop. A start that finds it changed after a wait was overtaken, and does no more. */
  let generation = 0;

  // Called once the daemon has answered. Setting the count to zero limits only crashes without a
  // good start between them: a daemon that became ready on retry 2 and crashes later begins again
  // at 1/3.
  function markRunning(): void {
    Object.assign(status, { isRunning: true, error: null });
    retryCount = 0;
    watch.resetCounters();
  }

  // Three crashes in a row raise the count to 1, 2 and 3 and plan a start each. The fourth finds 3
  // and gives up, after four launches in all.
  function restartAfterCrash(): void {
    if (retryCount >= DAEMON_MAX_RESTARTS) {
      maxRetriesReached = true;
      status.error = RESTARTS_EXHAUSTED;
      broadcastToWindows('notifications:show-toast', { type: 'error', message: RESTARTS_EXHAUSTED });
      console.error(`[FingerprintService] ${RESTARTS_EXHAUSTED}`);
      auditLog('FINGERPRINT_MAX_RETRIES_REACHED', { maxRetries: DAEMON_MAX_RESTARTS });
      return;
    }
    console.log(`[FingerprintService] Reintento ${++retryCount}/${DAEMON_MAX_RESTARTS} en 5 segundos...`);
    cancelRetry = clock.after(RESTART_DELAY_MS, () => {
      // Must come before start, which would otherwise take this retry for one still pending and do
      // nothing.
      cancelRetry = null;
      // If the process of this attempt crashes, its exit handler has already planned the next
      // attempt or given up, so the rejection needs no more than a log line.
      start().catch((error: unknown) => console.error('[FingerprintService] Error en reintento:', error));
    });
  }

  function forgetChild(): void {
    child = null;
    Object.assign(status, { isRunning: false, pythonProcessId: null });
  }

  /** A stop forgets the child before it kills it, so that its exit isn't taken for a crash. */
  function launchChild(command: DaemonCommand): RunningProgram {
    // The handlers refer to `launched`, so they can run only after launch has returned. Comparing
    // it with `child` keeps late output or a late exit of an old process from changing the status
    // of a newer one.
    const launched: RunningProgram = launcher.launch(command, {
      onErrorOutput(text) {
        console.error(`[Fingerprint Python Error] ${text}`);
        if (child === launched) status.error = text;
      },
      // Forgets the process without planning a retry. An exit that follows the error then counts
      // as intentional and plans none either.
      onError({ message }) {
        auditLog('FINGERPRINT_PROCESS_ERROR', { error: message });
        if (child !== launched) return;
        forgetChild();
        status.error = message;
      },
      onExit(code) {
        // Worked out before forgetChild, which would make a crash look intentional too.
        const intentional = child !== launched;
        auditLog('FINGERPRINT_PROCESS_CLOSED', { code, retryCount, intentional });
        if (intentional) return;
        forgetChild();
        // Code 0 ends the daemon without a retry, while 1, for example, plans a restart. The child
        // is already forgotten by now, since start declines while one is known.
        if (code) restartAfterCrash();
      },
    });
    adoptedExternalService = false;
    Object.assign(status, { pythonProcessId: launched.pid, error: null });
    return (child = launched);
  }

  /** A child that is too slow stays ours, until a stop or a restart kills it. */
  async function waitUntilReady(launched: RunningProgram): Promise<void> {
    const deadline = clock.now() + STARTUP_TIMEOUT_MS;
    for (;;) {
      // The last question comes after the deadline: a busy process may have missed all answers before it.
      const isLast = clock.now() >= deadline;
      const isReady = await daemon.isAlive(READINESS_TIMEOUT_MS);
      // Checked before the answer is used: the process may have crashed or been stopped during the
      // question, and a positive answer would then say nothing about it.
      if (child !== launched) throw new Error(status.error || NOT_STARTED);
      if (isReady) return;
      if (isLast) throw new Error('Timeout esperando que el servicio de huellas inicie');
      await clock.sleep(READINESS_PAUSE_MS);
    }
  }

  async function startChild(isCurrent: () => boolean): Promise<void> {
    const command = await launcher.chooseCommand(retryCount);
    // Nothing was launched during this wait, so a stop found no child to kill. Without this check
    // the process would start after the stop.
    if (!isCurrent()) return;
    const launched = launchChild(command);
    await waitUntilReady(launched);
    markRunning();
    await watch.detectReader(isCurrent);
    // Compares the process and not the generation, because a crash during the detection clears the
    // child but leaves the generation alone. A dead daemon would otherwise be logged as started.
    if (child !== launched) return;
    const { pid } = launched;
    if (!status.deviceConnected) {
      console.warn(`[FingerprintService] ${READER_NOT_PLUGGED}`);
      auditLog('FINGERPRINT_NO_DEVICE_WAITING', { pid });
      // The start still succeeds without a reader: this text is set on the status, nothing is
      // thrown, and the health checks begin.
      status.error = READER_NOT_PLUGGED;
    }
    watch.startHealthChecks(isCurrent);
    auditLog('FINGERPRINT_SERVICE_STARTED', { pid, port, deviceConnected: status.deviceConnected });
  }

  // Can happen on any platform, since start asks the port before it looks at the system. There is
  // no child to compare here, so the generation tells whether a stop came during the detection.
  async function adopt(isCurrent: () => boolean): Promise<void> {
    adoptedExternalService = everAdoptedExternal = true;
    status.unsupportedPlatform = false;
    markRunning();
    await watch.detectReader(isCurrent);
    if (!isCurrent()) return;
    watch.startHealthChecks(isCurrent);
    auditLog('FINGERPRINT_SERVICE_ADOPTED_EXTERNAL', { port, deviceConnected: status.deviceConnected });
  }

  // Doesn't throw, so the start resolves and restart has to read isRunning to learn that there is
  // no daemon.
  function reportNoDaemon(): void {
    status.isRunning = false;
    status.error = everAdoptedExternal ? DAEMON_SILENT : WINDOWS_ONLY;
    watch.resetCounters();
    if (everAdoptedExternal) auditLog('FINGERPRINT_ADOPTED_SERVICE_UNREACHABLE', { port });
    else auditLog('FINGERPRINT_UNSUPPORTED_PLATFORM', { platform: host.os });
  }

  // Resolves without a launch when a retry is pending, a child exists, or a later start or stop
  // overtook it. It throws when the retries are used up or the child doesn't become ready.
  async function start(): Promise<void> {
    if (maxRetriesReached) {
      auditLog('FINGERPRINT_START_BLOCKED_MAX_RETRIES', {});
      throw new Error('Máximo de reintentos alcanzado. Reinicie la aplicación para intentar nuevamente.');
    }
    if (cancelRetry) return auditLog('FINGERPRINT_START_BLOCKED_RETRYING', {});
    if (child) return auditLog('FINGERPRINT_SERVICE_ALREADY_RUNNING', { pid: child.pid });

    const own = ++generation;
    const isCurrent = () => generation === own;
    watch.stopHealthChecks();
    const isAnswering = await daemon.readReader(ADOPTION_TIMEOUT_MS);
    if (!isCurrent()) return;
    if (isAnswering) return adopt(isCurrent);
    if (host.os !== 'win32') return reportNoDaemon();
    // An adopted daemon that has since gone silent can have left this true.
    status.isRunning = false;
    try {
      await startChild(isCurrent);
    } catch (error) {
      // A stop makes waitUntilReady throw by forgetting the child. That is no failure, and its
      // text must not overwrite the status of a newer start.
      if (!isCurrent()) return;
      status.error = messageOf(error);
      auditLog('FINGERPRINT_SERVICE_START_ERROR', { error: status.error });
      throw error;
    }
  }

  // Everything before the kill runs without a wait, so a start that resumes later finds the
  // generation changed and the child forgotten together. The retry count and the block on starts
  // stay as they are.
  async function stop(): Promise<void> {
    generation++;
    cancelRetry?.();
    cancelRetry = null;
    watch.stopHealthChecks();
    watch.resetCounters();
    const stopped = child;
    forgetChild();
    status.deviceConnected = null;
    if (stopped) {
      auditLog('FINGERPRINT_SERVICE_STOPPING', { pid: stopped.pid });
      await launcher.kill(stopped);
      auditLog('FINGERPRINT_SERVICE_STOPPED', {});
    } else if (adoptedExternalService) {
      adoptedExternalService = false;
      auditLog('FINGERPRINT_SERVICE_RELEASED_EXTERNAL', {});
    }
  }

  async function restart(): Promise<RestartResult> {
    auditLog('FINGERPRINT_SERVICE_RESTART_REQUESTED', {});
    try {
      await stop();
      // Cleared here because stop doesn't do it, and before start, which would throw on the block.
      retryCount = 0;
      maxRetriesReached = false;
      await start();
      // A start can resolve with no daemon running, for example on another system than Windows
      // with a silent port. The caller then gets the error from the status.
      return status.isRunning ? { success: true } : { success: false, error: status.error || NOT_STARTED };
    } catch (caught) {
      const error = messageOf(caught);
      auditLog('FINGERPRINT_SERVICE_RESTART_ERROR', { error });
      return { success: false, error };
    }
  }

  const getStatus = (): FingerprintServiceStatus => ({ ...status });

  return {
    start,
    stop,
    /** The user's way back from a daemon that was marked down or kept crashing. A second request joins the first. */
    restartService: () => (restarting ??= restart().finally(() => (restarting = null))),
    getStatus,
    /** The stored status can be one health check old; this one asks the reader now. */
    refreshStatus: () => watch.refresh().then(getStatus),
    ...readerOperations(auditLog, daemon, watch, status),
  };
}

export type FingerprintService = ReturnType<typeof createFingerprintService>;

export const fingerprintInBackground = (
  { replica }: Pick<AccessContext, 'replica'>,
  service: Pick<FingerprintService, 'start' | 'stop'>,
): BackgroundService => ({
  name: 'fingerprint service',
  async start() {
    // Logged and not thrown: this start resolves and the service stays untouched.
    if (!replica.isInitialized())
      return console.error(
        '[Main] Fingerprint service NOT started: PowerSync is not initialized — check VITE_POWERSYNC_URL / VITE_API_URL in .env.development',
      );
    await service.start();
    console.log('[Main] Fingerprint service started');
  },
  async stop() {
    await service.stop();
    console.log('[Main] Fingerprint service stopped');
  },
});
