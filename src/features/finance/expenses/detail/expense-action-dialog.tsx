/** The dialog behind each button of an expense's page. */
import { ROUTES } from '@/common/routing/routes';
import { useGoBackTo } from '@/common/routing/use-leave-page';
import type { Expense } from '@main/powersync/tables/row-types';
import { EditExpenseDialog } from '../form/edit-expense-dialog';
import { SettleExpenseDialog } from '../public/settle-expense-dialog';
import { ExpenseAmount } from '../records/expense-amount';
import { ExpenseStepDialog } from '../records/expense-step-dialog';
import { CANCEL_TEXTS } from '../records/expense-steps';
import {
  useApproveExpense,
  useCancelExpense,
  useDeleteExpense,
  useRejectExpense,
} from '../records/use-expense-changes';

/**
 * Each dialog below takes just these two props, so ExpenseActionDialog can mount whichever one is
 * asked for without knowing which it is.
 */
interface ActionProps {
  expense: Expense;
  onClose: () => void;
}

const Concept = ({ expense }: Pick<ActionProps, 'expense'>) => <b className="text-main">{expense.concept}</b>;

/**
 * A parameter default stands in only for undefined, so run relies on ExpenseStepDialog passing
 * undefined for a blank comment. The approval then goes out with "Gasto aprobado" as its comment.
 */
function ApproveDialog({ expense, onClose }: ActionProps) {
  const approving = useApproveExpense();
  return (
    <ExpenseStepDialog
      title="Aprobar Gasto"
      description={
        <>
          ¿Está seguro que desea aprobar el gasto <Concept expense={expense} /> por{' '}
          <ExpenseAmount amount={expense.amount} createdBy={expense.createdBy} />?
        </>
      }
      commentField={{ label: 'Comentario (opcional)', placeholder: 'Agregar un comentario...' }}
      submitLabel="Aprobar"
      variant="success"
      run={(comments = 'Gasto aprobado') => approving.mutateAsync({ expenseId: expense.id, comments })}
      successText="Gasto aprobado exitosamente"
      onClose={onClose}
    />
  );
}

/**
 * The reason is recommended, not required: left blank, the rejection is sent with "Gasto
 * rechazado" in its place.
 */
function RejectDialog({ expense, onClose }: ActionProps) {
  const rejecting = useRejectExpense();
  return (
    <ExpenseStepDialog
      title="Rechazar Gasto"
      description={
        <>
          ¿Está seguro que desea rechazar el gasto <Concept expense={expense} />?
        </>
      }
      commentField={{
        label: 'Motivo del rechazo (recomendado)',
        placeholder: 'Ej: Falta comprobante, monto excesivo, etc.',
      }}
      submitLabel="Rechazar"
      variant="warning"
      run={(comments = 'Gasto rechazado') => rejecting.mutateAsync({ expenseId: expense.id, comments })}
      successText="Gasto rechazado"
      onClose={onClose}
    />
  );
}

/**
 * onClose takes no argument, so any call of onOpenChange closes this dialog, whatever value comes
 * with it.
 */
const PayDialog = ({ expense, onClose }: ActionProps) => (
  <SettleExpenseDialog
    expense={expense}
    onOpenChange={onClose}
    titulo="Marcar como pagado"
    accion="Marcar como pagado"
  />
);

/**
 * Unlike approving and rejecting, no text stands in for a blank reason: the comment stays
 * undefined and the request carries none. The way out is labelled "Volver" because "Cancelar"
 * would read like the action itself.
 */
function CancelDialog({ expense, onClose }: ActionProps) {
  const cancelling = useCancelExpense();
  return (
    <ExpenseStepDialog
      title="Cancelar Gasto"
      description={
        <>
          Se anulará <Concept expense={expense} />. {CANCEL_TEXTS.effect}
        </>
      }
      commentField={{ label: 'Motivo (recomendado)', placeholder: 'Ej: importe mal capturado, se recaptura corregido' }}
      cancelLabel="Volver"
      submitLabel="Cancelar Gasto"
      variant="danger"
      run={(comments) => cancelling.mutateAsync({ expenseId: expense.id, comments })}
      successText={CANCEL_TEXTS.done}
      onClose={onClose}
    />
  );
}

/**
 * The way back to the list hangs on the deletion's promise. When the deletion fails, goBackTo
 * isn't reached and the rejection goes on to ExpenseStepDialog, so the user stays on the page with
 * the reason in view.
 */
function DeleteDialog({ expense, onClose }: ActionProps) {
  const deleting = useDeleteExpense();
  const goBackTo = useGoBackTo();
  return (
    <ExpenseStepDialog
      title="Eliminar Gasto"
      description={
        <>
          ¿Está seguro que desea eliminar el gasto <Concept expense={expense} />? Esta acción no se puede deshacer.
        </>
      }
      submitLabel="Eliminar"
      variant="danger"
      run={() => deleting.mutateAsync(expense.id).then(() => goBackTo(ROUTES.EXPENSES.LIST))}
      successText="Gasto eliminado exitosamente"
      onClose={onClose}
    />
  );
}

/**
 * Its keys are the source of ExpenseAction. A new entry here makes applicableActions fail to
 * compile until it says when the action applies; the button in the bar has to be added by hand.
 */
const DIALOGS = {
  edit: EditExpenseDialog,
  approve: ApproveDialog,
  reject: RejectDialog,
  pay: PayDialog,
  cancel: CancelDialog,
  delete: DeleteDialog,
};

export type ExpenseAction = keyof typeof DIALOGS;

/**
 * Takes action off and hands the rest on unchanged. Another action means another component type,
 * so React mounts it afresh and no typed comment carries over.
 */
export function ExpenseActionDialog({ action, ...props }: ActionProps & { action: ExpenseAction }) {
  // The capital letter matters: JSX would take a lowercase name for an HTML tag.
  const Dialog = DIALOGS[action];
  return <Dialog {...props} />;
}
