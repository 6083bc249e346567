/** Lines that nobody charged in time. */
import type { CartItem } from './cart-item';

/** Lines made for one moment (a visit, a locker, a class place) lose their meaning when nobody charges them. */
const LIFETIME_MS = 30 * 60_000;

/** The time that ends the ids of such lines; a product's id has none. */
export const lineCreatedAt = ({ id }: Pick<CartItem, 'id'>) => Number(/-(\d{13})$/.exec(id)?.[1] ?? Number.NaN);

export function isStaleCartLine(line: Pick<CartItem, 'id'>, lastCheckoutTime: number | null): boolean {
  const createdAt = lineCreatedAt(line);
  const now = Date.now();
  // A checkout to come was made before the computer's clock was put right, and says nothing about new lines.
  const isLeftOver = lastCheckoutTime !== null && lastCheckoutTime <= now && createdAt < lastCheckoutTime;
  return isLeftOver || createdAt < now - LIFETIME_MS;
}
