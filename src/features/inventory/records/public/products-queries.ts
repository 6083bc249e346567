/** The query keys of products and suppliers, and their invalidation. */
import type { QueryClient } from '@tanstack/react-query';
import { type QueryKey, refreshQueries } from '@/common/query-keys';

const PRODUCTS = ['inventory', 'products'];
const SUPPLIERS = ['inventory', 'suppliers'];
const BATCHES = ['inventory', 'product-batches'];

/** A key matches all that begin with it. */
export const productsQueryKeys = {
  PRODUCTS: PRODUCTS as QueryKey,
  PRODUCT_LIST: [...PRODUCTS, 'list'] as QueryKey,
  PRODUCT: (id: string): QueryKey => [...PRODUCTS, 'detail', id],
  CATALOG: [...PRODUCTS, 'catalog'] as QueryKey,
  SUPPLIERS: SUPPLIERS as QueryKey,
  SUPPLIER_LIST: [...SUPPLIERS, 'list'] as QueryKey,
  SUPPLIER: (id: string): QueryKey => [...SUPPLIERS, 'detail', id],
  ACTIVE_SUPPLIERS: [...SUPPLIERS, 'active'] as QueryKey,
  SUPPLIER_LOOKUP: [...SUPPLIERS, 'lookup'] as QueryKey,
  BATCHES: BATCHES as QueryKey,
  BATCHES_OF: (productId: string): QueryKey => [...BATCHES, 'by-product', productId],
  STATS: ['inventory', 'stats'] as QueryKey,
  ADJUSTMENTS: ['inventory', 'adjustments'] as QueryKey,
};

export const invalidarProductos = (cache: QueryClient): void =>
  void refreshQueries(cache, productsQueryKeys.PRODUCTS, productsQueryKeys.STATS);

export const invalidarProveedores = (cache: QueryClient): void =>
  void refreshQueries(cache, productsQueryKeys.SUPPLIERS);

/** The stock movements and the products' stock follow the lots. */
export const invalidarLotes = (cache: QueryClient): void => void refreshQueries(cache, productsQueryKeys.BATCHES);

export const invalidarExistencias = (cache: QueryClient): void => {
  invalidarProductos(cache);
  void refreshQueries(cache, productsQueryKeys.ADJUSTMENTS);
};
