import { keepPreviousData, type QueryClient, useQuery, useQueryClient } from '@tanstack/react-query';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { pageOf, sortRows } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import type { TimeZone } from '@/common/days/time-zones';
import { isMaskedAmount } from '@/common/money/money-display';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { useRefreshOnChange } from '@/common/replica/use-refresh-on-change';
/** The inventory's product list: filtered, searched, sorted and paged, and current after every change. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import { margenPorcentual } from './product-costs';
import { applyFilters, filtrosDeParametros } from './product-filters';
import { PRODUCT_LIST_SQL, type ProductListItem, productListItemOf } from './product-list-item';
import { productsQueryKeys } from './products-queries';

export type ProductListParams = Partial<TableQuery>;

const MINUTE_MS = 60_000;

const TABLES = [
  'products',
  'product_categories',
  'suppliers',
  'unit_of_measures',
  'product_variant_groups',
  'product_costs',
];

async function readProducts(): Promise<ProductListItem[]> {
  const answer = await (await getPowerSyncAdapter()).query(PRODUCT_LIST_SQL);
  return unwrapApiResponse(answer, 'No se pudieron leer los productos').data.map(productListItemOf);
}

/** Read once for all pages, searches and filters; a change makes it stale together with them. */
const allProducts = (cache: QueryClient) =>
  cache.fetchQuery({
    queryKey: [...productsQueryKeys.PRODUCTS, 'rows'],
    queryFn: readProducts,
    staleTime: 5 * MINUTE_MS,
    networkMode: 'always',
  });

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
  const value = id === 'margin' ? margenPorcentual(product) : product[id as keyof ProductListItem];
  return isMaskedAmount(value) ? null : value;
}

export function selectProducts(products: readonly ProductListItem[], params: ProductListParams, zone: TimeZone) {
  const search = params.globalFilter?.toLowerCase();
  const filtered = applyFilters(products, filtrosDeParametros(params.filters), zone);
  const found = search
    ? filtered.filter((product) => SEARCHED(product).some((text) => text?.toLowerCase().includes(search)))
    : filtered;
  return pageOf(sortRows(found, params.sorting, sortValue), params);
}

export function useProductosQuery(params: ProductListParams, options: { retry?: number; enabled?: boolean } = {}) {
  const cache = useQueryClient();
  const zone = useGymTimeZone();
  useRefreshOnChange(TABLES, productsQueryKeys.PRODUCTS);
  return useQuery({
    queryKey: productsQueryKeys.PRODUCT_LIST(params, zone),
    queryFn: async () => selectProducts(await allProducts(cache), params, zone),
    staleTime: 5 * MINUTE_MS,
    placeholderData: keepPreviousData,
    networkMode: 'always',
    ...options,
  });
}
