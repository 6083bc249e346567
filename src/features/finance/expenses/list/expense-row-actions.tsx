/** The menu of one row of the expense list. */
import { Ban, Eye, Pencil, Trash2 } from 'lucide-react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { RowActionsMenu } from '@/common/data-table/row-actions-menu';
import { isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import type { Expense } from '@main/powersync/tables/row-types';
import { EXPENSE_RIGHTS } from '../records/expense-steps';

/**
 * The menu's entries and the `onAction` callback share this union, so
 * `RowActionsMenu<ExpenseRowAction>` rejects an action that isn't named here.
 */
export type ExpenseRowAction = 'view' | 'edit' | 'cancel' | 'delete';
export type OnRowAction = (action: ExpenseRowAction, expense: Expense) => void;

/**
 * An entry needs both the user's right and a fitting state of the expense; a refused one is left
 * in its group as `false`. The menu changes nothing itself: it hands the chosen action and the
 * expense to the caller.
 */
export function ExpenseRowActions({ expense, onAction }: { expense: Expense; onAction: OnRowAction }) {
  const [isLive, isPaid] = [isExpenseLive(expense), isExpensePaid(expense)];
  const canView = usePermissionGuard(EXPENSE_RIGHTS.view).hasAccess;
  // The hook stands left of `&&` so that it runs at every render. With `isLive` first, a row whose
  // state changes would call fewer hooks and break React's order.
  const canEdit = usePermissionGuard(EXPENSE_RIGHTS.edit).hasAccess && isLive;
  const canCancel = usePermissionGuard(EXPENSE_RIGHTS.cancel).hasAccess && isPaid && isLive;
  // `isPaid` keeps cancel and delete apart: the first needs a paid expense, the second an unpaid
  // one.
  const canDelete = usePermissionGuard(EXPENSE_RIGHTS.delete).hasAccess && !isPaid;
  return (
    <RowActionsMenu<ExpenseRowAction>
      label="Abrir menú de acciones del gasto"
      onAction={(action) => onAction(action, expense)}
      groups={[
        [
          canView && { action: 'view', label: 'Ver detalles', Icon: Eye },
          canEdit && { action: 'edit', label: 'Editar', Icon: Pencil },
        ],
        [
          canCancel && {
            action: 'cancel',
            label: 'Cancelar gasto',
            title: expense.transactionId ? 'Anular el gasto y devolver su dinero al cajón' : 'Anular el gasto',
            Icon: Ban,
            isDestructive: true,
          },
          canDelete && {
            action: 'delete',
            label: 'Eliminar',
            title: 'Eliminar permanentemente este gasto',
            Icon: Trash2,
            isDestructive: true,
          },
        ],
      ]}
    />
  );
}
