/** What the gym spent in a range of days: its figures, the list and two charts. */
import { ChartColumn, List, Settings } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_FINANCE } from '@/common/page/ways-back';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { DateRangePicker } from '@/common/ui/dates/date-range-picker';
import { rangoDelPreset } from '@/common/ui/dates/date-range-presets';
import { useRangoQueSigueAHoy } from '@/common/ui/dates/use-range-following-today';
import { ExpensesTable } from '../list/expenses-table';
import { ExpensePolicyDialog } from '../policy/expense-policy-dialog';
import { ExpenseCharts } from './expense-charts';
import { ExpenseFigures } from './expense-figures';

/**
 * The page's content is a component of its own, so its hooks and reads start only once the guard
 * lets it mount.
 */
export const ExpensesPage = () => (
  <PermissionGuard
    access="finance.expenses"
    fallback={
      <PermissionDenied
        {...BACK_TO_FINANCE}
        subtitle="No tienes permisos para ver los gastos"
        description="Necesitas permisos de lectura en el módulo de Gastos para acceder a esta sección."
      />
    }
  >
    <Expenses />
  </PermissionGuard>
);

/**
 * Owns the range of days for the whole page. The figures, the list and the charts get the same
 * `range`, so they speak of the same days whichever tab is open.
 */
function Expenses() {
  const { desde, hasta } = rangoDelPreset('mes', useTodayDateString());
  // The picker works with dates and the queries with day strings, hence the conversion here and
  // back again below. This month is both the starting range and what the picker returns to when
  // cleared.
  const thisMonth = { from: parseDay(desde), to: parseDay(hasta) };
  const { rango, alCambiar } = useRangoQueSigueAHoy(thisMonth, 'mes');
  const range = { dateFrom: toDayString(rango.from), dateTo: toDayString(rango.to) };
  const [isPolicyOpen, setPolicyOpen] = useState(false);
  // Each tab has its own right besides the page's. The contents are built at every render with the
  // current `range`, so a change of dates reaches the open tab. The figures stand outside the tabs
  // and stay in place when these are switched.
  const { tabs } = useVisibleTabs([
    {
      key: 'lista',
      label: 'Lista de Gastos',
      icon: List,
      access: 'finance.expenses.list',
      content: <ExpensesTable {...range} />,
    },
    {
      key: 'graficas',
      label: 'Gráficas',
      icon: ChartColumn,
      access: 'finance.expenses.charts',
      content: <ExpenseCharts {...range} />,
    },
  ]);
  return (
    <Page fill>
      <PageHeader
        {...BACK_TO_FINANCE}
        title="Gestión de Gastos"
        subtitle="Control y seguimiento de gastos empresariales"
        actions={[
          {
            label: 'Configuración',
            icon: <Settings aria-hidden />,
            variant: 'neutral',
            access: 'finance.expenses.policy',
            // Only sets the state. The dialog below is guarded by the same right as this button,
            // so the two must be changed together: with different rights, the button could appear
            // for someone for whom no dialog is mounted.
            onClick: () => setPolicyOpen(true),
          },
        ]}
        rightContent={
          <DateRangePicker
            initialDateFrom={rango.from}
            initialDateTo={rango.to}
            clearRange={thisMonth}
            onUpdate={alCambiar}
          />
        }
      />
      <ExpenseFigures {...range} />
      <DynamicTabs
        tabs={tabs}
        className="flex min-h-0 flex-1 flex-col gap-3"
        contentClassName="flex min-h-0 flex-1 flex-col py-0"
      />
      <PermissionGuard access="finance.expenses.policy">
        <ExpensePolicyDialog open={isPolicyOpen} onOpenChange={setPolicyOpen} />
      </PermissionGuard>
    </Page>
  );
}
