/** The inventory's product list: filtered, searched, sorted and paged, and current after every change. */
import { useMemo } from 'react';
import { combineReads, mapRead } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { pageOf, sortRows } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import type { TimeZone } from '@/common/days/time-zones';
import { isMaskedAmount } from '@/common/money/money-display';
import { useRows } from '@/common/replica/use-rows';
import { matchesSearch } from '@/common/text/search';
import {
  margenPorcentual,
  ocultarCosto,
  useVeCostosDeProductos,
} from '@/features/inventory/records/public/product-costs';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import { type ExpiryDaysOf, useExpiryDays } from '../expiry-days';
import { applyFilters, filtranCaducidad, filtrosDeParametros } from './product-filters';
import { PRODUCT_LIST_SQL, type ProductListItem, productListItemOf } from './product-list-item';

/**
 * The whole list is read from the replica, costs are hidden from those who may not see them, and
 * `selectProducts` then filters, searches, sorts and cuts out the page in memory. Days to expiry
 * are a second read, joined in only when a filter asks for them.
 */
export type ProductListParams = Partial<TableQuery>;

/**
 * A search looks at these texts only, not at prices or stock.
 */
const SEARCHED = (product: ProductListItem) => [
  product.name,
  product.sku,
  product.barcode,
  product.description,
  product.category?.name,
  product.supplier?.name,
];

/** Hidden figures sort like missing ones. */
function sortValue(product: ProductListItem, id: string): unknown {
  // The margin is worked out for each product. Any other column id has to be the name of a field
  // of the item: the cast hides a wrong one, which would give undefined for every row.
  const value = id === 'margin' ? margenPorcentual(product) : product[id as keyof ProductListItem];
  return isMaskedAmount(value) ? null : value;
}

/**
 * Paging comes last, so that it sees only the products that passed the filters and the search.
 */
export function selectProducts(
  products: readonly ProductListItem[],
  params: ProductListParams,
  zone: TimeZone,
  expiryDaysOf?: ExpiryDaysOf,
) {
  const search = params.globalFilter;
  const filtered = applyFilters(products, filtrosDeParametros(params.filters), zone, expiryDaysOf);
  const found = search ? filtered.filter((product) => matchesSearch(SEARCHED(product), search)) : filtered;
  return pageOf(sortRows(found, params.sorting, sortValue), params);
}

/** One live read serves all pages, searches and filters. */
export function useProductosQuery(params: ProductListParams, { enabled }: { retry?: 0; enabled?: boolean } = {}) {
  const zone = useGymTimeZone();
  // The key leaves out `params`, so all of them share this read.
  const read = useRows(productsQueryKeys.PRODUCT_LIST, PRODUCT_LIST_SQL, [], { transform: productListItemOf, enabled });
  const showsCosts = useVeCostosDeProductos();
  // Hidden here, so that neither a filter nor the sort order tells them.
  const all = useMemo(
    () => (showsCosts ? read : mapRead(read, (products) => products.map(ocultarCosto))),
    [read, showsCosts],
  );
  // Derived from the same parsed filters that `selectProducts` applies.
  const needsExpiry = filtranCaducidad(filtrosDeParametros(params.filters));
  // Hooks must run on every render, so the read is switched off by its argument rather than
  // skipped. An `enabled` that is left out counts as on.
  const expiry = useExpiryDays(enabled !== false && needsExpiry);
  return useMemo(() => {
    // Without such a filter the list doesn't depend on the expiry read at all.
    if (!needsExpiry) return mapRead(all, (products) => selectProducts(products, params, zone));
    // Both reads are combined first, so that the filter on expiry has the days it needs.
    return mapRead(combineReads({ products: all, expiryDaysOf: expiry }), ({ products, expiryDaysOf }) =>
      selectProducts(products, params, zone, expiryDaysOf),
    );
  }, [all, params, zone, needsExpiry, expiry]);
}
