/** The amount of one expense. People always see the amounts of those that they recorded themselves. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureMode } from '@/common/access/effective-access';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { MaskedFigure } from '@/common/ui/display/masked-figure';

export const EXPENSE_AMOUNTS = 'finance.expenses.amounts';

export const canSeeExpenseAmount = (mode: FigureMode, userId: string | undefined, createdBy: string | null): boolean =>
  mode === 'show' || userId === createdBy;

export function useCanSeeExpenseAmount(createdBy: string | null): boolean {
  const userId = useAuthStore((state) => state.user?.id);
  return canSeeExpenseAmount(useFigure(EXPENSE_AMOUNTS), userId, createdBy);
}

/** Masked also where the figure is hidden, so that a row or a sentence keeps its shape. */
export const ExpenseAmount = ({ amount, createdBy }: { amount: Pesos; createdBy: string | null }) =>
  useCanSeeExpenseAmount(createdBy) ? formatMoney(amount) : <MaskedFigure />;
