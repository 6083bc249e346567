/** Every machine with its maintenance state; from here they are edited, deleted and sent to the technician. */
import { Pencil, Trash2, Wrench } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { formatDay } from '@/common/days/date-texts';
import { MaintenanceStatusBadge } from '@/common/orders/maintenance-status-badge';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { optionsOf } from '@/common/text/codes';
import { PageLink } from '@/common/ui/controls/page-link';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import type { Equipment } from '@main/powersync/tables/row-types';
import { dueLabel, type EquipmentDueStatus, useMaintenanceUrgencies } from '../public/equipment-due';
import { useOpenOrderEquipmentIds } from '../public/orders';
import { type MaintenanceRequestTarget, RequestMaintenanceDialog } from '../public/request-maintenance-dialog';
import { useDeleteEquipment, useEquipmentList, useEquipmentTable } from './equipment';
import { EditEquipmentDialog } from './equipment-dialogs';
import { CATEGORIAS_DE_EQUIPO, ESTADOS_DE_EQUIPO } from './equipment-labels';

/**
 * Lists the machines in a data table and joins each row to its maintenance state by machine id.
 * Permission guards decide which row actions, links and bulk selection are offered. A row action
 * or a confirmed selection puts its subject into one of three dialog states, which the dialogs
 * after the table read: editing and deleting take one machine, a service request takes a list. The
 * table gets its rows through its own query hook; the full list, the urgencies and the open orders
 * are read here as well, to fill the maintenance column and describe the machines in a request.
 */
type RowAction = 'request' | 'edit' | 'delete';

/**
 * A machine with no entry among the urgencies gets a dash, and so does each row while they are
 * still being read, because the map is empty until then.
 */
function DueCell({ due }: { due: EquipmentDueStatus | undefined }) {
  const zone = useGymTimeZone();
  if (!due) return '—';
  // The three sources exclude one another, so at most one line tells the history, and the filter
  // drops the `false` and null entries before the join. A source of 'order' with a target day
  // gives "Último: … · Objetivo: …"; 'created' without a target gives just "Sin mantenimientos".
  const lines = [
    due.lastServiceSource === 'order' && `Último: ${formatDay(due.lastServiceAt, zone)}`,
    due.lastServiceSource === 'baseline' && `Capturado: ${formatDay(due.lastServiceAt, zone)}`,
    due.lastServiceSource === 'created' && 'Sin mantenimientos',
    due.nextDueAt && `Objetivo: ${formatDay(due.nextDueAt, zone)}`,
  ].filter(Boolean);
  // Used as the text and as its title, since the text is truncated in a narrow cell and the title
  // still tells it whole.
  const dates = lines.join(' · ');
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
      <MaintenanceStatusBadge status={due.status} label={due.status ? dueLabel(due.daysUntilDue) : undefined} />
      <span title={dates} className="truncate text-xs text-secondary">
        {dates}
      </span>
    </div>
  );
}

export function EquipmentTable() {
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.maintenance.equipment.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.maintenance.equipment.delete' });
  const { hasAccess: mayRequest } = usePermissionGuard({ access: 'resources.maintenance.equipment.request' });
  const { hasAccess: mayOpen } = usePermissionGuard({ access: 'resources.maintenance.equipment_detail' });
  const navigate = useAppNavigate();
  const urgencies = useMaintenanceUrgencies();
  const openOrders = useOpenOrderEquipmentIds();
  const machines = useEquipmentList();
  // Without data the map is built from undefined and comes out empty, so lookups need no check of
  // their own. The memo keeps the same map between renders; it is a dependency of the columns.
  const dueById = useMemo(
    () => new Map(urgencies.data?.urgencies.map((due) => [due.id, due] as const)),
    [urgencies.data],
  );
  const editing = useDialogFor<Equipment>();
  const deletion = useDialogFor<Equipment>();
  const request = useDialogFor<MaintenanceRequestTarget[]>();

  // Starts from an id because a bulk selection holds nothing else. An id whose machine, due date
  // or open orders haven't been read still gives a target, with 'Equipo' as its name, null for
  // days and location, and no open order.
  const targetOf = (id: string): MaintenanceRequestTarget => {
    const machine = machines.data?.find((one) => one.id === id);
    return {
      id,
      name: machine?.name ?? 'Equipo',
      daysUntilDue: dueById.get(id)?.daysUntilDue ?? null,
      location: machine?.location ?? null,
      hasOpenOrder: openOrders.data?.has(id) ?? false,
    };
  };
  // The columns depend on this callback, so a new function on each render would rebuild them all.
  // A request from one row is wrapped in a list, the form that the bulk request uses too.
  const onAction = useStableCallback((action: RowAction, machine: Equipment) => {
    if (action === 'request') request.show([targetOf(machine.id)]);
    else (action === 'edit' ? editing : deletion).show(machine);
  });

  // The cells read permissions, due dates and the read error from this closure. Whatever else a
  // cell comes to use from the component must join the dependency list, or the cell keeps showing
  // the old value.
  const columns = useMemo<DataTableColumn<Equipment>[]>(
    () => [
      {
        id: 'select',
        enableSorting: false,
        meta: { width: '2.5rem', className: 'pr-0' },
        // Covers the current page, not the whole result. With 10 rows on the page, 10 selected
        // give true, 3 give 'indeterminate' and none gives false.
        header: ({ table }) => (
          <Checkbox
            aria-label="Seleccionar todos los de esta página"
            checked={table.getIsAllPageRowsSelected() || (table.getIsSomePageRowsSelected() && 'indeterminate')}
            onCheckedChange={(isChecked) => table.toggleAllPageRowsSelected(isChecked)}
          />
        ),
        cell: ({ row }) => (
          <Checkbox
            aria-label={`Seleccionar ${row.original.name}`}
            checked={row.getIsSelected()}
            onCheckedChange={(isChecked) => row.toggleSelected(isChecked)}
          />
        ),
      },
      {
        accessorKey: 'name',
        header: 'Equipo',
        enableSorting: true,
        enableHiding: false,
        meta: { width: '24%', minWidth: '11rem' },
        // Brand and model may each be missing: with one of them the join leaves no stray space,
        // and with neither it gives an empty text, which hides the second line. Without the
        // permission to open the detail page, the same name is drawn without a link.
        cell: ({ row: { original: machine } }) => {
          const make = [machine.brand, machine.model].filter(Boolean).join(' ');
          const name = <span className="block truncate font-medium">{machine.name}</span>;
          return (
            <div className="min-w-0" title={machine.name}>
              {mayOpen ? (
                <PageLink href={ROUTES.MAINTENANCE.DETAIL(machine.id)} className="hover:underline">
                  {name}
                </PageLink>
              ) : (
                name
              )}
              {make && <span className="block truncate text-xs text-secondary">{make}</span>}
            </div>
          );
        },
      },
      {
        accessorKey: 'category',
        header: 'Categoría',
        enableSorting: true,
        meta: { filterVariant: 'select', filterOptions: optionsOf(CATEGORIAS_DE_EQUIPO) },
        // A code that has no label is shown as it is, so the cell isn't left blank.
        cell: ({ row }) => CATEGORIAS_DE_EQUIPO[row.original.category] ?? row.original.category,
      },
      {
        accessorKey: 'location',
        header: 'Ubicación',
        enableSorting: true,
        meta: { yields: true },
        // `||` and not `??`, so that an empty text counts as no location, just like null.
        cell: ({ row }) => row.original.location || <i className="text-secondary">Sin ubicación</i>,
      },
      {
        id: 'maintenance',
        header: 'Mantenimiento',
        enableSorting: false,
        meta: { width: '18rem', minWidth: '13rem' },
        // The error is looked at before the map. Otherwise a failed read could pass for a dash,
        // which stands for a machine without an entry.
        cell: ({ row }) => (urgencies.error ? 'No se pudo leer' : <DueCell due={dueById.get(row.original.id)} />),
      },
      {
        accessorKey: 'status',
        header: 'Estado',
        enableSorting: true,
        meta: { filterVariant: 'select', filterOptions: optionsOf(ESTADOS_DE_EQUIPO) },
        // An operational machine gets no tone, one out of service a warning, and any other status
        // 'off'. A status without a label shows its code.
        cell: ({ row: { original: machine } }) => (
          <Status
            tone={
              machine.status === 'OPERATIONAL' ? undefined : machine.status === 'OUT_OF_SERVICE' ? 'warning' : 'off'
            }
          >
            {ESTADOS_DE_EQUIPO[machine.status] ?? machine.status}
          </Status>
        ),
      },
      {
        id: 'actions',
        header: '',
        enableSorting: false,
        enableHiding: false,
        // An action that isn't permitted goes in as `false` in place of an item, so the menu gets
        // the same two groups whatever the permissions. Deletion has a group to itself.
        cell: ({ row }) => (
          <RowActionsMenu<RowAction>
            label={`Acciones de ${row.original.name}`}
            groups={[
              [
                mayRequest && { action: 'request', label: 'Solicitar mantenimiento', Icon: Wrench },
                mayEdit && { action: 'edit', label: 'Editar', Icon: Pencil },
              ],
              [mayDelete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true }],
            ]}
            onAction={(action) => onAction(action, row.original)}
          />
        ),
      },
    ],
    [mayOpen, mayRequest, mayEdit, mayDelete, dueById, urgencies.error, onAction],
  );

  // The edit and delete dialogs are mounted only while they have a subject, because their props
  // need a machine. The request dialog is always mounted and gets an empty list when there is
  // nothing to request.
  return (
    <>
      <QueryDataTable
        queryHook={useEquipmentTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.equipos' }}
        firstStep={{
          access: 'resources.maintenance.equipment.create',
          text: 'Registra el primero con «Agregar equipo».',
        }}
        enableSelection={mayRequest}
        enableMultiRowSelection
        opensUntilMarked
        hideConfirmWhenEmpty
        confirmSelectionLabel={(count) => `Solicitar mantenimiento (${count})`}
        onConfirmRowSelection={(selection) => {
          // The keys of the selection are used as machine ids. Two marked rows open the dialog
          // with two targets, and an empty selection opens nothing.
          const ids = Object.keys(selection);
          if (ids.length > 0) request.show(ids.map(targetOf));
        }}
        onOpenRow={mayOpen ? ({ id }) => navigate(ROUTES.MAINTENANCE.DETAIL(id)) : undefined}
      />
      {editing.subject && <EditEquipmentDialog key={editing.key} {...editing.dialog} equipment={editing.subject} />}
      {deletion.subject && <DeleteDialog key={deletion.key} {...deletion.dialog} machine={deletion.subject} />}
      <RequestMaintenanceDialog key={request.key} {...request.dialog} targets={request.subject ?? []} />
    </>
  );
}

interface DeleteDialogProps {
  machine: Equipment;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Takes the id and the name from the machine and hands `open` and `onOpenChange` on to the shared
 * dialog untouched.
 */
function DeleteDialog({ machine: { id, name }, ...dialog }: DeleteDialogProps) {
  const deleting = useDeleteEquipment();

  // The success toast waits for the write to finish, so a rejected write skips it and goes to the
  // catch.
  async function remove() {
    try {
      await deleting.mutateAsync(id);
      toast.success('Equipo eliminado');
    } catch (error) {
      // The error ends here as a message and isn't thrown on to the dialog.
      toast.error(messageForUser(error, 'No se pudo eliminar'));
    }
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar equipo"
      description={`¿Eliminar «${name}»? Su historial de mantenimiento deja de consultarse desde el módulo.`}
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}
