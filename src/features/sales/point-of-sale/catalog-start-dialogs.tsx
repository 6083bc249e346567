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

export const CatalogStartDialogs = ({ start, ...dialog }: CatalogStartDialogsProps) => (
  <Suspense>
    {start === 'product' && <AddProductDialog {...dialog} />}
    {start === 'categories' && <AddCategoryDialog {...dialog} />}
  </Suspense>
);
