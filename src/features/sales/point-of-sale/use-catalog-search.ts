/** What of the catalogue the cashier looks at: a text, a category, or all. */
import { useMemo, useRef, useState } from 'react';
import { normalizarIdentidad } from '@/common/text/identity';
import type { CatalogProduct } from './catalog-products';

const SEARCHING_MS = 1000;

const texts = new WeakMap<CatalogProduct, string>();

/** One field a line, so that no match spans two. Computed once for each product, not at each key. */
function searchedText(product: CatalogProduct): string {
  let text = texts.get(product);
  if (text === undefined) {
    const { name, description, sku, barcode } = product;
    text = [name, description, sku, barcode].map((part) => normalizarIdentidad(part)).join('\n');
    texts.set(product, text);
  }
  return text;
}

export function searchCatalog(
  products: readonly CatalogProduct[],
  search: string,
  categoryId: string,
): readonly CatalogProduct[] {
  const words = normalizarIdentidad(search).split(' ');
  if (words[0] === '' && categoryId === '') return products;
  return products.filter(
    (product) =>
      (categoryId === '' || product.categoryId === categoryId) &&
      words.every((word) => searchedText(product).includes(word)),
  );
}

/** Whether the search matches the product's name or description, as opposed to a part of its codes. */
export function matchesInWords({ name, description }: CatalogProduct, search: string): boolean {
  const text = normalizarIdentidad(name, description);
  return normalizarIdentidad(search)
    .split(' ')
    .every((word) => text.includes(word));
}

/** `activeCategory` is empty for all. */
export function useCatalogSearch(products: readonly CatalogProduct[]) {
  const [searchQuery, setText] = useState('');
  const [activeCategory, setActiveCategory] = useState('');
  const [isSearching, setIsSearching] = useState(false);
  const timer = useRef<number>(undefined);
  const filteredProducts = useMemo(
    () => searchCatalog(products, searchQuery, activeCategory),
    [products, searchQuery, activeCategory],
  );
  return {
    searchQuery,
    /** Typing searches all categories. */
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
