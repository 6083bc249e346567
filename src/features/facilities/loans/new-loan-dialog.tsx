/** Lends an item to a member until the end of the day. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { messageForUser } from '@/common/async/action-error';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { type SelectedPerson, UserAutocomplete } from '@/features/people/picker/public/user-autocomplete';
import { LOAN_CONDITIONS } from '@main/powersync/tables/enums';
import { PRESENT_CONDITION_OPTIONS } from './public/loan-texts';
import { useCreateMemberLoan } from './use-loan-changes';
import { useAvailableLoanItems } from './use-loans';

/**
 * The borrower may be null so that the form can start empty; the refinement then refuses null on
 * submit. In the same way an item id of no characters is a valid start but fails the minimum
 * length of 1.
 */
const schema = z.object({
  borrower: z.custom<SelectedPerson | null>().refine(Boolean, 'Debes seleccionar un miembro'),
  itemId: z.string().min(1, 'Debes seleccionar un artículo'),
  condition: z.enum(LOAN_CONDITIONS, 'Debes indicar la condición del artículo'),
  notes: z.string(),
});
/**
 * The refinement checks the borrower but doesn't narrow its type, so null remains possible here as
 * far as the compiler knows. That is why lend needs the exclamation mark on the person, which
 * holds as long as lend runs only on values that passed the schema.
 */
type LoanValues = z.infer<typeof schema>;

interface NewLoanDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Mount it anew for each opening. */
export function NewLoanDialog({ open, onOpenChange }: NewLoanDialogProps) {
  // The condition starts as GOOD, so an ordinary loan needs just a member and an item. These are
  // starting values only, which is one reason why each opening needs a new mount.
  const form = useZodForm(schema, { borrower: null, itemId: '', condition: 'GOOD', notes: '' });
  const { control } = form;
  // Watched so that the submit button's reason changes as soon as a member is picked. A missing
  // item isn't among those reasons: the schema reports it on the item's field when the form is
  // submitted.
  const borrower = useWatch({ control, name: 'borrower' });
  const { branchId } = useGymContext();
  // Whoever is signed in on this computer is recorded as the one who lent the item.
  const lender = useAuthStore(({ user }) => user?.id);
  const lending = useCreateMemberLoan();

  // Tells the form dialog by its result whether the loan was made: false after a failure, true
  // after success. The error is caught and shown here, so it never reaches the dialog as an
  // exception.
  async function lend({ borrower: person, itemId, condition, notes }: LoanValues) {
    try {
      // No due date is among the data, although the text in the dialog promises the end of today:
      // that date is decided beyond this call, so changing the text alone doesn't change it.
      await lending.mutateAsync({
        branchId: branchId ?? '',
        loanItemId: itemId,
        userId: person!.userId,
        conditionWhenLoaned: condition,
        loanNotes: notes,
        loanedByUserId: lender ?? '',
      });
    } catch (error) {
      toast.error('No se pudo registrar el préstamo', { description: messageForUser(error, '') });
      return false;
    }
    // Reached only once the mutation has resolved, because the catch above returns.
    toast.success('Préstamo registrado correctamente');
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Nuevo Préstamo"
      description="Registra el préstamo de un artículo a un miembro"
      submitLabel="Registrar Préstamo"
      busyLabel="Registrando..."
      disabledReason={borrower ? lending.reason : 'Debes seleccionar un miembro'}
      onSubmit={lend}
    >
      <FormField control={control} name="borrower" label="Miembro *" className="col-span-2">
        {({ value, onChange, disabled }) => (
          <UserAutocomplete
            value={value}
            onChange={onChange}
            disabled={disabled}
            placeholder="Buscar usuario por nombre, teléfono o email..."
          />
        )}
      </FormField>
      <ItemField form={form} enabled={open} />
      <FormField
        control={control}
        name="condition"
        label="Condición del Artículo *"
        hint="Registra el estado en que se entrega el artículo"
      >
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
      <FormField control={control} name="notes" label="Notas" className="col-span-2">
        {(field) => <Textarea {...field} rows={3} placeholder="Notas adicionales sobre el préstamo (opcional)" />}
      </FormField>
      <p className="col-span-2 pb-3 text-sm text-secondary">
        El préstamo se registrará con fecha de devolución esperada para el final del día de hoy.
      </p>
    </FormDialog>
  );
}

/** A failed read must not pass for an empty shelf. */
function ItemField({
  form,
  enabled,
}: {
  form: ReturnType<typeof useZodForm<LoanValues, LoanValues>>;
  /**
   * Follows the dialog's open state, so the items aren't read while the dialog is closed.
   */
  enabled: boolean;
}) {
  // A live read, already narrowed to items with at least one piece left that aren't lost, so
  // nothing needs filtering here.
  const { data, error, isFetching, refetch } = useAvailableLoanItems(enabled);
  // Tested before the data: with an error present the notice replaces the whole field, even if an
  // earlier read left some items. Trying again repeats the read, and isFetching shows that it is
  // under way.
  if (error)
    return (
      <FailedNotice what="los artículos" message={error.message} retry={() => void refetch()} retrying={isFetching} />
    );
  // Catches two cases at once: no data yet, and a list of length 0. The inner test tells them
  // apart, since an empty array is truthy: [] gives the warning that nothing can be lent,
  // undefined gives the loading text. Where to add items is told only to those who may create
  // them.
  if (!data?.length)
    return (
      <Field label="Artículo *">
        {data ? (
          <Alert kind="warning">
            No hay artículos disponibles para préstamo
            <PermissionGuard access="loans.items.create" fallback={null}>
              . Se agregan en la pestaña <b>Artículos</b>.
            </PermissionGuard>
          </Alert>
        ) : (
          <p className="text-secondary">Cargando artículos disponibles...</p>
        )}
      </Field>
    );
  // From here on there is at least one item. With 3 of 10 pieces left, an item named Toalla reads
  // "Toalla - Disponibles: 3/10"; the value is the id, so two items of the same name stay
  // distinct.
  return (
    <FormField control={form.control} name="itemId" label="Artículo *">
      {({ onChange, ...field }) => (
        <SelectField {...field} onValueChange={onChange} placeholder="Selecciona un artículo">
          {data.map(({ id, name, availableQuantity, totalQuantity }) => (
            <SelectItem key={id} value={id}>
              {`${name} - Disponibles: ${availableQuantity}/${totalQuantity}`}
            </SelectItem>
          ))}
        </SelectField>
      )}
    </FormField>
  );
}
