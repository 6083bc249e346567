/** The table of the units of measure. Only the platform's administrator changes them. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { activeColumn } from '@/common/data-table/active-column';
import { descriptionColumn } from '@/common/data-table/description-column';
import { EditableTable, type RowDialogProps } from '@/common/data-table/editable-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { Badge } from '@/common/ui/display/badge';
import { CatalogueDeletionDialog } from '@/features/inventory/records/public/catalogue-deletion-dialog';
import type { UnitOfMeasure } from '@main/powersync/tables/row-types';
import { EditUnitDialog } from '../edit-unit-dialog';
import { useDeleteUnitOfMeasure, useUnitsOfMeasureQuery } from './units-of-measure';

/**
 * Kept outside the component, so the array stays the same between renders.
 */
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
  descriptionColumn(),
  activeColumn(),
];

/**
 * Hands the dialogs to the table as components, not as elements, and the table gives them the row
 * to work on. A missing permission puts false in the dialog's place: a user who may update but not
 * delete gets EditUnitDialog and false.
 */
export function UnitsTab() {
  // Updating and deleting are asked for separately, both in the system module, since one can be
  // granted without the other. Creating is left to firstStep, which names its own permission.
  const { hasAccess: mayEdit } = usePermissionGuard({ module: 'system', permissionLevel: 'update' });
  const { hasAccess: mayDelete } = usePermissionGuard({ module: 'system', permissionLevel: 'delete' });
  return (
    <EditableTable
      queryHook={useUnitsOfMeasureQuery}
      columns={UNIT_COLUMNS}
      columnPicker={{ storageKey: 'nubo.columnas.unidades-de-medida' }}
      firstStep={{ module: 'system', permissionLevel: 'create', text: 'Crea la primera con «Agregar Unidad».' }}
      editDialog={mayEdit && EditUnitDialog}
      deletionDialog={mayDelete && DeleteUnitDialog}
    />
  );
}

/**
 * Takes what it needs from the row and passes the remaining dialog props on untouched. As a
 * function declaration it is hoisted, so UnitsTab can use it above.
 */
function DeleteUnitDialog({ row: { id, name, abbreviation }, ...dialog }: RowDialogProps<UnitOfMeasure>) {
  // One mutation serves both props below: isPending tells the dialog that a deletion is under way,
  // and the promise of mutateAsync tells it how that ended. The unit then leaves the table because
  // the list skips rows with deleted_at set.
  const deleting = useDeleteUnitOfMeasure();
  return (
    <CatalogueDeletionDialog
      {...dialog}
      title="Eliminar Unidad de Medida"
      name={`${name} (${abbreviation})`}
      consequence="Esta acción marcará la unidad como eliminada pero se mantendrá en la base de datos."
      isDeleting={deleting.isPending}
      onDelete={() => deleting.mutateAsync(id)}
      done={{ title: 'Unidad eliminada', description: `${name} ha sido eliminada correctamente.` }}
    />
  );
}
