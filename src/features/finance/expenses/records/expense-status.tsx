/** The status of an expense, in its tone. */
import { Status } from '@/common/ui/display/status';
import { expenseStatusLabel, expenseStatusTone } from '../public/expense-labels';

export const ExpenseStatusBadge = ({ status, tinted }: { status: string; tinted?: boolean }) => (
  <Status tone={expenseStatusTone(status)} tinted={tinted}>
    {expenseStatusLabel(status)}
  </Status>
);
