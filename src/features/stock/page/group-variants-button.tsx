/*
 * Offers the grouping of products as variants, with a button that opens a dialog. The guard
 * encloses both, so a viewer without the permission gets neither, and the open state lives here
 * alone.
 */
import { Layers } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { AgruparVariantesDialog } from '@/features/inventory/products/public/group-products-dialog';

export function GroupVariantsButton() {
  const [isOpen, setOpen] = useState(false);
  return (
    <PermissionGuard access="resources.inventory.products.variants">
      <Button variant="neutral" icon={<Layers aria-hidden />} onClick={() => setOpen(true)}>
        Agrupar variantes
      </Button>
      <AgruparVariantesDialog open={isOpen} onOpenChange={setOpen} />
    </PermissionGuard>
  );
}
