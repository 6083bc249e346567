/** Registers one payroll payment, which is marked as paid later. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { useTodayDateString } from '@/common/clock/use-today';
import { daysBetween } from '@/common/days/calendar-days';
import { hasShortYear } from '@/common/days/short-years';
import { fromCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import {
  buildEmployeePaymentBody,
  type EmployeePaymentBody,
  isOverlapError,
  PAYROLL_METHOD_LABELS,
} from '@/common/rules/payroll/payment-texts';
import { payrollNetAmount, type PayrollPeriod } from '@/common/rules/payroll/period-pay';
import { formatShortDate } from '@/common/rules/payroll/wage-rules';
import { daysInclusive } from '@/common/rules/payroll/wage-suggestion';
import { useGymContext } from '@/common/session/use-gym-context';
import { countOf } from '@/common/text/counts';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { Combobox } from '@/common/ui/fields/combobox';
import { Input } from '@/common/ui/fields/input';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { type Employee, salaryOrNull, useEmployeeList } from '@/features/staff/records/public/employees';
import { CorrectionDays } from '../public/correction-days';
import { OverlapConflictDialog, useCanApproveOverlap } from '../public/overlap-conflict-dialog';
import { EarlierOwedDays, OwedDays } from '../public/owed-days';
import { useCreateEmployeePayment } from '../public/payroll-payments';
import { useUnpaidWages } from '../public/unpaid-wages';
import { monthRangeOf } from '../records/payroll-range';
import { netOf, type PayrollPaymentForm, payrollPaymentFormSchema } from './payment-form';
import { usePayPeriodAutofill } from './use-pay-period-autofill';

const APPROVE = 'hr.employees.payroll.approve';
const AMOUNTS = 'hr.employees.payroll.amounts';
/**
 * Sets the order of the options. Each entry needs a text in PAYROLL_METHOD_LABELS and must belong
 * to the enum of the form's schema, or choosing it would fail validation.
 */
const METHODS = ['TRANSFER', 'CASH', 'CHECK'] as const;

/** The very request that the server refused: what the form holds may have changed behind the question. */
interface Conflict {
  body: EmployeePaymentBody;
  message: string;
}

/**
 * The body already holds pesos, so nothing is converted here, unlike in netOf. Bonuses and
 * deductions may be absent from it and then count as 0.
 */
const netOfBody = ({ baseAmount, bonuses = 0, deductions = 0 }: EmployeePaymentBody) =>
  payrollNetAmount(baseAmount, bonuses, deductions);

/**
 * Falls back both when the employee has no user and when the user's full name comes out empty.
 */
const nameOf = ({ user }: Employee) => (user && personFullName(user)) || 'Sin nombre';

/** A period that ends later was hardly meant: its year may be wrong. */
const FARTHEST_END_DAYS = 62;

/** Whatever a payment is for, nobody is offered its days again: a bonus alone would leave them unpaid. */
function CountsAsPaid({ employeeId, period }: { employeeId: string; period: PayrollPeriod }) {
  const today = useTodayDateString();
  // Until there is an answer the three lists below are empty, so the box starts as plain
  // information and may turn into a warning once the read arrives or fails.
  const { data, error, refetch } = useUnpaidWages(employeeId);
  const unpaid = data?.periodsWithin(period) ?? [];
  const earlier = data?.periodsBefore(period.periodStart) ?? [];
  const corrections = data?.correctionsBesides(period) ?? [];
  // An end 62 days from today still passes; from 63 on the box becomes a warning and its title
  // spells out the end date, so that a wrong year catches the eye.
  const endsFarAway = daysBetween(today, period.periodEnd) > FARTHEST_END_DAYS;
  return (
    <Alert
      kind={error || endsFarAway || unpaid.length + earlier.length + corrections.length > 0 ? 'warning' : 'info'}
      title={`Todo el periodo contará como pagado${endsFarAway ? `, hasta el ${formatShortDate(period.periodEnd, true)}` : ''}`}
      action={error && <RetryButton onClick={() => void refetch()} />}
    >
      {error && 'No se pudo leer si trabajó días sin pagar.'}
      {unpaid.length > 0 && (
        <p>
          Por checadas se le deben <OwedDays periods={unpaid} figure={AMOUNTS} />
        </p>
      )}
      {corrections.length > 0 && (
        <p>
          Caja ya ofrece en su siguiente pago:{' '}
          <CorrectionDays
            corrections={corrections}
            money={(amount) => <SensitiveValue figure={AMOUNTS}>{amount}</SensitiveValue>}
          />
          . No lo pagues dos veces.
        </p>
      )}
      <EarlierOwedDays periods={earlier} figure={AMOUNTS} />
    </Alert>
  );
}

interface RegisterPayrollPaymentDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Keep it mounted while it is closed: it remembers the keys of requests whose answer was lost. */
export function RegisterPayrollPaymentDialog({ open, onOpenChange }: RegisterPayrollPaymentDialogProps) {
  // Serves only as the form's starting dates; the autofill replaces them once an employee is
  // chosen and the last paid period is known.
  const month = monthRangeOf(useTodayDateString());
  const { branchId } = useGymContext();
  // Read only while the dialog is open, and without pages, because employeeOf looks people up in
  // this list and would miss those on a later page.
  const staff = useEmployeeList({ isActive: true, unpaginated: true }, { enabled: open });
  // Gives undefined while the list loads, or for someone who is no longer in it, so each caller
  // needs a fallback.
  const employeeOf = (id: string) => staff.data?.employees.find((one) => one.id === id);
  const showsSalaries = useFigure(AMOUNTS) === 'show';
  const canApprove = useCanApproveOverlap(APPROVE);
  const creating = useCreateEmployeePayment();
  // While this is set, its message goes to the overlap dialog, and null takes the message away
  // again.
  const [conflict, setConflict] = useState<Conflict | null>(null);
  /** Names this opening, so that the same payment may be registered again in another one. */
  const [opening, setOpening] = useState('');
  /** The base that came from a salary. */
  const [proposedBase, setProposedBase] = useState<number | null>(null);

  const form = useZodForm(payrollPaymentFormSchema, {
    employeeId: '',
    periodStart: month.from,
    periodEnd: month.to,
    baseAmount: null,
    bonuses: null,
    deductions: null,
    paymentMethod: 'TRANSFER',
    notes: '',
  });
  // Only the fields that the total, the notice and the day count need are watched. Typing a note
  // causes no render through this subscription.
  const [employeeId, periodStart, periodEnd, baseAmount, bonuses, deductions] = useWatch({
    control: form.control,
    name: ['employeeId', 'periodStart', 'periodEnd', 'baseAmount', 'bonuses', 'deductions'],
  });
  // While a year is being typed, a date field can report one such as 0002. The day count is then
  // 0, which hides the notice and the number of days instead of reckoning with a span of
  // centuries.
  const isTyping = hasShortYear(periodStart) || hasShortYear(periodEnd);
  const dayCount = isTyping ? 0 : daysInclusive(periodStart, periodEnd);
  const period = usePayPeriodAutofill({
    open,
    employeeId,
    // Written with setValue, which doesn't pass through the onChange of the date inputs. A
    // proposal therefore never counts as a touch by the user, and a later one can still replace
    // it.
    apply(proposed) {
      form.setValue('periodStart', proposed.periodStart);
      form.setValue('periodEnd', proposed.periodEnd);
    },
  });

  // Compared during the render, not in an effect, so React starts over with the fresh state before
  // anything of the previous opening is shown. It starts as false, so a dialog mounted already
  // open also gets its opening id.
  const [wasOpen, setWasOpen] = useState(false);
  if (wasOpen !== open) {
    setWasOpen(open);
    if (open) {
      setOpening(crypto.randomUUID());
      // A question left over from the previous opening would otherwise come up again over the new
      // form.
      setConflict(null);
      setProposedBase(null);
      // Dates edited in the last opening no longer hold the proposal back.
      period.restart();
    }
  }

  // Fills in the base from the salary. Say the first employee earns 10000 pesos: base and
  // proposedBase become 1000000 cents. If the next one has no known salary, that untouched base is
  // cleared; had 900000 been typed over it, the amount would stay. A known salary replaces the
  // base in either case.
  function chooseEmployee(id: string) {
    // Chosen again, an employee keeps the amount that was typed.
    if (id === form.getValues('employeeId')) return;
    // The combobox gets this function in place of the field's own onChange, so the chosen id has
    // to be written to the form here.
    form.setValue('employeeId', id);
    // Someone who may not see the amounts gets no proposal, since a filled-in base would reveal
    // the salary.
    const salary = showsSalaries ? salaryOrNull(employeeOf(id)?.monthlySalary) : null;
    const proposed = salary === null ? null : toCents(salary);
    // An amount that came from the previous employee's salary must not be paid to this one.
    if (proposed !== null || form.getValues('baseAmount') === proposedBase) form.setValue('baseAmount', proposed);
    // Remembered also when it is null: an empty base then equals it, and the next employee is
    // compared with the right value.
    setProposedBase(proposed);
  }

  // Has three outcomes: undefined once the payment is registered, false when the overlap question
  // has been opened instead, and an exception for any other failure, after its toast.
  async function register(body: EmployeePaymentBody): Promise<void | false> {
    try {
      // The key joins the opening with the whole body. The same data sent again in one opening
      // carries the same key, while a changed amount, or allowOverlap added to the body, makes a
      // different one.
      await creating.mutateAsync({ ...body, idempotencyKey: `${opening} ${JSON.stringify(body)}` });
    } catch (error) {
      console.error('Error creating payment:', error);
      const message = messageForUser(error, 'No se pudo completar la operación');
      // The question is asked only for a request that did not yet allow the overlap. Were the
      // confirmed one refused for the same reason, it would end in the error toast and not ask
      // again.
      if (!body.allowOverlap && isOverlapError(error)) {
        setConflict({ body, message });
        return false;
      }
      toast.error('Error al registrar el pago', { description: message });
      // Passed on after the toast, because a normal return would tell the caller that the payment
      // was registered.
      throw error;
    }
    // Looked up by the id in the body, not in the form, since the form may have changed while the
    // request was under way. The amount in the toast comes from the body for the same reason.
    const employee = employeeOf(body.employeeId);
    const name = employee ? nameOf(employee) : 'el empleado';
    toast.success('Pago registrado como pendiente', {
      description: `Se registro el pago de ${formatMoney(netOfBody(body))} para ${name}. Marcalo como pagado desde el historial.`,
    });
    return undefined;
  }

  // Turns the validated cents into the pesos of the request, such as 850050 into 8500.50, with
  // empty bonuses and deductions as 0. The `!` on the base holds because the schema refuses null.
  function save(values: PayrollPaymentForm) {
    // Stops the autofill before the request leaves. Registering may change the employee's last
    // paid period, and the hook would then write the following period into the dates of a form
    // still on screen.
    period.markTouched();
    return register(
      buildEmployeePaymentBody({
        ...values,
        baseAmount: fromCents(values.baseAmount!),
        bonuses: fromCents(values.bonuses ?? 0),
        deductions: fromCents(values.deductions ?? 0),
        branchId: branchId ?? undefined,
      }),
    );
  }

  // Runs the refused request through the form's submit, with the stored body in place of the
  // current fields. The second callback closes the form, and the question goes away whether the
  // request succeeds or fails, as a failure has already shown its toast.
  function registerAnyway() {
    // The permission is checked here as well, so the request does not depend on the overlap dialog
    // alone to hold back someone who may not approve.
    if (!conflict || !canApprove) return;
    void form
      .submit(
        () => register({ ...conflict.body, allowOverlap: true }),
        () => onOpenChange(false),
      )
      .finally(() => setConflict(null));
  }

  return (
    <>
      <FormDialog
        form={form}
        open={open}
        onOpenChange={onOpenChange}
        title="Registrar Pago de Nómina"
        description="Selecciona un empleado y registra su pago de nómina."
        submitLabel="Registrar Pago"
        busyLabel="Registrando..."
        notice={
          employeeId && dayCount > 0 && <CountsAsPaid employeeId={employeeId} period={{ periodStart, periodEnd }} />
        }
        onSubmit={save}
      >
        <FormField
          control={form.control}
          name="employeeId"
          label="Empleado *"
          hint="Selecciona el empleado al que se le hará el pago"
          error={staff.error?.message}
          className="col-span-2"
        >
          {(field) => (
            <Combobox
              {...field}
              options={(staff.data?.employees ?? []).map((employee) => ({
                value: employee.id,
                label: nameOf(employee),
                hint: employee.position,
              }))}
              onChange={chooseEmployee}
              loading={staff.isLoading}
              placeholder="Selecciona un empleado"
              loadingMessage="Cargando empleados..."
              emptyMessage={staff.data?.total === 0 ? 'No hay empleados activos' : 'Sin resultados.'}
            />
          )}
        </FormField>
        {(
          [
            ['periodStart', 'Inicio del Periodo *'],
            ['periodEnd', 'Fin del Periodo *'],
          ] as const
        ).map(([name, label]) => (
          <FormField key={name} control={form.control} name={name} label={label}>
            {(field) => (
              <Input
                {...field}
                type="date"
                onChange={(event) => {
                  // Only edits by hand come through here; from now on the autofill leaves both
                  // dates alone until another employee is chosen or the dialog opens again.
                  period.markTouched();
                  field.onChange(event);
                }}
              />
            )}
          </FormField>
        ))}
        <FormField
          control={form.control}
          name="baseAmount"
          label="Sueldo Base *"
          hint={
            <>
              Se autocompleta con el sueldo mensual del empleado
              {dayCount > 0 && `; el periodo tiene ${countOf(dayCount, 'día', 'días')}`}
            </>
          }
          className="col-span-2"
        >
          {(field) => <MoneyInput {...field} />}
        </FormField>
        <FormField control={form.control} name="bonuses" label="Bonos">
          {(field) => <MoneyInput {...field} />}
        </FormField>
        <FormField control={form.control} name="deductions" label="Descuentos">
          {(field) => <MoneyInput {...field} />}
        </FormField>
        <p className="col-span-2 flex items-baseline justify-between gap-4 pb-2 text-secondary">
          Neto a pagar (base + bonos − descuentos)
          <span className="font-display text-lg font-semibold text-main tabular-nums">
            {formatMoney(netOf({ baseAmount, bonuses, deductions }))}
          </span>
        </p>
        <FormField control={form.control} name="paymentMethod" label="Método de Pago *" className="col-span-2">
          {({ onChange, ...field }) => (
            <SelectField {...field} onValueChange={onChange} placeholder="Selecciona un método">
              {METHODS.map((method) => (
                <SelectItem key={method} value={method}>
                  {PAYROLL_METHOD_LABELS[method]}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
        <FormField control={form.control} name="notes" label="Notas (Opcional)" className="col-span-2">
          {(field) => (
            <Textarea {...field} rows={3} placeholder="Notas adicionales sobre el pago, deducciones, bonos, etc..." />
          )}
        </FormField>
      </FormDialog>
      <OverlapConflictDialog
        message={conflict?.message ?? null}
        netAmount={conflict ? netOfBody(conflict.body) : 0}
        isPending={creating.isPending}
        approveAccess={APPROVE}
        onClose={() => setConflict(null)}
        onConfirm={registerAnyway}
      />
    </>
  );
}
