/**
 * Whom the sale is for. The cart keeps them while its cashier is on other pages: their plan must not go to whose locker or
 * class place came into the cart meanwhile.
 */
import { useLayoutEffect, useMemo, useState } from 'react';
import type { PreselectedMember } from '@/common/pos-hand-off';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { type CartClient, usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { clientOfHandOff, clientOfLines } from './client';

interface Cart {
  /** None until it is sure that nobody has paid them. */
  items: readonly CartItem[];
  preselectedMember: PreselectedMember | null;
  isCharging: boolean;
}

export function useCartClient({ items, preselectedMember, isCharging }: Cart) {
  const [chosen, setChosen] = useState<CartClient | null>(null);
  const [isOpening, setIsOpening] = useState(true);
  /** The lines from which the cashier removed the client, to choose another: until they change they name nobody. */
  const [removedFrom, setRemovedFrom] = useState<readonly CartItem[] | null>(null);
  const handedOver = useMemo(() => preselectedMember && clientOfHandOff(preselectedMember), [preselectedMember]);
  // Whoever is chosen in the field takes the place of the member handed over before.
  const client: CartClient | null = handedOver ?? chosen;

  if (items.length === 0) {
    if (chosen?.isOfLine) setChosen(null);
  } else if (isOpening) {
    // The charge may be that of the same cart, begun before the cashier left the till and came back.
    if (!isCharging) {
      setIsOpening(false);
      setChosen(usePosCartStore.getState().client);
    }
  } else if (!client && items !== removedFrom) {
    const named = clientOfLines(items);
    if (named) setChosen({ ...named, isOfLine: true });
  }

  const isShown = items.length > 0 && !isOpening;
  useLayoutEffect(() => {
    if (isShown) usePosCartStore.setState({ client });
  }, [isShown, items, client]);

  function setClient(next: CartClient | null): void {
    setChosen(next);
    setRemovedFrom(next ? null : items);
  }

  return { client, setClient };
}
