/** Takes a lent item back, and notes the condition in which it comes. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { messageForUser } from '@/common/async/action-error';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useAuthStore } from '@/common/session/session';
import { Alert } from '@/common/ui/feedback/alert';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { LOAN_CONDITIONS, type LoanCondition } from '@main/powersync/tables/enums';
import { ConditionBadge } from '../condition-badge';
import { useReturnMemberLoan } from '../use-loan-changes';
import { PRESENT_CONDITION_OPTIONS } from './loan-texts';

/**
 * Only what the dialog needs, so it can be opened from places that don't hold a whole loan row.
 * The condition is a plain string, which the dialog checks with isPresent before using it as a
 * choice.
 */
export interface ReturnedLoan {
  loanId: string;
  itemName: string;
  conditionWhenLoaned: string;
}

export interface ReturnLoanDialogProps {
  loan: ReturnedLoan;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * These two tell the user the outcome; `earlier` says, for the user, that the loan had already been returned. After a
   * failure the dialog stays open.
   */
  onReturned: (loanId: string, earlier?: string) => void;
  /**
   * Not called when the server answers that the loan was already returned; that counts as
   * returned.
   */
  onFailed: (reason: string) => void;
}

/**
 * The empty choice belongs to the enum so that the form can start without a condition, and is then
 * refused on submit. The second rule spans both fields: DAMAGED with notes of nothing but spaces
 * fails, and the message lands on the notes, where the user can mend it.
 */
const schema = z
  .object({
    condition: z.enum(['', ...LOAN_CONDITIONS]).refine(Boolean, 'Debes indicar la condición del artículo'),
    notes: z.string(),
  })
  .refine(({ condition, notes }) => condition !== 'DAMAGED' || notes.trim(), {
    message: 'Describe los daños encontrados',
    path: ['notes'],
  });
/**
 * Still allows the empty condition, since refining doesn't narrow the type.
 */
type ReturnValues = z.infer<typeof schema>;

/**
 * True for the conditions on offer: GOOD passes, while LOST or an unknown code doesn't.
 */
const isPresent = (condition: string): condition is LoanCondition =>
  PRESENT_CONDITION_OPTIONS.some(({ value }) => value === condition);

/**
 * Shown only when the chosen condition differs from the one at lending. An item lent as DAMAGED
 * and returned as DAMAGED therefore gets no notice, though its notes are still required.
 */
function ConditionNotice({ isDamaged }: { isDamaged: boolean }) {
  return isDamaged ? (
    <Alert kind="danger" role="status" title="Artículo Dañado" className="col-span-2 mb-3">
      El artículo se marcará como dañado. Por favor describe los daños en las notas.
    </Alert>
  ) : (
    <Alert kind="warning" title="Condición Modificada" className="col-span-2 mb-3">
      La condición del artículo ha cambiado desde que fue prestado.
    </Alert>
  );
}

export function ReturnLoanDialog({ loan, open, onOpenChange, onReturned, onFailed }: ReturnLoanDialogProps) {
  const { loanId, itemName, conditionWhenLoaned } = loan;
  // Starts with the condition at lending, so an unchanged item can be confirmed at once, unless it
  // is DAMAGED and needs notes. A condition that the list doesn't offer, such as LOST, starts
  // empty and forces a choice.
  const form = useZodForm(schema, { condition: isPresent(conditionWhenLoaned) ? conditionWhenLoaned : '', notes: '' });
  // Watching the whole form yields a type in which each field may be absent; the cast relies on
  // both having a starting value above.
  const { condition } = useWatch({ control: form.control }) as ReturnValues;
  const returning = useReturnMemberLoan();
  const receiver = useAuthStore(({ user }) => user?.id);
  // Drives the dialog's colour, the label and placeholder of the notes and the kind of notice. It
  // has to match the schema's rule, or the label would promise something other than what is
  // checked.
  const isDamaged = condition === 'DAMAGED';

  // Returns true when the loan is closed in the end, whether by this call or an earlier one, and
  // false for any other failure. The dialog itself shows no toast: the outcome goes to the caller
  // through the two callbacks.
  async function takeBack(values: ReturnValues) {
    // The cast drops the empty choice from the type, which the schema has refused by now.
    const data = {
      conditionWhenReturned: values.condition as LoanCondition,
      returnNotes: values.notes,
      returnedByUserId: receiver ?? '',
    };
    try {
      await returning.mutateAsync({ loanId, data });
      onReturned(loanId);
    } catch (error) {
      // Taken back at another desk, or by an earlier attempt whose answer was lost.
      const isReturned = error instanceof ErrorDelServidor && error.code === 'LOAN_RETURNED';
      // Only the one error code counts as done. Any other error, also one that didn't come from
      // the server, is reported, and the false lets the user try again with the notes still there.
      if (!isReturned) {
        onFailed(messageForUser(error, ''));
        return false;
      }
      // The server's message goes along as the second argument; the loans tab shows it in place of
      // its usual success text.
      onReturned(loanId, error.message);
    }
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Devolver Artículo"
      description={itemName}
      submitLabel="Registrar Devolución"
      busyLabel="Procesando..."
      variant={isDamaged ? 'danger' : undefined}
      disabledReason={returning.reason}
      onSubmit={takeBack}
    >
      <dl className="col-span-2 mb-3 flex justify-around gap-4 rounded-control bg-recessed px-4 py-3 text-center text-sm text-secondary">
        <div className="flex flex-col items-center gap-1">
          <dt>Al prestar</dt>
          <dd>
            <ConditionBadge condition={conditionWhenLoaned} />
          </dd>
        </div>
        <div className="flex flex-col items-center gap-1">
          <dt>Al devolver</dt>
          <dd>{condition ? <ConditionBadge condition={condition} /> : '—'}</dd>
        </div>
      </dl>
      <FormField control={form.control} name="condition" label="Condición al Devolver *" className="col-span-2">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Selecciona la condición">
            {PRESENT_CONDITION_OPTIONS.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {condition && condition !== conditionWhenLoaned && <ConditionNotice isDamaged={isDamaged} />}
      <FormField
        control={form.control}
        name="notes"
        label={isDamaged ? 'Notas (Requeridas)' : 'Notas'}
        className="col-span-2"
      >
        {(field) => (
          <Textarea
            {...field}
            rows={3}
            placeholder={
              isDamaged ? 'Describe los daños encontrados...' : 'Notas adicionales sobre la devolución (opcional)'
            }
          />
        )}
      </FormField>
    </FormDialog>
  );
}
