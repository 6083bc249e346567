/** The period whose payments the payroll tab shows: this month until the user picks another one, or none. */
import { type DayString, toDayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { monthEndOf } from '@/common/rules/payroll/period-pay';
import { type DateRangeChange, sigueAHoy } from '@/common/ui/dates/use-range-following-today';
import type { EmployeePaymentFilters } from './payment-reads';

export interface PayrollRange {
  from: DayString;
  to: DayString;
}

/** "month" follows the current one; null shows every period. */
export type ChosenPayrollRange = 'month' | PayrollRange | null;

export const monthRangeOf = (day: DayString): PayrollRange => ({ from: `${day.slice(0, 8)}01`, to: monthEndOf(day) });

export const payrollRangeOf = (chosen: ChosenPayrollRange, today: DayString): PayrollRange | null =>
  chosen === 'month' ? monthRangeOf(today) : chosen;

export const chosenRangeOf = (change: DateRangeChange): ChosenPayrollRange =>
  sigueAHoy(change, 'mes') ? 'month' : { from: toDayString(change.range.from), to: toDayString(change.range.to) };

export const payrollPeriodFilters = (range: PayrollRange | null): EmployeePaymentFilters =>
  range ? { periodFrom: range.from, periodTo: range.to } : {};

/** Without a range the current month is exported, as the button says. */
export function payrollExportPeriod(range: PayrollRange | null, today: DayString) {
  const { from, to } = range ?? monthRangeOf(today);
  return { periodStart: from, periodEnd: to };
}

export const payrollExportButtonLabel = (range: PayrollRange | null): string =>
  range
    ? `Exportar Reporte (${formatDayShort(range.from)} – ${formatDayShort(range.to)})`
    : 'Exportar Reporte (mes actual)';
