/** The keys under which the window keeps what it read of expenses. Every read is live, so no write refreshes them. */
import type { DayString } from '@/common/days/calendar-days';
import type { QueryKey } from '@/common/query-keys';

/**
 * The second part names the read and keeps the entries apart: `DETAIL('a1')` gives ['expenses',
 * 'detail', 'a1'] and `HISTORY('a1')` gives ['expenses', 'history', 'a1']. A new key needs a name
 * that is not used in either object below.
 */
const key = (...parts: unknown[]): QueryKey => ['expenses', ...parts];

export const expensesQueryKeys = {
  LIST: (scope: unknown) => key('list', scope),
  DETAIL: (id: string) => key('detail', id),
  HISTORY: (id: string) => key('history', id),
  // The day belongs in the key because it is a parameter of the query. Without it, the rows due by
  // one day would share an entry with those of another.
  SCHEDULED: (branchId: string, day: DayString) => key('scheduled', branchId, day),
  SCHEDULED_WINDOW: (branchId: string, from: DayString, to: DayString) => key('scheduled-window', branchId, from, to),
  OVERDUE_BEFORE_COUNT: (branchId: string, day: DayString) => key('overdue-before-count', branchId, day),
  UPCOMING_AFTER_COUNT: (branchId: string, day: DayString) => key('upcoming-after-count', branchId, day),
  MINE_SINCE: (userId: string, day: DayString) => key('mine-since', userId, day),
  PURCHASE_ORDER: (orderId: string) => key('pedido-del-gasto', orderId),
  PAID_ORDER: (orderId: string, expenseId: string) => key('pedido-por-pagar', orderId, expenseId),
  ORDER_BILL: (orderId: string) => key('cuenta-del-pedido', orderId),
  POLICY: key('policy'),
};

export const expenseStatsQueryKeys = {
  BY_MONTH: (year: number) => key('by-month', year),
  SUMMARY_BY_DATE_RANGE: (range: unknown) => key('summary-by-date-range', range),
};
