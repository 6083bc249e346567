/** This computer's terminals, each with its state and the repair that fits it. */
import { ArrowRightLeft, Cable, MapPin, Pencil, Trash2, Wifi } from 'lucide-react';
import { formatDayTime } from '@/common/days/date-texts';
import { Button } from '@/common/ui/controls/button';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { Hint } from '@/common/ui/overlays/tooltip';
import type { HostNetworkProfile } from '@main/bridge/types/terminal-network.types';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { TerminalCapacityBar } from '../public/terminal-capacity-bar';
import { terminalPortState } from '../public/terminal-port-state';
import type { TerminalRegistry } from '../public/use-access-control-devices';
import { useTerminalRetention } from '../public/use-terminal-retention';
import { changedAddressOf } from '../status/terminal-guide';
import { useTerminalStatusStore } from '../status/terminal-status-store';
import {
  hostNetworkStateFor,
  lastConnectionOf,
  rowPresenceModel,
  terminalConnectionAction,
} from './connection-guidance';
import { ConnectionBadge, DeviceStatusBadge } from './device-status';
import type { Replacement } from './replacement-dialog';
import { useConnectionTest, useGiveAddress } from './use-row-actions';

/**
 * The table itself changes nothing but what its rows start through `registry`; editing, deleting,
 * migrating and replacing are handed to the parent.
 */
interface DeviceTableProps {
  registry: TerminalRegistry;
  /**
   * Null when there is no network profile to judge by; the rows then pass that null on to the
   * functions that work out the network state.
   */
  profile: HostNetworkProfile | null;
  onEdit: (device: DeviceWithBranch) => void;
  onDelete: (device: DeviceWithBranch) => void;
  onMigrate: (device: DeviceWithBranch) => void;
  onReplace: (replacement: Replacement) => void;
}

/**
 * Must stay in the order of the cells in `DeviceRow`. The pinned actions column is added
 * separately, which makes eight cells to a row.
 */
const HEADINGS = ['Nombre', 'Tipo/Modelo', 'IP:Puerto', 'Sucursal', 'Estado', 'Capacidad', 'Última Conexión'];

/**
 * Reads the retention once and gives it to all rows, so that each capacity bar is judged by the
 * same number of days.
 */
export function DeviceTable(props: DeviceTableProps) {
  const retentionDays = useTerminalRetention().dias;
  return (
    <Table aria-label="Dispositivos Configurados" containerClassName="rounded-b-card!">
      <TableHeader>
        <TableRow>
          {HEADINGS.map((heading) => (
            <TableHead key={heading}>{heading}</TableHead>
          ))}
          <TableHead pinned>Acciones</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody className="[&_td]:py-2">
        {props.registry.devices.map((device) => (
          <DeviceRow key={device.id} {...props} device={device} retentionDays={retentionDays} />
        ))}
      </TableBody>
    </Table>
  );
}

/**
 * The two answers of `lastConnectionOf` that aren't a date; its keys must match those answers.
 */
const CONNECTION_WORDS = { ahora: 'Ahora', nunca: 'Nunca' };

/**
 * Brings together what is stored about a terminal, what its presence says and what this computer's
 * network looks like. From these it derives the badges and at most one repair button, besides the
 * test, edit and delete buttons that are there for every terminal.
 */
function DeviceRow(props: DeviceTableProps & { device: DeviceWithBranch; retentionDays: number }) {
  const { device, registry, profile, onEdit, onDelete, onMigrate } = props;
  // Selects this terminal's entry by id. It can be undefined, and the functions below take that as
  // a case of its own.
  const presence = useTerminalStatusStore((store) => store.byDeviceId[device.id]);
  const test = useConnectionTest(device.id, registry);
  // When another terminal turns up while giving the address, the callback pairs it with this row's
  // device, so the parent knows which entry is to be replaced.
  const giveAddress = useGiveAddress(device.id, registry, (terminal) => props.onReplace({ device, terminal }));

  // Uses the stored address, not one the terminal may have moved to: the question is whether this
  // computer reaches what the registry holds.
  const model = rowPresenceModel(presence, hostNetworkStateFor(profile, device.ipAddress));
  const port = terminalPortState(profile, device.ipAddress);
  // Decides what the migration button does, not whether it appears. For a direct cable whose port
  // still needs an address the action is 'prepare-direct-port', so migration isn't allowed.
  const { migrationAllowed } = terminalConnectionAction(device.connectionMode, port);
  const lastConnection = lastConnectionOf(presence, device.lastConnectedAt);
  // Shown under the stored address and not in place of it, since the registry still connects to
  // the stored one.
  const changedAddress = changedAddressOf(presence);

  // `model` decides which repair is offered. If migration is offered but not allowed, the same
  // button becomes 'Revisar conexión' and opens the edit form, where the network notice stands
  // under the address. The test's pending state feeds both its button and the state badge.
  return (
    <TableRow>
      <TableCell className="min-w-28 font-medium whitespace-normal">{device.name}</TableCell>
      <TableCell>
        {device.deviceType}
        {device.model && <p className="text-xs text-secondary">{device.model}</p>}
      </TableCell>
      <TableCell>
        {`${device.ipAddress}:${device.port}`}
        {changedAddress && <p className="text-xs text-warning">Ahora: {changedAddress}</p>}
      </TableCell>
      <TableCell className="whitespace-normal">{device.branch?.name ?? 'Global'}</TableCell>
      <TableCell>
        <div className="flex flex-col gap-1">
          <DeviceStatusBadge presence={presence} lastConnectedAt={device.lastConnectedAt} isTesting={test.isPending} />
          {model.secondary && <ConnectionBadge badge={model.secondary} presence={presence} />}
        </div>
      </TableCell>
      <TableCell>
        <TerminalCapacityBar device={device} diasDeRetencion={props.retentionDays} />
      </TableCell>
      <TableCell className="whitespace-normal">
        {lastConnection instanceof Date ? formatDayTime(lastConnection) : CONNECTION_WORDS[lastConnection]}
      </TableCell>
      <TableCell pinned>
        <div className="ml-auto flex w-fit flex-col gap-1">
          <div className="flex gap-1">
            <Button
              variant="neutral"
              size="small"
              className="flex-1"
              icon={<Wifi aria-hidden />}
              isLoading={test.isPending}
              onClick={() => test.mutate()}
            >
              {test.isPending ? 'Probando...' : 'Probar'}
            </Button>
            <Hint text="Editar">
              <Button variant="neutral" text size="small" aria-label="Editar" onClick={() => onEdit(device)}>
                <Pencil aria-hidden />
              </Button>
            </Hint>
            <Hint text="Eliminar">
              <Button variant="danger" text size="small" aria-label="Eliminar" onClick={() => onDelete(device)}>
                <Trash2 aria-hidden />
              </Button>
            </Hint>
          </div>
          {model.allowAddressPrompt && (
            <AddressButton
              answers={presence?.state === 'ONLINE'}
              isBusy={giveAddress.isPending}
              onClick={() => giveAddress.mutate()}
            />
          )}
          {model.allowMigrationPrompt && (
            <Button
              variant="warning"
              outline
              size="small"
              icon={migrationAllowed ? <ArrowRightLeft aria-hidden /> : <Cable aria-hidden />}
              onClick={() => (migrationAllowed ? onMigrate : onEdit)(device)}
            >
              {migrationAllowed ? 'Migrar IP' : 'Revisar conexión'}
            </Button>
          )}
        </div>
      </TableCell>
    </TableRow>
  );
}

/**
 * Covers two situations with one action. A terminal that answers works already, so fixing its
 * address is a quiet suggestion with an explanation; one that doesn't answer needs an address, so
 * the button is prominent and needs no hint.
 */
function AddressButton({ answers, isBusy, onClick }: { answers: boolean; isBusy: boolean; onClick: () => void }) {
  const button = (
    <Button
      variant={answers ? 'neutral' : 'primary'}
      outline={answers}
      size="small"
      icon={<MapPin aria-hidden />}
      isLoading={isBusy}
      onClick={onClick}
    >
      {isBusy ? 'Asignando...' : answers ? 'Fijar dirección' : 'Dar dirección'}
    </Button>
  );
  // The hint speaks of a terminal that already uses an automatic address, which is known only when
  // it answers.
  if (!answers) return button;
  return (
    <Hint text="El terminal usa dirección automática. En este cable nadie se la asigna, así que queda invisible unos minutos cada vez que arranca.">
      {button}
    </Hint>
  );
}
