/** Income, expenses and profit of any period. Nothing shows until both reads have answered. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { combineReads } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_REPORTS } from '@/common/page/ways-back';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { rangoDelPreset } from '@/common/ui/dates/date-range-presets';
import { useRangoQueSigueAHoy } from '@/common/ui/dates/use-range-following-today';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { useFinancialTrend, useRangeSales } from '@/features/finance/cash-register/public/use-cash-reports';
import type { ExpenseRange } from '@/features/finance/expenses/public/expense-statistics';
import { useExpensesStatsQuery } from '@/features/finance/expenses/public/use-expense-statistics';
import { keptIncomeOf } from '../parts/kept-income';
import { periodText } from '../parts/period-texts';
import { ReportSkeleton } from '../parts/report-card';
import { StatisticsSummaryCards } from './statistics-summary-cards';
import { StatisticsTabs } from './statistics-tabs';

/**
 * `Statistics` is a component of its own so that its hooks, and the reads under them, run only
 * when the guard renders it.
 */
export const StatisticsPage = () => (
  <PermissionGuard
    access="reports.statistics"
    fallback={
      <PermissionDenied
        subtitle="No tienes permisos para ver reportes financieros"
        description="Necesitas permisos de lectura en el módulo de Reportes para acceder a esta página."
        {...BACK_TO_REPORTS}
      />
    }
  >
    <Statistics />
  </PermissionGuard>
);

/**
 * Owns the chosen period and turns it into the two day strings that the subtitle, the alert and
 * the reads share.
 */
function Statistics() {
  const today = useTodayDateString();
  // From the first of the month to the current day: on 15 March, 1 to 15 March.
  const { desde, hasta } = rangoDelPreset('mes', today);
  // Both the period the page opens with and the one that clearing the picker goes back to.
  const thisMonth = { from: parseDay(desde), to: parseDay(hasta) };
  const { rango, alCambiar } = useRangoQueSigueAHoy(thisMonth, 'mes');
  // Day strings compare by value, which the `dateTo === today` below needs; two `Date` objects for
  // the same day would never be equal.
  const [dateFrom, dateTo] = [toDayString(rango.from), toDayString(rango.to)];

  return (
    <Page>
      <PageHeader
        title="Reportes Financieros"
        subtitle={`Análisis ${periodText(dateFrom, dateTo)}`}
        rightContent={
          <DateRangePicker
            initialDateFrom={rango.from}
            initialDateTo={rango.to}
            clearRange={thisMonth}
            onUpdate={alCambiar}
          />
        }
        {...BACK_TO_REPORTS}
      />
      {dateTo === today && (
        <Alert title="El rango incluye el día actual">
          Los datos del día actual se actualizarán conforme se registren ventas y gastos.
        </Alert>
      )}
      <PeriodStatistics dateFrom={dateFrom} dateTo={dateTo} />
    </Page>
  );
}

/**
 * Waits for sales and expenses together, because the net profit needs both: without the expenses
 * it would look too high.
 */
function PeriodStatistics(range: ExpenseRange) {
  // Both hooks are called in a fixed order at each render, even though they stand inside an
  // object. The combined `refetch` is what the retry button runs.
  const { data, error, refetch, isFetching } = combineReads({
    sales: useRangeSales(range),
    expenses: useExpensesStatsQuery(range),
  });
  // The first tab's trend is read meanwhile, instead of after them.
  useFinancialTrend({ ...range, granularity: 'daily' });
  // The returns come after the last hook, since hooks must not be skipped between renders. The
  // error is tested before the missing data; the other way round, a failed read without data would
  // show the skeleton instead of the notice.
  if (error)
    return (
      <Card className="min-h-64">
        <FailedNotice
          title="No se pudo calcular las estadísticas de este periodo"
          message={`No se prefieren cifras a medias: los indicadores cruzan ingresos y egresos, y con una de las dos lecturas sin responder la utilidad saldría inflada. Vuelve a intentarlo; si sigue, avísale a soporte con este detalle: ${error.message}`}
          retry={() => void refetch()}
          retrying={isFetching}
          className="max-w-xl"
        />
      </Card>
    );
  if (!data) return <ReportSkeleton text="Cargando estadísticas..." />;
  // Worked out once and given to both the summary and the tabs, so that their income figures have
  // the same source. The summary takes its expenses from the same answer that the tabs receive.
  const income = keptIncomeOf(data.sales.financials);
  return (
    <>
      <StatisticsSummaryCards {...income} totalExpense={data.expenses.totalExpense} />
      <StatisticsTabs {...data} income={income} />
    </>
  );
}
