/**
 * The one discount of the sale being made. Only the choice is state: its amount is computed from the cart while
 * rendering, so that what is shown and what is charged can't differ.
 */
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import {
  type CartDiscount,
  employeeDiscountCandidate,
  type EmployeeDiscountInfo,
  pricedFor,
} from '@/common/rules/discounts/cart-discount';
import { cartMembershipKey, isLineEligibleFor } from '@/common/rules/sales/discount-rules';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { DiscountedSale } from '../discounted-sale';
import { useCorporateBenefit } from '../use-corporate-benefit';
import { useCorporateToast, useEmployeeToast } from '../use-offer-toasts';

const holdsForEverybody = ({ type, isPersonal }: CartDiscount) => type === 'AUTOMATIC' && !isPersonal;

/** The footprint stays as it was applied while its tier gives the same amount. */
function repriceCorporate(chosen: CartDiscount, now: CartDiscount | null): CartDiscount {
  if (!now) return { ...chosen, calculatedAmount: 0 };
  const isSameTier = now.corporateFootprint?.tierId === chosen.corporateFootprint?.tierId;
  return isSameTier && now.calculatedAmount === chosen.calculatedAmount ? chosen : now;
}

export function useAppliedDiscount(sale: DiscountedSale) {
  const { lines, client, branchId, isSettled, disabled } = sale;
  const { userId, memberId } = client ?? {};
  const [chosen, setChosen] = useState<CartDiscount | null>(null);
  const [employeeInfo, setEmployeeInfo] = useState<EmployeeDiscountInfo | null>(null);

  // The client also changes without the client field: with a hand-off, or with a line that names its own.
  const [grantedTo, setGrantedTo] = useState(userId);
  if (grantedTo !== userId) {
    setGrantedTo(userId);
    setEmployeeInfo(null);
    if (chosen && !holdsForEverybody(chosen)) setChosen(null);
  }

  const plansKey = cartMembershipKey(lines);
  const [outdated, setOutdated] = useState<{ discount: CartDiscount; plansKey: string } | null>(null);
  // The panel isn't shown on an empty cart: the discount of an abandoned one would reach the next customer unseen.
  const isEmpty = lines.length === 0;
  if (chosen && isEmpty) setChosen(null);
  else if (chosen?.planesDelCarrito !== undefined && chosen.planesDelCarrito !== plansKey) {
    setChosen(null);
    setOutdated({ discount: chosen, plansKey });
  }

  const corporate = useCorporateBenefit(memberId, lines, branchId, chosen?.corporateFootprint?.tierId);
  const applied = useMemo(
    () =>
      chosen && (chosen.corporateFootprint ? repriceCorporate(chosen, corporate.candidate) : pricedFor(lines, chosen)),
    [chosen, corporate.candidate, lines],
  );
  const eligibility = useMemo(
    () => lines.map((line) => !chosen || isLineEligibleFor(line, chosen).eligible),
    [chosen, lines],
  );

  // Layout effects: they must have run when the panel's own effect proposes a loyalty discount.
  const preselectedFor = useRef(new Set<string>());
  useLayoutEffect(() => preselectedFor.current.clear(), [memberId, isEmpty]);
  useLayoutEffect(() => {
    if (!outdated) return;
    const isLoyalty = outdated.discount.type === 'LOYALTY';
    if (isLoyalty) preselectedFor.current.delete(outdated.plansKey);
    toast.info(
      isLoyalty
        ? 'Cambiaron las membresías del carrito: se volvió a calcular el descuento de lealtad.'
        : 'Cambiaron las membresías del carrito: vuelve a aplicar el descuento.',
    );
  }, [outdated]);

  /** Replaces the discount before. A toast's button can still be pressed during the charge. */
  const onApplyDiscount = useStableCallback((discount: CartDiscount) => {
    if (!disabled) setChosen(discount);
  });

  /** Once for each set of plans, so that a loyalty discount that the cashier removed stays removed. */
  const onPreselectLoyalty = useStableCallback((discount: CartDiscount) => {
    if (!memberId || preselectedFor.current.has(plansKey)) return;
    preselectedFor.current.add(plansKey);
    setChosen(discount);
    toast.success(`Se aplicó el descuento de lealtad: −$${discount.calculatedAmount.toFixed(0)}`, {
      description: discount.description,
    });
  });

  function onApplyEmployeeDiscount(): void {
    const candidate = employeeInfo && employeeDiscountCandidate(employeeInfo, lines);
    if (candidate) onApplyDiscount(candidate);
    else toast.info('El descuento de empleado no aplica a lo que hay en el carrito.');
  }

  const isCorporateOffered = isSettled && !disabled && chosen?.type !== 'CORPORATE';
  useCorporateToast(memberId, isCorporateOffered ? corporate.candidate : null, onApplyDiscount);
  useEmployeeToast(employeeInfo, onApplyEmployeeDiscount);

  return {
    sale,
    /** Priced for the cart as it is; it stays applied when its amount falls to 0. */
    applied,
    /** Whether it may reduce each line. */
    eligibility,
    corporate,
    employeeInfo,
    setEmployeeInfo,
    onApplyDiscount,
    onApplyEmployeeDiscount,
    onPreselectLoyalty,
    onClearDiscount: () => setChosen(null),
    /** Call it together with a change of the client that must leave the discount as it is. */
    keepFor: setGrantedTo,
  };
}

export type AppliedDiscount = ReturnType<typeof useAppliedDiscount>;
