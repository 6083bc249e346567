/** The cart as the sales screen shows and changes it. */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo, useState } from 'react';
import { sumMoney } from '@/common/money/cents';
import type { PosHandOffs } from '@/common/pos-hand-off';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { addProduct, knownRegime, type ProductForSale } from '../add-product';
import { clearCart, freeStalePlaces, removeFromCart, setCartItems, updateQuantity } from '../change-cart';
import { forgetChargedCart } from '../charged-cart';
import { recheckLines, sortLines } from '../visible-lines';
import type { CartItem } from './cart-item';
import { usePosCartStore } from './cart-store';

export type { ProductForSale } from '../add-product';

export type PosCart = ReturnType<typeof usePosCart>;

export type CartOperations = ReturnType<typeof useCartOperations>;

/** The same functions from render to render, for whoever changes the cart without showing it. */
export function useCartOperations() {
  const cache = useQueryClient();
  const regime = useLatestRef(useBranchTaxRegime(useGymContext().branchId));
  return useMemo(
    () => ({
      setCartItems,
      updateQuantity,
      /** One unit; false when it wasn't added. */
      addToCart: (product: ProductForSale) => addProduct(product, () => regime.current),
      /** Waits for the branch's taxes; null when they don't come, which the cashier is told. */
      taxRegime: () => knownRegime(() => regime.current),
      removeFromCart: (lineId: string) => void removeFromCart(lineId, cache),
      clearCart: () => clearCart(cache),
    }),
    [cache, regime],
  );
}

/**
 * What passes while a product is added stands in the store (`isLoading`, `recentlyAdded`), so that only the components that
 * show it render again.
 */
export function usePosCart() {
  const cartItems = usePosCartStore((state) => sortLines(state).visible);
  return {
    ...useCartOperations(),
    cartItems,
    cartTotal: sumMoney(cartItems.map(({ total }) => total)),
    cartCount: cartItems.reduce((count, { quantity }) => count + quantity, 0),
  };
}

function restoredText(items: readonly CartItem[]): string {
  const lines = (...types: CartItem['itemType'][]) => items.filter(({ itemType }) => types.includes(itemType));
  const counts: [number, string][] = [
    [lines('PRODUCT', 'SERVICE').reduce((sum, { quantity }) => sum + quantity, 0), 'producto(s)'],
    [lines('LOCKER_RENTAL').length, 'casillero(s)'],
    [lines('CLASS_ENROLLMENT').length, 'clase(s)'],
    [lines('APPOINTMENT').length, 'cita(s)'],
  ];
  return counts.flatMap(([count, name]) => (count > 0 ? `${count} ${name}` : [])).join(', ');
}

/** For the sales screen alone: says what an earlier cart left, and gives back what nobody charged in time. */
export function useCartUpkeep(): void {
  const cache = useQueryClient();
  useState(recheckLines);
  const [isChecked, setIsChecked] = useState(false);
  const stale = usePosCartStore((state) => sortLines(state).stale);
  useEffect(() => {
    const isSilent = sessionStorage.getItem('pos_silent_entry' satisfies keyof PosHandOffs) === '1';
    const text = restoredText(usePosCartStore.getState().items);
    void forgetChargedCart().then((wasCharged) => {
      setIsChecked(true);
      if (text && !isSilent && !wasCharged) toast.success(`Carrito restaurado: ${text}`, { duration: 4000 });
    });
  }, []);
  // A class place that was paid is nobody's to give back.
  useEffect(() => void (isChecked && freeStalePlaces(stale, cache)), [isChecked, stale, cache]);
}
