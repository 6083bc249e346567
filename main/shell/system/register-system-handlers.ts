/** Answers the `system` namespace, except for the updates. */
import os from 'node:os';
import process from 'node:process';
import { errorResult, okResult, validationErrorResult } from '@main/bridge/envelope';
import type { WindowTheme } from '@main/bridge/types/system.types';
import type { ElevationService } from '@main/services/elevation/elevation.service';
import type { DesktopShell } from '../../../platform/port';
import type { RequestHandlers } from '../handle';
import { diagnoseHttpsClock } from './clock-diagnosis';
import { isOfflineNetCode } from './network-errors';
import { createSigningWindow } from './signing-window';

/**
 * Typed as unknown so that `includes` takes an unchecked value from the window, while `satisfies`
 * still holds the entries to the real theme names.
 */
const WINDOW_THEMES: readonly unknown[] = ['light', 'dark', 'system'] satisfies WindowTheme[];

/** Null where any signing page may be opened. */
function onlySigningOrigin(isPackaged: boolean): string | null {
  if (!isPackaged || process.env.KORVANE_UPDATE_CHANNEL === 'staging') return null;
  return process.env.KORVANE_SIGNING_PAGE_ORIGIN ?? '';
}

export function registerSystemHandlers(
  requests: RequestHandlers,
  shell: Pick<DesktopShell, 'app' | 'fetch' | 'openSandboxedWindow' | 'clearSandboxedSession'>,
  elevation: Pick<ElevationService, 'run'>,
): void {
  // Made once for all requests: its queue and its current window have to be shared, or two
  // openings could each show a window and clear the other's session.
  const openSigningWindow = createSigningWindow(shell);

  requests.handleSafely(
    'system:elevation:run',
    'ELEVATION_ERROR',
    'Elevation failed',
    ({ action, interfaceAlias, ip }) => elevation.run(action, { interfaceAlias, ip }),
  );

  requests.handle('system:firma:abrir-ventana', async ({ sender }, params) => {
    const url = typeof params?.url === 'string' ? params.url : '';
    // Null means that nothing failed, which includes a window closed by the user while it loaded.
    // A rejection, such as a window that couldn't be created, is turned into an error name and so
    // ends in the NO_CARGO answer below.
    const failure = await openSigningWindow(url, onlySigningOrigin(shell.app.isPackaged), sender).catch((error) => {
      console.warn('[Firma] No se pudo abrir la ventana de firma:', error);
      return 'ERR_DESCONOCIDO';
    });
    if (failure === null) return okResult({ abierta: true });
    if (failure === 'URL_INVALIDA') return errorResult(failure, 'El link de firma no es válido');
    // ERR_NAME_NOT_RESOLVED, for example, points to the connection, while ERR_CERT_DATE_INVALID is
    // shown by name with the advice to use the QR or the link.
    return errorResult(
      'NO_CARGO',
      isOfflineNetCode(failure)
        ? 'No se pudo abrir la página de firma; revisa la conexión a internet'
        : `No se pudo abrir la página de firma (${failure}). Usa el QR o «Copiar link»`,
    );
  });

  requests.handle('system:reloj:diagnosticar-https', async (_event, params) => {
    // False doesn't prove that HTTPS works: a refused connection also gives false, because its
    // error is not about the certificate's date. Null means the address was turned down and
    // nothing was fetched.
    const certificadoFueraDeFecha = await diagnoseHttpsClock(params?.url, shell);
    if (certificadoFueraDeFecha === null) return errorResult('URL_INVALIDA', 'Sólo se diagnostica el ping del API');
    if (certificadoFueraDeFecha)
      console.warn('[Reloj] El certificado del API no vale con la fecha de esta computadora.');
    return okResult({ certificadoFueraDeFecha });
  });

  requests.handle('system:equipo:nombre', () => okResult({ nombre: os.hostname() }));

  // A known theme is answered with success and `aplicado: false`; an unknown one is a validation
  // error.
  requests.handle('system:window:theme', (_event, params) => {
    if (!WINDOW_THEMES.includes(params?.tema)) return validationErrorResult('Tema de ventana no válido');
    // No material of this window takes a tint.
    return okResult({ aplicado: false });
  });
}
