/** What Enter in the search field takes. A part of a code takes nothing: it may belong to another product. */
import { normalizarIdentidad } from '@/common/text/identity';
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

/**
 * The product with exactly this code, else what has exactly this name, else the first match by name. Of several with the
 * same claim one that can be sold, or the first, to say why not.
 */
export function searchChoice(entries: readonly CatalogEntry[], search: string): SearchChoice | null {
  const text = search.trim();
  if (text === '') return null;
  const products = entries.flatMap(productsOf);
  const coded = products.find(({ barcode }) => barcode === text) ?? products.find((product) => hasCode(product, text));
  if (coded) {
    const at = entries.findIndex((entry) => productsOf(entry).includes(coded));
    return { at, entry: entries[at]!, product: coded };
  }
  const name = normalizarIdentidad(text);
  const isCalled = (one: { name: string }) => normalizarIdentidad(one.name) === name;
  const first = (matches: (entry: CatalogEntry) => boolean) =>
    entries.find((entry) => matches(entry) && stateOf(entry).vendible) ?? entries.find(matches);
  const entry =
    first((found) => isCalled(found) || productsOf(found).some(isCalled)) ??
    first((found) => productsOf(found).some((product) => matchesInWords(product, text)));
  if (!entry) return null;
  const product = entry.tipo === 'producto' ? entry.producto : entry.variantes.find(isCalled);
  return { at: entries.indexOf(entry), entry, product };
}
