/** The tax regime of a sale, its VAT, and the bank's commission on a card payment. */
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, type Pesos, roundMoney, sumCents, sumMoney, toCents } from '@/common/money/cents';
import { splitVat } from '@/common/rules/sales/cart-totals';
import {
  BORDER_VAT_RATE,
  buildRegimeMap,
  regimeForBranch,
  resolveItemTaxRegime,
  type TaxRegime,
  taxRegimeRowsQuery,
} from '@/common/rules/sales/tax-regime';
import { branches } from '@main/powersync/tables/gym.tables';
import { products } from '@main/powersync/tables/products.tables';
import { recordOf } from '@main/powersync/tables/rows';
import type { saleDetails } from '@main/powersync/tables/sales.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowOf } from '../core/rows';

/**
 * The three columns that the tax of a line depends on.
 */
export type TaxedLine = Pick<RowOf<typeof saleDetails>, 'item_reference_id' | 'tax_rate' | 'total'>;

/**
 * The rows are asked for the given day, so the caller decides whose day counts, for instance the
 * sale's and not today's.
 */
export function branchTaxRegime({ store, session }: Bookkeeper, branchId: string, day: DayString): TaxRegime {
  const { sql, params } = taxRegimeRowsQuery(session.gymId, day);
  return regimeForBranch(buildRegimeMap(store.all(sql, ...params)), branchId);
}

/** The rate is the one on the customer's ticket; the factor comes from the product and the branch's regime. */
export function taxFactorOf({ store }: Bookkeeper, { item_reference_id, tax_rate }: TaxedLine, regime: TaxRegime) {
  // A line without a product leaves this undefined, and the regime alone decides.
  const product = item_reference_id ? store.find(products, item_reference_id) : undefined;
  const { rate, factor } = resolveItemTaxRegime(regime, product && recordOf(products, product));
  if (factor === 'SIN_DESGLOSE') return factor;
  // A rate above 0 on the ticket wins over what the product says now. A ticket rate of 0 is TASA
  // only if the product itself resolves to a taxed 0; where it resolves to 0.16, the line becomes
  // EXENTO.
  return tax_rate! > 0 || (rate === 0 && factor === 'TASA') ? 'TASA' : 'EXENTO';
}

/**
 * Adds in whole cents and turns them into pesos only at the end. Line totals include their VAT, so
 * the taxed base is what remains: of 16600 cents with 1600 of VAT and 5000 exempt, 10000 are left,
 * or 100 pesos.
 */
export function taxTotals(lines: readonly TaxedLine[]) {
  const amounts = lines.map(({ total, tax_rate }) => ({ amount: toCents(total!), rate: tax_rate! }));
  const { vat, exempt, breakdown } = splitVat(amounts);
  const sumOf = (isOf: (rate: number) => boolean) => {
    const rates = breakdown.rates.filter(({ rate }) => isOf(rate));
    return { base: sumMoney(rates.map(({ base }) => base)), tax: sumMoney(rates.map(({ tax }) => tax)) };
  };
  return {
    subtotal_exempt: fromCents(exempt),
    subtotal_taxed: fromCents(sumCents(amounts.map(({ amount }) => amount)) - vat - exempt),
    vat_breakdown: JSON.stringify({
      exempt: fromCents(exempt),
      border: sumOf((rate) => rate === BORDER_VAT_RATE),
      general: sumOf((rate) => rate !== BORDER_VAT_RATE),
    }),
  };
}

/** VAT is added to the commission wherever the gym charges VAT. */
export function cardCommission({ store }: Bookkeeper, branchId: string, regime: TaxRegime, amount: Pesos) {
  // A percentage; an unknown branch or a missing rate costs nothing. With 2.5 and VAT of 0.16 the
  // rate is 2.9, so 1000 pesos pay 29 and leave 971. The rate is rounded to four decimals before
  // it is applied, so the returned rate and amount agree.
  const base = store.find(branches, branchId)?.card_commission_rate ?? 0;
  const rate = Number((base * (1 + (regime.factor === 'SIN_DESGLOSE' ? 0 : regime.rate))).toFixed(4));
  const commission = roundMoney((amount * rate) / 100);
  return { commission_rate: rate, commission_amount: commission, net_amount: roundMoney(amount - commission) };
}
