/** The tiles of the catalogue: a product each, or one for all variants of a product; and their order. */
import type { ProductListItem } from '@/features/inventory/products/public/product-list-item';
import {
  catalogTileState,
  estadoDeGrupoDeVariantes,
  type TileState,
} from '@/features/inventory/products/public/tile-state';
import { compararNombres, compararVariantes } from '@/features/inventory/products/public/variant-names';
import type { UnitsSold } from './best-sellers';
import type { CatalogOrder } from './catalog-order';
import type { CatalogProduct } from './catalog-products';

export type ProductVariantGroup = NonNullable<ProductListItem['variantGroup']>;

/**
 * What sorting reads, the same for both kinds of tile. For a group the id is `grupo:` plus the
 * group's own id and the stock is a sum, so this id must not be used to look up a product.
 */
interface Entry {
  id: string;
  name: string;
  currentStock: number;
}

export type CatalogEntry =
  | (Entry & { tipo: 'producto'; producto: CatalogProduct })
  | (Entry & { tipo: 'grupo'; grupo: ProductVariantGroup; variantes: CatalogProduct[] });

export const stateOf = (entry: CatalogEntry): TileState =>
  entry.tipo === 'producto'
    ? catalogTileState(entry.producto)
    : estadoDeGrupoDeVariantes(entry.variantes, entry.grupo.optionName);

/**
 * -1 when the list is empty or nothing in it can be sold. The grid compares this with each tile's
 * position, so -1 leaves it without a tab stop.
 */
export const firstSellable = (entries: readonly CatalogEntry[]): number =>
  entries.findIndex((entry) => stateOf(entry).vendible);

const byName = (a: Entry, b: Entry) => compararNombres(a.name, b.name);
/**
 * Stock may be negative, so anything at or below zero counts as sold out.
 */
const isSoldOut = ({ currentStock }: Entry) => currentStock <= 0;

function sortCatalog<T extends Entry>(entries: readonly T[], order: CatalogOrder, unitsSold: UnitsSold): T[] {
  // Subtracting booleans as numbers gives 1 when just `a` is sold out, which puts it after `b`,
  // and 0 when both or neither are, which passes the choice to the next comparison.
  const soldOutLast = (a: Entry, b: Entry) => Number(isSoldOut(a)) - Number(isSoldOut(b));
  const bySales = (a: Entry, b: Entry) => (unitsSold.get(a.id) ?? 0) - (unitsSold.get(b.id) ?? 0);
  const byStock = (a: Entry, b: Entry) => a.currentStock - b.currentStock;
  // Each `||` moves on when the comparison before it gives 0. Descending orders swap the arguments
  // rather than reverse the list, so ties still run by name from A to Z. "mas-vendidos" has no
  // sold-out rule: a best seller keeps its place when its stock runs out.
  const comparisons: Record<CatalogOrder, (a: Entry, b: Entry) => number> = {
    'mas-vendidos': (a, b) => bySales(b, a) || byName(a, b),
    'menos-vendidos': (a, b) => soldOutLast(a, b) || bySales(a, b) || byName(a, b),
    'a-z': byName,
    'z-a': (a, b) => byName(b, a),
    'mas-stock': (a, b) => soldOutLast(a, b) || byStock(b, a) || byName(a, b),
    'menos-stock': (a, b) => soldOutLast(a, b) || byStock(a, b) || byName(a, b),
  };
  return entries.toSorted(comparisons[order]);
}

/** The variants of every product that has several, in their order. */
export function variantsByGroup(products: readonly CatalogProduct[]): ReadonlyMap<string, CatalogProduct[]> {
  const groups = new Map<string, CatalogProduct[]>();
  for (const product of products) {
    const id = product.variantGroup?.id;
    if (id) groups.set(id, [...(groups.get(id) ?? []), product]);
  }
  // Sorting in place is fine here, because these arrays were built above and `products` itself is
  // not touched.
  for (const variants of groups.values()) variants.sort(compararVariantes);
  return groups;
}

const productEntry = (producto: CatalogProduct): CatalogEntry => ({
  tipo: 'producto',
  id: producto.id,
  name: producto.name,
  currentStock: producto.currentStock,
  producto,
});

/** A search that leaves one variant shows that variant; one that leaves several shows them all as one tile. */
export function groupByVariantGroup(
  found: readonly CatalogProduct[],
  variants: ReadonlyMap<string, CatalogProduct[]>,
  order: CatalogOrder,
  unitsSold: UnitsSold,
): CatalogEntry[] {
  // How many variants of each group the search left; this decides between a product's tile and a
  // group's.
  const foundOf = new Map<string, number>();
  for (const { variantGroup } of found)
    if (variantGroup) foundOf.set(variantGroup.id, (foundOf.get(variantGroup.id) ?? 0) + 1);

  // A copy, because the groups' totals are added to it under their tile ids and the caller's map
  // must stay as it is.
  const sums = new Map(unitsSold);
  const entries: CatalogEntry[] = [];
  for (const product of found) {
    const { variantGroup: grupo } = product;
    // The count comes from what was found, but the variants come from the whole group: if two of
    // three match, the tile still offers all three. A group missing from `variants` falls back to
    // single products.
    const variantes = grupo && foundOf.get(grupo.id)! > 1 ? variants.get(grupo.id) : undefined;
    if (!grupo || !variantes) {
      entries.push(productEntry(product));
      continue;
    }
    const id = `grupo:${grupo.id}`;
    // The total stored below also marks the group as done, so its later variants add no second
    // tile.
    if (sums.has(id)) continue;
    sums.set(
      id,
      variantes.reduce((sum, variant) => sum + (unitsSold.get(variant.id) ?? 0), 0),
    );
    // Negative stock counts as zero, so that one variant's shortfall doesn't hide what another
    // has: 4, -3 and 0 make 4, not 1.
    const currentStock = variantes.reduce((sum, variant) => sum + Math.max(0, variant.currentStock), 0);
    entries.push({ tipo: 'grupo', id, name: grupo.name, currentStock, grupo, variantes });
  }
  return sortCatalog(entries, order, sums);
}
