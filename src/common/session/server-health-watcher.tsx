/** Says that the server is failing while the desk goes on without it. */
import { useSyncExternalStore } from 'react';
import { useClockTick } from '../clock/use-clock-tick';
import { Alert } from '../ui/feedback/alert';
import { authTokenService, tokenRefreshService, tokenRejections } from './session';
import { sesionYaNoSeRenueva } from './session-standing';

const SERVER_HEALTH_CHECK_MS = 30_000;

function serverLooksUnhealthy(): boolean {
  const token = authTokenService.getToken();
  // Then the notice of the session's end speaks.
  if (sesionYaNoSeRenueva(token, Date.now()) || tokenRefreshService.sesionVencidaSegunElServidor()) return false;
  return tokenRefreshService.elServidorFallaAhora() || tokenRejections.elApiRechazaLoQueFirmamos(token);
}

function subscribe(listener: () => void) {
  const removers = [
    tokenRefreshService.alCambiarLaRenovacion(listener),
    tokenRejections.alCambiarElRechazo(listener),
    authTokenService.onTokenChange(listener),
  ];
  return () => removers.forEach((remove) => remove());
}

export function ServerHealthWatcher() {
  // A failure stops counting by itself after a while.
  useClockTick(SERVER_HEALTH_CHECK_MS);
  if (!useSyncExternalStore(subscribe, serverLooksUnhealthy)) return null;
  return (
    <Alert kind="warning" title="El servidor no responde bien">
      Sigues dentro y puedes cobrar: lo que hagas se guarda en este equipo y sube en cuanto vuelva. Si tarda, avisa a
      quien lleva el sistema.
    </Alert>
  );
}
