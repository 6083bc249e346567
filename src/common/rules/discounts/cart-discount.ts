/** The one discount that a sale may carry, whatever its source, and what the sale records of it. */
import type { Pesos } from '@/common/money/cents';
import type { DiscountSourceType } from '@main/powersync/tables/enums';
import type { CorporateAgreement } from '@main/powersync/tables/row-types';
import type { TierSource } from '../agreements/agreement-tiers';
import {
  APPLIES_TO_FLAGS,
  type AppliesToFlag,
  appliesToFlagsOf,
  cartDiscountAmount,
  type DiscountLine,
  type DiscountTerms,
  onlyAppliesTo,
} from '../sales/discount-rules';

/** The agreement's benefit as it was at the charge. The sale keeps it, and it is never priced again. */
export interface CorporateFootprint {
  agreementId: string;
  agreementName: string;
  tierId: string;
  tierLabel: string | null;
  tierMinMembers: number;
  activeMemberCount: number;
  /** One of these two is set: the percentage when it is the whole benefit. */
  percentage: number | null;
  fixedAmount: Pesos | null;
  benefitType: CorporateAgreement['benefitType'];
  tierSource: TierSource;
}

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
  /** Breaks ties between loyalty levels, and nothing else. */
  priority: number;
  couponCode?: string;
  /** Set on an AUTOMATIC discount that was given for who the client is; the other types always are. */
  isPersonal?: boolean;
  /** The plans in the cart for which it holds; absent where it doesn't depend on them. */
  planesDelCarrito?: string;
  corporateFootprint?: CorporateFootprint;
}

export const pricedFor = (
  lines: readonly DiscountLine[],
  discount: Omit<CartDiscount, 'calculatedAmount'>,
): CartDiscount => ({ ...discount, calculatedAmount: cartDiscountAmount(discount, lines) });

export const MANUAL_DISCOUNT_NAME = 'Descuento manual';
export const EMPLOYEE_DISCOUNT_NAME = 'Descuento Empleado';

export const manualDiscountCandidate = (amount: Pesos, reason: string, subtotal: Pesos): CartDiscount => ({
  ...onlyAppliesTo(...APPLIES_TO_FLAGS),
  id: `manual-${Date.now()}`,
  type: 'AUTOMATIC',
  source: 'DISCOUNTS',
  sourceId: 'manual',
  name: reason || MANUAL_DISCOUNT_NAME,
  description: reason,
  discountType: 'FIXED_AMOUNT',
  value: amount,
  calculatedAmount: Math.min(amount, subtotal),
  priority: 0,
});

/** The settings are absent while the gym gives its staff no discount. */
export interface EmployeeDiscountInfo extends Partial<Record<AppliesToFlag, boolean | null>> {
  isEmployee: boolean;
  employeeName?: string;
  discountPercentage?: number;
  maxDiscountAmount?: Pesos | null;
  minPurchaseAmount?: Pesos | null;
  membershipIds?: readonly string[];
}

/** 0 for whoever gets no staff discount. */
export const employeePercentage = (info: EmployeeDiscountInfo | null): number =>
  info?.isEmployee ? Math.max(0, info.discountPercentage ?? 0) : 0;

export function employeeDiscountCandidate(
  info: EmployeeDiscountInfo,
  lines: readonly DiscountLine[],
): CartDiscount | null {
  const percentage = employeePercentage(info);
  const candidate = pricedFor(lines, {
    ...appliesToFlagsOf(info),
    id: `employee-${Date.now()}`,
    type: 'AUTOMATIC',
    source: 'DISCOUNTS',
    sourceId: 'employee',
    name: EMPLOYEE_DISCOUNT_NAME,
    description: `Descuento especial para empleados (${percentage}%)`,
    discountType: 'PERCENTAGE',
    value: percentage,
    maxAmount: info.maxDiscountAmount ?? null,
    minimumPurchase: info.minPurchaseAmount ?? null,
    // A plan that nobody chose is not eligible.
    membershipIds: info.membershipIds ?? [],
    priority: 80,
    isPersonal: true,
  });
  return candidate.calculatedAmount > 0 ? candidate : null;
}

/** Where the sale's discount comes from. */
export interface DiscountInfo {
  discountType: DiscountSourceType;
  discountId?: string;
  loyaltyConfigId?: string;
  couponCode?: string;
  corporateAgreementId?: string;
  corporateTierId?: string;
  corporateSnapshot?: CorporateFootprint;
}

/** Undefined for a discount that takes nothing off. An automatic promotion is recorded as a coupon without a code. */
export function buildDiscountInfo(discount: CartDiscount | null): DiscountInfo | undefined {
  if (!discount || discount.calculatedAmount <= 0) return undefined;
  const { source, sourceId, couponCode, corporateFootprint: footprint } = discount;
  if (footprint)
    return {
      discountType: 'CORPORATE',
      corporateAgreementId: footprint.agreementId,
      corporateTierId: footprint.tierId,
      corporateSnapshot: footprint,
    };
  if (source === 'LOYALTY_CONFIG') return { discountType: 'LOYALTY', loyaltyConfigId: sourceId };
  if (sourceId === 'employee') return { discountType: 'EMPLOYEE' };
  if (sourceId === 'manual') return { discountType: 'MANUAL' };
  return { discountType: 'COUPON', discountId: sourceId, ...(couponCode && { couponCode }) };
}
