/** A product with what it belongs to, as the catalogue's lists read it. A deleted category or supplier counts as none. */
import type { MaybeMasked } from '@/common/money/money-display';
import { sqlSpanishOrder } from '@/common/text/collation';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow } from '@main/bridge/types/db.types';
import { products } from '@main/powersync/tables/products.tables';
import type { Product } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

interface Related {
  id: string;
  name: string;
}

export interface ProductListItem extends Product {
  cost: MaybeMasked | null;
  category: (Related & { isDiscountable: boolean }) | null;
  supplier: Related | null;
  unit: (Related & { abbreviation: string }) | null;
  variantGroup: (Related & { optionName: string | null }) | null;
}

/**
 * The query must call products `p`. The `deleted_at` test belongs in the join: in the WHERE clause
 * it would drop the products that have no category, where here they stay with null columns.
 */
export const CATEGORY_JOIN = 'LEFT JOIN product_categories c ON c.id = p.category_id AND c.deleted_at IS NULL';
export const GROUP_JOIN = 'LEFT JOIN product_variant_groups g ON g.id = p.variant_group_id AND g.deleted_at IS NULL';

/**
 * The joined columns get a prefix, since `p.*` already brings columns such as `name`;
 * `categoryOf`, `variantGroupOf` and `productListItemOf` read them by these aliases.
 */
export const PRODUCT_LIST_SQL = `
  SELECT p.*, c.name AS category_name, c.is_discountable AS category_is_discountable, s.name AS supplier_name,
    u.name AS unit_name, u.abbreviation AS unit_abbreviation, g.name AS group_name, g.option_name AS group_option_name,
    ${columnasDeCosto()}
  FROM products p ${CATEGORY_JOIN} ${GROUP_JOIN}
    LEFT JOIN suppliers s ON s.id = p.supplier_id AND s.deleted_at IS NULL
    LEFT JOIN unit_of_measures u ON u.id = p.unit_id AND u.deleted_at IS NULL
    ${joinDeCostoDelProducto()}
  WHERE p.deleted_at IS NULL ORDER BY ${sqlSpanishOrder('p.name')}`;

/** The joined columns of a row, named after the relation. */
export function categoryOf(row: SqlRow): ProductListItem['category'] {
  // The name decides, not `category_id`: a product keeps the id of a deleted category, while the
  // join leaves the name null.
  const name = row.category_name as string | null;
  // Products of categories older than the flag are discounted.
  return name ? { id: String(row.category_id), name, isDiscountable: row.category_is_discountable !== 0 } : null;
}

export function variantGroupOf(row: SqlRow): ProductListItem['variantGroup'] {
  const name = row.group_name as string | null;
  const optionName = row.group_option_name as string | null;
  // The row has to include `group_name`. A column that wasn't selected is undefined, not null, and
  // would pass for a group. A group with an empty name is kept, unlike a category.
  return name === null ? null : { id: String(row.variant_group_id), name, optionName };
}

export function productListItemOf(row: SqlRow): ProductListItem {
  // As with the category, a null name means no supplier or a deleted one, even though
  // `supplier_id` may still be filled.
  const supplier = row.supplier_name as string | null;
  const unit = row.unit_name as string | null;
  // `recordOf` has to be spread first, so that the cost read by `leerCosto` replaces whatever the
  // plain record has under that key.
  return {
    ...recordOf(products, row),
    cost: leerCosto(row),
    category: categoryOf(row),
    supplier: supplier ? { id: String(row.supplier_id), name: supplier } : null,
    unit: unit ? { id: String(row.unit_id), name: unit, abbreviation: String(row.unit_abbreviation ?? '') } : null,
    variantGroup: variantGroupOf(row),
  };
}

/** For a form, which may outlive the list that the row came from. */
export const copiarProducto = <Item extends Product>(product: Item): Item => ({ ...product });
