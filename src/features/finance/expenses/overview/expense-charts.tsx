/** The expenses by month and by category. */
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { combineReads, mapRead, type Read } from '@/common/async/read';
import { sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { BarChart } from '@/common/ui/charts/bar-chart';
import { MONEY_FORMAT } from '@/common/ui/charts/chart-values';
import { RingChart, type RingSlice } from '@/common/ui/charts/ring-chart';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import {
  type ExpenseRange,
  groupBreakdownByLabel,
  type LabelledTotal,
  topWithRest,
} from '../public/expense-statistics';
import { useExpensesByMonthQuery, useExpensesStatsQuery } from '../public/use-expense-statistics';
import { EXPENSE_AMOUNTS } from '../records/expense-amount';
import { chartYears, monthBars } from './month-bars';

/**
 * Applied after the categories are grouped by label, so it limits labels and not the raw entries
 * of the breakdown.
 */
const MAX_SLICES = 5;

/**
 * The charts add up everybody's amounts, so a masked figure is refused like a hidden one: anything
 * but `show` gets the text. The reads sit in the two child components, which aren't mounted in
 * that case, so nothing is queried for a chart that won't be drawn.
 */
export function ExpenseCharts(range: ExpenseRange) {
  if (useFigure(EXPENSE_AMOUNTS) !== 'show')
    return (
      <p className="m-auto text-secondary">
        Las gráficas suman los importes de todos los gastos, y tu rol no los incluye.
      </p>
    );
  return (
    <div className="grid flex-1 gap-3 lg:grid-cols-[3fr_2fr]">
      <ExpensesByMonthChart {...range} />
      <ExpensesByCategoryChart {...range} />
    </div>
  );
}

/**
 * Reads the range's first and last year separately and joins them into one row of bars. Both hooks
 * run even if the two years are the same, because the number of hooks can't depend on the range.
 * `monthBars` asks for the data by year: with 2025 and 2026, 2026 is served by `last` and 2025 by
 * `first`.
 */
function ExpensesByMonthChart(range: ExpenseRange) {
  const [firstYear, lastYear] = chartYears(range);
  const years = combineReads({ first: useExpensesByMonthQuery(firstYear), last: useExpensesByMonthQuery(lastYear) });
  return (
    <ChartCard
      title="Gastos por Mes"
      description="Comparativa de gastos mensuales"
      read={mapRead(years, ({ first, last }) => monthBars(range, (year) => (year === lastYear ? last : first)))}
      whenEmpty="Registra tu primer gasto para ver las estadísticas"
    >
      {(bars) => (
        <BarChart
          label="Gastos Mensuales"
          data={bars}
          category={({ label }) => label}
          series={[{ name: 'Gastos', value: ({ total }) => total }]}
          format={MONEY_FORMAT}
          className="h-auto min-h-56 flex-1"
        />
      )}
    </ChartCard>
  );
}

/**
 * Each percentage is a share of the slices given, not of a separately read total: 750 and 250 make
 * a whole of 1000, and so 75.0% and 25.0%. A whole of zero would make the division meaningless;
 * `ChartCard` treats a list of zeros as empty.
 */
function slicesOf(categories: readonly LabelledTotal[]): RingSlice[] {
  const whole = sumMoney(categories.map(({ total }) => total));
  return categories.map(({ label, total }) => ({
    name: label,
    value: total,
    tooltip: `${formatMoney(total)} (${((total / whole) * 100).toFixed(1)}%)`,
  }));
}

/**
 * Grouping comes before the cut to `MAX_SLICES`. Entries with the same label, such as payroll from
 * petty cash and from general expenses, must be added up first, or one category could take two
 * slices or rank too low.
 */
function ExpensesByCategoryChart(range: ExpenseRange) {
  const summary = useExpensesStatsQuery(range);
  return (
    <ChartCard
      title="Gastos por Categoría"
      description="Distribución de gastos por categoría"
      read={mapRead(summary, (data) => topWithRest(groupBreakdownByLabel(data.categoryBreakdown), MAX_SLICES))}
      whenEmpty="Registra gastos para ver la distribución por categoría"
    >
      {(categories) => (
        <RingChart
          label="Gastos por Categoría"
          valueName="Monto"
          slices={slicesOf(categories)}
          format={MONEY_FORMAT}
          className="my-auto"
        />
      )}
    </ChartCard>
  );
}

interface ChartCardProps {
  title: string;
  description: string;
  /**
   * Carries the loading and failed states along with the entries, so the charts needn't handle
   * them.
   */
  read: Read<LabelledTotal[]>;
  whenEmpty: string;
  children: (entries: LabelledTotal[]) => ReactNode;
}

/**
 * The frame both charts share. Zeros count as no data: `every` holds for an empty list and for one
 * with only zero totals, while a single total above zero is enough to draw the chart.
 */
const ChartCard = ({ title, description, read, whenEmpty, children }: ChartCardProps) => (
  <Card>
    <CardHeader>
      <CardTitle>{title}</CardTitle>
      <CardDescription>{description}</CardDescription>
    </CardHeader>
    <CardContent>
      <DataView
        read={read}
        what="los gastos"
        isEmpty={(entries) => entries.every(({ total }) => total <= 0)}
        empty={{ title: 'No hay datos disponibles', description: whenEmpty }}
      >
        {children}
      </DataView>
    </CardContent>
  </Card>
);
