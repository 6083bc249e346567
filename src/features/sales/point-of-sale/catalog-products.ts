/** What can be sold from the shelf: every active product, live, with only what selling needs. */
import type { SqlRow } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { products } from '@main/powersync/tables/products.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import {
  CATEGORY_JOIN,
  categoryOf,
  GROUP_JOIN,
  type ProductListItem,
  variantGroupOf,
} from '@/features/inventory/products/public/product-list-item';
import { productsQueryKeys } from '@/features/inventory/products/public/products-queries';

const {
  id,
  name,
  description,
  sku,
  barcode,
  sale_price,
  current_stock,
  category_id,
  image_url,
  is_service,
  is_discountable,
  tax_mode,
  taxable,
  tax_rate,
  variant_group_id,
  variant_name,
  variant_position,
} = products.columns;

/** Thousands of rows come again after every sale: what stays behind saves half of their time. Costs never come here. */
const sold = {
  ...products,
  columns: {
    id,
    name,
    description,
    sku,
    barcode,
    sale_price,
    current_stock,
    category_id,
    image_url,
    is_service,
    is_discountable,
    tax_mode,
    taxable,
    tax_rate,
    variant_group_id,
    variant_name,
    variant_position,
  },
};

export type CatalogProduct = RecordOf<typeof sold> & Pick<ProductListItem, 'category' | 'variantGroup'>;

export const CATALOG_SQL = `
  SELECT ${Object.keys(sold.columns)
    .map((column) => `p.${column}`)
    .join()}, c.name AS category_name,
    c.is_discountable AS category_is_discountable, g.name AS group_name, g.option_name AS group_option_name
  FROM products p ${CATEGORY_JOIN} ${GROUP_JOIN}
  WHERE p.deleted_at IS NULL AND p.is_active IS NOT 0 ORDER BY p.name`;

export const catalogProductOf = (row: SqlRow): CatalogProduct => ({
  ...recordOf(sold, row),
  category: categoryOf(row),
  variantGroup: variantGroupOf(row),
});

/** The same list each time, so that nothing is drawn again for it. */
const NONE: CatalogProduct[] = [];

export function useCatalogProducts() {
  const { data, isLoading, refetch } = useReplicaQuery(productsQueryKeys.CATALOG, CATALOG_SQL, [], {
    transform: catalogProductOf,
  });
  return {
    products: data?.success ? data.data : NONE,
    isLoading,
    error: data && !data.success ? data.error : null,
    retry: () => void refetch(),
  };
}
