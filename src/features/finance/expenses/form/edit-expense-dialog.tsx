/** Corrects an expense, also offline. Money that has left stays as it is. Mount it for each opening. */
import { useState } from 'react';
import { ActionError } from '@/common/async/action-error';
import { useRecord } from '@/common/replica/use-rows';
import { endsApproval, isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import { toast } from '@/common/ui/feedback/toast';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { Expense } from '@main/powersync/tables/row-types';
import { isSpecificPettyCashCategory } from '../public/expense-labels';
import { useExpenseDetailQuery, usePurchaseOrderOfExpense } from '../public/use-expenses';
import { useCanSeeExpenseAmount } from '../records/expense-amount';
import { pettyCashOptionsFor } from '../records/expense-options';
import { useUpdateExpense } from '../records/use-expense-changes';
import {
  expenseFormSchema,
  type ExpenseFormValues,
  expensePatchOf,
  formValuesOf,
  scheduledExpenseSchema,
} from './expense-form';
import { ExpenseFormFields, REQUIRED_FIELDS_NOTE } from './expense-form-fields';

/**
 * Shown when an amount, date or method changed by the user meets a payment that arrived after the
 * dialog was opened.
 */
const PAID_MEANWHILE = 'Este gasto se pagó mientras lo editabas. Cierra y vuelve a abrirlo para ver cómo quedó.';
const APPROVAL_OVER = 'Cambió el importe: queda otra vez pendiente de aprobación.';

export function EditExpenseDialog({ expense, onClose }: { expense: Expense; onClose: () => void }) {
  // What arrives by sync never overwrites the fields, but it decides what may be saved.
  const [loaded] = useState(expense);
  // The default covers undefined, while the row is still being read. A null passes through and
  // means that the expense is gone: save refuses it, and the other uses fall back to loaded.
  const { data: current = loaded } = useExpenseDetailQuery(loaded.id);
  const { purchaseOrderId, pettyCashCategory } = loaded;
  const sessionId = (current ?? loaded).sessionId ?? '';
  // Finds a row only if the expense's cut has been closed; this decides which advice the locked
  // fields give. Without a session the query stays off.
  const { data: closedCut } = useRecord(
    ['expenses', 'closedCut', sessionId],
    'SELECT id FROM cash_register_sessions WHERE id = ? AND closed_at IS NOT NULL',
    [sessionId],
    { enabled: sessionId !== '' },
  );
  // Follows the synced expense, so a payment made elsewhere locks the fields while the dialog is
  // open. A payment of an order is locked from the start, paid or not.
  const moneyLocked = isExpensePaid(current ?? loaded) || purchaseOrderId !== null;
  const order = usePurchaseOrderOfExpense(purchaseOrderId);
  const canSeeAmount = useCanSeeExpenseAmount(loaded.createdBy);
  // Taken from the expense as opened: one that had a due date gets the schema that demands one, so
  // the date can be moved but not emptied.
  const hasDueDate = loaded.dueDate !== null;
  const form = useZodForm(hasDueDate ? scheduledExpenseSchema : expenseFormSchema, formValuesOf(loaded));
  const updating = useUpdateExpense();

  // The checks run against the expense as it is now, the patch against the expense as it was
  // opened. What is thrown here shows as an alert in the dialog, and nothing is written.
  async function save(values: ExpenseFormValues) {
    if (!current) throw new ActionError('Este gasto ya fue eliminado');
    if (!isExpenseLive(current)) throw new ActionError('Un gasto cancelado o rechazado ya no se edita');
    // Holds just what differs from the opened expense. Comparing with current instead would send
    // back old values over a colleague's change.
    const data = expensePatchOf(loaded, values);
    // A disabled field can still hold an amount typed before the lock, so the patch itself is
    // searched for money fields.
    if (moneyLocked && ['amount', 'date', 'paymentMethod'].some((field) => field in data))
      throw new ActionError(PAID_MEANWHILE);
    // Compared with the current amount: if a colleague has already saved 90 and the user types 90
    // too, the approval stands and the notice says nothing of it.
    const description = endsApproval(current, data.amount) ? APPROVAL_OVER : undefined;
    await updating.mutateAsync({ id: loaded.id, data });
    toast.success('Gasto actualizado exitosamente', { description });
  }

  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onClose}
      size="wide"
      title="Editar Gasto"
      description={REQUIRED_FIELDS_NOTE}
      submitLabel="Guardar Cambios"
      busyLabel="Guardando…"
      onSubmit={save}
    >
      <ExpenseFormFields
        form={form}
        showDueDate={hasDueDate}
        moneyLocked={moneyLocked}
        isCutClosed={Boolean(closedCut)}
        importeOculto={!canSeeAmount}
        pagoDePedido={purchaseOrderId ? order?.folio || 'un pedido' : undefined}
        initialExtrasOpen={Boolean(loaded.invoiceNumber || loaded.comments)}
        categoriasDeCaja={
          isSpecificPettyCashCategory(pettyCashCategory) ? pettyCashOptionsFor(pettyCashCategory) : undefined
        }
      />
    </FormDialog>
  );
}
