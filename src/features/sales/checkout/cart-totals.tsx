/** What the cart costs, and the VAT inside it where the branch shows it. */
import type { CartTotals } from '@/common/rules/sales/cart-totals';
import { taxPercentText } from '@/common/rules/sales/tax-regime';
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '@/common/ui/controls/accordion';
import { cartMoney } from '@/features/sales/cart/public/cart-money';

interface TotalsProps {
  totals: CartTotals;
  /**
   * When false, the subtotal and IVA lines are left out and the whole breakdown panel renders
   * nothing; the discount and the total still show.
   */
  desglosaImpuestos: boolean;
}

/**
 * One dt/dd pair. It has to sit inside a dl, which CartTotalsBlock supplies.
 */
const Amount = ({ label, value }: { label: string; value: string }) => (
  <div className="flex justify-between gap-2">
    <dt>{label}</dt>
    <dd>{value}</dd>
  </div>
);

/**
 * The left list can end up with no rows, when taxes aren't shown and there is no discount.
 * `empty:hidden` then takes it out of the layout, and `ml-auto` keeps the total at the right edge
 * even as the only visible child. The conditions yield false rather than 0, so React prints
 * nothing for a row that is skipped. The discount gets its minus sign here, because the amount
 * itself is positive.
 */
export const CartTotalsBlock = ({ totals, desglosaImpuestos }: TotalsProps) => (
  <div className="flex items-center justify-between gap-3 tabular-nums">
    <dl className="text-sm text-secondary empty:hidden">
      {desglosaImpuestos && <Amount label="Subtotal" value={cartMoney(totals.subtotalBeforeDiscount)} />}
      {totals.discount > 0 && <Amount label="Descuento" value={`-${cartMoney(totals.discount)}`} />}
      {desglosaImpuestos && <Amount label="IVA" value={cartMoney(totals.vat)} />}
    </dl>
    <dl className="ml-auto flex items-baseline gap-2 font-display font-semibold">
      <dt className="text-lg">Total</dt>
      <dd className="text-2xl">{cartMoney(totals.total)}</dd>
    </dl>
  </div>
);

/** "16%", "8.50%" */
function formatRatePercent(rate: number): string {
  // The decimal point in the text decides the format: "16" has none and stays "16%", while "8.5"
  // is padded to two decimals and reads "8.50%".
  const percent = taxPercentText(rate);
  return `${percent.includes('.') ? Number(percent).toFixed(2) : percent}%`;
}

/**
 * Splits the VAT by rate in a collapsible panel. The figures arrive already computed in `totals`;
 * this only filters and formats them, so the rows and the total can't be corrected here.
 */
export function TaxBreakdownPanel({ totals, desglosaImpuestos }: TotalsProps) {
  const { vatBreakdown, discount, vat } = totals;
  // Rates without a taxed base are dropped once, so the heading and the table list the same ones.
  // Each rate is also the React key of its row, so it must appear only once in the breakdown.
  const rates = vatBreakdown.rates.filter(({ base }) => base > 0);
  const hasExempt = vatBreakdown.exempt > 0;
  // With neither a taxed nor an exempt amount, as in an empty cart, there would be only a table
  // header to open.
  if (!desglosaImpuestos || (rates.length === 0 && !hasExempt)) return null;
  // The collapsed panel already tells which rates apply: a cart with lines at 16% and 8.5% plus an
  // exempt one reads "16% · 8.50% · Exento".
  const heading = [...rates.map(({ rate }) => formatRatePercent(rate)), ...(hasExempt ? ['Exento'] : [])].join(' · ');
  return (
    <Accordion>
      <AccordionItem value="desglose">
        <AccordionTrigger className="gap-2 py-1.5 text-sm">
          <span className="flex-1">Desglose fiscal</span>
          <span className="text-sm font-normal text-secondary">{heading}</span>
        </AccordionTrigger>
        <AccordionContent>
          <table className="w-full text-sm [&_td:not(:first-child)]:text-right [&_td:not(:first-child)]:tabular-nums">
            <thead className="text-xs text-secondary">
              <tr>
                <th className="text-left font-medium">Tasa</th>
                <th className="text-right font-medium">Base</th>
                <th className="text-right font-medium">IVA</th>
              </tr>
            </thead>
            <tbody>
              {rates.map(({ rate, base, tax }) => (
                <tr key={rate}>
                  <td>Gravado al {formatRatePercent(rate)}</td>
                  <td>{cartMoney(base)}</td>
                  <td>{cartMoney(tax)}</td>
                </tr>
              ))}
              {hasExempt && (
                <tr>
                  <td>Exento (0%)</td>
                  <td>{cartMoney(vatBreakdown.exempt)}</td>
                  <td>—</td>
                </tr>
              )}
              {discount > 0 && (
                <tr>
                  <td colSpan={2}>
                    IVA total
                    <span className="block text-xs text-secondary">
                      ya prorrateado por el descuento de {cartMoney(discount)}
                    </span>
                  </td>
                  <td>{cartMoney(vat)}</td>
                </tr>
              )}
            </tbody>
          </table>
          <p className="mt-2 text-xs text-secondary">
            <b className="font-medium">Base:</b> el precio sin el IVA que ya lleva dentro.{' '}
            <b className="font-medium">IVA:</b> lo que el precio ya llevaba incluido.
            {hasExempt && (
              <>
                {' '}
                <b className="font-medium">Exento:</b> renglones que no causan impuesto.
              </>
            )}
            {discount > 0 && (
              <>
                {' '}
                <b className="font-medium">Descuento:</b> lleva su IVA incluido, así que no se suma con el subtotal y el
                IVA.
              </>
            )}
          </p>
        </AccordionContent>
      </AccordionItem>
    </Accordion>
  );
}
