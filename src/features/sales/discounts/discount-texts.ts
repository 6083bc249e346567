/*
 * Turns a priced discount into the short Spanish texts of the sales screen, reading nothing but
 * that discount's own fields.
 */
import type { CartDiscount } from '@/common/rules/discounts/cart-discount';
import { cartMoney } from '@/features/sales/cart/public/cart-money';

/** "10%", "$50" */
export const valueText = ({ discountType, value }: CartDiscount): string =>
  discountType === 'PERCENTAGE' ? `${value}%` : `$${value.toFixed(0)}`;

export const amountText = ({ calculatedAmount }: CartDiscount): string => `-${cartMoney(calculatedAmount)}`;

export const availableText = ({ name, calculatedAmount }: CartDiscount): string =>
  `${name} disponible (−${cartMoney(calculatedAmount)})`;

/**
 * A coupon without a footprint also reads "Promoción". A footprint with the tier label "Oro" and
 * 12 active members gives "Convenio · Oro (12 acreditados)", and without a label "Convenio (12
 * acreditados)".
 */
export function kindText({ type, corporateFootprint: footprint }: CartDiscount): string {
  if (type === 'LOYALTY') return 'Lealtad';
  if (!footprint) return 'Promoción';
  return `Convenio${footprint.tierLabel ? ` · ${footprint.tierLabel}` : ''} (${footprint.activeMemberCount} acreditados)`;
}
