/** The expense statistics for screens: computed again whenever an expense changes. */
import { useTodayDateString } from '@/common/clock/use-today';
import { useReport } from '@/common/replica/use-report';
import type { ReadOptions } from '@/common/replica/use-rows';
import { expenses } from '@main/powersync/tables/cash.tables';
import { expenseStatsQueryKeys } from '../records/expense-queries';
import { type ExpenseRange, loadExpensesByMonth, loadExpensesRangeSummary } from './expense-statistics';

/**
 * The report stays off until both days are filled in, even if the caller passes `enabled: true`. A
 * caller's `enabled: false` also keeps it off, and leaving it out counts as on.
 */
export function useExpensesStatsQuery({ dateFrom, dateTo }: ExpenseRange, options: ReadOptions = {}) {
  const range = { dateFrom, dateTo };
  return useReport(expenseStatsQueryKeys.SUMMARY_BY_DATE_RANGE(range), () => loadExpensesRangeSummary(range), {
    ...options,
    tables: [expenses],
    enabled: options.enabled !== false && Boolean(dateFrom && dateTo),
  });
}

/** Without a year, the gym's current one. */
export function useExpensesByMonthQuery(year?: number) {
  const today = useTodayDateString();
  // The year is cut from the front of the day, so '2025-03-09' gives 2025. It goes into the key,
  // so each year has its own entry.
  const wanted = year ?? Number(today.slice(0, 4));
  return useReport(expenseStatsQueryKeys.BY_MONTH(wanted), () => loadExpensesByMonth(wanted), { tables: [expenses] });
}
