/** The help dialog's restart of the adapter that leads to a terminal. */
import { useAction } from '@/common/async/use-action';
import { toast } from '@/common/ui/feedback/toast';
import { unwrapApiResponse } from '@main/bridge/envelope';
import type { RestartTerminalLinkResult } from '@main/bridge/types/terminal-network.types';
import { useTerminalStatusStore } from './terminal-status-store';

/**
 * If window.api is absent, reading from it throws inside the async function, so the caller gets a
 * rejected promise.
 */
async function restartLink(deviceId: string): Promise<RestartTerminalLinkResult> {
  const answer = await window.api!.accessControl.restartTerminalLink(deviceId);
  return unwrapApiResponse(answer, 'Ocurrió un error inesperado').data;
}

/** What counts is whether the terminal answers afterwards, not what the restart says of itself. */
function reportRestart({ cancelled, presence }: RestartTerminalLinkResult): void {
  // Leaves before the presence is looked at: a cancelled restart changed nothing, so it neither
  // touches the store nor counts as a failure.
  if (cancelled) {
    toast.info('No se reinició la conexión', {
      description: 'Se canceló el permiso de Windows. Puedes seguir con el siguiente paso.',
    });
    return;
  }
  // Stored whatever its state, so that the screens reading the store agree with the toast. Without
  // a presence the store keeps its last one, and the toast below is the warning, as for a terminal
  // that doesn't answer. getState() serves here because this runs in a callback, not while
  // rendering.
  if (presence) useTerminalStatusStore.getState().setPresence(presence);
  if (presence?.state === 'ONLINE') toast.success('El terminal volvió a responder');
  else
    toast.warning('Se reinició la conexión, pero el terminal todavía no responde', {
      description: 'Sigue con el siguiente paso de la guía.',
    });
}

export const useRestartTerminalLink = () =>
  useAction(restartLink, {
    onSuccess: reportRestart,
    onError: ({ message }) => toast.error('No se pudo reiniciar la conexión', { description: message }),
  });
