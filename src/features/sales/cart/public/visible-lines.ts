/** Which lines of the stored cart still count. */
import { CART_LIFETIME_MS } from '@/common/rules/sales/cart-lifetime';
import type { CartItem } from './cart-item';
import { usePosCartStore } from './cart-store';

/** The time that ends the ids of such lines; a product's id has none. */
export const lineCreatedAt = ({ id }: Pick<CartItem, 'id'>) => Number(/-(\d{13})$/.exec(id)?.[1] ?? Number.NaN);

function isStaleCartLine(line: Pick<CartItem, 'id'>, lastCheckoutTime: number | null, now = Date.now()): boolean {
  const createdAt = lineCreatedAt(line);
  // A checkout to come was made before the computer's clock was put right, and says nothing about new lines.
  const isLeftOver = lastCheckoutTime !== null && lastCheckoutTime <= now && createdAt < lastCheckoutTime;
  return isLeftOver || createdAt < now - CART_LIFETIME_MS;
}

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

export const useVisibleLines = (): readonly CartItem[] => usePosCartStore((state) => sortLines(state).visible);
