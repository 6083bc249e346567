/** The state of the listener to which the terminals post, with its start and stop. */
import { useEffect } from 'react';
import { useAction } from '@/common/async/use-action';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { onFirstClick } from '@/common/ui/double-clicks';
import { toast } from '@/common/ui/feedback/toast';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { accessEventStore, followServerStatus, useAccessEventStore } from '../events/access-event-store';
import { timeWithSeconds } from './last-access-card';

/**
 * A refused start throws while unwrapping, so the store keeps its former status and the error
 * handler runs. On success, the status returned by the bridge replaces the stored one.
 */
async function startServer(): Promise<void> {
  const { data } = unwrapApiResponse(await window.api!.accessControl.startEventServer(), 'Start failed');
  accessEventStore.getState().setServerStatus(data);
}

/**
 * The answer to a stop is checked but carries nothing used here, so the stored status is adjusted
 * instead.
 */
async function stopServer(): Promise<void> {
  unwrapApiResponse(await window.api!.accessControl.stopEventServer(), 'Stop failed');
  // Read after the wait, so that events counted while the listener was stopping are not
  // overwritten with an older figure. The port and the count stay; a status still null remains
  // null.
  const { serverStatus, setServerStatus } = accessEventStore.getState();
  setServerStatus(serverStatus && { ...serverStatus, isRunning: false });
}

/**
 * Builds the error handler of an action from its log text and its toast text. A write blocked by
 * the preview is explained with the error's own message and not logged; other errors go to the
 * console, and the user sees just the short text.
 */
const failure = (logged: string, shown: string) => (error: Error & { code?: string }) => {
  if (error.code === 'PREVIEW_WRITE_BLOCKED') return void toast.error(shown, { description: error.message });
  console.error(`[AccessEvents] ${logged}`, error);
  toast.error(shown);
};

/**
 * Both actions write their outcome to the shared store, and the card redraws from there, so the
 * button offered follows the stored status and not the last click.
 */
export function EventServerControlCard() {
  const status = useAccessEventStore((state) => state.serverStatus);
  const start = useAction<void, void>(startServer, {
    onSuccess: () => toast.success('Servidor de eventos iniciado'),
    onError: failure('Error starting server:', 'Error al iniciar el servidor'),
  });
  const stop = useAction<void, void>(stopServer, {
    onSuccess: () => toast.success('Servidor de eventos detenido'),
    onError: failure('Error stopping server:', 'Error al detener el servidor'),
  });
  // The window opens before the listener starts, so what was read at sign-in may say "Inactivo" of one that runs.
  useEffect(followServerStatus, []);

  // Null when there is no readable time of a last event, in which case its line is omitted.
  const lastEventAt = leerMarcaDeTiempo(status?.lastEventAt);
  // The two buttons take each other's place, so each reacts to the first click only: the second of
  // a double click could otherwise undo what the first had just done.
  return (
    <Card aria-label="Servidor de eventos" className="flex-row flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2">
      <p className="flex items-center gap-2 font-medium">
        Servidor:
        {status?.isRunning ? <Status>Activo (puerto {status.port})</Status> : <Status tone="danger">Inactivo</Status>}
      </p>
      {/* Not at the right end, where the toasts of the entries appear. */}
      {status?.isRunning ? (
        <Button
          variant="danger"
          outline
          size="small"
          isLoading={stop.isPending}
          onClick={onFirstClick(() => stop.mutate())}
        >
          {stop.isPending ? 'Deteniendo...' : 'Detener Servidor'}
        </Button>
      ) : (
        <Button variant="neutral" size="small" isLoading={start.isPending} onClick={onFirstClick(() => start.mutate())}>
          {start.isPending ? 'Iniciando...' : 'Iniciar Servidor'}
        </Button>
      )}
      {status && <p className="text-secondary tabular-nums">Eventos: {status.totalEventsProcessed}</p>}
      {lastEventAt !== null && <p className="text-secondary tabular-nums">Último: {timeWithSeconds(lastEventAt)}</p>}
    </Card>
  );
}
