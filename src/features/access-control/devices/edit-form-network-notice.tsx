/** In a terminal's edit form: whether this computer reaches its saved address, and what to do if not. */
import { CircleCheck, RefreshCw, Unplug } from 'lucide-react';
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { nicOnSameSubnet } from '@/common/text/ipv4';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import type { ConnectionMode, DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { TerminalPortPicker } from '../public/terminal-port-picker';
import { terminalPortState, terminalPortStateText } from '../public/terminal-port-state';
import type { HostNetwork } from '../public/use-host-network-profile';
import { changedAddressOf, foreignAddressOf } from '../status/terminal-guide';
import { useTerminalStatusStore } from '../status/terminal-status-store';
import { hostNetworkStateFor, terminalConnectionAction } from './connection-guidance';
import type { ConnectionRepairs } from './use-connection-repairs';

interface NetworkNoticeProps {
  /**
   * Has to be the row from the current list: recording a connection mode changes it while the form
   * is open, and the advice follows from that mode.
   */
  device: DeviceWithBranch;
  /** What the form's address field holds now. */
  typedAddress: string;
  /**
   * The same object that the rest of the tab uses, so a recheck here also renews what the table
   * judges by.
   */
  network: HostNetwork;
  repairs: ConnectionRepairs;
  /**
   * Closes the form as well, so whatever was typed in it isn't carried into the migration.
   */
  onMigrate: () => void;
}

/**
 * Shared by the notices, which makes each span the full width of the form's grid.
 */
const PLACE = 'col-span-full mb-3';

/**
 * Works down a list of cases and shows the first that applies: a changed address, an address in
 * another network, no card in the terminal's subnet, a card without link, and last the quiet
 * confirmation. The order matters, because a later case assumes that the earlier ones were ruled
 * out. The saved address is judged throughout; the typed one matters only for whether migrating is
 * allowed.
 */
export function EditFormNetworkNotice(props: NetworkNoticeProps) {
  const { device, network } = props;
  // Selects this terminal's entry alone, so news about other terminals doesn't render the form
  // again. There may be no entry yet.
  const presence = useTerminalStatusStore(({ byDeviceId }) => byDeviceId[device.id]);
  const changedAddress = changedAddressOf(presence);
  const foreignAddress = foreignAddressOf(presence);
  // First: the other notices judge the saved address, which the terminal no longer has.
  if (changedAddress && changedAddress !== device.ipAddress)
    return (
      <Alert kind="warning" title={`El terminal ahora responde en ${changedAddress}`} className={PLACE}>
        Escribe esa dirección en «Dirección IP» y pulsa «Actualizar».
      </Alert>
    );

  // A foreign address is mentioned only if this computer's side is 'ok'. If the saved address is
  // off the subnet or its cable is unplugged, that is reported instead. A direct terminal gets
  // directions to the assistant, any other the migration button.
  const host = hostNetworkStateFor(network.profile, device.ipAddress);
  if (foreignAddress && host.kind === 'ok')
    return (
      <Alert kind="warning" title={`El terminal ahora responde en ${foreignAddress}, en otra red`} className={PLACE}>
        {device.connectionMode === 'direct' ? (
          'Para alcanzarlo ahí, ve a Configuración → Diagnóstico del Sistema, pulsa «Re-ejecutar asistente» y búscalo en su cable. Conserva su nombre y su sucursal.'
        ) : (
          <Button variant="neutral" size="small" onClick={props.onMigrate}>
            Migrar IP…
          </Button>
        )}
      </Alert>
    );
  // A component of its own, so that its state and action exist only while this case lasts: the
  // chosen port is forgotten when the notice goes away.
  if (host.kind === 'out-of-subnet') return <OffSubnetNotice {...props} />;
  // Nothing is changed from here, neither the terminal nor the card; the one offer is to read the
  // network again.
  if (host.kind === 'unplugged')
    return (
      <Alert kind="warning" title={`Cable desconectado (${host.alias})`} className={PLACE}>
        <p className="mb-2">
          La tarjeta {host.alias} está configurada para la red de este terminal pero no tiene enlace. Revisa el cable de
          red entre el terminal y esta computadora, y que el terminal esté encendido. La IP guardada es correcta: no
          hace falta cambiarla.
        </p>
        <RecheckButton network={network} />
      </Alert>
    );

  // Reached by 'ok' and by any other kind that has no branch above, so being here doesn't prove
  // that a card matches. Without a matching card nothing is shown, rather than a confirmation that
  // may not hold.
  const nic = nicOnSameSubnet(device.ipAddress, network.nics);
  if (!nic) return null;
  return (
    <p className={`${PLACE} -mt-3 flex items-center gap-1.5 text-sm text-secondary`}>
      <CircleCheck aria-hidden className="size-4 text-success" />
      En la subred de esta PC ({nic.interfaceAlias})
    </p>
  );
}

/**
 * Keeps no result: the notice is worked out from the network's profile at each render, so a new
 * reading is enough to change or remove it. The busy state belongs to the shared reading and also
 * shows when something else started it.
 */
const RecheckButton = ({ network }: { network: HostNetwork }) => (
  <Button
    variant="neutral"
    size="small"
    icon={<RefreshCw aria-hidden />}
    isLoading={network.loading}
    onClick={() => network.reload(true)}
  >
    Volver a comprobar
  </Button>
);

function OffSubnetNotice({ device, typedAddress, network, repairs, onMigrate }: NetworkNoticeProps) {
  // Undefined until a port is picked. The choice feeds both the port's state below and the
  // preparation, so the port described is the one that gets prepared.
  const [chosenAlias, setChosenAlias] = useState<string>();
  const port = terminalPortState(network.profile, device.ipAddress, chosenAlias);
  // The port's state and the recorded connection mode together select one of the four blocks
  // below. For instance, after «Directo a esta computadora» is recorded, the row arrives with mode
  // 'direct' and this picks again, without any step counter kept here.
  const { primary } = terminalConnectionAction(device.connectionMode, port);
  const { detail } = terminalPortStateText(port);
  const record = useAction((mode: ConnectionMode) => repairs.recordConnectionMode(device.id, mode)).mutate;
  // Compared by id, because the repairs are shared by the tab: preparing another terminal's port
  // must not make this button look busy.
  const isPreparing = repairs.preparingId === device.id;
  const isAddressEdited = typedAddress.trim() !== device.ipAddress;

  // Preparing waits for a pick when the port's state is 'needs-ip' and no card could be settled
  // on. The link at the end depends on the mode alone, so a terminal recorded as direct can be put
  // back on the gym's network whichever block is showing.
  return (
    <Alert kind="warning" title="Fuera de la red de esta computadora" className={PLACE}>
      <div className="flex flex-col items-start gap-2">
        <p>
          Con esta IP el terminal no será alcanzable: los eventos y la sincronización de socios fallarán o llegarán con
          retraso.
        </p>
        {primary === 'ask-topology' && (
          <>
            <div>
              <p className="font-medium">¿Por dónde llega el cable del terminal?</p>
              {port.state === 'needs-ip' &&
                port.nic &&
                `Esta PC tiene un puerto libre (${port.nic.interfaceAlias}) que serviría para hablarle directo.`}
              {port.state === 'no-link' &&
                `Hay una tarjeta sin cable (${port.disconnectedAlias}) que podría ser la del terminal.`}
            </div>
            <div className="flex flex-wrap gap-2">
              <Button variant="neutral" size="small" onClick={() => record('direct')}>
                Directo a esta computadora
              </Button>
              <Button variant="neutral" size="small" onClick={() => record('lan')}>
                A la red del gimnasio
              </Button>
            </div>
          </>
        )}
        {primary === 'prepare-direct-port' && (
          <>
            <p>{detail}</p>
            <TerminalPortPicker port={port} disabled={isPreparing} onPick={setChosenAlias} />
            <Button
              variant="neutral"
              size="small"
              isLoading={isPreparing}
              disabledReason={port.state === 'needs-ip' && !port.nic && 'Elige a qué puerto llega el cable'}
              onClick={() => repairs.prepareDirectPort({ device, chosenAlias })}
            >
              {isPreparing ? 'Preparando…' : 'Preparar puerto dedicado'}
            </Button>
          </>
        )}
        {primary === 'recheck-link' && (
          <>
            <p className="flex gap-1.5">
              <Unplug aria-hidden className="mt-0.5 size-3.5 shrink-0" />
              {detail}
            </p>
            <RecheckButton network={network} />
          </>
        )}
        {primary === 'migrate' && (
          <>
            <Button variant="neutral" size="small" disabled={isAddressEdited} onClick={onMigrate}>
              Migrar IP…
            </Button>
            {isAddressEdited && <p>Guarda o descarta el cambio de IP para poder migrar.</p>}
          </>
        )}
        {device.connectionMode === 'direct' && (
          <button type="button" className="rounded-sm text-left underline" onClick={() => record('lan')}>
            El terminal ya no está en cable directo: ahora va a la red del gimnasio
          </button>
        )}
      </div>
    </Alert>
  );
}
