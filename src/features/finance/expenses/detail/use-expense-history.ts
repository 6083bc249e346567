/** What was done to an expense, as the server wrote it down. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRows } from '@/common/replica/use-rows';
import { expensesQueryKeys } from '../records/expense-queries';

export interface ExpenseHistoryEntry {
  id: string;
  action: string;
  comments: string | null;
  changeDate: string;
  /** Of whoever did it; null when this computer doesn't have that user. */
  name: string | null;
  lastName: string | null;
  profilePictureUrl: string | null;
}

const HISTORY_SQL = `
  SELECT h.id, h.action, h.comments, h.change_date, u.name, u.last_name, u.profile_picture_url
  FROM "EXPENSE_HISTORY" h LEFT JOIN "USERS" u ON u.id = h.changed_by
  WHERE h.expense_id = ? AND h.deleted_at IS NULL ORDER BY ${expresionDeInstante('h.change_date', 'DESC')}`;

/** The newest first. */
export const useExpenseHistory = (expenseId: string) =>
  useRows<ExpenseHistoryEntry>(expensesQueryKeys.HISTORY(expenseId), HISTORY_SQL, [expenseId]);
