/** Who carries out maintenance: outside technicians, workshops or somebody of the gym. */
import { Pencil, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { activeColumn } from '@/common/data-table/active-column';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { readablePhone } from '@/common/text/phone';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { PortalAccessDialog } from '@/features/people/provider-access/public/portal-access-dialog';
import { type PortalAction, portalActionsOf } from '@/features/people/provider-access/public/portal-actions';
import { RevokeAccessDialog } from '@/features/people/provider-access/public/revoke-access-dialog';
import type { MaintenanceProvider } from '@main/powersync/tables/row-types';
import { EditProviderDialog } from './provider-dialogs';
import { useDeleteProvider, useProvidersTable } from './providers';
import { useAccesoAlPortal, useQuitarAcceso } from './use-provider-portal';

/**
 * What a row's menu can ask for. The value travels with the provider through `show` and picks the
 * dialog in `ActionDialog`.
 */
type ProviderAction = 'edit' | PortalAction | 'delete';

/**
 * `userId` decides first: without it the technician has no access, even if `directoryId` is set.
 * Only with an account does `directoryId` tell a directory technician (purple badge) from one with
 * an account of the gym's own.
 */
function PortalBadge({ provider: { userId, directoryId } }: { provider: MaintenanceProvider }) {
  if (!userId) return <span className="text-secondary">Sin acceso</span>;
  return directoryId ? <Badge color="purple">Directorio Nubo</Badge> : <Status>Con acceso</Status>;
}

/**
 * Each line is cut to the column's width, so `title` carries the whole text for hovering. A null
 * or empty second line is not rendered at all, which leaves no blank row under the name.
 */
const TwoLines = ({ first, second }: { first: string; second: string | null }) => (
  <div className="min-w-0">
    <p className="truncate" title={first}>
      {first}
    </p>
    {second && (
      <p className="truncate text-xs text-secondary" title={second}>
        {second}
      </p>
    )}
  </div>
);

/**
 * Columns that depend on no permission live outside the component, so they keep one identity.
 * `ProvidersTable` appends the actions column, whose entries vary with what the user may do.
 */
const COLUMNS: DataTableColumn<MaintenanceProvider>[] = [
  {
    accessorKey: 'name',
    header: 'Nombre',
    enableSorting: true,
    enableHiding: false,
    meta: { width: '26%', minWidth: '11rem' },
    cell: ({ row: { original: provider } }) => <TwoLines first={provider.name} second={provider.company} />,
  },
  {
    id: 'contact',
    header: 'Contacto',
    enableSorting: false,
    cell: ({ row: { original: provider } }) => (
      <TwoLines first={readablePhone(provider.phone)} second={provider.email} />
    ),
  },
  {
    accessorKey: 'specialty',
    header: 'Especialidad',
    enableSorting: true,
    // `||` rather than `??`, so an empty string gets the placeholder as well as null.
    cell: ({ row }) => row.original.specialty || <span className="text-secondary">Sin especificar</span>,
  },
  {
    id: 'portal',
    header: 'Portal',
    enableSorting: false,
    cell: ({ row }) => <PortalBadge provider={row.original} />,
  },
  { ...activeColumn<MaintenanceProvider>(), meta: {} },
];

export function ProvidersTable() {
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.maintenance.providers.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.maintenance.providers.delete' });
  // One dialog state serves the whole table. Its subject holds both the action and the provider,
  // so choosing another row or action replaces the pair together and the two can't get out of
  // step.
  const chosen = useDialogFor<{ action: ProviderAction; provider: MaintenanceProvider }>();
  // Taken out so that the memo below depends on this function alone and not on the whole `chosen`
  // object, which also carries the dialog's changing state.
  const { show } = chosen;
  const columns = useMemo<DataTableColumn<MaintenanceProvider>[]>(
    () => [
      ...COLUMNS,
      {
        id: 'actions',
        header: '',
        enableSorting: false,
        enableHiding: false,
        // Portal entries come under the edit permission, and deletion has its own. A permission
        // that is lacking leaves `false` or an empty list in its group: somebody who may only
        // delete gets `[false]`, `[]` and the delete entry.
        cell: ({ row: { original: provider } }) => {
          return (
            <RowActionsMenu<ProviderAction>
              label={`Acciones de ${provider.name}`}
              groups={[
                [mayEdit && { action: 'edit', label: 'Editar', Icon: Pencil }],
                mayEdit ? portalActionsOf(provider) : [],
                [mayDelete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true }],
              ]}
              onAction={(action) => show({ action, provider })}
            />
          );
        },
      },
    ],
    [mayEdit, mayDelete, show],
  );
  // A click on a row is a shortcut to the edit entry, so it needs the same permission; without it
  // no handler is passed. The dialog exists only while there is a subject, and a new `key` mounts
  // it afresh, so text typed for one technician can't show up under another.
  return (
    <>
      <QueryDataTable
        queryHook={useProvidersTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.proveedores-de-mantenimiento' }}
        firstStep={{
          access: 'resources.maintenance.providers.create',
          text: 'Registra al primero con «Agregar proveedor».',
        }}
        onOpenRow={mayEdit ? (provider) => show({ action: 'edit', provider }) : undefined}
      />
      {chosen.subject && <ActionDialog key={chosen.key} {...chosen.subject} {...chosen.dialog} />}
    </>
  );
}

interface ProviderDialogProps {
  provider: MaintenanceProvider;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * 'edit', 'revoke' and 'delete' have dialogs of their own. What is left goes to the access dialog,
 * where 'give' becomes `dar` and any other action `restablecer`. A new action therefore needs its
 * branch above the last line, or it would open as a password reset.
 */
function ActionDialog({ action, ...props }: ProviderDialogProps & { action: ProviderAction }) {
  if (action === 'edit') return <EditProviderDialog {...props} />;
  if (action === 'revoke') return <RevokeDialog {...props} />;
  if (action === 'delete') return <DeleteDialog {...props} />;
  return <AccessDialog {...props} modo={action === 'give' ? 'dar' : 'restablecer'} />;
}

/**
 * The hook runs during this component's render, so it is only in use while the access dialog is
 * mounted, not for each row of the table.
 */
const AccessDialog = (props: ProviderDialogProps & { modo: 'dar' | 'restablecer' }) => (
  <PortalAccessDialog {...props} acciones={useAccesoAlPortal()} />
);

/**
 * Losing access means different things, so the text depends on `directoryId`: a directory
 * technician keeps serving other gyms, while the gym's own can no longer enter the portal. The
 * closing sentence about assigned orders applies to both.
 */
const RevokeDialog = ({ provider, ...dialog }: ProviderDialogProps) => (
  <RevokeAccessDialog
    {...dialog}
    provider={provider}
    revoking={useQuitarAcceso()}
    description={`${
      provider.directoryId
        ? `${provider.name} es del directorio de Nubo: deja de ver las órdenes de tu gimnasio, pero sigue atendiendo a otros.`
        : `${provider.name} ya no podrá entrar al portal; su sesión se cierra en su siguiente acción.`
    } Las órdenes que tiene asignadas se quedan asignadas: puedes reasignarlas.`}
  />
);

/**
 * `userId` only changes the end of the question: with an account it also warns that portal access
 * is lost.
 */
function DeleteDialog({ provider: { id, name, userId }, ...dialog }: ProviderDialogProps) {
  const deleting = useDeleteProvider();

  async function remove() {
    try {
      // `mutateAsync` rejects on failure, which is what leads to the error toast and to `false`.
      // The success toast stands after the `try`, so it can't follow a failed deletion.
      await deleting.mutateAsync(id);
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo eliminar'));
      return false;
    }
    toast.success('Proveedor eliminado');
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar proveedor"
      description={`¿Eliminar a «${name}»? Las órdenes que ya tiene asignadas lo conservan, pero dejará de poder elegirse para nuevos avisos${userId ? ' y pierde su acceso al portal de proveedores.' : '.'}`}
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}
