/** The one discount of the sale being made. */
import { useMemo, useState } from 'react';
import type { Pesos } from '@/common/money/cents';
import { cartDiscountAmount, isLineEligibleFor } from '@/common/rules/sales/discount-rules';
import { type CartItem, discountLineOf } from '@/features/sales/cart/public/cart-item';
import type { CartDiscount, DiscountOperations } from '@/features/sales/discounts/public/cart-discount';
import type { DiscountInfo } from '@/features/sales/records/public/sale-request';
import type { DiscountSourceType } from '@main/powersync/tables/enums';

/**
 * The checks go from the most specific origin down. An `employee` id is tested before the last
 * line, which would take it for a coupon; there, a promotion with the id `promo` becomes `COUPON`,
 * and just the id `manual` on a discount that isn't a coupon gives `MANUAL`.
 */
function sourceTypeOf({ type, source, sourceId }: CartDiscount): DiscountSourceType {
  if (source === 'CORPORATE_AGREEMENT') return 'CORPORATE';
  if (source === 'LOYALTY_CONFIG') return 'LOYALTY';
  if (sourceId === 'employee') return 'EMPLOYEE';
  return type === 'COUPON' || sourceId !== 'manual' ? 'COUPON' : 'MANUAL';
}

/**
 * Coupons and loyalty carry the id of their source; the other three types are told by
 * `discountType`, plus a coupon code if there is one.
 */
function discountInfoOf(discount: CartDiscount): DiscountInfo {
  const discountType = sourceTypeOf(discount);
  const { sourceId, couponCode } = discount;
  return {
    discountType,
    ...(discountType === 'COUPON' && { discountId: sourceId }),
    ...(discountType === 'LOYALTY' && { loyaltyConfigId: sourceId }),
    ...(couponCode && { couponCode }),
  };
}

/** Priced anew whenever the cart changes. */
export function useAppliedDiscount(items: readonly CartItem[]) {
  const [applied, setApplied] = useState<CartDiscount | null>(null);
  // `eligibility` runs parallel to `items`, by index. Without a discount the amount is 0 and every
  // line counts as eligible.
  const { amount, eligibility } = useMemo(() => {
    const lines = items.map(discountLineOf);
    return {
      amount: (applied ? cartDiscountAmount(applied, lines) : 0) as Pesos,
      eligibility: lines.map((line) => !applied || isLineEligibleFor(line, applied).eligible),
    };
  }, [applied, items]);
  const operations: DiscountOperations = {
    onApplyDiscount: setApplied,
    onClearDiscount: () => setApplied(null),
    // Yields to a discount already in place, unlike `onApplyDiscount`, which replaces it.
    onPreselectLoyalty: (discount) => setApplied((current) => current ?? discount),
  };
  return {
    applied,
    amount,
    eligibility,
    info: applied && amount > 0 ? discountInfoOf(applied) : undefined,
    ...operations,
    /** Promotions and manual discounts hold for everybody. */
    forgetClient: () =>
      setApplied((current) => (current?.type === 'AUTOMATIC' && current.sourceId !== 'employee' ? current : null)),
  };
}
