/** Answers what the window asks about updates of the program. */
import { okResult } from '@main/bridge/envelope';
import type { RequestHandlers } from '@main/shell/handle';
import type { DeskUpdater } from './desk-updater';

export function registerUpdaterHandlers(requests: RequestHandlers, updater: DeskUpdater): void {
  requests.handle('system:update:get-status', () => okResult(updater.estado()));
  requests.handleSafely('system:update:install', 'UPDATE_INSTALL_ERROR', 'No se pudo instalar', (params) =>
    // Only a window that knows of no sale may install.
    updater.instalar({ ventaEnCurso: params?.ventaEnCurso !== false }),
  );
}
