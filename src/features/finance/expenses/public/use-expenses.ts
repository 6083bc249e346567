/** Expenses for screens, live from the replica. A read without its id stays off. */
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import type { QueryKey } from '@/common/query-keys';
import { useRecord, useRows } from '@/common/replica/use-rows';
import {
  SCHEDULED_DUE_BETWEEN_CLAUSE,
  SCHEDULED_DUE_BY_CLAUSE,
  SCHEDULED_OVERDUE_CLAUSE,
  SCHEDULED_UPCOMING_CLAUSE,
} from '@/common/rules/expenses/expense-clauses';
import { purchaseOrderFolio } from '@/common/text/folios';
import type { Expense } from '@main/powersync/tables/row-types';
import { expensesQueryKeys as keys } from '../records/expense-queries';
import { EXPENSE_SELECT_SQL, mapExpenseRow } from '../records/expense-reads';

type Id = string | null | undefined;

/** Null when this computer doesn't have the expense. */
export const useExpenseDetailQuery = (id: Id) =>
  useRecord(keys.DETAIL(id ?? ''), `${EXPENSE_SELECT_SQL} AND e.id = ? LIMIT 1`, [id ?? ''], {
    transform: mapExpenseRow,
    enabled: Boolean(id),
  });

const OF_BRANCH = 'FROM "EXPENSES" WHERE branch_id = ? AND deleted_at IS NULL';

const useScheduled = (key: QueryKey, clause: string, branchId: Id, ...days: DayString[]) =>
  useRows<Expense>(key, `SELECT * ${OF_BRANCH} AND ${clause} ORDER BY due_date`, [branchId ?? '', ...days], {
    enabled: Boolean(branchId),
  });

const useScheduledCount = (key: QueryKey, clause: string, branchId: Id, day: DayString) =>
  useRecord(key, `SELECT COUNT(*) AS total ${OF_BRANCH} AND ${clause}`, [branchId ?? '', day], {
    transform: ({ total }) => Number(total),
    enabled: Boolean(branchId),
  });

/** Not paid, and due on the day or before; the earliest first. */
export const useScheduledExpensesDueBy = (branchId: Id, day: DayString) =>
  useScheduled(keys.SCHEDULED(branchId ?? '', day), SCHEDULED_DUE_BY_CLAUSE, branchId, day);

/** Both days included. */
export const useScheduledExpensesWindow = (branchId: Id, from: DayString, to: DayString) =>
  useScheduled(keys.SCHEDULED_WINDOW(branchId ?? '', from, to), SCHEDULED_DUE_BETWEEN_CLAUSE, branchId, from, to);

/** Due before the day. */
export const useOverdueExpensesCount = (branchId: Id, day: DayString) =>
  useScheduledCount(keys.OVERDUE_BEFORE_COUNT(branchId ?? '', day), SCHEDULED_OVERDUE_CLAUSE, branchId, day);

/** Due after the day. */
export const useUpcomingExpensesCount = (branchId: Id, day: DayString) =>
  useScheduledCount(keys.UPCOMING_AFTER_COUNT(branchId ?? '', day), SCHEDULED_UPCOMING_CLAUSE, branchId, day);

const MINE_SINCE_SQL = `SELECT * FROM "EXPENSES" WHERE created_by = ? AND date >= ? AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at', 'DESC')}`;

export const useMyExpensesSince = (userId: Id, day: DayString) =>
  useRows<Expense>(keys.MINE_SINCE(userId ?? '', day), MINE_SINCE_SQL, [userId ?? '', day], {
    enabled: Boolean(userId),
  });

/** Only for naming the order, so it is null also while it is read or can't be. The folio may be empty. */
export function usePurchaseOrderOfExpense(orderId: Id): { id: string; folio: string } | null {
  const order = useRecord(
    keys.PURCHASE_ORDER(orderId ?? 'ninguno'),
    'SELECT id, folio FROM purchase_orders WHERE id = ? AND deleted_at IS NULL LIMIT 1',
    [orderId ?? ''],
    { transform: ({ id, folio }) => ({ id: String(id), folio: purchaseOrderFolio(folio) }), enabled: Boolean(orderId) },
  );
  return order.data ?? null;
}
