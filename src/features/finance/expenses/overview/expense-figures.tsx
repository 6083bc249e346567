/** The three figures above the expense list. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import { daysBetween } from '@/common/days/calendar-days';
import { divideCents, fromCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { CASH_OUTFLOW_LABELS, EXPENSE_NOTICE_TEXTS } from '../public/expense-labels';
import { type ExpenseRange, type ExpensesRangeSummary, topBreakdownLabel } from '../public/expense-statistics';
import { useExpensesStatsQuery } from '../public/use-expense-statistics';
import { EXPENSE_AMOUNTS } from '../records/expense-amount';

/**
 * Given to the tiles in place of the error that was caught, so that a failed read isn't taken for
 * a period without expenses.
 */
const READ_FAILED = {
  message: 'La lectura local falló. No es que no haya gastos en el periodo: es que no se pudieron leer.',
};

/**
 * `hide` draws nothing, while any other mode keeps the three tiles. The query is enabled only for
 * `show`, so a masked user's tiles stand without its figures being read.
 */
export function ExpenseFigures(range: ExpenseRange) {
  const mode = useFigure(EXPENSE_AMOUNTS);
  const { data, error, refetch } = useExpensesStatsQuery(range, { enabled: mode === 'show' });
  if (mode === 'hide') return null;
  // Both ends count: 1 to 31 March are 30 days apart and make 31 days. The minimum of 1 keeps the
  // divisor of the daily average above zero, even with a reversed range. Days yet to come are
  // counted too if the range has them.
  const days = Math.max(1, daysBetween(range.dateFrom, range.dateTo) + 1);
  const tile = { mode, error: error && READ_FAILED, onRetry: refetch };
  return (
    <div className="grid grid-cols-3 gap-3">
      <FigureTile
        {...tile}
        label="Total Gastos"
        value={data && formatMoney(data.totalExpense)}
        note={data && mode === 'show' ? `${data.pettyCashCount + data.generalCount} gastos registrados` : undefined}
      >
        {data && <NotYetSpent summary={data} />}
      </FigureTile>
      <FigureTile
        {...tile}
        label="Gasto Promedio Diario"
        value={data && formatMoney(fromCents(divideCents(toCents(data.totalExpense), days)))}
        note={`${days} días en el rango`}
      />
      <FigureTile
        {...tile}
        label="Categoría Principal"
        value={data && (topBreakdownLabel(data.categoryBreakdown) ?? 'N/A')}
        note="Categoría con mayor gasto"
      />
    </div>
  );
}

/**
 * The plus sign marks pending money as additional to the total above it, which leaves it out. The
 * counts, not the amounts, decide whether a line appears.
 */
function NotYetSpent({ summary }: { summary: ExpensesRangeSummary }) {
  const { pendingTotal, pendingCount, scheduledTotal, scheduledCount } = summary;
  return (
    <div className="text-xs text-secondary tabular-nums">
      {pendingCount > 0 && (
        <p>
          + {formatMoney(pendingTotal)} {CASH_OUTFLOW_LABELS.pendingExpenses.toLowerCase()} ({pendingCount})
        </p>
      )}
      {scheduledCount > 0 && (
        <p>
          {formatMoney(scheduledTotal)} {EXPENSE_NOTICE_TEXTS.scheduledExpenses.toLowerCase()} ({scheduledCount})
        </p>
      )}
    </div>
  );
}
