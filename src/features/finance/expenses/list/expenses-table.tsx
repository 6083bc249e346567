/** The expenses of a range of days, with the dialogs of its toolbar and of its rows. */
import { Plus } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { Expense } from '@main/powersync/tables/row-types';
import { EditExpenseDialog } from '../form/edit-expense-dialog';
import { NewExpenseDialog } from '../form/new-expense-dialog';
import type { ExpenseRange } from '../public/expense-statistics';
import { ExpenseStepDialog } from '../records/expense-step-dialog';
import { CANCEL_TEXTS, EXPENSE_RIGHTS } from '../records/expense-steps';
import { useCancelExpense, useDeleteExpense } from '../records/use-expense-changes';
import { expenseColumns } from './expense-columns';
import type { ExpenseRowAction } from './expense-row-actions';
import { useExpensesQuery } from './use-expenses-query';

/**
 * The row dialog that is open and the expense it is about. `view` is excluded because it goes to
 * another page and opens no dialog.
 */
interface Chosen {
  action: Exclude<ExpenseRowAction, 'view'>;
  expense: Expense;
}

/** Without the right to the gym's money, most expenses never reach this computer: none in the list doesn't mean none. */
function HiddenExpensesNotice() {
  // Nothing is shown while the rights load, or those who see everything would get the notice for a
  // moment. Both guards run before the early return, as hooks must.
  const { hasAccess: seesAll, isLoading } = usePermissionGuard({ module: 'cash_cut', permissionLevel: 'read' });
  const { hasAccess: seesScheduled } = usePermissionGuard({ module: 'expenses', permissionLevel: 'update' });
  if (seesAll || isLoading) return null;
  return (
    <p className="pb-2 text-sm text-secondary">
      Tu perfil sólo muestra los gastos que registraste tú{seesScheduled && ' y los programados de tu sucursal'}. Puede
      haber otros.
    </p>
  );
}

/**
 * Holds which dialog is open, `isCreating` for the toolbar's and `chosen` for a row's, while the
 * range goes to the query as external filters. The dates aren't kept here: they belong to the
 * parent.
 */
export function ExpensesTable({ dateFrom, dateTo }: ExpenseRange) {
  const navigate = useAppNavigate();
  // The same right that gives the menu its «Ver detalles». Without it `onOpenRow` is undefined, so
  // clicking a row offers no more than its menu does.
  const canView = usePermissionGuard(EXPENSE_RIGHTS.view).hasAccess;
  const [isCreating, setCreating] = useState(false);
  const [chosen, setChosen] = useState<Chosen | null>(null);
  // Serves both the row menu and the click on a row. Viewing navigates; the other actions are
  // stored in `chosen`, which mounts `RowDialog`.
  const onAction = useStableCallback((action: ExpenseRowAction, expense: Expense) =>
    action === 'view' ? navigate(ROUTES.EXPENSES.DETAIL(expense.id)) : setChosen({ action, expense }),
  );
  // The columns carry `onAction` to the row menus. They are rebuilt only when that callback
  // changes, so opening a dialog doesn't have to produce new column definitions.
  const columns = useMemo(() => expenseColumns(onAction), [onAction]);
  return (
    <>
      <HiddenExpensesNotice />
      <QueryDataTable
        queryHook={useExpensesQuery}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.gastos' }}
        firstStep={{
          access: 'finance.expenses.create',
          text: 'No hay gastos en estas fechas. Registra uno con «Nuevo Gasto».',
        }}
        externalFilters={{ filters: { dateFrom, dateTo }, areGiven: true }}
        onOpenRow={canView ? (expense) => onAction('view', expense) : undefined}
        extraButtons={
          <PermissionGuard access="finance.expenses.create">
            <Button title="Registrar un nuevo gasto" icon={<Plus aria-hidden />} onClick={() => setCreating(true)}>
              Nuevo Gasto
            </Button>
          </PermissionGuard>
        }
      />
      <NewExpenseDialog open={isCreating} onOpenChange={setCreating} />
      {chosen && <RowDialog {...chosen} onClose={() => setChosen(null)} />}
    </>
  );
}

/**
 * Mounted only while an action is chosen; `onClose` empties `chosen` and so unmounts it. Both
 * mutation hooks are called before the first return, since React needs the same hooks at every
 * render, whichever dialog is drawn.
 */
function RowDialog({ action, expense, onClose }: Chosen & { onClose: () => void }) {
  const cancelling = useCancelExpense();
  const deleting = useDeleteExpense();
  if (action === 'edit') return <EditExpenseDialog expense={expense} onClose={onClose} />;
  // What is neither edit nor cancel is treated as delete, so an action added to `ExpenseRowAction`
  // needs its own branch before this point. `mutateAsync` gives `run` a promise, which lets the
  // step dialog follow the change to its end or its failure.
  return action === 'cancel' ? (
    <ExpenseStepDialog
      title="Cancelar gasto"
      description={`Se anulará «${expense.concept}». ${CANCEL_TEXTS.effect}`}
      cancelLabel="Volver"
      submitLabel="Cancelar gasto"
      variant="danger"
      run={() => cancelling.mutateAsync({ expenseId: expense.id })}
      successText={CANCEL_TEXTS.done}
      onClose={onClose}
    />
  ) : (
    <ExpenseStepDialog
      title="Confirmar Eliminación"
      description={
        <>
          ¿Estás seguro de que deseas eliminar el gasto <b>{expense.concept}</b>? Esta acción no se puede deshacer.
        </>
      }
      submitLabel="Eliminar"
      busyLabel="Eliminando..."
      variant="danger"
      run={() => deleting.mutateAsync(expense.id)}
      successText="Gasto eliminado correctamente"
      onClose={onClose}
    />
  );
}
