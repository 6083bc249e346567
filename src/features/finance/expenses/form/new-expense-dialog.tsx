/** Records an expense. One that is already paid needs the server; a scheduled one or a draft is saved on this computer. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear } from '@/common/days/short-years';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { toast } from '@/common/ui/feedback/toast';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useTodayUntilChosen } from '@/common/ui/forms/use-today-until-chosen';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { colleagueOf } from '@/features/sales/drawer/public/cash-sessions';
import { useCurrentCashSession } from '@/features/sales/drawer/public/use-cash-sessions';
import { useExpenseDetailQuery } from '../public/use-expenses';
import { useCreateExpense, useCreateSettledExpense } from '../records/use-expense-changes';
import { ALREADY_RECORDED, useMoneyAttempts } from '../records/use-money-attempts';
import {
  EMPTY_EXPENSE_FORM,
  expenseFieldsOf,
  type ExpenseFormValues,
  newExpenseSchema,
  type SettlementMode,
} from './expense-form';
import { ExpenseFormFields, REQUIRED_FIELDS_NOTE } from './expense-form-fields';

/**
 * With allowDraftMode false the draft is not offered. Someone who may not approve is then left
 * with the scheduled mode alone.
 */
interface NewExpenseDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  allowDraftMode?: boolean;
}

const SETTLEMENT_MODE_OPTIONS = [
  { value: 'immediate', label: 'Ya se pagó', hint: 'Cuenta desde ahora' },
  { value: 'scheduled', label: 'Programado', hint: 'Se paga después' },
  { value: 'draft', label: 'Registrar para autorizar', hint: 'Queda pendiente' },
] as const;

/** Every opening is a new expense. */
export const NewExpenseDialog = ({ open, ...props }: NewExpenseDialogProps) => open && <NewExpenseForm {...props} />;

function NewExpenseForm({ onOpenChange, allowDraftMode = true }: Omit<NewExpenseDialogProps, 'open'>) {
  // Made once per mounted form and kept over every render and retry, so all attempts of one
  // opening speak of the same expense.
  const [id] = useState(() => crypto.randomUUID());
  const today = useTodayDateString();
  const { branchId } = useGymContext();
  const userId = useAuthStore((state) => state.user?.id);
  // Undefined means that the session has not been read, which the save below tells apart from
  // there being none.
  const session = useCurrentCashSession({ branchId }, { enabled: branchId !== null }).data;
  const creating = useCreateExpense();
  const creatingPaid = useCreateSettledExpense();
  // The callback closes the dialog when it turns out that the first attempt was recorded.
  const { attempt, isUnanswered, reportAlreadyDone } = useMoneyAttempts(ALREADY_RECORDED, () => onOpenChange(false));
  // Looked up only while an attempt has no known outcome. A row with this id then proves that the
  // server did record it.
  const arrived = useExpenseDetailQuery(isUnanswered ? id : null).data;

  // Nobody approves an expense that is recorded as paid, so only an approver records one.
  const isApprover = usePermissionGuard({ access: 'finance.expenses.detail.approve' }).hasAccess;
  const isOffered = { immediate: isApprover, scheduled: true, draft: allowDraftMode };
  // An approver starts with what was paid, others with a draft, and with scheduled when neither is
  // offered.
  const firstMode = (['immediate', 'draft'] as const).find((mode) => isOffered[mode]) ?? 'scheduled';
  // The schema is built from the current day, so a form left open over midnight is checked against
  // the new one.
  const form = useZodForm(newExpenseSchema(today), { ...EMPTY_EXPENSE_FORM, settlementMode: firstMode, date: today });
  useTodayUntilChosen(form, 'date', today);
  const mode = useWatch({ control: form.control, name: 'settlementMode' });

  // Has to run on every change of mode, since it repairs the values that the next mode hides
  // before they can block the save.
  function chooseMode(next: SettlementMode) {
    form.setValue('settlementMode', next);
    // Each mode hides one of the two days, so a wrong one could not be corrected.
    const { date, dueDate } = form.getValues();
    // Here mode is still the one being left. Days are YYYY-MM-DD texts, so comparing them as
    // strings compares them in time: "2036-12-30" is after "2026-12-30". Such a day is reset only
    // on the way to scheduled, which hides it; a draft still shows it and keeps it.
    const isRefused = mode === 'immediate' && date > today;
    if (!esDiaValido(date) || hasShortYear(date) || (isRefused && next === 'scheduled')) form.setValue('date', today);
    if (hasShortYear(dueDate)) form.setValue('dueDate', '');
    // These messages were given under the rules of the previous mode. A missing method, for
    // instance, is wrong only for what was already paid.
    form.clearErrors(['date', 'dueDate', 'paymentMethod']);
  }

  // Returns true once the expense is recorded and false when the attempt did not go through. What
  // must not be tried at all is thrown as an ActionError with its message.
  async function save(values: ExpenseFormValues) {
    if (!branchId) throw new ActionError('No se pudo determinar la sucursal del usuario');
    // One id in every mode: after a lost answer, saving it as a draft must not make a second expense either.
    const expense = { ...expenseFieldsOf(values), id, branchId };
    if (mode !== 'immediate') {
      // Checked before writing, because the paid expense may have arrived from the server since
      // its answer was lost.
      if (arrived) return reportAlreadyDone();
      const isScheduled = mode === 'scheduled';
      // A due date typed before switching to draft is still in the form, so it is dropped here and
      // not by the fields.
      await creating.mutateAsync({ ...expense, dueDate: isScheduled ? values.dueDate : null });
      toast.success(isScheduled ? 'Gasto programado. Ciérralo cuando salga el dinero' : 'Gasto creado exitosamente');
      return true;
    }
    // The drawer matters to cash alone, so a card payment is recorded even if the session could
    // not be read.
    const isCash = expense.paymentMethod === 'CASH';
    // Recorded without its drawer, the cash would be missing at the cut.
    if (isCash && session === undefined) throw new ActionError('No se pudo leer el turno. Vuelve a intentarlo.');
    // With a paused session or none the cash expense is still recorded as paid, only without a
    // drawer, and the toast does not claim otherwise.
    const sessionId = isCash && session?.status === 'OPEN' ? session.id : undefined;
    if (!(await attempt(creatingPaid.mutateAsync({ ...expense, sessionId })))) return false;
    toast.success(sessionId ? 'Gasto registrado y descontado del cajón' : 'Gasto registrado');
    return true;
  }

  // The radio group shows the watched mode and changes it only through chooseMode, so no switch
  // skips the repair of the days. The owner of the drawer is passed on only while the session is
  // open, as no cash is taken from it otherwise.
  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onOpenChange}
      size="wide"
      title="Registrar Nuevo Gasto"
      description={REQUIRED_FIELDS_NOTE}
      submitLabel="Guardar Gasto"
      busyLabel="Creando…"
      onSubmit={save}
    >
      <div className="col-span-full mb-3 flex flex-col gap-1">
        <p className="text-sm font-medium">¿Ya se pagó?</p>
        <RadioGroup
          aria-label="Cómo se salda el gasto"
          value={mode}
          onValueChange={(next) => chooseMode(next as SettlementMode)}
          disabled={form.isBusy}
          className="grid auto-cols-fr grid-flow-col"
        >
          {SETTLEMENT_MODE_OPTIONS.filter(({ value }) => isOffered[value]).map(({ value, label, hint }) => (
            <RadioItem key={value} card value={value} description={hint} className="py-2">
              {label}
            </RadioItem>
          ))}
        </RadioGroup>
      </div>
      <ExpenseFormFields form={form} drawerOwner={session?.status === 'OPEN' ? colleagueOf(session, userId) : null} />
    </FormDialog>
  );
}
