/** The cart as the sales screen shows and changes it. */
import { useEffect, useMemo, useState } from 'react';
import { sumMoney } from '@/common/money/cents';
import { useGymContext } from '@/common/session/use-gym-context';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { addProduct, addService, type ProductForSale } from '../add-lines';
import type { CartItem } from './cart-item';
import { usePosCartStore } from './cart-store';
import { clearCart, freeStalePlaces, removeFromCart, setCartItems, updateQuantity } from './change-cart';
import { useChargeInProgress } from './use-charge-runner';
import { recheckLines, sortLines } from './visible-lines';

export type { ProductForSale } from '../add-lines';

export type PosCart = ReturnType<typeof usePosCart>;

export type CartOperations = ReturnType<typeof useCartOperations>;

/** The same functions from render to render, for whoever changes the cart without showing it. */
export function useCartOperations() {
  const regime = useLatestRef(useBranchTaxRegime(useGymContext().branchId));
  return useMemo(
    () => ({
      setCartItems,
      updateQuantity,
      /** One unit; false when it wasn't added. */
      addToCart: (product: ProductForSale) => addProduct(product, () => regime.current),
      /** A line with the branch's tax; making it may reserve what it sells. False when it wasn't added. */
      addService: (make: (taxRate: number) => CartItem | Promise<CartItem>) => addService(make, () => regime.current),
      removeFromCart: (lineId: string) => void removeFromCart(lineId),
      clearCart,
    }),
    [regime],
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

/** For the sales screen alone: gives back what nobody charged in time, once `isChecked` that it wasn't. */
export function useStalePlaces(isChecked: boolean): void {
  useState(recheckLines);
  const stale = usePosCartStore((state) => sortLines(state).stale);
  // A line may grow old during its own charge.
  const isIdle = !useChargeInProgress() && isChecked;
  useEffect(() => void (isIdle && freeStalePlaces(stale)), [isIdle, stale]);
}
