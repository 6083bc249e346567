/** Income, card commission, expenses and what is left of them, by the gym's days, weeks, months or years. */
import type { DayString } from '@/common/days/calendar-days';
import { twoDigits } from '@/common/days/clock-times';
import { diaEntre, expresionDeDia } from '@/common/days/day-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { fromCents, type Pesos, sumMoney, toCents } from '@/common/money/cents';
import { type ReadRows, readRows as readAtOnce } from '@/common/replica/read-rows';
import { centsSumSql, EXPENSE_COUNTED_CLAUSE } from '@/features/sales/drawer/public/cash-clauses';
import { allOf } from '../summaries/all-of';
import { readsOfSpan, type ReportSpan } from '../summaries/range-reads';

export type TrendGranularity = 'daily' | 'weekly' | 'monthly' | 'yearly';

interface TrendAmounts {
  /** Payments without what phone top-ups cost. */
  grossIncome: Pesos;
  cardCommission: Pesos;
  expense: Pesos;
  netIncome: Pesos;
}

export interface FinancialTrendPoint extends TrendAmounts {
  /** Sorts by time as text. */
  period: string;
  label: string;
}

export interface FinancialTrend {
  dateFrom: DayString;
  dateTo: DayString;
  granularity: TrendGranularity;
  data: FinancialTrendPoint[];
  totals: TrendAmounts;
}

/** Weeks begin on Monday; the days before a year's first Monday are its week 00. */
function weekOfYear(day: DayString): string {
  const noon = new Date(`${day}T12:00:00Z`);
  const dayOfYear = Math.floor((noon.getTime() - Date.UTC(noon.getUTCFullYear(), 0, 1)) / DAY_MS);
  const sinceMonday = (noon.getUTCDay() + 6) % 7;
  return twoDigits(Math.floor((dayOfYear + 7 - sinceMonday) / 7));
}

const PERIODS: Record<TrendGranularity, { of: (day: DayString) => string; label: (period: string) => string }> = {
  daily: { of: (day) => day, label: (period) => `${period.slice(8)}/${period.slice(5, 7)}` },
  weekly: { of: (day) => `${day.slice(0, 4)}-${weekOfYear(day)}`, label: (period) => `Sem ${period.slice(5)}` },
  monthly: { of: (day) => day.slice(0, 7), label: (period) => `${period.slice(5)}/${period.slice(0, 4)}` },
  yearly: { of: (day) => day.slice(0, 4), label: (period) => period },
};

const readExpensesByDay = ({ dateFrom, dateTo, branchId }: ReportSpan, readRows: ReadRows) => {
  const { clause, params } = allOf(
    diaEntre('date', dateFrom, dateTo),
    Boolean(branchId) && { clause: 'branch_id = ?', params: [branchId!] },
  );
  return readRows<{ day: DayString; total: number }>(
    `SELECT ${expresionDeDia('date', 'AS day')}, ${centsSumSql('amount')} AS total FROM "EXPENSES"
     WHERE ${clause} AND ${EXPENSE_COUNTED_CLAUSE} AND deleted_at IS NULL GROUP BY 1`,
    params,
  );
};

/** Fails when any part of it can't be read. */
export async function loadFinancialTrend(
  span: ReportSpan & { granularity: TrendGranularity },
  readRows: ReadRows = readAtOnce,
): Promise<FinancialTrend> {
  const { dateFrom, dateTo, granularity } = span;
  const period = PERIODS[granularity];
  const read = readsOfSpan(span, readRows);
  const [payments, reversedCash, topupCosts, expenses] = await Promise.all([
    read.livePaymentsByDay(),
    read.reversedCash(),
    read.topupCostByDay(),
    readExpensesByDay(span, readRows),
  ]);

  const cents = new Map<string, { income: number; commission: number; expense: number }>();
  const at = (day: DayString) => {
    const key = period.of(day);
    let sums = cents.get(key);
    if (!sums) cents.set(key, (sums = { income: 0, commission: 0, expense: 0 }));
    return sums;
  };
  for (const { day, income, commission } of payments) {
    const sums = at(day);
    sums.income += income;
    sums.commission += commission;
  }
  for (const { day, amount, isGivenBack } of reversedCash) if (!isGivenBack) at(day).income += toCents(amount);
  for (const { day, cost } of topupCosts) at(day).income -= cost;
  for (const { day, total } of expenses) at(day).expense += total;

  const data = [...cents.entries()]
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
    .map(([key, { income, commission, expense }]) => ({
      period: key,
      label: period.label(key),
      grossIncome: fromCents(income),
      cardCommission: fromCents(commission),
      expense: fromCents(expense),
      netIncome: fromCents(income - commission - expense),
    }));
  const totalOf = (amount: keyof TrendAmounts) => sumMoney(data.map((point) => point[amount]));
  return {
    dateFrom,
    dateTo,
    granularity,
    data,
    totals: {
      grossIncome: totalOf('grossIncome'),
      cardCommission: totalOf('cardCommission'),
      expense: totalOf('expense'),
      netIncome: totalOf('netIncome'),
    },
  };
}
