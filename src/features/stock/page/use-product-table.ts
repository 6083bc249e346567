/**
 * The rows of the product table. Its first page is read by itself, so that it shows at once; the whole catalogue, which
 * search, filters and other pages need, follows.
 */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import type { TableQuery } from '@/common/data-table/table-query';
import { useRows } from '@/common/replica/use-rows';
import { sqlSpanishOrder } from '@/common/text/collation';
import { PRODUCT_LIST_SQL, productListItemOf } from '@/features/inventory/products/public/product-list-item';
import { useProductosQuery } from '@/features/inventory/products/public/use-products-query';
import { ocultarCosto, useVeCostosDeProductos } from '@/features/inventory/records/public/product-costs';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import { okListResult } from '@main/bridge/envelope';

const FIRST_PAGE_SIZE = 10;

// The index of names serves the innermost statement, so that only the products of the page are opened.
const NAMES_SQL = 'SELECT id AS named, name FROM products ORDER BY name LIMIT -1';
const FIRST_PAGE_SQL = PRODUCT_LIST_SQL.replace(
  'WHERE p.deleted_at IS NULL',
  `WHERE p.id IN (
    SELECT id FROM (SELECT named FROM (${NAMES_SQL}) ORDER BY ${sqlSpanishOrder('name')} LIMIT -1)
      CROSS JOIN products ON id = named WHERE +deleted_at IS NULL LIMIT ${FIRST_PAGE_SIZE})`,
).replace('SELECT p.*', 'SELECT (SELECT COUNT(*) FROM products WHERE deleted_at IS NULL) AS row_count, p.*');

export const useFirstProducts = (enabled = true) =>
  useRows([...productsQueryKeys.PRODUCTS, 'first-page'], FIRST_PAGE_SQL, [], {
    transform: (row) => ({ product: productListItemOf(row), rowCount: Number(row.row_count) }),
    enabled,
  });

const isFirstPage = ({ page, pageSize, sorting, globalFilter, filters }: TableQuery) =>
  page === 1 &&
  pageSize === FIRST_PAGE_SIZE &&
  sorting.length === 0 &&
  globalFilter === '' &&
  Object.keys(filters).length === 0;

export function useProductTable(query: TableQuery) {
  const first = useFirstProducts();
  const isFirstRead = first.data !== undefined || first.error !== null;
  const all = useProductosQuery(query, { enabled: isFirstRead });
  const showsCosts = useVeCostosDeProductos();
  return useMemo(() => {
    if (all.data || all.error || !isFirstPage(query)) return all;
    return mapRead(first, (rows) =>
      okListResult(
        rows.map(({ product }) => (showsCosts ? product : ocultarCosto(product))),
        rows[0]?.rowCount ?? 0,
      ),
    );
  }, [all, first, query, showsCosts]);
}
