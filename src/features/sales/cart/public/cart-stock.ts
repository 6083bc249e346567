/** How many pieces of a product are left beside those in the cart. */
import type { Product } from '@main/powersync/tables/row-types';
import type { CartItem } from './cart-item';
import { visibleLines } from './visible-lines';

export const unitsInCart = (lines: readonly CartItem[], productId: string): number =>
  lines.find(({ id }) => id === productId)?.quantity ?? 0;

/** Whether one more unit is more than there are. */
export const exceedsStock = ({ id, currentStock }: Pick<Product, 'id' | 'currentStock'>): boolean =>
  unitsInCart(visibleLines(), id) + 1 > currentStock;

export const outOfStockText = (units: number, name?: string): string =>
  `Stock insuficiente${name === undefined ? '' : ` para "${name}"`}. Solo hay ${units} unidades disponibles.`;
