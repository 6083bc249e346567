/** The one discount that a sale may carry, and what the sales screen lets its panel do with it. */
import type { Pesos } from '@/common/money/cents';
import type { DiscountTerms } from '@/common/rules/sales/discount-rules';

export interface CartDiscount extends DiscountTerms {
  /** Made of its source and that source's id, or of the time for a manual or employee discount. */
  id: string;
  type: 'AUTOMATIC' | 'COUPON' | 'LOYALTY' | 'CORPORATE';
  source: 'DISCOUNTS' | 'LOYALTY_CONFIG' | 'CORPORATE_AGREEMENT';
  /** The row it comes from, or "manual" or "employee". */
  sourceId: string;
  name: string;
  description: string | null;
  /** What it takes off the cart as it was when the discount was priced. */
  calculatedAmount: Pesos;
  priority: number;
  couponCode?: string;
  /** The plans in the cart for which it holds; absent where it doesn't depend on them. */
  planesDelCarrito?: string;
}

/** Applying a discount replaces the one before. */
export interface DiscountOperations {
  onApplyDiscount: (discount: CartDiscount) => void;
  onClearDiscount: () => void;
  /** Offers a loyalty discount to be applied without a click. */
  onPreselectLoyalty: (discount: CartDiscount) => void;
}
