/** What of the catalogue the cashier looks at: a text, a category, or all. */
import { useMemo, useRef, useState } from 'react';
import { normalizarIdentidad } from '@/features/inventory/products/public/identity';
import type { CatalogProduct } from './catalog-products';

const SEARCHING_MS = 1000;

/** Worked out once for each list, not at each key. */
export type CatalogIndex = readonly { product: CatalogProduct; texts: readonly string[] }[];

export const indexCatalog = (products: readonly CatalogProduct[]): CatalogIndex =>
  products.map((product) => ({
    product,
    texts: [product.name, product.description, product.sku, product.barcode].map((text) => normalizarIdentidad(text)),
  }));

export function searchCatalog(index: CatalogIndex, search: string, categoryId: string): CatalogProduct[] {
  const key = normalizarIdentidad(search);
  return index.flatMap(({ product, texts }) =>
    (categoryId === '' || product.categoryId === categoryId) && texts.some((text) => text.includes(key)) ? product : [],
  );
}

/** `activeCategory` is empty for all. */
export function useCatalogSearch(products: readonly CatalogProduct[]) {
  const [searchQuery, setText] = useState('');
  const [activeCategory, setActiveCategory] = useState('');
  const [isSearching, setIsSearching] = useState(false);
  const timer = useRef<number>(undefined);
  const index = useMemo(() => indexCatalog(products), [products]);
  const filteredProducts = useMemo(
    () => searchCatalog(index, searchQuery, activeCategory),
    [index, searchQuery, activeCategory],
  );
  return {
    searchQuery,
    /** Whoever types looks in all categories. */
    setSearchQuery(text: string) {
      setText(text);
      if (text.trim()) setActiveCategory('');
    },
    activeCategory,
    setActiveCategory,
    isSearching,
    filteredProducts,
    resultCount: filteredProducts.length,
    handleSearch() {
      setIsSearching(true);
      clearTimeout(timer.current);
      timer.current = window.setTimeout(() => setIsSearching(false), SEARCHING_MS);
    },
    clearSearch: () => setText(''),
  };
}
