/** The table of the gym's product categories. */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { type ActionError, messageForUser } from '@/common/async/action-error';
import { activeColumn } from '@/common/data-table/active-column';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { useRowDialogs } from '@/common/data-table/use-row-dialogs';
import { toast } from '@/common/ui/feedback/toast';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import { CategoryIcon } from '@/features/inventory/products/public/category-icon';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CATEGORY_IN_USE } from '../categories-local-service';
import { EditCategoryDialog } from '../edit-category-dialog';
import { useDeleteProductCategory, useProductCategoriesQuery } from './product-categories';

const CATEGORY_COLUMNS: readonly DataTableColumn<ProductCategory>[] = [
  {
    accessorKey: 'name',
    header: 'Nombre',
    enableSorting: true,
    enableHiding: false,
    cell: ({ row: { original } }) => (
      <span className="flex items-center gap-2 font-medium">
        <CategoryIcon iconName={original.iconUrl} color={original.color} colorDark={original.colorDark} />
        {original.name}
      </span>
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

export function CategoriesTab() {
  const { hasAccess: mayEdit } = usePermissionGuard({ access: 'resources.inventory.categories.edit' });
  const { hasAccess: mayDelete } = usePermissionGuard({ access: 'resources.inventory.categories.delete' });
  const { columns, editing, deletion } = useRowDialogs(CATEGORY_COLUMNS, { mayEdit, mayDelete });
  return (
    <>
      <QueryDataTable
        queryHook={useProductCategoriesQuery}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.categorias-de-producto' }}
      />
      {editing.subject && <EditCategoryDialog key={editing.key} category={editing.subject} {...editing.dialog} />}
      {deletion.subject && <DeleteCategoryDialog key={deletion.key} category={deletion.subject} {...deletion.dialog} />}
    </>
  );
}

interface DeleteCategoryDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  category: ProductCategory;
}

function DeleteCategoryDialog({ category: { id, name }, ...dialog }: DeleteCategoryDialogProps) {
  const deleting = useDeleteProductCategory();

  async function remove() {
    try {
      await deleting.mutateAsync(id);
    } catch (error) {
      if ((error as ActionError).code === CATEGORY_IN_USE)
        toast.error('No se puede eliminar la categoría', {
          duration: 6000,
          description: `La categoría "${name}" tiene productos asignados. Por favor, reasigna o elimina los productos primero.`,
        });
      else
        toast.error('Error al eliminar', { description: messageForUser(error, 'No se pudo eliminar la categoría.') });
      return false;
    }
    toast.success('Categoría eliminada', { description: `${name} ha sido eliminada correctamente.` });
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar Categoría"
      description={
        <>
          ¿Estás seguro de que deseas eliminar <b>{name}</b>? Esta acción marcará la categoría como eliminada pero se
          mantendrá en la base de datos.
        </>
      }
      isDeleting={deleting.isPending}
      onDelete={remove}
    />
  );
}
