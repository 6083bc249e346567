/** The gym's branches, active or not: where one is added and its name and contact data are corrected. */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { SettingsGuard, SettingsPage } from '@/features/settings/layout/public/settings-page';
import type { Branch } from '@main/powersync/tables/row-types';
import { branchChangesOf, type BranchValues } from './branch-form';
import { BranchFormDialog } from './branch-form-dialog';
import { BranchesTable } from './branches-table';
import { useBranchesQuery } from './public/branches';
import { useCreateBranch, useUpdateBranch } from './use-branch-changes';

/**
 * State and queries sit in an inner component, so they start only once the guard renders it.
 */
export const BranchesPage = () => (
  <SettingsGuard
    access="settings.branches"
    refusal="No tienes permisos para ver las sucursales"
    description="Necesitas permiso de lectura en el módulo de Configuración para consultar las sucursales de tu gimnasio."
  >
    <Branches />
  </SettingsGuard>
);

/**
 * Rows come from the replica and changes go to the server, so a saved change shows up only when
 * the sync brings it back. `dialog` says which branch is being edited or created, and `created`
 * bridges the gap for a new one.
 */
function Branches() {
  const { gymId, branchId } = useGymContext();
  // An unknown sync state counts as not synced, so an empty list is then shown as loading and not
  // as a gym without branches.
  const { connected, hasSynced = false } = useSyncStatus();
  // Inactive branches are included because this is where they are activated again.
  const { data: branches, error, isLoading, refetch } = useBranchesQuery(gymId, { includeInactive: true });
  const creation = useCreateBranch();
  const update = useUpdateBranch();
  /** A new branch gets its id with the dialog, so that every attempt from that opening creates the same one. */
  const [dialog, setDialog] = useState({ open: false, id: '', branch: null as Branch | null });
  // Never cleared: the notice hides itself as soon as a row with this id is listed, and the next
  // creation replaces it.
  const [created, setCreated] = useState<{ id: string; name: string } | null>(null);

  // An existing branch keeps its own id, which is also what tells the dialog whether it is the
  // session's branch. Closing changes only `open`, so the content stays in place while the dialog
  // goes away.
  const openDialog = (branch: Branch | null) =>
    setDialog({ open: true, id: branch?.id ?? crypto.randomUUID(), branch });

  // Failures are not caught here: the rejection reaches the dialog, which shows it and stays open.
  // What follows each await therefore runs only after a success.
  async function save(values: BranchValues) {
    const { id, branch } = dialog;
    const { name } = values;
    if (branch) {
      // Compares with the row as it was when the dialog opened, so only the user's corrections are
      // sent. A change that arrives meanwhile in another field is not overwritten.
      await update.mutateAsync({ ...branchChangesOf(branch, values), id });
      toast.success('Sucursal actualizada', { description: `Se guardaron los datos de ${name}.` });
    } else {
      // The id belongs to the opening, so a retry after an unclear failure repeats the same
      // creation instead of adding a second branch.
      await creation.mutateAsync({ ...values, id });
      // The server has answered but the row may not be here yet; without this notice the user
      // might add the branch again.
      setCreated({ id, name });
      toast.success('Sucursal creada', {
        description: `${name} ya existe. Para configurarla hay que iniciar sesión en ella.`,
      });
    }
  }

  return (
    <SettingsPage
      title="Sucursales"
      subtitle="Da de alta sucursales y corrige sus datos"
      actions={[
        {
          label: 'Agregar sucursal',
          icon: <Plus aria-hidden />,
          access: 'settings.branches.create',
          disabledReason: !gymId && 'Esta sesión no tiene un gimnasio asociado',
          // Null makes openDialog draw a new id, so each press stands for a different branch.
          onClick: () => openDialog(null),
        },
      ]}
    >
      <Alert title="Todas tus sucursales">
        <p>
          Aquí se abre una sucursal nueva y se corrige lo que dice de sí misma: nombre, dirección, teléfono, correo y
          horario. Alcanza a todas las del gimnasio, no sólo a la tuya.
        </p>
        <p>
          No la confundas con <strong>Configuración de Sucursal</strong>: aquélla ajusta folios, impuestos, marca del
          ticket y notificaciones de <em>una sola</em> — aquella con la que iniciaste sesión— y no puede tocar las
          demás.
        </p>
      </Alert>
      <StateNotice hasGym={Boolean(gymId)} hasSynced={hasSynced} connected={connected} />
      {created && branches.every(({ id }) => id !== created.id) && (
        <Alert>
          «{created.name}» ya está creada en el servidor. Aparecerá en la lista en cuanto la sincronización la traiga a
          esta terminal — no hace falta volver a darla de alta.
        </Alert>
      )}
      <SettingsCard
        flush
        title={`Sucursales del gimnasio${hasSynced && branches.length ? ` · ${branches.length}` : ''}`}
      >
        {error ? (
          <FailedNotice what="las sucursales" message={error.message} retry={refetch} />
        ) : branches.length > 0 ? (
          <BranchesTable branches={branches} ownBranchId={branchId} onEdit={openDialog} />
        ) : (
          <EmptyNotice
            title={
              isLoading || !hasSynced
                ? 'Cargando las sucursales de este gimnasio…'
                : 'Todavía no hay ninguna sucursal dada de alta.'
            }
          />
        )}
      </SettingsCard>
      <BranchFormDialog
        open={dialog.open}
        onOpenChange={(open) => setDialog((current) => ({ ...current, open }))}
        sucursal={dialog.branch}
        esSucursalPropia={dialog.id === branchId}
        sinConexion={hasSynced && !connected}
        onGuardar={save}
      />
    </SettingsPage>
  );
}

/**
 * Shows one notice at most, the most basic obstacle first: no gym, then an unfinished first sync,
 * then no connection.
 */
function StateNotice({ hasGym, hasSynced, connected }: Record<'hasGym' | 'hasSynced' | 'connected', boolean>) {
  if (!hasGym)
    return (
      <Alert kind="warning">
        Esta sesión no tiene un gimnasio asociado, así que no se pueden ver ni dar de alta sucursales. Vuelve a iniciar
        sesión.
      </Alert>
    );
  // Comes before the connection check, so a terminal that is offline and has never synced is told
  // that its list may be incomplete. `sinConexion` follows the same order and is false until the
  // first sync.
  if (!hasSynced)
    return (
      <Alert>
        Esta terminal todavía no termina de sincronizar. La lista puede estar incompleta hasta que llegue la
        información.
      </Alert>
    );
  // With a gym, a finished sync and a connection there is nothing to tell.
  if (connected) return null;
  return (
    <Alert kind="warning">
      Sin conexión. Los datos de una sucursal se guardan en línea porque tienen que valer igual en todas las cajas y en
      todas las terminales; mientras tanto puedes consultarlos, pero no cambiarlos. Puedes seguir cobrando con
      normalidad.
    </Alert>
  );
}
