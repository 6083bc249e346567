/** Changes of the cart by the cashier: each is refused with a notice while a charge runs. */
import type { QueryClient } from '@tanstack/react-query';
import { toast } from '@/common/ui/feedback/toast';
import { reservationOf } from './free-reservation';
import { removeWithLinkedItems } from './linked-lines';
import { type CartItem, withQuantity } from './public/cart-item';
import { outOfStockText } from './public/cart-stock';
import { usePosCartStore } from './public/cart-store';
import { isCartLockedDuringCharge } from './public/charge-lock';
import { sortLines, visibleLines } from './visible-lines';

/** The new lines, or what becomes of those that the cashier sees. */
export type CartChange = CartItem[] | ((visible: CartItem[]) => CartItem[]);

/** False when refused. An empty list passes even during a charge: that is how a charge ends. */
export function setCartItems(change: CartChange): boolean {
  const { visible, stale } = sortLines(usePosCartStore.getState());
  const lines = typeof change === 'function' ? change(visible) : change;
  if (lines.length > 0 && isCartLockedDuringCharge()) return false;
  usePosCartStore.getState().setItems(lines.length > 0 ? [...stale, ...lines] : []);
  return true;
}

export function updateQuantity(lineId: string, quantity: number, stockLimit = Infinity): void {
  if (isCartLockedDuringCharge()) return;
  if (quantity < 1) toast.warning('La cantidad mínima es 1');
  else if (quantity > stockLimit) toast.error(outOfStockText(stockLimit));
  else setCartItems((lines) => lines.map((line) => (line.id === lineId ? withQuantity(line, quantity) : line)));
}

/** Gives back what the line holds; the text of a failure, or null. */
async function free(line: CartItem, reason: string, cache: QueryClient): Promise<string | null> {
  const reservation = reservationOf(line);
  if (!reservation) return null;
  const answer = await reservation.free(reason);
  if (!answer.success) return reservation.failureText(answer.error.message);
  for (const key of reservation.keys) void cache.invalidateQueries({ queryKey: [key] });
  return null;
}

/** With the lines tied to it. */
export async function removeFromCart(lineId: string, cache: QueryClient): Promise<void> {
  if (isCartLockedDuringCharge()) return;
  const lines = visibleLines();
  const line = lines.find(({ id }) => id === lineId);
  if (!line) return;
  const ids = removeWithLinkedItems(line, lines);
  const left = lines.filter(({ id }) => !ids.includes(id));
  setCartItems(left);
  const removed = lines.length - left.length;
  toast.info(removed > 1 ? `${removed} productos eliminados del carrito` : 'Producto eliminado del carrito');

  const failure = await free(line, 'Removed from cart', cache);
  if (failure === null) return;
  // What is still held must still be paid or given back.
  usePosCartStore.getState().setItems((items) => (items.some(({ id }) => id === line.id) ? items : [...items, line]));
  toast.error(failure);
}

export function clearCart(cache: QueryClient): void {
  if (isCartLockedDuringCharge()) return;
  const { visible, stale } = sortLines(usePosCartStore.getState());
  usePosCartStore.setState({ items: stale, recentlyAdded: null });
  toast.info('Carrito vaciado');
  for (const line of visible)
    void free(line, 'Cart cleared', cache).then((failure) => {
      if (failure !== null && line.classEnrollmentData) usePosCartStore.getState().setItems(withExpired(line));
    });
}

/** Hidden, so that its class place is given back later, as that of any line that nobody charged in time. */
const withExpired = (line: CartItem) => (items: CartItem[]) => [
  ...items,
  { ...line, id: line.id.replace(/\d{13}$/, '0'.repeat(13)) },
];

const expiring = new Set<string>();

/** Class places of lines that nobody charged in time go back to the class; one that can't is tried again later. */
export async function freeStalePlaces(stale: readonly CartItem[], cache: QueryClient): Promise<void> {
  const places = stale.filter((line) => line.classEnrollmentData?.enrollmentId && !expiring.has(line.id));
  await Promise.all(
    places.map(async (line) => {
      expiring.add(line.id);
      const failure = await free(line, 'Expirado en carrito', cache);
      expiring.delete(line.id);
      if (failure === null) usePosCartStore.getState().setItems((items) => items.filter(({ id }) => id !== line.id));
      else console.error('Error cancelling enrollment:', failure);
    }),
  );
}
