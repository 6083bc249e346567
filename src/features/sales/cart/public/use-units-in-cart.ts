/** How much of a product the cart holds, for components that render only when that number changes. */
import { unitsInCart } from './cart-stock';
import { usePosCartStore } from './cart-store';
import { sortLines, visibleLines } from './visible-lines';

/** Of all these products together. */
export const useUnitsInCart = (productIds: readonly string[]): number =>
  usePosCartStore((state) => {
    const lines = sortLines(state).visible;
    return productIds.reduce((sum, id) => sum + unitsInCart(lines, id), 0);
  });

export const unitsInCartNow = (productId: string): number => unitsInCart(visibleLines(), productId);
