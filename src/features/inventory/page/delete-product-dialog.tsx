/** Asks before a product leaves the catalogue. */
import { toast } from '@/common/ui/feedback/toast';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import { useEliminarProducto } from '@/features/inventory/products/public/use-product-changes';
import { eliminarGrupoVacio } from '@/features/inventory/variants/public/delete-emptied-group';

interface DeleteProductDialogProps {
  product: ProductListItem;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function DeleteProductDialog({ product, open, onOpenChange }: DeleteProductDialogProps) {
  const { name, currentStock } = product;
  const deleting = useEliminarProducto();

  async function remove() {
    try {
      await deleting.mutateAsync(product.id);
    } catch {
      toast.error('Error al eliminar', { description: 'No se pudo eliminar el producto.' });
      return;
    }
    if (product.variantGroupId) await eliminarGrupoVacio(product.variantGroupId);
    toast.success('Producto eliminado', { description: `${name} ha sido eliminado correctamente.` });
    onOpenChange(false);
  }

  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => deleting.isPending || onOpenChange(next)}
      title="Eliminar Producto"
      description={`¿Estás seguro de que deseas eliminar ${name}? Esta acción marcará el producto como eliminado pero se mantendrá en la base de datos.`}
      actionLabel={deleting.isPending ? 'Eliminando...' : 'Eliminar'}
      variant="danger"
      isLoading={deleting.isPending}
      onConfirm={(event) => {
        event.preventDefault();
        void remove();
      }}
    >
      {currentStock > 0 && <p className="text-warning">⚠️ Este producto tiene {currentStock} unidades en stock.</p>}
    </ConfirmDialog>
  );
}
