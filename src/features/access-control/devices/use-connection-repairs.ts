/** The repairs of a terminal's connection that the edit form and the migration dialog start. */
import { useAction } from '@/common/async/use-action';
import { toast } from '@/common/ui/feedback/toast';
import type { ConnectionMode, DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { answerOf, messageOf } from '../public/bridge-answer';
import { terminalPortState } from '../public/terminal-port-state';
import type { TerminalRegistry } from '../public/use-access-control-devices';
import type { HostNetwork } from '../public/use-host-network-profile';
import { refreshTerminalStatus } from '../status/terminal-status-store';

/**
 * Keyed by each ConnectionMode, so a new mode won't compile until it has its own text here.
 */
const RECORDED: Record<ConnectionMode, string> = {
  direct: 'Registrado como cable directo a esta computadora',
  lan: 'Registrado como conectado a la red del gimnasio',
};

/**
 * Each repair tells its outcome by toast and resolves to nothing, so a caller can't learn from the
 * promise whether it worked.
 */
export function useConnectionRepairs(registry: TerminalRegistry, network: HostNetwork) {
  async function recordConnectionMode(deviceId: string, connectionMode: ConnectionMode) {
    const answer = await registry.updateDevice(deviceId, { connectionMode });
    if (answer.success) toast.success(RECORDED[connectionMode]);
    else toast.error('No se pudo guardar cómo está conectado el terminal');
  }

  // The order matters: read the network, choose the port, set its address, read again, record the
  // mode, test. Each early return comes before the mode is recorded, so a cancelled or failed
  // preparation leaves the terminal's stored mode as it was.
  const preparing = useAction(async ({ device, chosenAlias }: { device: DeviceWithBranch; chosenAlias?: string }) => {
    // The port is chosen from what this reload returns, not from the network state of the last
    // render, which may be older than the cable now plugged in.
    const port = terminalPortState(await network.reload(true), device.ipAddress, chosenAlias);
    if (port.state !== 'needs-ip' || !port.nic) return void toast.error('No hay un puerto libre que preparar');
    const address = { interfaceAlias: port.nic.interfaceAlias, ipAddress: port.hostIp, subnetMask: port.subnetMask };
    const answer = await answerOf(() => window.api!.accessControl.setNicStaticIp(address), {
      log: 'Error preparing the terminal port:',
      message: '',
    });
    // A refused permission arrives as a successful answer, so it is told apart here, before the
    // check of `ok` below could give it the general text.
    if (answer.success && answer.data.cancelled) return void toast.error('Se canceló el permiso de administrador');
    // Two failures meet here: the call itself failed, or it ran and reports `ok` as false. An
    // empty message falls through `||` to the fixed text.
    if (!answer.success || !answer.data.ok)
      return void toast.error(messageOf(answer) || 'No se pudo preparar el puerto');
    await network.reload(true);
    // A failure to save the mode shows its toast but doesn't throw, so the connection test still
    // runs.
    await recordConnectionMode(device.id, 'direct');
    void registry.testConnection(device.id);
  });

  /** On its new network the terminal still sends its events to this computer's old address. */
  async function finishMigration(deviceId: string, newIp: string) {
    // The terminal has already moved when this runs. A failure in the steps below is therefore no
    // failure of the move: the event host gets a warning, and the clock and the refresh still
    // follow.
    toast.success(`Terminal migrado a ${newIp}`);
    const bridge = window.api!.accessControl;
    const whenThrown = { log: 'Error reconfigurando el terminal tras migrar:' };
    if (!(await answerOf(() => bridge.setEventHost(deviceId), whenThrown)).success)
      toast.warning("El terminal se movió, pero no se pudo re-apuntar el envío de eventos. Usa 'Probar' y reintenta.");
    await answerOf(() => bridge.syncDeviceTime(deviceId), whenThrown);
    // Until it is probed there, its row would still offer the move.
    await Promise.all([network.reload(true), registry.refetch(), refreshTerminalStatus()]);
  }

  // The status is read again only once the new address is stored; after a failed save there is
  // nothing new to probe.
  async function adoptAddress({ id, name }: DeviceWithBranch, ipAddress: string) {
    const answer = await registry.updateDevice(id, { ipAddress });
    if (!answer.success) return void toast.error(answer.error.message || 'No se pudo guardar la IP encontrada');
    toast.success(`Se guardó la IP ${ipAddress} para ${name}`);
    void refreshTerminalStatus();
  }

  // `preparingId` names a terminal only while the action is pending, so a finished run marks none
  // as busy.
  return {
    recordConnectionMode,
    prepareDirectPort: preparing.mutate,
    preparingId: preparing.isPending ? preparing.variables?.device.id : undefined,
    finishMigration,
    adoptAddress,
  };
}

export type ConnectionRepairs = ReturnType<typeof useConnectionRepairs>;
