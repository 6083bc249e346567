/** What each payment method brought in, and what is left of it. */
import { Banknote, CreditCard, Landmark, type LucideIcon, Wallet } from 'lucide-react';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { methodsOf, paymentMethodLabel } from '@/common/money/payment-methods';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { factOf } from '@/common/text/codes';
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import type { CashSessionsRangeSummary } from '@/features/finance/cash-register/public/cash-range-summary';
import { TopupCostNote } from '@/features/finance/cash-register/public/topup-cost-note';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { Columns, ReportCard } from '../parts/report-card';
import { AmountLine, lossTone } from '../parts/stat-tile';

/**
 * Typed by `PaymentMethod`, so adding a method to that type without an icon here fails to compile.
 */
const METHOD_ICONS: Readonly<Record<PaymentMethod, LucideIcon>> = {
  CASH: Banknote,
  CARD: CreditCard,
  TRANSFER: Landmark,
};

/**
 * Draws one box for each method found in the summary. A box says "Sin movimientos" only if both
 * its income and its expense are 0 or less, so cash with no income but 200 withdrawn still shows
 * its lines. The cost of top-ups is noted once below the boxes and is not taken off any method's
 * net here.
 */
export function PaymentMethodBreakdown({ data: { financials } }: { data: CashSessionsRangeSummary }) {
  return (
    <ReportCard title="Desglose por Método de Pago">
      <Columns>
        {methodsOf(financials.byPaymentMethod).map((method) => {
          // The data can hold a method that the table of icons lacks; the wallet stands in for it.
          const Icon = factOf(METHOD_ICONS, method) ?? Wallet;
          const { income, commission, netIncome, count } = financials.byPaymentMethod[method];
          // Returns and withdrawals leave only the drawer.
          const expense = method === 'CASH' ? financials.totalExpense : 0;
          // Cash ignores its own `netIncome` and takes off the period's expenses instead: 500
          // collected and 120 paid out leave 380. The other methods use the `netIncome` they come
          // with. The result can be negative for cash.
          const net = method === 'CASH' ? subtractMoney(income, expense) : netIncome;
          // Serves as the visible heading and as the accessible name of the group, so the two
          // can't differ.
          const label = paymentMethodLabel(method);
          return (
            <div
              key={method}
              role="group"
              aria-label={label}
              className="flex flex-col gap-1.5 rounded-control border border-line p-3"
            >
              <h3 className="mb-1 flex items-center gap-2 font-medium">
                <Icon aria-hidden className="size-4 text-accent-tone" />
                {label}
              </h3>
              {income <= 0 && expense <= 0 ? (
                <p className="m-auto text-secondary">Sin movimientos</p>
              ) : (
                <>
                  <AmountLine name="Ingreso Bruto">{formatMoney(income)}</AmountLine>
                  <Deduction name="Egresos" amount={expense} tone="text-danger" />
                  {method === 'CARD' && <Deduction name="Comisión TPV" amount={commission} tone="text-warning" />}
                  <div className="mt-auto border-t border-line pt-2">
                    <AmountLine name="Ingreso Neto">
                      <span className={mergeClassNames('font-semibold', lossTone(net))}>{formatMoney(net)}</span>
                    </AmountLine>
                  </div>
                  <p className="text-xs text-secondary">{formatCount(count)} transacciones</p>
                </>
              )}
            </div>
          );
        })}
      </Columns>
      <TopupCostNote cost={financials.topupCost} className="border-t border-line pt-3" />
    </ReportCard>
  );
}

/**
 * Takes a positive amount and shows it as negative. Writing `0 - amount` matters when the amount
 * is 0: it gives 0, while `-amount` would give -0, which number formatting can print with a minus
 * sign. A deduction of 0 stays on its line in the muted colour, so the expense line is present for
 * card and transfer too.
 */
const Deduction = ({ name, amount, tone }: { name: string; amount: Pesos; tone: string }) => (
  <AmountLine name={name}>
    <span className={amount > 0 ? tone : 'text-secondary'}>{formatMoney(0 - amount)}</span>
  </AmountLine>
);
