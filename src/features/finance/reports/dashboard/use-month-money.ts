/** The control panel's money. Its profit subtracts recorded expenses only: no card commissions, no drawer outflows. */
import { combineReads, mapRead, type Read } from '@/common/async/read';
import type { Pesos } from '@/common/money/cents';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { useRangeIncome } from '@/features/finance/cash-register/public/use-cash-reports';
import type { ExpenseRange, ExpenseTally } from '@/features/finance/expenses/public/expense-statistics';
import { useExpensesStatsQuery } from '@/features/finance/expenses/public/use-expense-statistics';
import { type KeptIncome, keptIncomeOf } from '../parts/kept-income';

type MonthIncome = KeptIncome & { salesCount: number };

/** Separate reads, so that a failed one takes away only the cards that need it. */
export interface MonthMoney {
  income: Read<MonthIncome>;
  expenses: Read<ExpenseTally>;
  both: Read<{ income: MonthIncome; expenses: ExpenseTally; profit: Pesos }>;
}

export function useMonthMoney(month: ExpenseRange, options: { enabled: boolean }): MonthMoney {
  const income = mapRead(useRangeIncome(month, options), ({ financials, salesStats }) => ({
    ...keptIncomeOf(financials),
    salesCount: salesStats.totalSalesCount,
  }));
  const expenses = mapRead(useExpensesStatsQuery(month, options), (stats) => ({
    total: stats.totalExpense,
    count: stats.pettyCashCount + stats.generalCount,
  }));
  const both = mapRead(combineReads({ income, expenses }), (data) => ({
    ...data,
    profit: subtractMoney(data.income.totalIncome, data.expenses.total),
  }));
  return { income, expenses, both };
}
