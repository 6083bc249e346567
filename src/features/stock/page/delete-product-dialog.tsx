/** Asks before a product leaves the catalogue. */
import { eliminarGrupoVacio } from '@/features/inventory/products/public/delete-emptied-group';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { useEliminarProducto } from '@/features/inventory/products/public/use-product-changes';
import { CatalogueDeletionDialog } from '@/features/inventory/records/public/catalogue-deletion-dialog';

interface DeleteProductDialogProps {
  /**
   * The row as the list last read it: its stock figure decides the warning, and its name goes into
   * the closing message.
   */
  product: ProductListItem;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * The open state stays with the caller; the rest of the props pass straight through to the shared
 * deletion dialog.
 */
export function DeleteProductDialog({ product, ...dialog }: DeleteProductDialogProps) {
  const { id, name, currentStock, variantGroupId } = product;
  const deleting = useEliminarProducto();

  // The order matters: a failed deletion rejects here, so the group is left alone and the
  // rejection reaches the dialog through onDelete.
  async function remove() {
    await deleting.mutateAsync(id);
    // Called after each deleted variant, whether or not others remain in the group. Products
    // outside a group skip it.
    if (variantGroupId) await eliminarGrupoVacio(variantGroupId);
  }

  return (
    <CatalogueDeletionDialog
      {...dialog}
      title="Eliminar Producto"
      name={name}
      consequence="Esta acción marcará el producto como eliminado pero se mantendrá en la base de datos."
      isDeleting={deleting.isPending}
      onDelete={remove}
      done={{ title: 'Producto eliminado', description: `${name} ha sido eliminado correctamente.` }}
    >
      {currentStock > 0 && <p className="text-warning">⚠️ Este producto tiene {currentStock} unidades en stock.</p>}
    </CatalogueDeletionDialog>
  );
}
