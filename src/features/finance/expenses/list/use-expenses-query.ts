/** The list of expenses: those of the signed-in branch and of the whole gym, searched, filtered, sorted and paged. */
import { useMemo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { mapRead } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { pageOf, sortRows } from '@/common/data-table/rows-in-memory';
import type { TableFilters, TableQuery } from '@/common/data-table/table-query';
import { type DayString, esDiaValido } from '@/common/days/calendar-days';
import { type ClauseWithParams, diaEntre, expresionDeDia } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { personFullName } from '@/common/people/person-name';
import { useRows } from '@/common/replica/use-rows';
import { SCHEDULED_DUE_BETWEEN_CLAUSE } from '@/common/rules/expenses/expense-clauses';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { matchesSearch } from '@/common/text/search';
import { expenseCategoryLabel } from '../public/expense-labels';
import { canSeeExpenseAmount, EXPENSE_AMOUNTS } from '../records/expense-amount';
import { expensesQueryKeys } from '../records/expense-queries';
import { EXPENSE_SELECT_SQL, type ExpenseWithRelations, mapExpenseRow } from '../records/expense-reads';

export type ExpenseTableQuery = Partial<TableQuery>;

const FILTERED = ['status', 'expenseType', 'paymentMethod', 'branchId', 'date', 'category'];

/** What a column shows, which is what it is filtered and sorted by. */
function valueOf(expense: ExpenseWithRelations, column: string): unknown {
  const { branch, authorizedByEmployee } = expense;
  if (column === 'category') return expenseCategoryLabel(expense) || null;
  if (column === 'branch.name') return branch?.name;
  if (column === 'authorizedBy.name') return authorizedByEmployee && personFullName(authorizedByEmployee.user);
  return expense[column as keyof ExpenseWithRelations];
}

function selectExpenses(
  expenses: readonly ExpenseWithRelations[],
  query: ExpenseTableQuery,
  showsAmount: (expense: ExpenseWithRelations) => boolean,
) {
  const isFound = ({ concept, invoiceNumber, receivedBy }: ExpenseWithRelations) =>
    matchesSearch([concept, invoiceNumber, receivedBy], query.globalFilter ?? '');
  const passes = (expense: ExpenseWithRelations, column: string) => {
    const chosen = [query.filters?.[column] ?? []].flat();
    return chosen.length === 0 || chosen.includes(valueOf(expense, column) ?? '');
  };
  const found = expenses.filter((expense) => isFound(expense) && FILTERED.every((column) => passes(expense, column)));
  // A masked amount sorts like a missing one, or its place would give it away.
  const sorted = sortRows(found, query.sorting, (expense, column) =>
    column === 'amount' && !showsAmount(expense) ? null : valueOf(expense, column),
  );
  return pageOf(sorted, query);
}

/**
 * Dated in the range, or a bill to be paid in it, whenever it was recorded. Today's range has every unpaid bill: reception
 * sends people here for those that it doesn't show itself. A missing end leaves the range open. The bills of other dates
 * stand at its last day, or they would come after all its expenses, on the last page.
 */
function inRange(
  { dateFrom, dateTo }: TableFilters,
  today: DayString,
): { where: ClauseWithParams; day: ClauseWithParams } {
  const from = esDiaValido(dateFrom) ? dateFrom : '0000-01-01';
  const to = esDiaValido(dateTo) ? dateTo : '9999-12-31';
  const dated = diaEntre('e.date', from, to);
  const due = from <= today && today <= to ? ['', '9999-12-31'] : [from, to];
  return {
    where: {
      clause: `(${dated.clause} OR e.id IN (SELECT id FROM "EXPENSES" WHERE ${SCHEDULED_DUE_BETWEEN_CLAUSE}))`,
      params: [...dated.params, ...due],
    },
    day: {
      clause: `CASE WHEN ${dated.clause} THEN ${expresionDeDia('e.date', 'ELSE ? END')}`,
      params: [...dated.params, to < today ? to : today],
    },
  };
}

/** The days are narrowed in SQL, so that a gym's years of expenses aren't read again at every change. */
function listQuery(branchId: string | null, today: DayString, filters: TableFilters = {}) {
  const { where, day } = inRange(filters, today);
  const ofBranch = branchId ? 'AND (e.branch_id = ? OR e.branch_id IS NULL)' : '';
  const params = [...where.params, ...(branchId ? [branchId] : []), ...day.params];
  return {
    key: expensesQueryKeys.LIST(params),
    sql: `${EXPENSE_SELECT_SQL} AND ${where.clause} ${ofBranch}
      ORDER BY ${day.clause} DESC, ${expresionDeInstante('e.created_at', 'DESC')}`,
    params,
  };
}

/** One live read serves all pages, searches and filters of a range of days. */
export function useExpensesQuery(query: ExpenseTableQuery) {
  const amounts = useFigure(EXPENSE_AMOUNTS);
  const userId = useAuthStore((state) => state.user?.id);
  const { key, sql, params } = listQuery(useGymContext().branchId, useTodayDateString(), query.filters);
  const all = useRows(key, sql, params, { transform: mapExpenseRow, keepPrevious: true });
  return useMemo(
    () =>
      mapRead(all, (expenses) =>
        selectExpenses(expenses, query, ({ createdBy }) => canSeeExpenseAmount(amounts, userId, createdBy)),
      ),
    [all, query, amounts, userId],
  );
}
