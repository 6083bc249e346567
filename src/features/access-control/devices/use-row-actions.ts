/** What a row of the terminal list runs by itself: the connection test and giving the terminal an address. */
import { useAction } from '@/common/async/use-action';
import { NEVER_ACTIVATED } from '@/common/rules/access/never-activated';
import { isProvisioned } from '@/common/rules/access/provision-outcome';
import { toast } from '@/common/ui/feedback/toast';
import type { SadpDevice } from '@main/bridge/types/terminal-network.types';
import { useFirewallRepair } from '../network/use-firewall-repair';
import { answerOf, messageOf } from '../public/bridge-answer';
import type { TerminalRegistry } from '../public/use-access-control-devices';
import { refreshTerminalStatus, useTerminalStatusStore } from '../status/terminal-status-store';

/** Long enough to read the reason and decide on the firewall. */
const FIREWALL_OFFER_MS = 30_000;

/**
 * The test ends in one of three ways: the call failed, the terminal answered, or the call worked
 * and the terminal didn't answer. The last has its own text for a terminal that was never
 * activated.
 */
export const useConnectionTest = (deviceId: string, registry: TerminalRegistry) =>
  useAction<void, void>(async () => {
    const answer = await registry.testConnection(deviceId);
    // `success` says only that the test could be run; `connected` says whether the terminal
    // answered. The store is read through getState after the await, so its state is the one of
    // that moment and not of the render that started the test.
    if (!answer.success) toast.error(answer.error.message || 'Error al probar la conexión');
    else if (answer.data.connected) toast.success(`Conexión exitosa - ${answer.data.responseTime}ms`);
    else if (useTerminalStatusStore.getState().byDeviceId[deviceId]?.state === 'NOT_ACTIVATED')
      toast.error(NEVER_ACTIVATED);
    else toast.error(`Error: ${answer.data.error || 'No se pudo conectar'}`);
  });

/** `onOther` is told of another terminal that answers on the cable in its place. */
export function useGiveAddress(deviceId: string, registry: TerminalRegistry, onOther: (terminal: SadpDevice) => void) {
  const { reparar } = useFirewallRepair();

  async function repairFirewall() {
    const { ok, mensaje } = await reparar();
    (ok ? toast.success : toast.error)(mensaje);
  }

  return useAction<void, void>(async () => {
    const answer = await answerOf(() => window.api!.accessControl.provisionTerminalIp({ deviceId }), {
      log: 'Error provisioning terminal address:',
      message: 'Error al asignar la dirección del terminal',
    });
    // Another terminal on the cable takes precedence over the other outcomes: `onOther` takes over
    // and no toast is shown, even though the call succeeded.
    const other = answer.success && answer.data.otherTerminal;
    // The firewall button comes only with a successful answer that gave no address and suspects
    // the firewall. A failed call gets the plain error toast, with the default duration.
    if (other) onOther(other);
    else if (answer.success && isProvisioned(answer.data)) toast.success(answer.data.message);
    else
      toast.error(
        messageOf(answer) || 'No se pudo asignarle una dirección al terminal',
        answer.success && answer.data.firewallSospechoso
          ? { duration: FIREWALL_OFFER_MS, action: { label: 'Reparar firewall', onClick: repairFirewall } }
          : undefined,
      );
    // Both run after success and failure alike, and both are awaited, so the action stays pending
    // until the list and the status have been read again.
    await registry.refetch();
    await refreshTerminalStatus();
  });
}
