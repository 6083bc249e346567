/** A membership and the fees charged for it leave the cart together. */
import type { CartItem } from './public/cart-item';

const isFee = ({ itemType }: CartItem) => itemType === 'INSCRIPTION' || itemType === 'MAINTENANCE';

/** The ids to remove with the line, its own included. */
export function removeWithLinkedItems(line: CartItem, allLines: readonly CartItem[]): string[] {
  if (isFee(line)) return line.linkedItemId ? [line.id, line.linkedItemId] : [line.id];
  const memberships = allLines.filter(({ itemType }) => itemType === 'MEMBERSHIP');
  if (line.itemType !== 'MEMBERSHIP' || memberships.some(({ id }) => id !== line.id)) return [line.id];
  // It was the last membership, so that every fee that names one belongs to it or to one that is gone.
  return [line, ...allLines.filter((other) => isFee(other) && other.linkedItemId)].map(({ id }) => id);
}
