/** Tells how long the session lasts, and opens the dialog that renews it in place. */
import { X } from 'lucide-react';
import { useState, useSyncExternalStore } from 'react';
import { useClockTick } from '../clock/use-clock-tick';
import { useGymTimeZone } from '../clock/use-gym-time-zone';
import { Button } from '../ui/controls/button';
import { IconButton } from '../ui/controls/icon-button';
import { Alert } from '../ui/feedback/alert';
import { tokenRefreshService, useVolverAEntrar } from './session';
import { estadoDeLaSesion, sessionNoticeTexts } from './session-standing';
import { useSessionToken } from './use-session-token';

/**
 * The standing depends on the time, so the notice is drawn again each minute even if nothing else
 * changes.
 */
const SESSION_CLOCK_MS = 60_000;

/**
 * Kept outside the component so that it is the same function at every render; React would
 * otherwise unsubscribe and subscribe again each time.
 */
const subscribeToRenewal = (listener: () => void) => tokenRefreshService.alCambiarLaRenovacion(listener);
const serverSaysOver = () => tokenRefreshService.sesionVencidaSegunElServidor();

/**
 * Combines the token, the clock and the server's own verdict into one standing, which decides
 * whether anything shows, its colour and its text.
 */
export function SessionExpiryNotice() {
  const now = useClockTick(SESSION_CLOCK_MS);
  const zone = useGymTimeZone();
  const standing = estadoDeLaSesion(useSessionToken(), now, useSyncExternalStore(subscribeToRenewal, serverSaysOver));
  const openRelogin = useVolverAEntrar((state) => state.abrir);
  // Holds the expiry that was dismissed, not a plain yes or no: after a renewal the expiry
  // differs, so the warning can show again. It is lost when the component unmounts.
  const [dismissed, setDismissed] = useState<number | null>(null);

  if (standing.nivel === 'nada') return null;
  const isEnding = standing.nivel === 'por-vencer';
  // Only the early warning can be put away. Once the standing moves past 'por-vencer', the notice
  // returns in red and without a close button, even for the same expiry.
  if (isEnding && standing.vence === dismissed) return null;
  const { titulo, detalle } = sessionNoticeTexts(standing, zone);
  return (
    <Alert
      kind={isEnding ? 'warning' : 'danger'}
      title={titulo}
      action={
        <>
          <Button variant="neutral" size="small" onClick={openRelogin}>
            Volver a entrar
          </Button>
          {isEnding && (
            <IconButton label="Cerrar aviso" icon={<X aria-hidden />} onClick={() => setDismissed(standing.vence)} />
          )}
        </>
      }
    >
      {detalle}
    </Alert>
  );
}
