/** Amounts as screens show them, also those the signed-in user may not see. */
import { type Pesos, roundMoney } from './cents';

/** Stands wherever an amount would that the viewer may not see. */
export const MASKED_AMOUNT = Object.freeze({ __maskedAmount: true as const });
export type MaskedAmount = typeof MASKED_AMOUNT;

/** An amount in pesos, or the mark that it is hidden. */
export type MaybeMasked = Pesos | MaskedAmount;

export const MASKED_AMOUNT_TEXT = '*****';

/** By its field, not by identity: the mark survives a copy and a trip through JSON. */
export function isMaskedAmount(value: unknown): value is MaskedAmount {
  return typeof value === 'object' && value !== null && (value as MaskedAmount).__maskedAmount === true;
}

const currency = new Intl.NumberFormat('es-MX', { style: 'currency', currency: 'MXN', signDisplay: 'negative' });

/** "$1,234.50", "-$235.00", or "*****" for a masked amount. */
export function formatMoney(amount: MaybeMasked | null | undefined): string {
  return isMaskedAmount(amount) ? MASKED_AMOUNT_TEXT : currency.format(roundMoney(amount ?? 0));
}

/** The same, but "—" where there is no amount at all. */
export const formatMoneyIfAny = (amount: MaybeMasked | null | undefined): string =>
  amount === null || amount === undefined ? '—' : formatMoney(amount);

/** What a change adds or takes away: "+$5.00", "−$5.00", with a minus sign as long as the plus. */
export function formatMoneyChange(amount: MaybeMasked): string {
  if (isMaskedAmount(amount) || roundMoney(amount) === 0) return formatMoney(amount);
  return `${amount > 0 ? '+' : '−'}${formatMoney(Math.abs(amount))}`;
}

const wholeCurrency = new Intl.NumberFormat('es-MX', {
  style: 'currency',
  currency: 'MXN',
  signDisplay: 'negative',
  maximumFractionDigits: 0,
});

/** "$12,346" for 12,345.60. */
export const formatWholePesos = (amount: Pesos): string => wholeCurrency.format(amount);

/** "50.00", as a text field holds an amount; empty for none. */
export const amountFieldText = (amount: MaybeMasked | null | undefined): string =>
  typeof amount === 'number' && amount > 0 ? amount.toFixed(2) : '';

export function amountOrUndefined(amount: MaybeMasked | null | undefined): Pesos | undefined {
  return typeof amount === 'number' ? amount : undefined;
}

/** A masked amount may be more than nothing, so its line shows. */
export function hasAmountToShow(amount: MaybeMasked | null | undefined): boolean {
  return isMaskedAmount(amount) || (typeof amount === 'number' && amount > 0);
}
