/** How an empty catalogue gets its first products from the till. Loaded only there. */
import { lazy, Suspense } from 'react';

const AddProductDialog = lazy(async () => ({
  default: (await import('@/features/inventory/products/public/add-product-dialog')).AddProductDialog,
}));
const AddCategoryDialog = lazy(async () => ({
  default: (await import('@/features/inventory/categories/public/add-category-dialog')).AddCategoryDialog,
}));

export type CatalogStart = 'product' | 'categories';

interface CatalogStartDialogsProps {
  /** Null before the first one is opened. */
  start: CatalogStart | null;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Both stay mounted from then on: the product keeps what was typed, also while its missing category is created. */
export const CatalogStartDialogs = ({ start, open, onOpenChange }: CatalogStartDialogsProps) =>
  start && (
    <Suspense>
      <AddProductDialog open={open && start === 'product'} onOpenChange={onOpenChange} />
      <AddCategoryDialog open={open && start === 'categories'} onOpenChange={onOpenChange} />
    </Suspense>
  );
