/**
 * What a cart costs: its one discount spread over the lines, and the VAT that the remaining amounts contain. Every step
 * runs in whole cents, so that screen, ticket and stored sale agree.
 */
import {
  type Cents,
  divideCents,
  fixRemainderOnLargest,
  fromCents,
  maxCents,
  minCents,
  multiplyCents,
  type Pesos,
  subtractCents,
  sumCents,
  toCents,
  ZERO_CENTS,
} from '@/common/money/cents';
import { DEFAULT_VAT_RATE } from './tax-regime';

export interface PricedLine {
  /** Of one unit, with VAT. */
  price: Pesos;
  quantity: number;
  taxable?: boolean;
  taxRate?: number;
}

export interface VatBreakdown {
  /** What the exempt lines cost. */
  exempt: Pesos;
  /** By rate, the lowest first. */
  rates: { rate: number; base: Pesos; tax: Pesos }[];
}

export interface CartTotals {
  /** `total` without VAT. */
  subtotal: Pesos;
  subtotalExempt: Pesos;
  subtotalTaxed: Pesos;
  /** Without VAT either. */
  subtotalBeforeDiscount: Pesos;
  /** What was really taken off: never more than the lines cost. */
  discount: Pesos;
  vat: Pesos;
  vatBreakdown: VatBreakdown;
  /** What the customer pays. */
  total: Pesos;
  /** Each line's share of the discount, in the order of the lines. */
  lineDiscounts: Pesos[];
}

/** The VAT contained in an amount that the customer pays. */
export const vatIn = (amount: Cents, rate: number): Cents =>
  rate > 0 ? subtractCents(amount, divideCents(amount, 1 + rate)) : ZERO_CENTS;

export interface TaxedAmount {
  /** What the customer pays for the line. */
  amount: Cents;
  /** 0 for an exempt line. */
  rate: number;
}

/** How much of the amounts is VAT, in all and by rate. */
export function splitVat(lines: readonly TaxedAmount[]): { vat: Cents; exempt: Cents; breakdown: VatBreakdown } {
  const byRate = new Map<number, { base: Cents; tax: Cents }>();
  let exempt = ZERO_CENTS;
  let vat = ZERO_CENTS;
  for (const { amount, rate } of lines) {
    if (rate === 0) {
      exempt += amount;
      continue;
    }
    const tax = vatIn(amount, rate);
    const sums = byRate.get(rate) ?? { base: ZERO_CENTS, tax: ZERO_CENTS };
    byRate.set(rate, { base: sums.base + amount - tax, tax: sums.tax + tax });
    vat += tax;
  }
  const rates = [...byRate]
    .sort(([a], [b]) => a - b)
    .map(([rate, { base, tax }]) => ({ rate, base: fromCents(base), tax: fromCents(tax) }));
  return { vat, exempt, breakdown: { exempt: fromCents(exempt), rates } };
}

/** Shares the amount out in proportion to the prices, and no line more than it costs. */
function allot(prices: readonly Cents[], amount: Cents): Cents[] {
  const sum = sumCents(prices);
  if (amount <= 0 || sum === 0) return prices.map(() => ZERO_CENTS);
  const ratio = Math.min(1, amount / sum);
  const shares = fixRemainderOnLargest(
    prices.map((price) => multiplyCents(price, ratio)),
    minCents(amount, sum),
  );
  // Many equal lines can round so that the one that takes the remainder gets past its own price, or below nothing.
  const kept = shares.map((share, at) => minCents(maxCents(0, share), prices[at]!));
  let left = sumCents(shares) - sumCents(kept);
  return kept.map((share, at) => {
    const moved = left > 0 ? minCents(left, prices[at]! - share) : maxCents(left, subtractCents(ZERO_CENTS, share));
    left -= moved;
    return share + moved;
  });
}

/** The eligible lines carry the discount; only what exceeds their whole price reaches the others. */
function spreadDiscount(prices: readonly Cents[], eligibility: readonly boolean[], amount: Cents): Cents[] {
  const onlyWhere = (eligible: boolean) => prices.map((price, at) => (eligibility[at] === eligible ? price : 0));
  const first = allot(onlyWhere(true), amount);
  const rest = allot(onlyWhere(false), amount - sumCents(first));
  return first.map((share, at) => share + rest[at]!);
}

/** Without `eligibility` the discount may reduce every line. */
export function computeCartTotals(
  lines: readonly PricedLine[],
  discount: Pesos,
  eligibility: readonly boolean[] = [],
): CartTotals {
  const prices = lines.map(({ price, quantity }) => multiplyCents(toCents(price), quantity));
  const rates = lines.map(({ taxable = true, taxRate = DEFAULT_VAT_RATE }) => (taxable ? taxRate : 0));
  const discounted = minCents(maxCents(toCents(discount), 0), sumCents(prices));
  const shares = spreadDiscount(
    prices,
    lines.map((_, at) => eligibility[at] ?? true),
    discounted,
  );
  const amounts = prices.map((price, at) => price - shares[at]!);
  const total = sumCents(amounts);
  const { vat, exempt, breakdown } = splitVat(amounts.map((amount, at) => ({ amount, rate: rates[at]! })));
  return {
    subtotal: fromCents(total - vat),
    subtotalExempt: fromCents(exempt),
    subtotalTaxed: fromCents(total - vat - exempt),
    subtotalBeforeDiscount: fromCents(sumCents(prices.map((price, at) => price - vatIn(price, rates[at]!)))),
    discount: fromCents(discounted),
    vat: fromCents(vat),
    vatBreakdown: breakdown,
    total: fromCents(total),
    lineDiscounts: shares.map(fromCents),
  };
}
