/**
 * Every change of the cart, from the till and from other screens, and when it is refused:
 *
 * - While a charge runs, nothing comes in, changes or leaves. Each function asks `isCartLockedDuringCharge`, which tells
 *   the cashier. The charge itself empties the cart, with `clearAfterCheckout`.
 * - A product added again counts up; each membership has a line of its own. There is one line for a locker, a class place
 *   or an appointment. A membership and the fees charged for it leave together.
 * - Whatever must be reserved on the server for a line is reserved in `addMadeLine`. A line that leaves unpaid gives it back
 *   (`reservations.ts`), and who cancels it elsewhere takes its line out, with `cancelWithLine`. The server frees an unpaid
 *   locker by itself, but not a class place: its line stays in the store, hidden, until the place could be given back.
 */
import type { Pesos } from '@/common/money/cents';
import { toast } from '@/common/ui/feedback/toast';
import { giveBack, reservationOf } from '../reservations';
import { type CartItem, expired, holdsPlace, isSingle, withQuantity } from './cart-item';
import { outOfStockText } from './cart-stock';
import { usePosCartStore } from './cart-store';
import { isChargeInProgress } from './charge-lock';
import { membershipSalesAround } from './membership-sales';
import { lineCreatedAt, recheckLines, sortLines, visibleLines } from './visible-lines';

/** Says why when it refuses. */
export function isCartLockedDuringCharge(): boolean {
  if (isChargeInProgress())
    toast.info('Espera a que termine el cobro: el carrito no cambia mientras se cobra.', {
      id: 'carrito-quieto-mientras-se-cobra',
    });
  return isChargeInProgress();
}

/** The hidden lines go with the last visible one, except those that hold a place. */
function storeLines(visible: readonly CartItem[], hidden: readonly CartItem[]): void {
  usePosCartStore.setState({ items: [...(visible.length > 0 ? hidden : hidden.filter(holdsPlace)), ...visible] });
}

/** The new lines, or what becomes of those that the cashier sees. */
type CartChange = CartItem[] | ((visible: CartItem[]) => CartItem[]);

/** False when refused. An empty list passes even during a charge. */
export function setCartItems(change: CartChange): boolean {
  const { visible, stale } = sortLines(usePosCartStore.getState());
  const lines = typeof change === 'function' ? change(visible) : change;
  if (lines.length > 0 && isCartLockedDuringCharge()) return false;
  storeLines(lines, stale);
  return true;
}

/** The locker, place or appointment that can be sold only once. */
const soldOnce = ({ lockerData, classEnrollmentData, appointmentData }: CartItem): string | null =>
  lockerData?.lockerId ?? classEnrollmentData?.enrollmentId ?? appointmentData?.appointmentId ?? null;

function changeLine(changed: string, changes: Partial<CartItem>): void {
  usePosCartStore.setState(({ items }) => ({
    items: items.map((line) => (line.id === changed ? { ...line, ...changes } : line)),
  }));
}

async function keepKnownSales(line: CartItem): Promise<void> {
  try {
    changeLine(line.id, { knownSales: await membershipSalesAround(line) });
  } catch (error) {
    console.error('No se pudieron leer las renovaciones del día:', error);
  }
}

/** For a price that changed elsewhere. The charge itself calls it, before it asks for the new total. */
export const changePrice = (line: CartItem, price: Pesos): void =>
  changeLine(line.id, withQuantity({ ...line, price, basePrice: price }, line.quantity));

/** False when refused. A line for the same locker, place or appointment makes way for the new one. */
export function addItem(added: CartItem): boolean {
  if (isCartLockedDuringCharge()) return false;
  recheckLines();
  const { visible, stale } = sortLines(usePosCartStore.getState());
  // A new cart, which isn't for who left the last one. The till keeps whom it shows.
  if (visible.length === 0) usePosCartStore.setState({ client: null });
  const stays = (line: CartItem) => soldOnce(added) === null || soldOnce(line) !== soldOnce(added);
  const lines = visible.filter(stays);
  const isCounted = !isSingle(added) && lines.some(({ id }) => id === added.id);
  const countUp = (line: CartItem) => (line.id === added.id ? withQuantity(line, line.quantity + 1) : line);
  storeLines(isCounted ? lines.map(countUp) : [...lines, added], stale.filter(stays));
  if (added.itemType === 'MEMBERSHIP') void keepKnownSales(added);
  return true;
}

/**
 * For a line whose making reserves something on the server: nothing is reserved for a cart that takes no lines, and what a
 * charge that began meanwhile keeps out is given back. False when refused, which the cashier is told; throws what `make` throws.
 */
export async function addMadeLine(make: () => CartItem | Promise<CartItem>): Promise<boolean> {
  if (isCartLockedDuringCharge()) return false;
  const line = await make();
  if (addItem(line)) return true;
  const refused = reservationOf(line)?.refused;
  if (!refused) return false;
  const isFree = (await giveBack(line, 'Not added to cart')) === null;
  if (!isFree) keepHidden(line);
  toast.error(refused.text, { description: isFree ? refused.freed : refused.held });
  return false;
}

export function updateQuantity(lineId: string, quantity: number, stockLimit = Infinity): void {
  if (isCartLockedDuringCharge()) return;
  if (quantity < 1) toast.warning('La cantidad mínima es 1');
  else if (quantity > stockLimit) toast.error(outOfStockText(stockLimit));
  else
    setCartItems((lines) =>
      lines.map((line) => (line.id === lineId && !isSingle(line) ? withQuantity(line, quantity) : line)),
    );
}

const isFee = ({ itemType }: CartItem) => itemType === 'INSCRIPTION' || itemType === 'MAINTENANCE';

/** The ids to remove with the line, its own included. */
function removeWithLinkedItems(line: CartItem, allLines: readonly CartItem[]): string[] {
  if (isFee(line)) return line.linkedItemId ? [line.id, line.linkedItemId] : [line.id];
  const memberships = allLines.filter(({ itemType }) => itemType === 'MEMBERSHIP');
  if (line.itemType !== 'MEMBERSHIP' || memberships.some(({ id }) => id !== line.id)) return [line.id];
  // It was the last membership, so that every fee that names one belongs to it or to one that is gone.
  return [line, ...allLines.filter((other) => isFee(other) && other.linkedItemId)].map(({ id }) => id);
}

/** With the lines tied to it. Returns how many the cashier saw leave. */
function removeItem(line: CartItem): number {
  const { visible, stale } = sortLines(usePosCartStore.getState());
  const ids = removeWithLinkedItems(line, visible);
  const stays = ({ id }: CartItem) => !ids.includes(id);
  const left = visible.filter(stays);
  storeLines(left, stale.filter(stays));
  return visible.length - left.length;
}

/** Unless it is there already. */
const putBack = (line: CartItem) =>
  usePosCartStore.setState(({ items }) => (items.some(({ id }) => id === line.id) ? {} : { items: [...items, line] }));

function keepHidden(line: CartItem): void {
  if (holdsPlace(line)) putBack(expired(line));
}

export async function removeFromCart(lineId: string): Promise<void> {
  if (isCartLockedDuringCharge()) return;
  const line = visibleLines().find(({ id }) => id === lineId);
  if (!line) return;
  const removed = removeItem(line);
  toast.info(removed > 1 ? `${removed} productos eliminados del carrito` : 'Producto eliminado del carrito');

  const failure = await giveBack(line, 'Removed from cart');
  if (failure === null) return;
  // What is still held must still be paid or given back. A charge that runs by now doesn't include it.
  putBack(line);
  toast.error(failure);
}

export function clearCart(): void {
  if (isCartLockedDuringCharge()) return;
  const lines = visibleLines();
  setCartItems([]);
  usePosCartStore.setState({ preselectedMemberId: null, client: null, recentlyAdded: null });
  toast.info('Carrito vaciado');
  for (const line of lines) void giveBack(line, 'Cart cleared').then((failure) => failure !== null && keepHidden(line));
}

/**
 * Ends a charge, which still holds the lock. A class place that wasn't among the `charged` lines remains to be given back,
 * and what was added after `chargedAt` to be charged.
 */
export function clearAfterCheckout(charged: readonly CartItem[], chargedAt = Date.now()): void {
  const isCharged = ({ id }: CartItem) => charged.some((line) => line.id === id);
  usePosCartStore.setState(({ items }) => ({
    items: items.filter((line) => !isCharged(line) && (holdsPlace(line) || lineCreatedAt(line) > chargedAt)),
    preselectedMemberId: null,
    client: null,
    recentlyAdded: null,
    lastCheckoutTime: chargedAt,
  }));
}

/**
 * For screens that cancel a locker, a class place or an appointment by its id: its line, which nobody should pay any more,
 * leaves the cart too. False, with nothing cancelled, while it is being charged.
 */
export async function cancelWithLine(id: string, cancel: () => Promise<unknown>): Promise<boolean> {
  const find = () => usePosCartStore.getState().items.find((line) => soldOnce(line) === id);
  if (find() && isCartLockedDuringCharge()) return false;
  await cancel();
  const line = find();
  if (line && !isCartLockedDuringCharge()) removeItem(line);
  return true;
}

const expiring = new Set<string>();

/** Class places of lines that nobody charged in time go back to the class; one that can't is tried again later. */
export async function freeStalePlaces(stale: readonly CartItem[]): Promise<void> {
  const places = stale.filter((line) => holdsPlace(line) && !expiring.has(line.id));
  await Promise.all(
    places.map(async (line) => {
      expiring.add(line.id);
      const failure = await giveBack(line, 'Expirado en carrito');
      expiring.delete(line.id);
      if (failure !== null) return console.error('Error cancelling enrollment:', failure);
      usePosCartStore.setState(({ items }) => ({ items: items.filter(({ id }) => id !== line.id) }));
    }),
  );
}
