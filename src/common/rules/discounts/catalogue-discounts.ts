/** The coupons and automatic promotions of the gym's catalogue as discounts of a cart. */
import { formatDay } from '@/common/days/date-texts';
import type { TimeZone } from '@/common/days/time-zones';
import type { Pesos } from '@/common/money/cents';
import { isOneOf } from '@/common/text/codes';
import { discounts } from '@main/powersync/tables/discounts.tables';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import {
  appliesToFlagsOf,
  cartMembershipKey,
  type DiscountLine,
  type DiscountTerms,
  discountValidityDays,
} from '../sales/discount-rules';
import { type CartDiscount, pricedFor } from './cart-discount';
import {
  type CustomerContext,
  type CustomerPlanContext,
  dependsOnCustomer,
  dependsOnPlans,
  type GymMoment,
  membershipRefusal,
  personRefusal,
  scheduleRefusal,
} from './customer-rules';

export interface SaleMoment extends GymMoment {
  zone: TimeZone;
  branchId: string | null;
}

/** Where, when and to whom something is being sold. */
export interface SaleContext extends SaleMoment {
  /** Null where somebody else has judged their age, gender and birthday. */
  customer: CustomerContext | null;
  /** Null unless the client is a member. */
  member: CustomerPlanContext | null;
}

/** Why the discount can't be given to anybody here and now; null when it can. */
export function ruleRefusal(rule: DiscountRecord, sale: SaleMoment): string | null {
  if (!rule.isActive || rule.deletedAt) return 'Este descuento está desactivado';
  const { desde, hasta } = discountValidityDays(rule.validFrom, rule.validUntil, sale.zone);
  if (sale.today < desde) return `Este descuento empieza el ${formatDay(desde)}`;
  if (sale.today > hasta) return `Este descuento venció el ${formatDay(hasta)}`;
  if (rule.branchId && rule.branchId !== sale.branchId) return 'Este descuento es de otra sucursal';
  if (rule.maxUsageCount !== null && rule.currentUsageCount >= rule.maxUsageCount)
    return 'Este descuento ya alcanzó su límite de usos';
  return scheduleRefusal(rule, sale);
}

/** Why the discount can't be given in this sale, whatever the cart holds; null when it can. */
export const catalogueRefusal = (rule: DiscountRecord, sale: SaleContext): string | null =>
  ruleRefusal(rule, sale) ??
  (sale.customer && personRefusal(rule, sale.customer, sale.today)) ??
  membershipRefusal(rule, sale.member);

export const isLimitedPerCustomer = ({ maxUsagePerCustomer }: DiscountRecord): boolean =>
  (maxUsagePerCustomer ?? 0) > 0;

export const NEEDS_MEMBER_TEXT = 'Este descuento requiere seleccionar un cliente primero';
export const USED_BY_CUSTOMER_TEXT = 'Este cliente ya usó este descuento todas las veces permitidas';

/** A server may send its decimals as text. */
const numberOrNull = (value: unknown) =>
  value == null || value === '' || Number.isNaN(Number(value)) ? null : Number(value);

export function catalogueTerms(rule: DiscountRecord): DiscountTerms {
  const isFixed = rule.discountType === 'FIXED_AMOUNT';
  const stored = numberOrNull(isFixed ? rule.fixedAmountValue : rule.percentageValue);
  return {
    ...appliesToFlagsOf(rule),
    discountType: isFixed ? 'FIXED_AMOUNT' : 'PERCENTAGE',
    // What a type takes off that is unknown here can't be told.
    value: isOneOf(discounts.columns.discount_type.values, rule.discountType) ? (stored ?? 0) : 0,
    maxAmount: numberOrNull(rule.maxDiscountAmount),
    minimumPurchase: numberOrNull(rule.minimumPurchaseAmount),
    maximumPurchase: numberOrNull(rule.maximumPurchaseAmount),
    productId: rule.productId ?? null,
    categoryId: rule.categoryId ?? null,
  };
}

const discountOf = (rule: DiscountRecord, lines: readonly DiscountLine[]) => ({
  ...catalogueTerms(rule),
  source: 'DISCOUNTS' as const,
  sourceId: rule.id,
  name: rule.name,
  description: rule.description ?? null,
  ...(dependsOnPlans(rule) && { planesDelCarrito: cartMembershipKey(lines) }),
});

export const promotionCandidate = (rule: DiscountRecord, lines: readonly DiscountLine[]): CartDiscount =>
  pricedFor(lines, {
    ...discountOf(rule, lines),
    id: `auto-${rule.id}`,
    type: 'AUTOMATIC',
    priority: 50,
    isPersonal: isLimitedPerCustomer(rule) || dependsOnCustomer(rule),
  });

/** The server's verdict on a code. */
export interface CouponAnswer {
  valid: boolean;
  discount?: DiscountRecord | null;
  discountAmount?: Pesos;
  reason?: string | null;
}

/** Null also for a valid coupon of a kind that the desk can't price. */
export function couponCandidate(
  { valid, discount: rule, discountAmount = 0 }: CouponAnswer,
  typedCode: string,
  lines: readonly DiscountLine[],
): CartDiscount | null {
  if (!valid || !rule || (rule.discountType !== 'PERCENTAGE' && rule.discountType !== 'FIXED_AMOUNT')) return null;
  return {
    ...discountOf(rule, lines),
    id: `coupon-${rule.id}`,
    type: 'COUPON',
    couponCode: rule.code || typedCode,
    calculatedAmount: discountAmount,
    priority: 100,
  };
}
