/** What a tile of the catalogue says of its product: whether it can be sold, how much is left, from what price. */
import type { Pesos } from '@/common/money/cents';
import type { Product } from '@main/powersync/tables/row-types';
import { contarVariantes } from './variant-count';

export type BadgeTone = 'quiet' | 'warning' | 'danger';

export interface TileState {
  vendible: boolean;
  etiqueta: string;
  tone: BadgeTone;
}

const LOW_STOCK = 5;

const NO_PRICE: TileState = { vendible: false, etiqueta: 'Sin precio', tone: 'warning' };
const SOLD_OUT: TileState = { vendible: false, etiqueta: 'Agotado', tone: 'danger' };

type Priced = Pick<Product, 'salePrice' | 'currentStock'>;

/** What is left to add. */
const unitsLeft = (units: number): TileState =>
  units <= LOW_STOCK
    ? { vendible: true, etiqueta: `Quedan ${units}`, tone: 'warning' }
    : { vendible: true, etiqueta: `${units} pzas`, tone: 'quiet' };

/** Of the stock itself, whatever the cart holds. */
export function catalogTileState({ salePrice, currentStock }: Priced): TileState {
  if (!(salePrice > 0)) return NO_PRICE;
  return currentStock > 0 ? unitsLeft(currentStock) : SOLD_OUT;
}

/** Less the units in the cart. */
export function variantStockBadge(variant: Priced, inCart: number): TileState {
  const state = catalogTileState(variant);
  if (!state.vendible) return state;
  const left = variant.currentStock - inCart;
  return left > 0 ? unitsLeft(left) : { ...SOLD_OUT, etiqueta: 'Sin más' };
}

export function estadoDeGrupoDeVariantes(variants: readonly Priced[], optionName: string | null): TileState {
  const priced = variants.filter(({ salePrice }) => salePrice > 0);
  if (priced.length === 0) return NO_PRICE;
  if (!priced.some(({ currentStock }) => currentStock > 0)) return SOLD_OUT;
  return { vendible: true, etiqueta: contarVariantes(optionName, variants.length), tone: 'quiet' };
}

/** The lowest price that can be paid now; `desde` when there are others. */
export function precioDesde(entries: readonly { salePrice: Pesos; currentStock?: number | null }[]): {
  precio: Pesos;
  desde: boolean;
} {
  const priced = entries.filter(({ salePrice }) => salePrice > 0);
  const inStock = priced.filter(({ currentStock }) => currentStock == null || currentStock > 0);
  const prices = (inStock.length > 0 ? inStock : priced).map(({ salePrice }) => salePrice);
  if (prices.length === 0) return { precio: 0, desde: false };
  return { precio: Math.min(...prices), desde: new Set(prices).size > 1 };
}
