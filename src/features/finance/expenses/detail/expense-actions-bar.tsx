/** The buttons that move an expense through its life. Each shows only where it applies, and opens its own dialog. */
import { Ban, Banknote, Check, Pencil, Trash2, X } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import { Button } from '@/common/ui/controls/button';
import type { Expense } from '@main/powersync/tables/row-types';
import { EXPENSE_RIGHTS } from '../records/expense-steps';
import { type ExpenseAction, ExpenseActionDialog } from './expense-action-dialog';

/**
 * The order here is the order on screen. "as const" keeps each action a literal, so that
 * applies[action] and setOpened(action) are checked against the keys of the dialogs. The right is
 * spread into PermissionGuard as its props.
 */
const BUTTONS = [
  { action: 'edit', label: 'Editar', Icon: Pencil, variant: 'neutral', right: EXPENSE_RIGHTS.edit },
  { action: 'approve', label: 'Aprobar', Icon: Check, variant: 'success', right: EXPENSE_RIGHTS.decide },
  { action: 'reject', label: 'Rechazar', Icon: X, variant: 'warning', right: EXPENSE_RIGHTS.decide },
  { action: 'pay', label: 'Marcar como Pagado', Icon: Banknote, variant: 'success', right: EXPENSE_RIGHTS.pay },
  { action: 'cancel', label: 'Cancelar Gasto', Icon: Ban, variant: 'danger', right: EXPENSE_RIGHTS.cancel },
  { action: 'delete', label: 'Eliminar', Icon: Trash2, variant: 'danger', right: EXPENSE_RIGHTS.delete },
] as const;

/** Petty cash is approved, not paid, although its money has left: the status alone doesn't tell. */
function applicableActions(expense: Expense): Record<ExpenseAction, boolean> {
  const [isPending, isApproved] = [expense.status === 'PENDING', expense.status === 'APPROVED'];
  // Looks beyond the status: an APPROVED expense with a transaction counts as paid, so it offers
  // neither "pay" nor "delete", just "cancel".
  const hasMoneyLeft = isExpensePaid(expense);
  const isOfOrder = expense.purchaseOrderId !== null;
  // Cancel and delete exclude each other: cancel needs money that has left or a purchase order,
  // delete needs neither. A PENDING expense can thus be deleted, but the same one with an order is
  // cancelled instead.
  return {
    edit: isPending,
    approve: isPending,
    reject: isPending,
    pay: isApproved && !hasMoneyLeft,
    cancel: isExpenseLive(expense) && (hasMoneyLeft || (isOfOrder && (isPending || isApproved))),
    delete: expense.status !== 'PAID' && !hasMoneyLeft && !isOfOrder,
  };
}

/**
 * A button has to pass two filters: the expense's state through applies, then the user's right
 * through PermissionGuard.
 */
export function ExpenseActionsBar({ expense }: { expense: Expense }) {
  // Null means no dialog. The open one doesn't depend on applies, so a sync that takes its button
  // away leaves it open, and the change itself has to refuse what no longer fits.
  const [opened, setOpened] = useState<ExpenseAction | null>(null);
  const applies = applicableActions(expense);
  return (
    <div role="group" aria-label="Acciones del gasto" className="flex flex-wrap gap-2">
      {BUTTONS.filter(({ action }) => applies[action]).map(({ action, label, Icon, variant, right }) => (
        <PermissionGuard key={action} {...right}>
          <Button
            variant={variant}
            outline={variant === 'warning' || variant === 'danger'}
            icon={<Icon aria-hidden />}
            onClick={() => setOpened(action)}
          >
            {label}
          </Button>
        </PermissionGuard>
      ))}
      {opened && <ExpenseActionDialog action={opened} expense={expense} onClose={() => setOpened(null)} />}
    </div>
  );
}
