/** From the month's income by payment method down to its profit. */
import type { ReactNode } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Pesos } from '@/common/money/cents';
import { formatWholePesos } from '@/common/money/money-display';
import { methodsOf, paymentMethodLabel } from '@/common/money/payment-methods';
import { ROUTES } from '@/common/routing/routes';
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { DataView } from '@/common/ui/feedback/data-view';
import { TOPUP_COST_LABEL } from '@/features/finance/cash-register/public/topup-cost-note';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import { CardSection, ReportCard } from '../parts/report-card';
import { AmountLine } from '../parts/stat-tile';
import type { MonthMoney } from './use-month-money';

/**
 * Lists the month's income by payment method, then the totals that lead to the profit, all from
 * the combined read of income and expenses. Since it takes that single read, the list needs both
 * halves to have arrived. Every amount passes through one local helper, which decides between the
 * real figure and its mask. The button to the detailed reports stands outside the data view, under
 * its own permission, so it doesn't depend on the read.
 */
export function FinancialSummaryCard({ read, isMasked }: { read: MonthMoney['both']; isMasked: boolean }) {
  // The single place where an amount becomes visible, so a new line must go through it to respect
  // the mask. The masked branch ignores the tone: the profit's red or green would otherwise tell
  // its sign.
  const line = (name: ReactNode, amount: Pesos, tone?: string) => (
    <AmountLine name={name}>
      {isMasked ? (
        <MaskedFigure figure="dashboard.money" className="text-secondary" />
      ) : (
        <span className={mergeClassNames('font-medium', tone)}>{formatWholePesos(amount)}</span>
      )}
    </AmountLine>
  );
  // The count badges bypass the helper and therefore check the mask themselves. The top-up cost is
  // shown as a negative amount, and only when there is one. The profit arrives already computed as
  // total income minus recorded expenses: 10,000 and 4,000 give 6,000, and the top-up line doesn't
  // enter that subtraction. A profit of exactly 0 takes the success tone.
  return (
    <ReportCard title="Resumen Financiero">
      <DataView read={read} what="los ingresos y gastos del mes" empty={null}>
        {({ income, expenses, profit }) => (
          <>
            <CardSection title="Ingresos por Método">
              {methodsOf(income.byPaymentMethod).map((method) => (
                <div key={method}>
                  {line(
                    <>
                      {paymentMethodLabel(method)}{' '}
                      {!isMasked && <Badge className="ml-1">{formatCount(income.byPaymentMethod[method].count)}</Badge>}
                    </>,
                    income.byPaymentMethod[method].income,
                  )}
                </div>
              ))}
            </CardSection>
            <div className="flex flex-col gap-2.5 border-t border-line pt-3">
              {income.topupCost > 0 && line(TOPUP_COST_LABEL, 0 - income.topupCost)}
              {line('Ingresos Totales', income.totalIncome, 'text-success')}
              {line(CASH_OUTFLOW_LABELS.recordedExpenses, expenses.total, 'text-danger')}
              <div className="-mx-2 rounded-control bg-recessed px-2 py-2 text-lg">
                {line(
                  <span className="font-medium text-main">Utilidad Neta</span>,
                  profit,
                  profit < 0 ? 'font-semibold text-danger' : 'font-semibold text-success',
                )}
              </div>
            </div>
          </>
        )}
      </DataView>
      <PermissionGuard access="reports.statistics">
        <Button variant="neutral" linkTo={ROUTES.STATISTICS} className="mt-auto">
          Ver Reportes Detallados
        </Button>
      </PermissionGuard>
    </ReportCard>
  );
}
