/** The program's one now-playing service, joined to this computer's files, windows and media players. */
import type { EventChannel, Events } from '@main/bridge/contract';
import { isTestMode } from '@main/shell/environment';
import type { DesktopShell } from '../../../platform/port';
import { createNowPlayingConfigStore } from './now-playing-config-store';
import { NowPlayingReader } from './now-playing-reader';
import { NowPlayingService } from './now-playing-service';

export function createNowPlayingService(shell: Pick<DesktopShell, 'app' | 'windows'>): NowPlayingService {
  const push = <C extends EventChannel>(channel: C, payload: Events[C], failure: string) => {
    for (const window of shell.windows()) {
      try {
        if (!window.isDestroyed) window.send(channel, payload);
      } catch (error) {
        console.warn(failure, error);
      }
    }
  };
  return new NowPlayingService({
    store: createNowPlayingConfigStore(shell.app),
    crearLector: (options) => new NowPlayingReader(options),
    difundir: (status) => push('now-playing:status', status, '[NowPlaying] Error notificando al renderer:'),
    latir: () => push('now-playing:tick', undefined, '[NowPlaying] Error mandando el latido al renderer:'),
    ahora: Date.now,
    puedeLeer: () => !isTestMode(),
  });
}
