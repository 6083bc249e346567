/** The terminals of this computer, the gym's retention days and this computer's network. */
import { Plus, RefreshCw, Router } from 'lucide-react';
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';
import { DeviceIpMigrationDialog } from '../migration/device-ip-migration-dialog';
import { NetworkRepairPanel } from '../network/network-repair-panel';
import { useAccessControlDevices } from '../public/use-access-control-devices';
import { useHostNetworkProfile } from '../public/use-host-network-profile';
import { refreshTerminalStatus } from '../status/terminal-status-store';
import { DeviceFormDialog } from './device-form-dialog';
import { DeviceTable } from './device-table';
import { EditFormNetworkNotice } from './edit-form-network-notice';
import { type Replacement, ReplacementDialog } from './replacement-dialog';
import { TerminalRetentionCard } from './terminal-retention-card';
import { useConnectionRepairs } from './use-connection-repairs';

/**
 * One registry and one network reading are taken here and handed to the table, the form, the
 * repairs and the dialogs, so that they all judge the same list and the same profile. A child that
 * called these hooks for itself could show a state that its neighbours don't have.
 */
export function DevicesTab() {
  const registry = useAccessControlDevices();
  const network = useHostNetworkProfile();
  // Built from the two readings above, so it has to come after them. The edit form's notice and
  // the migration dialog both write through it.
  const repairs = useConnectionRepairs(registry, network);
  const { devices, read } = registry;
  // Each dialog has a terminal of its own, set by every opening: none can act on the one that another was opened for.
  const [form, setForm] = useState<{ open: boolean; device?: DeviceWithBranch }>({ open: false });
  // Closing clears `open` but keeps the device, so the name and address stay in the question until
  // another terminal is chosen.
  const [deletion, setDeletion] = useState<{ open: boolean; device?: DeviceWithBranch }>({ open: false });
  // The dialog needs a device and a terminal, so it isn't rendered before the first replacement is
  // offered. After that it stays mounted and `open` alone shows or hides it.
  const [replacing, setReplacing] = useState<{ open: boolean; replacement?: Replacement }>({ open: false });
  // Has no `open` flag: null means no dialog, and onClosed sets it back. The dialog is keyed by
  // the terminal's id, so choosing another one starts it with fresh state.
  const [migrating, setMigrating] = useState<DeviceWithBranch | null>(null);

  // Leaves out the device on purpose. One kept from an earlier edit would turn the empty form into
  // an edit of that terminal and bring its network notice along.
  const openEmptyForm = () => setForm({ open: true });
  const closeForm = () => setForm((current) => ({ ...current, open: false }));
  const closeDeletion = () => setDeletion((current) => ({ ...current, open: false }));
  /** As the list holds it now: recording its cable changes it while the form is open. */
  const edited = devices.find(({ id }) => id === form.device?.id);

  // The button stays busy for the capacity readings and the list. The status and network refreshes
  // are started without waiting, so a slow one doesn't hold it.
  const refreshing = useAction<void, void>(async () => {
    void refreshTerminalStatus({ caminoUsb: true });
    void network.reload(true);
    // A terminal that doesn't answer keeps its last reading.
    const active = devices.filter(({ isActive }) => isActive);
    // The readings run side by side, and allSettled waits for them all even if some reject. With
    // Promise.all, one rejected reading would skip the refetch below. The answers aren't used
    // here.
    await Promise.allSettled(active.map(({ id }) => window.api!.accessControl.readCapacity(id)));
    // Comes after the readings, so that the list is fetched once they have finished.
    await registry.refetch();
  });

  // The question stays open until the deletion has succeeded. While it runs, onOpenChange ignores
  // attempts to close, so the outcome is reported with the terminal still on view.
  const deleting = useAction(async (id: string) => {
    const answer = await registry.deleteDevice(id);
    // Returns before closeDeletion, so after a failure the question is still there and can be
    // confirmed again.
    if (!answer.success) return void toast.error(answer.error.message || 'Error al eliminar el dispositivo');
    toast.success('Dispositivo eliminado exitosamente');
    closeDeletion();
  });

  // The dialogs stand beside the DataView and not inside it: when the list gives way to its
  // loading or empty view, an open dialog isn't unmounted with it.
  return (
    <div className="flex flex-col gap-3">
      <Card>
        <CardHeader className="items-center pb-3">
          <div className="flex-1">
            <CardTitle>Dispositivos Configurados</CardTitle>
            <CardDescription>Lista de todos los dispositivos de control de acceso</CardDescription>
          </div>
          <div className="flex gap-2">
            <Button
              variant="neutral"
              icon={<RefreshCw aria-hidden />}
              isLoading={registry.loading || refreshing.isPending}
              onClick={() => refreshing.mutate()}
            >
              Actualizar
            </Button>
            <Button icon={<Plus aria-hidden />} onClick={openEmptyForm}>
              Agregar Dispositivo
            </Button>
          </div>
        </CardHeader>
        {read.error && devices.length > 0 && (
          <Alert kind="danger" title={read.error.message} className="mx-4 mb-3">
            La lista es la de la última lectura. Pulsa «Actualizar» para intentarlo de nuevo.
          </Alert>
        )}
        <DataView
          read={read}
          what="los dispositivos"
          loading={<SkeletonRows rows={3} />}
          empty={{
            icon: <Router aria-hidden />,
            title: 'No hay dispositivos configurados',
            action: (
              <Button variant="neutral" onClick={openEmptyForm}>
                Agregar primer dispositivo
              </Button>
            ),
          }}
        >
          {() => (
            <DeviceTable
              registry={registry}
              profile={network.profile}
              onEdit={(device) => setForm({ open: true, device })}
              onDelete={(device) => setDeletion({ open: true, device })}
              onMigrate={setMigrating}
              onReplace={(replacement) => setReplacing({ open: true, replacement })}
            />
          )}
        </DataView>
      </Card>
      <TerminalRetentionCard />
      <NetworkRepairPanel network={network} />

      <DeviceFormDialog
        open={form.open}
        onOpenChange={closeForm}
        device={form.device}
        registry={registry}
        networkNotice={(typedAddress) =>
          edited && (
            <EditFormNetworkNotice
              device={edited}
              typedAddress={typedAddress}
              network={network}
              repairs={repairs}
              onMigrate={() => {
                // Closes the form before the migration opens, so the two dialogs don't compete.
                // The migration gets the row from the current list and not the copy taken when the
                // form opened, because a connection mode recorded in between is missing from that
                // copy.
                closeForm();
                setMigrating(edited);
              }}
            />
          )
        }
      />
      <ConfirmDialog
        open={deletion.open}
        onOpenChange={() => deleting.isPending || closeDeletion()}
        title="¿Está seguro?"
        description="Esta acción eliminará el dispositivo. Los datos de sincronización se conservarán para auditoría."
        actionLabel="Eliminar"
        variant="danger"
        isLoading={deleting.isPending}
        onConfirm={(event) => {
          // Confirming must not close the question by itself; closeDeletion does that once the
          // terminal is deleted.
          event.preventDefault();
          // The device outlives a closing, so its presence alone doesn't mean that the question is
          // being asked. Checking `open` too keeps a late click from deleting the last terminal
          // shown.
          if (deletion.open && deletion.device) deleting.mutate(deletion.device.id);
        }}
      >
        <p className="flex items-baseline justify-between gap-4 rounded-control bg-recessed px-3.5 py-2.5">
          <span className="min-w-0 font-medium wrap-break-word">{deletion.device?.name}</span>
          <span className="text-sm text-secondary tabular-nums">{deletion.device?.ipAddress}</span>
        </p>
      </ConfirmDialog>
      {replacing.replacement && (
        <ReplacementDialog
          {...replacing.replacement}
          open={replacing.open}
          onOpenChange={(open) => setReplacing((current) => ({ ...current, open }))}
          registry={registry}
          network={network}
        />
      )}
      {migrating && (
        <DeviceIpMigrationDialog
          key={migrating.id}
          device={migrating}
          otherDeviceIps={devices.filter(({ id }) => id !== migrating.id).map(({ ipAddress }) => ipAddress)}
          onMigrated={(newIp) => repairs.finishMigration(migrating.id, newIp)}
          onAdoptIp={(address) => repairs.adoptAddress(migrating, address)}
          onResolveTopology={(mode) => repairs.recordConnectionMode(migrating.id, mode)}
          onClosed={() => setMigrating(null)}
        />
      )}
    </div>
  );
}
