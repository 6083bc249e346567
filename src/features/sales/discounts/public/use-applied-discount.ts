/**
 * The one discount of the sale being made. Only the choice is state: its amount is computed from the cart while
 * rendering, so that what is shown and what is charged can't differ.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { toCents } from '@/common/money/cents';
import {
  type CartDiscount,
  employeeDiscountCandidate,
  type EmployeeDiscountInfo,
  pricedFor,
} from '@/common/rules/discounts/cart-discount';
import { cartMembershipKey, isLineEligibleFor } from '@/common/rules/sales/discount-rules';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import type { DiscountedSale } from '../discounted-sale';
import { readPresentDiscount } from '../present-discount';
import { useCorporateBenefit } from '../use-corporate-benefit';
import { useDiscountOffers } from '../use-discount-offers';
import { useCorporateToast, useEmployeeToast } from '../use-offer-toasts';

const holdsForEverybody = ({ type, isPersonal }: CartDiscount) => type === 'AUTOMATIC' && !isPersonal;

/** The footprint stays as it was applied while its tier gives the same amount. */
function repriceCorporate(chosen: CartDiscount, now: CartDiscount | null): CartDiscount {
  if (!now) return { ...chosen, calculatedAmount: 0 };
  const isSameTier = now.corporateFootprint?.tierId === chosen.corporateFootprint?.tierId;
  return isSameTier && now.calculatedAmount === chosen.calculatedAmount ? chosen : now;
}

const CLIENT_CHANGED = 'cambió el cliente';
const CART_EMPTIED = 'el carrito quedó vacío';
const TILL_LEFT = 'saliste del punto de venta';

/** A discount that left by itself: the next total would be higher without the cashier knowing why. */
interface DroppedDiscount {
  discount: CartDiscount;
  /** Or the plans for which it can be given anew. */
  because: typeof CLIENT_CHANGED | typeof CART_EMPTIED | typeof TILL_LEFT | { plansKey: string };
}

function droppedText({ discount, because }: DroppedDiscount): string {
  if (typeof because === 'string') return `Se quitó el descuento «${discount.name}»: ${because}.`;
  return discount.type === 'LOYALTY'
    ? 'Cambiaron las membresías del carrito: se volvió a calcular el descuento de lealtad.'
    : 'Cambiaron las membresías del carrito: vuelve a aplicar el descuento.';
}

export function useAppliedDiscount(sale: DiscountedSale) {
  const { lines, client, branchId, isSettled, disabled } = sale;
  const { userId, memberId } = client ?? {};
  const { gymId } = useGymContext();
  const zone = useGymTimeZone();
  const [chosen, setChosen] = useState<CartDiscount | null>(null);
  const [employeeInfo, setEmployeeInfo] = useState<EmployeeDiscountInfo | null>(null);
  const [dropped, setDropped] = useState<DroppedDiscount | null>(null);
  const drop = (discount: CartDiscount, because: DroppedDiscount['because']) => {
    setChosen(null);
    setDropped({ discount, because });
  };

  const plansKey = cartMembershipKey(lines);
  // A line may leave only to make way for another: while the client stays, so does the discount.
  const isEmpty = lines.length === 0;
  // The client also changes without the client field: with a hand-off, or with a line that names its own.
  const [grantedTo, setGrantedTo] = useState(userId);
  if (grantedTo !== userId) {
    setGrantedTo(userId);
    setEmployeeInfo(null);
    if (chosen && (isEmpty || !holdsForEverybody(chosen))) drop(chosen, CLIENT_CHANGED);
  } else if (chosen && isEmpty) {
    // Nobody's cart any more: the discount would reach the next customer unseen.
    if (!userId) drop(chosen, CART_EMPTIED);
  } else if (chosen?.planesDelCarrito !== undefined && chosen.planesDelCarrito !== plansKey) drop(chosen, { plansKey });

  const corporate = useCorporateBenefit(memberId, lines, branchId, chosen?.corporateFootprint?.tierId);
  const applied = useMemo(
    () =>
      chosen && (chosen.corporateFootprint ? repriceCorporate(chosen, corporate.candidate) : pricedFor(lines, chosen)),
    [chosen, corporate.candidate, lines],
  );
  // An empty cart asks nothing about its client: the next one asks anew.
  const gathered = useDiscountOffers(isEmpty ? { ...sale, client: null } : sale, corporate.candidate);
  const isLoadingOffers = gathered.isLoading || corporate.isLoading;
  const eligibility = useMemo(
    () => lines.map((line) => !chosen || isLineEligibleFor(line, chosen).eligible),
    [chosen, lines],
  );

  // These effects must have run when the last one proposes a loyalty discount.
  const preselectedFor = useRef(new Set<string>());
  useLayoutEffect(() => preselectedFor.current.clear(), [memberId]);
  // The member's level is looked up again for the lines that come next.
  const isLevelOutdated = isEmpty && chosen?.type === 'LOYALTY';
  useLayoutEffect(() => {
    if (isLevelOutdated) preselectedFor.current.clear();
  }, [isLevelOutdated]);
  useLayoutEffect(() => {
    if (!dropped) return;
    const { discount, because } = dropped;
    if (discount.type === 'LOYALTY' && typeof because === 'object') preselectedFor.current.delete(because.plansKey);
    toast.info(droppedText(dropped));
  }, [dropped]);

  // The cart and its client wait for the cashier. So does a loyalty discount, which the till applies again by itself.
  const tellLeft = useStableCallback(() => {
    if (chosen && chosen.type !== 'LOYALTY' && !isEmpty && !disabled)
      toast.info(droppedText({ discount: chosen, because: TILL_LEFT }));
  });
  useEffect(() => tellLeft, [tellLeft]);

  const amount = applied?.calculatedAmount ?? 0;
  const [timesTold, setTimesTold] = useState(0);
  // An agreement's amount can change by itself: the cashier has seen the one that came with their own last step.
  // eslint-disable-next-line react/exhaustive-deps -- the amount itself is no such step
  const seenAmount = useMemo(() => amount, [lines, chosen, timesTold]);

  /**
   * For the charge: what to tell the cashier when the discount has changed since they saw what it takes off. It is replaced
   * at the same time. What can't be read is charged as it is known.
   */
  const changedRefusal = useStableCallback(async () => {
    if (!chosen || !applied) return null;
    const verdict = await readPresentDiscount(applied, { lines, client, branchId, zone, gymId }).catch((error) => {
      console.error('No se pudo comprobar el descuento:', error);
      return applied;
    });
    const now = typeof verdict === 'string' ? null : verdict;
    const amountNow = now?.calculatedAmount ?? 0;
    if (toCents(amountNow) === toCents(seenAmount)) return null;
    if (now !== applied) setChosen(now);
    // Or its card would offer it again.
    if (!now && applied.sourceId === 'employee') setEmployeeInfo({ isEmployee: true });
    const nowText = amountNow > 0 ? `ahora descuenta ${cartMoney(amountNow)}` : 'ya no descuenta nada';
    setTimesTold((times) => times + 1);
    return {
      text: typeof verdict === 'string' ? `Se quitó «${applied.name}». ${verdict}.` : `«${applied.name}» ${nowText}.`,
      hasNewTotal: true,
    };
  });

  /** Replaces the discount before. A toast's button can still be pressed during the charge. */
  const onApplyDiscount = useStableCallback((discount: CartDiscount) => {
    if (disabled) return;
    if (discount.type === 'LOYALTY') preselectedFor.current.add(plansKey);
    setChosen(discount);
  });

  /** Once for each set of plans, so that a loyalty discount that the cashier removed stays removed. */
  const preselectLoyalty = useStableCallback((discount: CartDiscount) => {
    if (!memberId || preselectedFor.current.has(plansKey)) return;
    preselectedFor.current.add(plansKey);
    setChosen(discount);
    toast.success(`Se aplicó el descuento de lealtad: −$${discount.calculatedAmount.toFixed(0)}`, {
      description: discount.description,
    });
  });

  // Only with every offer known: one that is still being read may give more.
  const isComplete = !isEmpty && !isLoadingOffers && isSettled && !disabled;
  // A level that is applied already makes way for the member's present one when the cart was empty in between.
  const proposed =
    applied?.type === 'LOYALTY'
      ? gathered.offers.find(({ type }) => type === 'LOYALTY')
      : !applied && gathered.offers[0];
  const level = isComplete && proposed && proposed.type === 'LOYALTY' ? proposed : null;
  // Before the sale can be charged without it.
  useLayoutEffect(() => {
    if (level) preselectLoyalty(level);
  }, [level, preselectLoyalty]);

  const staffDiscount = useMemo(
    () => employeeInfo && employeeDiscountCandidate(employeeInfo, lines),
    [employeeInfo, lines],
  );
  function onApplyEmployeeDiscount(): void {
    if (staffDiscount) onApplyDiscount(staffDiscount);
    else toast.info('El descuento de empleado no aplica a lo que hay en el carrito.');
  }

  const isCorporateOffered = isSettled && !disabled && chosen?.type !== 'CORPORATE';
  useCorporateToast(memberId, isCorporateOffered ? corporate.candidate : null, onApplyDiscount);
  useEmployeeToast(employeeInfo, staffDiscount !== null, onApplyEmployeeDiscount);

  return {
    sale,
    offers: gathered.offers,
    isLoadingOffers,
    /** A read without which offers may be missing. */
    failedRead: gathered.failedRead ?? (corporate.error ? corporate : undefined),
    /** False while a loyalty discount may still be applied by itself. */
    isLevelKnown: memberId === undefined || !isLoadingOffers,
    /** Priced for the cart as it is; it stays applied when its amount falls to 0. */
    applied,
    /** Whether it may reduce each line. */
    eligibility,
    corporate,
    employeeInfo,
    setEmployeeInfo,
    isStaffDiscountForCart: staffDiscount !== null,
    onApplyDiscount,
    onApplyEmployeeDiscount,
    changedRefusal,
    onClearDiscount: () => setChosen(null),
    /** Call it together with a change of the client that must leave the discount as it is. */
    keepFor: setGrantedTo,
  };
}

export type AppliedDiscount = ReturnType<typeof useAppliedDiscount>;
