/*
 * Puts a button and the dialog that it opens under one permission guard, with a single open state
 * between them: the button sets it and the dialog reports its changes back to it.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { AddProductDialog } from '@/features/inventory/products/public/add-product-dialog';

export function AddProductButton() {
  const [isOpen, setOpen] = useState(false);
  return (
    <PermissionGuard access="resources.inventory.products.create">
      <Button icon={<Plus aria-hidden />} onClick={() => setOpen(true)}>
        Agregar Producto
      </Button>
      <AddProductDialog open={isOpen} onOpenChange={setOpen} />
    </PermissionGuard>
  );
}
