/** The gym's product categories: for forms, for their table, and their changes. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { selectPage } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import type { QueryKey } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { productCategories } from '@main/powersync/tables/products.tables';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { type CategoryInput, productCategoriesLocalService } from '../categories-local-service';

/**
 * Common start of the query keys for categories; a query adds its own part, as the lookup does
 * with 'lookup'.
 */
const CATEGORIES: QueryKey = ['inventory', 'product-categories'];

/**
 * Kept outside the hook so that the query is given the same function on each render.
 */
const categoryOf = (row: SqlRow): ProductCategory => recordOf(productCategories, row);

/** By name, inactive ones too. */
export const useProductCategoryLookup = () =>
  useRows(
    [...CATEGORIES, 'lookup'],
    `SELECT * FROM product_categories WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`,
    [],
    {
      transform: categoryOf,
    },
  );

/**
 * Runs no SQL of its own: it takes the full list from the lookup and selects the page in memory,
 * with name and description as the fields to search. The result is reused until the list or the
 * params object changes, so a caller that builds new params on every render gains nothing from the
 * memo.
 */
export function useProductCategoriesQuery(params: Partial<TableQuery>) {
  const all = useProductCategoryLookup();
  return useMemo(() => mapRead(all, (list) => selectPage(list, params, ['name', 'description'])), [all, params]);
}

export const useCreateProductCategory = () =>
  useLocalWrite({
    write: productCategoriesLocalService.create,
    failure: 'No se pudo crear la categoría',
  });

/**
 * Only the fields to change need to be given; the style banner, for example, sends the icon alone
 * for a category that has its own colour.
 */
export const useUpdateProductCategory = () =>
  useLocalWrite({
    // The write takes a single argument while the service wants two, hence the object that is
    // unpacked here.
    write: ({ id, data }: { id: string; data: Partial<CategoryInput> }) =>
      productCategoriesLocalService.update(id, data),
    failure: 'No se pudo actualizar la categoría',
  });

/**
 * Called with the category's id alone. The lookup leaves out rows whose deleted_at is set, so a
 * category marked that way is gone from the table and the forms alike.
 */
export const useDeleteProductCategory = () =>
  useLocalWrite({
    write: productCategoriesLocalService.delete,
    failure: 'No se pudo eliminar la categoría.',
  });
