/** Income, expenses and what is left of them over the period. It reads by itself and doesn't hold the page back. */
import { Minus, TrendingDown, TrendingUp } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { formatDay } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import { MONEY_FORMAT } from '@/common/ui/charts/chart-values';
import { LineChart, type LineSeries } from '@/common/ui/charts/line-chart';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import type {
  FinancialTrend,
  FinancialTrendPoint,
  TrendGranularity,
} from '@/features/finance/cash-register/public/financial-trend';
import { useFinancialTrend } from '@/features/finance/cash-register/public/use-cash-reports';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { ExpenseRange } from '@/features/finance/expenses/public/expense-statistics';
import { FIGURE_ROW, ReportCard } from '../parts/report-card';
import { lossTone, StatTile } from '../parts/stat-tile';

/**
 * Names both the card and the chart inside it.
 */
const TITLE = 'Tendencia Financiera';

/**
 * `as const` keeps the keys as literal types, which lets `setGranularity` take a pressed key
 * without a cast.
 */
const GRANULARITIES = [
  { key: 'daily', label: 'Diario' },
  { key: 'weekly', label: 'Semanal' },
  { key: 'monthly', label: 'Mensual' },
  { key: 'yearly', label: 'Anual' },
] as const;

/**
 * Built once outside the component, so the chart gets the same array at each render. The expense
 * line takes its name from the shared labels, like the other cards that speak of recorded
 * expenses.
 */
const SERIES: readonly LineSeries<FinancialTrendPoint>[] = [
  { name: 'Ingreso Bruto', value: ({ grossIncome }) => grossIncome, look: 'area', color: 'success' },
  { name: 'Ingreso Neto', value: ({ netIncome }) => netIncome, color: 'chart-1' },
  { name: CASH_OUTFLOW_LABELS.recordedExpenses, value: ({ expense }) => expense, look: 'dashed', color: 'danger' },
];

/**
 * The granularity lives here and goes into this card's own read, so changing it leaves the page's
 * other reads alone. A failure is likewise shown inside the card.
 */
export function FinancialTrendCard({ dateFrom, dateTo }: ExpenseRange) {
  // The same granularity that `PeriodStatistics` asks for ahead of time. If one of the two
  // changes, the other must follow, or the early read is no longer the one this card needs.
  const [granularity, setGranularity] = useState<TrendGranularity>('daily');
  const { data, error, refetch, isFetching } = useFinancialTrend({ dateFrom, dateTo, granularity });
  // A year's chart is drawn in a frame of its own, after the rest of the page.
  const deferred = useDeferredValue(data ?? null, null);
  // `deferred` may be one render behind `data`: when the first answer arrives it is still null,
  // and the skeleton stays until the deferred render is done. Testing `data` as well drops the old
  // chart at once when a new read has nothing yet, instead of leaving the former points under the
  // newly pressed granularity.
  const trend = data && deferred;
  return (
    <ReportCard
      title={TITLE}
      mark={<Direction points={trend?.data ?? []} />}
      description="Comparativa de ingresos brutos vs netos"
      aside={
        <ToggleGroup
          label="Agrupar por"
          options={GRANULARITIES}
          isPressed={(key) => key === granularity}
          onPress={setGranularity}
        />
      }
    >
      {/* As high in every state, so that the cards below stay where they are. */}
      <div className="flex min-h-97 flex-col gap-4">
        {trend && <Trend trend={trend} />}
        {error && (
          <FailedNotice
            title={`Error al cargar los datos: ${error.message || 'Error desconocido'}`}
            message="Las demás cifras de esta página no dependen de esta lectura."
            retry={() => void refetch()}
            retrying={isFetching}
          />
        )}
        {!trend && !error && (
          <div role="status" aria-busy>
            <span className="sr-only">Cargando tendencias...</span>
            <SkeletonLines lines={5} />
          </div>
        )}
      </div>
    </ReportCard>
  );
}

/** Of the net income, from the last point but one to the last. */
function Direction({ points }: { points: readonly FinancialTrendPoint[] }) {
  // With fewer than two points, which includes the empty list passed while loading, there is
  // nothing to compare and the mark is flat. Otherwise net incomes of 400 and then 350 give -50, a
  // fall. The length check is what makes both `!` hold.
  const change = points.length < 2 ? 0 : points.at(-1)!.netIncome - points.at(-2)!.netIncome;
  // The icon is the only sign of the direction, so it carries a role and a label for screen
  // readers.
  if (change > 0) return <TrendingUp role="img" aria-label="Al alza" className="size-4 text-success" />;
  if (change < 0) return <TrendingDown role="img" aria-label="A la baja" className="size-4 text-danger" />;
  return <Minus role="img" aria-label="Sin cambio" className="size-4 text-secondary" />;
}

/**
 * The totals come from the read and aren't summed from the points, so the tiles show even when the
 * notice takes the chart's place. The period below is the trend's own, not the one in the card's
 * props: while the deferred value lags, the text still describes the points that are drawn.
 */
const Trend = ({ trend: { totals, data, dateFrom, dateTo } }: { trend: FinancialTrend }) => (
  <>
    <div className={FIGURE_ROW}>
      <StatTile label="Ingresos Brutos" color="success" value={formatMoney(totals.grossIncome)} />
      <StatTile label="Comisión TPV" color="neutral" value={formatMoney(totals.cardCommission)} />
      <StatTile label="Egresos" color="danger" value={formatMoney(totals.expense)} />
      <StatTile
        label="Utilidad Neta"
        color="chart-1"
        value={<span className={lossTone(totals.netIncome)}>{formatMoney(totals.netIncome)}</span>}
      />
    </div>
    {data.length === 0 ? (
      <EmptyNotice title="No hay datos disponibles para el período seleccionado" />
    ) : (
      <LineChart
        label={TITLE}
        data={data}
        category={({ label }) => label}
        series={SERIES}
        format={MONEY_FORMAT}
        className="h-68"
      />
    )}
    <p className="text-xs text-secondary">
      Período: {formatDay(dateFrom)} - {formatDay(dateTo)} • {data.length} puntos de datos
    </p>
  </>
);
