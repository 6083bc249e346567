/** The query keys of products and suppliers. */
import type { QueryKey } from '@/common/query-keys';

/**
 * The three prefixes and `STATS` differ in their second element, so refreshing everything under
 * one of them leaves the others alone.
 */
const PRODUCTS = ['inventory', 'products'];
const SUPPLIERS = ['inventory', 'suppliers'];
const BATCHES = ['inventory', 'product-batches'];

/** A key matches all that begin with it. */
export const productsQueryKeys = {
  PRODUCTS: PRODUCTS as QueryKey,
  PRODUCT_LIST: [...PRODUCTS, 'list'] as QueryKey,
  // The word before the id keeps it apart from fixed keys such as `list`: a product "a1" gets
  // `inventory, products, detail, a1`, which a refresh of `PRODUCTS` still reaches.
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
};
