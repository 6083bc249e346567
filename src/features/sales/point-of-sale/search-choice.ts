/** What Enter in the search field takes. A part of a code takes nothing: it may belong to another product. */
import { type CatalogEntry, stateOf } from './catalog-entries';
import type { CatalogProduct } from './catalog-products';
import { hasCode } from './scanned-code';
import { matchesInWords } from './use-catalog-search';

const productsOf = (entry: CatalogEntry) => (entry.tipo === 'producto' ? [entry.producto] : entry.variantes);

export interface SearchChoice {
  /** The place of its tile. */
  at: number;
  entry: CatalogEntry;
  /** Missing when the variant has still to be chosen. */
  product: CatalogProduct | undefined;
}

/** The product with exactly this code, else the first match by name that can be sold, else the first one, to say why not. */
export function searchChoice(entries: readonly CatalogEntry[], search: string): SearchChoice | null {
  const text = search.trim();
  if (text === '') return null;
  for (const [at, entry] of entries.entries()) {
    const product = productsOf(entry).find((candidate) => hasCode(candidate, text));
    if (product) return { at, entry, product };
  }
  const isNamed = (entry: CatalogEntry) => productsOf(entry).some((product) => matchesInWords(product, text));
  const entry = entries.find((found) => isNamed(found) && stateOf(found).vendible) ?? entries.find(isNamed);
  if (!entry) return null;
  return { at: entries.indexOf(entry), entry, product: entry.tipo === 'producto' ? entry.producto : undefined };
}
