/** The categories in use, by name, and how they look. */
import { useMemo } from 'react';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { type CategoryConfigs, mapaDeCategorias } from '@/features/inventory/categories/public/category-look';
import type { SqlRow } from '@main/bridge/types/db.types';
import { productCategories } from '@main/powersync/tables/products.tables';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

const categoryOf = (row: SqlRow): ProductCategory => recordOf(productCategories, row);

/** The same list each time, so that nothing renders again for it. */
const NONE: ProductCategory[] = [];

/** None while they are read, and when they can't be. */
export function useActiveProductCategories(): ProductCategory[] {
  const { data } = useRows(
    ['sales', 'product-categories', 'active'],
    `SELECT * FROM product_categories WHERE deleted_at IS NULL AND is_active = 1 ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    { transform: categoryOf },
  );
  return data ?? NONE;
}

/** By category id; the look of a product's line or tile. */
export function useCategoryConfigs(): CategoryConfigs {
  const categories = useActiveProductCategories();
  return useMemo(() => mapaDeCategorias(categories), [categories]);
}
