/** Income by type of sale and expenses by category, the largest first. */
import { type Pesos, sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import type { IncomeOfType } from '@/features/finance/cash-register/public/cash-range-summary';
import { TopupIncomeLine } from '@/features/finance/cash-register/public/topup-cost-note';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { ExpenseBreakdownEntry } from '@/features/finance/expenses/public/expense-statistics';
import { ITEM_TYPE_STYLES, styleOfType } from '../parts/item-types';
import { ReportCard } from '../parts/report-card';
import { ShareList, shareOf, ShareRow } from '../parts/shares';

const { recordedExpenses, pendingExpenses } = CASH_OUTFLOW_LABELS;
/**
 * Rows past this number are folded into one «Resto» row: of ten categories, eight are listed and
 * two folded.
 */
const SHOWN_CATEGORIES = 8;

/**
 * `toSorted` returns a new array, so the rows received as props keep their order. Rows with equal
 * totals stay in the order they came in.
 */
const largestFirst = <Row extends { total: Pesos }>(rows: readonly Row[]) => rows.toSorted((a, b) => b.total - a.total);
const totalOf = (rows: readonly { total: Pesos }[]) => sumMoney(rows.map(({ total }) => total));

export function IncomeBreakdownCard({
  incomeByType,
  totalIncome,
}: {
  incomeByType: IncomeOfType[];
  totalIncome: Pesos;
}) {
  // The badge shows this sum of the rows, not `totalIncome`, so that it agrees with the list below
  // it.
  const sold = totalOf(incomeByType);
  // What was sold and what was paid differ by sales on credit and their later payments.
  const whole = Math.max(sold, totalIncome);
  return (
    <ReportCard
      title="Desglose de Ingresos"
      description="Distribución por tipo de venta"
      aside={<Badge color="green">{formatMoney(sold)}</Badge>}
    >
      {incomeByType.length === 0 ? (
        <EmptyNotice title="No hay datos de ingresos en el período" />
      ) : (
        <ShareList>
          {largestFirst(incomeByType).map(({ type, total, count }) => {
            // A type without a style of its own takes the colour of products and shows its raw
            // code as its name.
            const { plural, color } = styleOfType(type) ?? { ...ITEM_TYPE_STYLES.PRODUCT, plural: type };
            const note = `(${countOf(count, 'venta', 'ventas')})`;
            return (
              <ShareRow
                key={type}
                name={plural}
                note={note}
                amount={total}
                share={shareOf(total, whole)}
                color={color}
              />
            );
          })}
        </ShareList>
      )}
      <TopupIncomeLine incomeByType={incomeByType} />
    </ReportCard>
  );
}

interface ExpenseBreakdownCardProps {
  categorySummary: readonly ExpenseBreakdownEntry[];
  /**
   * The badge and the base of the shares. It is taken as given, not summed from the rows.
   */
  totalExpense: Pesos;
  /**
   * Counts as zero when it is left out, and then its line isn't shown. It stays out of the badge's
   * amount and of the shares.
   */
  pendingTotal?: Pesos;
}

export function ExpenseBreakdownCard({ categorySummary, totalExpense, pendingTotal = 0 }: ExpenseBreakdownCardProps) {
  const rows = largestFirst(categorySummary);
  // Empty with eight categories or fewer. The fold works on sorted rows, so it takes the smallest
  // ones; sorting after the slice would hide large categories.
  const rest = rows.slice(SHOWN_CATEGORIES);
  // The «Resto» row depends on this amount being above zero, not on the number of folded rows.
  // Folded totals of 20 and 10 give one row of 30.
  const restTotal = totalOf(rest);
  return (
    <ReportCard
      title={`Desglose de ${recordedExpenses}`}
      description="Distribución por categoría · sólo aprobados y pagados"
      aside={
        <div className="flex flex-col items-end gap-1">
          <Badge color="red">{formatMoney(totalExpense)}</Badge>
          {pendingTotal > 0 && (
            <p className="text-xs text-secondary tabular-nums">
              + {formatMoney(pendingTotal)} {pendingExpenses.toLowerCase()}
            </p>
          )}
        </div>
      }
    >
      {rows.length === 0 ? (
        <EmptyNotice title={`No hay ${recordedExpenses.toLowerCase()} en el período`} />
      ) : (
        <ShareList>
          {rows.slice(0, SHOWN_CATEGORIES).map(({ label, expenseType, total, count }) => (
            <ShareRow
              key={`${expenseType} ${label}`}
              name={label}
              note={
                <>
                  <Badge>{expenseType === 'PETTY_CASH' ? 'Caja' : 'General'}</Badge> (
                  {countOf(count, 'gasto', 'gastos')})
                </>
              }
              amount={total}
              share={shareOf(total, totalExpense)}
              color="chart-2"
            />
          ))}
          {restTotal > 0 && (
            <ShareRow
              name={`Resto (${rest.length} renglones)`}
              note={`(${rest.reduce((sum, { count }) => sum + count, 0)} gastos)`}
              amount={restTotal}
              share={shareOf(restTotal, totalExpense)}
              color="neutral"
            />
          )}
        </ShareList>
      )}
    </ReportCard>
  );
}
