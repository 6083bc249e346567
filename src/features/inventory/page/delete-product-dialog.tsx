/** Asks before a product leaves the catalogue. */
import { toast } from '@/common/ui/feedback/toast';
import { DeletionDialog } from '@/common/ui/overlays/deletion-dialog';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { useEliminarProducto } from '@/features/inventory/products/public/use-product-changes';
import { eliminarGrupoVacio } from '@/features/inventory/variants/public/delete-emptied-group';

interface DeleteProductDialogProps {
  product: ProductListItem;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function DeleteProductDialog({ product, ...dialog }: DeleteProductDialogProps) {
  // The name is kept for the texts below, and the stock only decides whether the warning shows: at
  // 0 there is none, and at 12 it names 12 units. Stock does not block the deletion.
  const { name, currentStock } = product;
  const deleting = useEliminarProducto();

  // Tells the dialog how it went: false once a failed deletion has been reported here, true after
  // the success message. The rejection of `mutateAsync` is caught, so the dialog gets an answer
  // instead of an error.
  async function remove() {
    try {
      await deleting.mutateAsync(product.id);
    } catch {
      toast.error('Error al eliminar', { description: 'No se pudo eliminar el producto.' });
      return false;
    }
    // Comes after the deletion, because until then the group still holds this product. A product
    // without a group skips it.
    if (product.variantGroupId) await eliminarGrupoVacio(product.variantGroupId);
    toast.success('Producto eliminado', { description: `${name} ha sido eliminado correctamente.` });
    return true;
  }

  return (
    <DeletionDialog
      {...dialog}
      title="Eliminar Producto"
      description={`¿Estás seguro de que deseas eliminar ${name}? Esta acción marcará el producto como eliminado pero se mantendrá en la base de datos.`}
      isDeleting={deleting.isPending}
      onDelete={remove}
    >
      {currentStock > 0 && <p className="text-warning">⚠️ Este producto tiene {currentStock} unidades en stock.</p>}
    </DeletionDialog>
  );
}
