/** The table of the units of measure. Only the platform's administrator changes them. */
import { Pencil, Trash2 } from 'lucide-react';
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import type { UnitOfMeasure } from '@main/powersync/tables/row-types';
import { EditUnitDialog } from '../edit-unit-dialog';
import { useDeleteUnitOfMeasure, useUnitsOfMeasureQuery } from './units-of-measure';

const UNIT_COLUMNS: readonly DataTableColumn<UnitOfMeasure>[] = [
  {
    accessorKey: 'name',
    header: 'Nombre',
    enableSorting: true,
    enableHiding: false,
    cell: ({ row }) => <span className="font-medium">{row.original.name}</span>,
  },
  {
    accessorKey: 'abbreviation',
    header: 'Abreviatura',
    enableSorting: true,
    cell: ({ row }) => (
      <Badge outline className="font-mono">
        {row.original.abbreviation}
      </Badge>
    ),
  },
  {
    accessorKey: 'description',
    header: 'Descripción',
    enableSorting: false,
    meta: { minWidth: '12rem' },
    cell: ({ row }) => row.original.description || '—',
  },
  {
    accessorKey: 'isActive',
    header: 'Estado',
    enableSorting: true,
    meta: {
      filterVariant: 'select',
      filterOptions: [
        { value: 'true', label: 'Activo' },
        { value: 'false', label: 'Inactivo' },
      ],
    },
    cell: ({ row }) => (row.original.isActive ? <Status>Activo</Status> : <Status tone="off">Inactivo</Status>),
  },
];

export function UnitsTab() {
  const editing = useDialogFor<UnitOfMeasure>();
  const deletion = useDialogFor<UnitOfMeasure>();
  const { hasAccess: mayEdit } = usePermissionGuard({ module: 'system', permissionLevel: 'update' });
  const { hasAccess: mayDelete } = usePermissionGuard({ module: 'system', permissionLevel: 'delete' });
  const [edit, remove] = [editing.show, deletion.show];
  const columns = useMemo<DataTableColumn<UnitOfMeasure>[]>(
    () => [
      ...UNIT_COLUMNS,
      {
        id: 'actions',
        header: 'Acciones',
        enableSorting: false,
        enableHiding: false,
        cell: ({ row }) => (
          <RowActionsMenu
            label="Abrir menú"
            heading="Acciones"
            groups={[
              [
                mayEdit && { action: 'edit', label: 'Editar', Icon: Pencil },
                mayDelete && { action: 'delete', label: 'Eliminar', Icon: Trash2, isDestructive: true },
              ],
            ]}
            onAction={(action) => (action === 'edit' ? edit : remove)(row.original)}
          />
        ),
      },
    ],
    [mayEdit, mayDelete, edit, remove],
  );
  return (
    <>
      <QueryDataTable
        queryHook={useUnitsOfMeasureQuery}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.unidades-de-medida' }}
      />
      {editing.subject && <EditUnitDialog key={editing.key} unit={editing.subject} {...editing.dialog} />}
      {deletion.subject && <DeleteUnitDialog key={deletion.key} unit={deletion.subject} {...deletion.dialog} />}
    </>
  );
}

interface DeleteUnitDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  unit: UnitOfMeasure;
}

function DeleteUnitDialog({ unit: { id, name, abbreviation }, ...dialog }: DeleteUnitDialogProps) {
  const deleting = useDeleteUnitOfMeasure();

  async function remove() {
    try {
      await deleting.mutateAsync(id);
    } catch {
      toast.error('Error al eliminar', { description: 'No se pudo eliminar la unidad de medida.' });
      return false;
    }
    toast.success('Unidad eliminada', { description: `${name} ha sido eliminada correctamente.` });
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar Unidad de Medida"
      description={
        <>
          ¿Estás seguro de que deseas eliminar{' '}
          <b>
            {name} ({abbreviation})
          </b>
          ? Esta acción marcará la unidad como eliminada pero se mantendrá en la base de datos.
        </>
      }
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}
