/** The VAT regimes on offer, and how a chosen one compares with what is stored. */
import { fromCents, roundCents, subtractCents, toCents } from '@/common/money/cents';
import { GYM_REGIME_KEY, priceWithoutTax, type TaxRegime } from '@/common/rules/sales/tax-regime';

export interface ChosenTax {
  /** Fraction. */
  rate: number;
  factorType: TaxRegime['factor'];
}

/**
 * A null rate means that the choice sets only the factor: it matches whatever rate is stored and
 * changes none.
 */
export const TAX_CHOICES = [
  { key: 'iva16', title: 'IVA 16 %', caption: 'El de casi todo México', rate: 0.16, factor: 'TASA' },
  { key: 'iva8', title: 'IVA 8 %', caption: 'Franja fronteriza', rate: 0.08, factor: 'TASA' },
  {
    key: 'sin-impuestos',
    title: 'Sin impuestos',
    caption: 'Todavía no cobro impuestos',
    rate: null,
    factor: 'SIN_DESGLOSE',
  },
] as const;

/**
 * Typed rates are rounded to four decimals, so two different ones are at least 0.0001 apart, far
 * more than this margin for floating-point error.
 */
const RATE_EPSILON = 0.000001;
export const TAX_EXAMPLE_AMOUNT = 100;

const isSameRate = (a: number, b: number) => Math.abs(a - b) < RATE_EPSILON;

/**
 * A null rate is compared with itself and so matches. TASA at 0.125 and any EXENTO find nothing
 * and give undefined.
 */
export const taxChoiceOf = ({ rate, factorType }: ChosenTax) =>
  TAX_CHOICES.find((choice) => choice.factor === factorType && isSameRate(choice.rate ?? rate, rate))?.key;

/**
 * "12.5" and "100" pass; "0.125", "12,5" and "-1" fail the pattern, and "100.01" fails the range.
 * The finite check catches a run of digits too long for a number, which would become Infinity.
 */
export function rateTextError(text: string): string | null {
  const typed = text.trim();
  if (!typed) return 'Escribe la tasa en porcentaje (por ejemplo 12.50).';
  if (!/^\d+(\.\d{1,2})?$/.test(typed)) return 'Sólo números, sin signo y con dos decimales como máximo (12.50).';
  if (!Number.isFinite(Number(typed))) return 'Escribe un número.';
  return Number(typed) > 100 ? 'La tasa va de 0 a 100.' : null;
}

/**
 * Expects text that rateTextError accepts, since blank text would give 0. Four decimals keep both
 * decimals of the percentage: "12.55" gives 0.1255.
 */
export const rateOfText = (percent: string) => Number((Number(percent) / 100).toFixed(4));

export const chargesTax = (regime: TaxRegime, { rate, factorType }: ChosenTax) =>
  regime.factor === factorType && isSameRate(regime.rate, rate);

/** Somebody chose it for this very branch or, under the gym's key, for the gym. */
export const isOwnRegime = (key: string, { origen }: TaxRegime) =>
  origen === (key === GYM_REGIME_KEY ? 'gimnasio' : 'sucursal');

export interface PendingTaxSave extends ChosenTax {
  key: string;
  /** False for a save that only confirms the regime that was shown. */
  cambioValores: boolean;
}

/**
 * When the values changed, seeing them is enough. When they didn't, they matched before the save
 * too, so only the new origin shows that it has arrived.
 */
export const taxSaveReflected = (pending: PendingTaxSave, regime: TaxRegime) =>
  regime.origen !== 'cargando' &&
  chargesTax(regime, pending) &&
  (pending.cambioValores || isOwnRegime(pending.key, regime));

/**
 * The tax is what remains after rounding the base, so both parts add up to the amount paid: at 8
 * %, 92.59 and 7.41.
 */
export function splitExample(rate: number) {
  const paid = toCents(TAX_EXAMPLE_AMOUNT);
  const base = roundCents(priceWithoutTax(paid, rate));
  return { base: fromCents(base), vat: fromCents(subtractCents(paid, base)) };
}
