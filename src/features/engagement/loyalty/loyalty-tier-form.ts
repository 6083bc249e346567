/** What the form of a loyalty level holds, its checks, and how the server takes it. */
import { type Cents, centsOrNull, fromCents, type Pesos, pesosOrNull, sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { tierDiscountOn } from '@/common/rules/loyalty/loyalty-ladder';
import { type AppliesToFlags, appliesToFlagsOf, onlyAppliesTo } from '@/common/rules/sales/discount-rules';
import {
  type FieldMessages,
  percentageMessage,
  wholeNumberMessage,
} from '@/features/promotions/coupons/public/offer-forms';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';

/**
 * These fields keep the stored row's types. Those declared below differ from the row and are
 * converted by loyaltyTierFormOf on the way in and loyaltyTierInputOf on the way out.
 */
export interface LoyaltyTierForm extends Pick<
  LoyaltyTier,
  | 'name'
  | 'minConsecutiveMonths'
  | 'discountType'
  | 'discountPercentage'
  | 'membershipId'
  | 'branchId'
  | 'isActive'
  | 'priority'
> {
  /**
   * Never null here: a missing description is an empty string in the form and becomes null again
   * when sent.
   */
  description: string;
  /**
   * Cents, unlike the row's pesos: 9950 means $99.50.
   */
  discountAmount: Cents | null;
  maxDiscountAmount: Cents | null;
  appliesTo: AppliesToFlags;
}

/**
 * Passes every check except the one for the name, which the user must fill in.
 */
export const LOYALTY_TIER_DEFAULTS: LoyaltyTierForm = {
  name: '',
  description: '',
  minConsecutiveMonths: 6,
  discountType: 'PERCENTAGE',
  discountPercentage: 5,
  discountAmount: null,
  maxDiscountAmount: null,
  membershipId: null,
  branchId: null,
  isActive: true,
  priority: 0,
  appliesTo: onlyAppliesTo('appliesToMemberships'),
};

export const loyaltyTierFormOf = (tier: LoyaltyTier): LoyaltyTierForm => ({
  name: tier.name,
  description: tier.description ?? '',
  minConsecutiveMonths: tier.minConsecutiveMonths,
  discountType: tier.discountType,
  discountPercentage: tier.discountPercentage,
  discountAmount: centsOrNull(tier.discountAmount),
  maxDiscountAmount: centsOrNull(tier.maxDiscountAmount),
  membershipId: tier.membershipId,
  branchId: tier.branchId,
  isActive: tier.isActive,
  priority: tier.priority,
  appliesTo: appliesToFlagsOf(tier),
});

const NEGATIVE = 'No puede ser negativo';

/**
 * Gives each checked field a message or a falsy value. Amounts of the type not chosen are skipped,
 * so a leftover in a hidden field can't block saving.
 */
export function validateLoyaltyTier(form: LoyaltyTierForm): FieldMessages<LoyaltyTierForm> {
  const [isFixed, isPercentage] = [form.discountType === 'FIXED_AMOUNT', form.discountType === 'PERCENTAGE'];
  // Null counts as zero, which fails as a fixed amount but passes as a cap, where empty means no
  // limit. The checks are in pesos: 9950 becomes 99.5 and is refused as not whole.
  const [amount, cap] = [fromCents(form.discountAmount ?? 0), fromCents(form.maxDiscountAmount ?? 0)];
  return {
    name: form.name.trim() === '' && 'El nombre es requerido',
    minConsecutiveMonths:
      form.minConsecutiveMonths < 1 ? 'Debe ser al menos 1 mes' : wholeNumberMessage(form.minConsecutiveMonths, 1, 120),
    discountAmount: isFixed && (amount < 1 || !Number.isInteger(amount)) && 'Debe ser un monto entero de al menos $1',
    discountPercentage: isPercentage && percentageMessage(form.discountPercentage),
    maxDiscountAmount: isPercentage && (cap < 0 ? NEGATIVE : wholeNumberMessage(cap, 0)),
    priority: form.priority < 0 ? NEGATIVE : wholeNumberMessage(form.priority, 0),
  };
}

/**
 * The cents and the percentage are taken out first, so that only the chosen type's amounts go back
 * in. A fixed amount also clears the cap; an unknown type sends no amounts at all. The trimmed
 * name and description come last to override the raw ones from the spread.
 */
export function loyaltyTierInputOf(form: LoyaltyTierForm) {
  const { appliesTo, discountPercentage, discountAmount, maxDiscountAmount, ...fields } = form;
  return {
    ...fields,
    ...appliesTo,
    ...(form.discountType === 'FIXED_AMOUNT' && {
      discountAmount: pesosOrNull(discountAmount),
      maxDiscountAmount: null,
    }),
    ...(form.discountType === 'PERCENTAGE' && {
      discountPercentage,
      maxDiscountAmount: pesosOrNull(maxDiscountAmount),
    }),
    name: form.name.trim(),
    description: form.description.trim() || null,
  };
}

export type LoyaltyTierInput = ReturnType<typeof loyaltyTierInputOf>;

export interface PricedPlan {
  id: string;
  name: string;
  price: Pesos;
}

/** What the level takes off its plan, or else off the first plan that has a price. */
export function tierPreviewLine(form: LoyaltyTierForm, plans: readonly PricedPlan[]): string | null {
  // A null or unknown membershipId falls back to the first plan with a price. A chosen plan is
  // kept even when it is free.
  const plan = plans.find(({ id }) => id === form.membershipId) ?? plans.find(({ price }) => price > 0);
  if (!plan || !form.appliesTo.appliesToMemberships) return null;
  const terms = {
    ...form,
    discountAmount: pesosOrNull(form.discountAmount),
    maxDiscountAmount: pesosOrNull(form.maxDiscountAmount),
  };
  // An unchecked form may hold a negative amount, which must not appear as a surcharge.
  const discount = Math.max(0, tierDiscountOn(terms, plan.price));
  const [price, off, left] = [plan.price, discount, sumMoney([plan.price, -discount])].map(formatMoney);
  return `Vista previa · ${plan.name}: ${price} → descuento ${off} → paga ${left}`;
}
