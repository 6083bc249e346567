/** The table of the gym's product categories. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { activeColumn } from '@/common/data-table/active-column';
import { descriptionColumn } from '@/common/data-table/description-column';
import { EditableTable, type RowDialogProps } from '@/common/data-table/editable-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { CatalogueDeletionDialog } from '@/features/inventory/records/public/catalogue-deletion-dialog';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CATEGORY_IN_USE } from '../categories-local-service';
import { EditCategoryDialog } from '../edit-category-dialog';
import { CategoryIcon } from './category-icon';
import { useDeleteProductCategory, useProductCategoriesQuery } from './product-categories';

/**
 * Declared outside the component, so the table gets the same array on every render.
 */
const CATEGORY_COLUMNS: readonly DataTableColumn<ProductCategory>[] = [
  {
    accessorKey: 'name',
    header: 'Nombre',
    enableSorting: true,
    enableHiding: false,
    // Draws from the whole row rather than the cell's value, because the icon needs its name and
    // both colours besides the text. The column cannot be hidden, so a row can always be told by
    // its name.
    cell: ({ row: { original } }) => (
      <span className="flex items-center gap-2 font-medium">
        <CategoryIcon iconName={original.iconUrl} color={original.color} colorDark={original.colorDark} />
        {original.name}
      </span>
    ),
  },
  descriptionColumn(),
  activeColumn(),
];

/**
 * Editing and deleting are asked for separately, so a user may have one without the other. Where
 * access is missing, the table gets false in place of the dialog component. The rows come from the
 * query hook that is passed in, which the table calls with its own parameters.
 */
export function CategoriesTab() {
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.inventory.categories.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.inventory.categories.delete' });
  return (
    <EditableTable
      queryHook={useProductCategoriesQuery}
      columns={CATEGORY_COLUMNS}
      columnPicker={{ storageKey: 'nubo.columnas.categorias-de-producto' }}
      firstStep={{ access: 'resources.inventory.categories.create', text: 'Crea la primera con «Agregar Categoría».' }}
      editDialog={mayEdit && EditCategoryDialog}
      deletionDialog={mayDelete && DeleteCategoryDialog}
    />
  );
}

/**
 * Takes the id and name out of the row and passes the remaining dialog props on untouched. The
 * promise of the deletion is returned to the shared dialog, which can thus follow its outcome. A
 * failure gets its own explanation only if its code is CATEGORY_IN_USE, where the user has to move
 * or delete the products first; for any other code explain gives false.
 */
function DeleteCategoryDialog({ row: { id, name }, ...dialog }: RowDialogProps<ProductCategory>) {
  // Created in the dialog rather than in the tab, so the pending state belongs to the deletion of
  // this row.
  const deleting = useDeleteProductCategory();
  return (
    <CatalogueDeletionDialog
      {...dialog}
      title="Eliminar Categoría"
      name={name}
      consequence="Esta acción marcará la categoría como eliminada pero se mantendrá en la base de datos."
      isDeleting={deleting.isPending}
      onDelete={() => deleting.mutateAsync(id)}
      done={{ title: 'Categoría eliminada', description: `${name} ha sido eliminada correctamente.` }}
      explain={({ code }) =>
        code === CATEGORY_IN_USE && {
          title: 'No se puede eliminar la categoría',
          description: `La categoría "${name}" tiene productos asignados. Por favor, reasigna o elimina los productos primero.`,
          duration: 6000,
        }
      }
    />
  );
}
