/** Moves the keyboard through the cart: to the client, to the payment, to the charge. */
import { useEffect, useRef } from 'react';
import { useAltKeys } from '@/common/ui/hooks/use-alt-keys';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { needsLockerClient, needsMember } from './charge-guards';
import type { Checkout } from './use-checkout';

const focusFirstIn = (section: HTMLElement | null) =>
  section?.querySelector<HTMLElement>('button:enabled, input:enabled')?.focus();

export function useCartFocus({ items, client, payments }: Checkout) {
  const clientSection = useRef<HTMLElement>(null);
  const paymentSection = useRef<HTMLElement>(null);
  const chargeButton = useRef<HTMLButtonElement>(null);
  const focusPayment = () => focusFirstIn(paymentSection.current);
  const isEmpty = items.length === 0;

  // Alt+C may come while the first product is still being added. The Enter after it must not add a second one.
  const isPaymentWanted = useRef(false);
  useAltKeys({
    C() {
      if (!isEmpty) return focusPayment();
      if (!usePosCartStore.getState().isLoading) return;
      isPaymentWanted.current = true;
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    },
  });
  useEffect(() => {
    if (isPaymentWanted.current) focusFirstIn(paymentSection.current);
    isPaymentWanted.current = false;
  }, [isEmpty]);

  function focusNextStep(): void {
    if (!client && (needsMember(items) || needsLockerClient(items))) focusFirstIn(clientSection.current);
    else if (payments.lines.length === 0) focusPayment();
    else chargeButton.current?.focus();
  }

  return { clientSection, paymentSection, chargeButton, focusPayment, focusNextStep };
}
