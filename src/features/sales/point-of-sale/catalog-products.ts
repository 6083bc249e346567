/** What can be sold from the shelf: every active product, live, with only what selling needs. */
import { useRows } from '@/common/replica/use-rows';
import {
  CATEGORY_JOIN,
  categoryOf,
  GROUP_JOIN,
  type ProductListItem,
  variantGroupOf,
} from '@/features/inventory/products/public/product-list-item';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { products } from '@main/powersync/tables/products.tables';
import { recordOf } from '@main/powersync/tables/rows';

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

/** Only what selling needs; costs never come here. */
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

const COLUMNS = Object.keys(sold.columns);

const RELATED = {
  category_name: 'c.name',
  category_is_discountable: 'c.is_discountable',
  group_name: 'g.name',
  group_option_name: 'g.option_name',
};

const KEYS = [...COLUMNS, ...Object.keys(RELATED)];

/** Thousands of products come again after every sale: as one text each they take a third of the time. */
export const CATALOG_SQL = `
  SELECT json_array(${[...COLUMNS.map((column) => `p.${column}`), ...Object.values(RELATED)].join()}) AS product
  FROM products p ${CATEGORY_JOIN} ${GROUP_JOIN}
  WHERE p.deleted_at IS NULL AND p.is_active IS NOT 0 ORDER BY p.name`;

/** By their texts: what hasn't changed stays the same object, so that nothing is computed or rendered again for it. */
const known = new Map<string, CatalogProduct>();
const KNOWN_MAX = 20_000;

export function catalogProductOf({ product: text }: SqlRow): CatalogProduct {
  const same = known.get(text as string);
  if (same) return same;
  const values = JSON.parse(text as string) as SqlValue[];
  const row: SqlRow = Object.fromEntries(KEYS.map((key, at) => [key, values[at]!]));
  const product = { ...recordOf(sold, row), category: categoryOf(row), variantGroup: variantGroupOf(row) };
  if (known.size >= KNOWN_MAX) known.clear();
  known.set(text as string, product);
  return product;
}

/** The same list each time, so that nothing is rendered again for it. */
const NONE: CatalogProduct[] = [];

export function useCatalogProducts() {
  const read = useRows(productsQueryKeys.CATALOG, CATALOG_SQL, [], { transform: catalogProductOf });
  return {
    products: read.data ?? NONE,
    isRead: read.data !== undefined,
    isLoading: read.isLoading,
    error: read.error,
    retry: () => void read.refetch(),
  };
}
