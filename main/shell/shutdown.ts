/** The way out: services stop in order against a time limit, then the process ends, whatever failed. */
import type { DesktopShell } from '../../platform/port';

const SHUTDOWN_LIMIT_MS = 5000;

/** Ends the process with code 0 when the services are down, at the latest after five seconds. */
async function shutdownAndExit(
  cleanupServices: () => Promise<void>,
  exit: (code: number) => void,
  limitMs = SHUTDOWN_LIMIT_MS,
): Promise<void> {
  const limit = new Promise<void>((resolve) => setTimeout(resolve, limitMs).unref());
  try {
    await Promise.race([cleanupServices(), limit]);
  } catch (error) {
    console.error('[Main] Error durante el cierre; se sale igual:', error);
  }
  exit(0);
}

/** Holds the first request to quit until the services are down. While an update installs, quitting is the installer's. */
export function guardQuitting(
  app: Pick<DesktopShell['app'], 'on' | 'exit' | 'relaunch' | 'isPackaged'>,
  isInstalling: () => boolean,
  cleanupServices: () => Promise<void>,
): void {
  let quitting = false;
  app.on('before-quit', (event) => {
    if (isInstalling()) return event.preventDefault();
    if (quitting) return;
    event.preventDefault();
    quitting = true;
    void shutdownAndExit(cleanupServices, (code) => app.exit(code));
  });
  // Started again while it still closes, it would turn the new start away and then end.
  app.on('second-instance', () => {
    if (quitting && app.isPackaged) app.relaunch();
  });
}
