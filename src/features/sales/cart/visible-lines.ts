/** Which lines of the stored cart still count. */
import type { CartItem } from './public/cart-item';
import { usePosCartStore } from './public/cart-store';
import { isStaleCartLine } from './public/stale-lines';

interface StoredLines {
  items: CartItem[];
  lastCheckoutTime: number | null;
}

interface SortedLines extends StoredLines {
  visible: CartItem[];
  stale: CartItem[];
}

/** Always the same list, so that the page that watches the stale lines doesn't render at each change of the cart. */
const NO_LINES: CartItem[] = [];

let sorted: SortedLines | undefined;

/**
 * Decided once for each state of the cart, not by the clock: no line disappears while the cashier looks at it, and
 * every operation works on the lines shown.
 */
export function sortLines({ items, lastCheckoutTime }: StoredLines): SortedLines {
  if (sorted?.items !== items || sorted.lastCheckoutTime !== lastCheckoutTime) {
    const stale = items.filter((item) => isStaleCartLine(item, lastCheckoutTime));
    const visible = stale.length === 0 ? items : items.filter((item) => !stale.includes(item));
    sorted = { items, lastCheckoutTime, visible, stale: stale.length === 0 ? NO_LINES : stale };
  }
  return sorted;
}

/** Looks at the clock again. */
export function recheckLines(): void {
  sorted = undefined;
}

export const visibleLines = (): CartItem[] => sortLines(usePosCartStore.getState()).visible;
