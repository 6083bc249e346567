/** Answers the `nowPlaying` namespace. */
import type { NowPlayingService } from '@main/services/now-playing/now-playing-service';
import type { RequestHandlers } from '@main/shell/handle';

export function registerNowPlayingHandlers(requests: RequestHandlers, service: NowPlayingService): void {
  // The four channels fail under this one code, so a caller can tell them apart only by the
  // channel it asked or by the message.
  const code = 'NOW_PLAYING_ERROR';
  requests.handleSafely('now-playing:get-config', code, 'No se pudo leer la configuración de Sonando ahora.', () =>
    service.getConfig(),
  );
  // Whatever `updateConfig` returns becomes the `data` of the answer, so the service decides what
  // the window sees after a save.
  requests.handleSafely(
    'now-playing:update-config',
    code,
    'No se pudo guardar la configuración de Sonando ahora.',
    (patch) => service.updateConfig(patch),
  );
  requests.handleSafely(
    'now-playing:list-sources',
    code,
    'No se pudo leer qué está reproduciendo esta computadora.',
    () => service.listSources(),
  );
  requests.handleSafely('now-playing:get-status', code, 'No se pudo leer el estado de Sonando ahora.', () =>
    service.getStatus(),
  );
}
