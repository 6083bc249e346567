/** The table of the units of measure. Only the platform's administrator changes them. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { activeColumn } from '@/common/data-table/active-column';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { useRowDialogs } from '@/common/data-table/use-row-dialogs';
import { Badge } from '@/common/ui/display/badge';
import { toast } from '@/common/ui/feedback/toast';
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
  activeColumn(),
];

export function UnitsTab() {
  const { hasAccess: mayEdit } = usePermissionGuard({ module: 'system', permissionLevel: 'update' });
  const { hasAccess: mayDelete } = usePermissionGuard({ module: 'system', permissionLevel: 'delete' });
  const { columns, editing, deletion } = useRowDialogs(UNIT_COLUMNS, { mayEdit, mayDelete });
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
