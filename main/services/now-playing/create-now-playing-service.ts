/** The program's one now-playing service, joined to this computer's files, windows and media players. */
import type { EventChannel, Events } from '@main/bridge/contract';
import { runsBackgroundServices } from '@main/shell/environment';
import { readSimulatedPlayers } from '../../../platform/host/simulated-host';
import type { DesktopShell } from '../../../platform/port';
import { createNowPlayingConfigStore } from './now-playing-config-store';
import { NowPlayingReader, type NowPlayingReaderOptions } from './now-playing-reader';
import { NowPlayingService } from './now-playing-service';

/** @param simulatedNetwork the folder of a simulated computer, whose players are read instead of this one's */
export function createNowPlayingService(
  shell: Pick<DesktopShell, 'app' | 'windows'>,
  simulatedNetwork?: string,
): NowPlayingService {
  // Forcing 'win32' matters because the reader launches nothing on another platform. The spawn
  // given here ignores the command it is handed and returns the simulated players in place of a
  // PowerShell child.
  const simulation: Partial<NowPlayingReaderOptions> = simulatedNetwork
    ? { platform: 'win32', spawn: () => readSimulatedPlayers(simulatedNetwork) }
    : {};
  const push = <C extends EventChannel>(channel: C, payload: Events[C], failure: string) => {
    for (const window of shell.windows()) {
      // The try sits inside the loop, so a window that throws while being sent to does not keep
      // the remaining ones from getting the message.
      try {
        if (!window.isDestroyed) window.send(channel, payload);
      } catch (error) {
        console.warn(failure, error);
      }
    }
  };
  return new NowPlayingService({
    store: createNowPlayingConfigStore(shell.app),
    // The simulation is spread last and so wins over the service's options. Without a folder it is
    // empty, and the reader falls back on its own platform and spawn.
    crearLector: (options) => new NowPlayingReader({ ...options, ...simulation }),
    difundir: (status) => push('now-playing:status', status, '[NowPlaying] Error notificando al renderer:'),
    latir: () => push('now-playing:tick', undefined, '[NowPlaying] Error mandando el latido al renderer:'),
    ahora: Date.now,
    puedeLeer: runsBackgroundServices,
  });
}
