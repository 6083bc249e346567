/** Pays an employee what a period's attendance came to, with the bonuses and deductions that the user adds. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatMoney, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import {
  buildEmployeePaymentBody,
  isOverlapError,
  paidAtForPaymentDate,
  PAYROLL_METHOD_LABELS,
  payPeriodLabel,
  payrollBreakdownText,
  type PayrollPaymentInput,
  rateBasisText,
  sameAmounts,
} from '@/common/rules/payroll/payment-texts';
import { missingClockOutDates, payrollNetAmount } from '@/common/rules/payroll/period-pay';
import { useGymContext } from '@/common/session/use-gym-context';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { OverlapConflictDialog, useCanApproveOverlap } from '@/features/staff/payroll/public/overlap-conflict-dialog';
import { EarlierOwedDays } from '@/features/staff/payroll/public/owed-days';
import { useCreateEmployeePayment, useMarkEmployeePaymentPaid } from '@/features/staff/payroll/public/payroll-payments';
import { useUnpaidWages } from '@/features/staff/payroll/public/unpaid-wages';
import { type EmployeePeriodDetail, useEmployeePeriodDetail } from '../detail/use-employee-period-detail';
import { PAYROLL_AMOUNTS } from '../payroll/payroll-amounts';
import type { PayrollPeriodDates } from '../payroll/payroll-filters';
import { DaysToConfirm } from './days-to-confirm';
import { PaymentBreakdown } from './payment-breakdown';
import { emptyPayment, paymentAmounts, type PaymentForm, paymentSchema, toAdjustments } from './payment-form';

const METHODS = ['TRANSFER', 'CASH', 'CHECK'] as const;

/**
 * Stands in for the summary until the detail is read, so that the hooks and the schema can run
 * from the first render. Without a detail the dialog gives a reason not to submit.
 */
const NOTHING_TO_PAY = { baseSalary: 0, holidayBonuses: 0, lateDeductions: 0 };

/**
 * A day can be in several lists: one that the system closed today is both auto-closed and
 * unfinished. Days are compared as text, which works because year, month and day come in that
 * order: with today at 2030-05-10, the 10th and the 11th are unfinished and the 9th is not.
 */
const daysToReview = (detail: EmployeePeriodDetail | null | undefined, today: string) => {
  const days = detail?.days ?? [];
  return {
    autoClosedDates: days.filter(({ wasAutoClosed }) => wasAutoClosed).map(({ date }) => date),
    missingClockOutDates: missingClockOutDates(days),
    unfinishedDates: days.filter(({ date }) => date >= today).map(({ date }) => date),
  };
};

/** They need no confirmation: the payment itself is right without them. */
function EarlierDays({ employeeId, startDate }: { employeeId: string; startDate: string }) {
  const { data, error, refetch } = useUnpaidWages(employeeId);
  const owed = data?.periodsBefore(startDate) ?? [];
  // A failed read is shown even without owed days; silence would look like an employee who is owed
  // nothing.
  if (!error && owed.length === 0) return null;
  return (
    <Alert kind="warning" action={error && <RetryButton onClick={() => void refetch()} />}>
      {error && 'No se pudo leer si se le deben días anteriores a este periodo.'}
      <EarlierOwedDays periods={owed} figure={PAYROLL_AMOUNTS} />
    </Alert>
  );
}

/** The very payment that the server refused. */
interface Conflict {
  /**
   * Kept whole, so that registerAnyway can send it again and first compare it with what the form
   * would pay by then.
   */
  input: PayrollPaymentInput;
  message: string;
}

interface RegisterPaymentFromAttendanceDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  employeeId: string | null;
  /**
   * Both dates are empty strings when the tab has no valid period, and that disables submitting.
   */
  period: PayrollPeriodDates;
}

/** Keep it mounted while it is closed: it remembers the keys of requests whose answer was lost. */
export function RegisterPaymentFromAttendanceDialog(props: RegisterPaymentFromAttendanceDialogProps) {
  const { open, onOpenChange, employeeId, period } = props;
  const { startDate, endDate } = period;
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const { branchId } = useGymContext();
  const showsAmounts = useFigure(PAYROLL_AMOUNTS) === 'show';
  const { data: detail, error, isLoading } = useEmployeePeriodDetail(employeeId, period);
  const creating = useCreateEmployeePayment();
  const marking = useMarkEmployeePaymentPaid();
  const canApprove = useCanApproveOverlap();
  const [conflict, setConflict] = useState<Conflict | null>(null);

  const money = detail?.summary ?? NOTHING_TO_PAY;
  const days = daysToReview(detail, today);
  // The schema is built on each render, because the figures, the days to confirm and today can
  // change while the dialog is open. A confirmation is the key of the days that were confirmed, so
  // it stops matching when another day joins them.
  const form = useZodForm(paymentSchema(money, days, today), emptyPayment(today));
  // Follows the lines as they are typed, turned from cents into pesos: 15050 becomes 150.50, and a
  // line without an amount counts 0.
  const adjustments = toAdjustments(useWatch({ control: form.control, name: 'adjustments' }));
  // The schema and paymentOf use the same function, so the total shown follows the same rule as
  // the one checked and the one sent. A base of 3000 with bonuses of 200 and deductions of 50
  // gives a net of 3150.
  const amounts = paymentAmounts(money, adjustments);

  // Takes the lines as an argument: the notes field passes those being typed, paymentOf the
  // submitted ones.
  const breakdownWith = (lines: typeof adjustments) =>
    detail
      ? payrollBreakdownText(
          { ...detail.summary, hourlyRate: detail.employee.rateBasis.hourlyRate },
          period,
          lines,
          rateBasisText(detail.employee.rateBasis),
        )
      : '';

  // Needs a loaded detail, hence the assertions. Notes that are still null become the breakdown,
  // but a text that the user emptied stays empty, since ?? does not replace ''. The net is not
  // sent as a field of its own: base, bonuses and deductions go separately.
  function paymentOf(values: PaymentForm): PayrollPaymentInput {
    const lines = toAdjustments(values.adjustments);
    const { base, bonuses, deductions } = paymentAmounts(money, lines);
    const { hourlyRate, monthlyWorkHours } = detail!.employee.rateBasis;
    return {
      employeeId: detail!.employee.id,
      periodStart: startDate,
      periodEnd: endDate,
      baseAmount: base,
      bonuses,
      deductions,
      paymentMethod: values.paymentMethod,
      notes: values.notes ?? breakdownWith(lines),
      branchId,
      hourlyRate,
      workedHours: detail!.summary.totalPaidHours,
      monthlyWorkHours,
    };
  }

  /** False leaves the dialog open: the user has been told why. */
  async function register(input: PayrollPaymentInput, { paymentMethod, paymentDate }: PaymentForm): Promise<boolean> {
    // Declared outside the try because the second request needs the id. Creating and marking as
    // paid are two requests, and a failure of each leaves a different state behind.
    let created: { id: string };
    try {
      created = await creating.mutateAsync(buildEmployeePaymentBody(input));
    } catch (failure) {
      console.error('Error creating payment:', failure);
      const message = messageForUser(failure, 'No se pudo completar la operación');
      // An overlap becomes a question to the user. A request that already allowed the overlap does
      // not ask again and ends in the toast, or the same question could come back without end.
      if (!input.allowOverlap && isOverlapError(failure)) setConflict({ input, message });
      else toast.error('Error al registrar el pago', { description: message });
      return false;
    }
    try {
      // The form holds a calendar day, so the gym's time zone is needed to turn it into a moment.
      await marking.mutateAsync({ id: created.id, paymentMethod, paidAt: paidAtForPaymentDate(paymentDate, zone) });
    } catch (failure) {
      console.error('Error marking payment as paid:', failure);
      toast.warning('Pago registrado como PENDIENTE', {
        description:
          'Se creó el pago pero no se pudo marcar como pagado. Hazlo desde el historial de pagos del empleado.',
      });
      // True although marking failed: the payment exists by now, and a dialog left open would
      // invite the user to create it a second time.
      return true;
    }
    // Read from the input and not from the amounts on the screen, which may have moved while the
    // requests ran.
    const { baseAmount, bonuses = 0, deductions = 0 } = input;
    const paid = showsAmounts ? formatMoney(payrollNetAmount(baseAmount, bonuses, deductions)) : MASKED_AMOUNT_TEXT;
    toast.success('Pago registrado exitosamente', {
      description: `Se ha registrado el pago de ${paid} para ${detail?.employee.name || 'el empleado'}`,
    });
    return true;
  }

  function registerAnyway() {
    if (!conflict || !canApprove) return;
    const save = (values: PaymentForm) => {
      // Clock-ins may have arrived since the refusal. If the base was 3000 then and is 3200 now,
      // the approval would be for an outdated total, so nothing is sent and the toast asks for
      // another look. With equal amounts the refused input goes out again with allowOverlap added.
      if (sameAmounts(conflict.input, paymentOf(values)))
        return register({ ...conflict.input, allowOverlap: true }, values);
      toast.info('Los importes cambiaron', {
        description: 'Llegaron checadas nuevas. Revisa el total y vuelve a registrar el pago.',
      });
      return false;
    };
    // The conflict is cleared whatever the outcome, so that no old question is left over for the
    // next payment.
    void form.submit(save, () => onOpenChange(false)).finally(() => setConflict(null));
  }

  // The reasons in disabledReason are tried in order and the first that applies is used: no
  // period, a failed read, a detail that is loading or gone, then the one from creating. The
  // amount input takes neither value nor onChange from the form, where it stays null; it is a
  // field so that an error of the total has a place to show.
  return (
    <>
      <FormDialog
        form={form}
        open={open}
        onOpenChange={onOpenChange}
        size="wide"
        title="Registrar Pago de Nómina"
        description={`${detail?.employee.name || 'Empleado'} - Periodo: ${payPeriodLabel(startDate, endDate)}`}
        submitLabel="Registrar Pago"
        busyLabel="Registrando..."
        disabledReason={
          (!(startDate && endDate) && 'El periodo del checador no esta definido') ||
          (error && 'No se pudieron leer las asistencias del empleado desde la réplica local') ||
          (!detail && (isLoading ? 'Cargando datos...' : 'Este empleado ya no está en la plantilla.')) ||
          creating.reason
        }
        notice={detail && <EarlierDays employeeId={detail.employee.id} startDate={startDate} />}
        onSubmit={(values) => register(paymentOf(values), values)}
      >
        {error && (
          <Alert kind="danger" title="No se pudieron leer las asistencias de este empleado" className="col-span-2 mb-3">
            {error.message} El desglose de abajo puede estar incompleto, así que el registro del pago está bloqueado
            hasta que la lectura funcione.
          </Alert>
        )}
        {!detail && isLoading && <SkeletonLines lines={8} className="col-span-2 py-4" />}
        {detail && (
          <>
            <PaymentBreakdown control={form.control} detail={detail} amounts={amounts} />
            <DaysToConfirm control={form.control} days={days} />
            <FormField
              control={form.control}
              name="amount"
              label="Monto"
              mark={undefined}
              hint="Para ajustarlo, agrega un bono o descuento con su descripción."
              className="col-span-2"
            >
              {({ ref, name }) => (
                <Input
                  ref={ref}
                  name={name}
                  readOnly
                  tabIndex={-1}
                  value={showsAmounts ? formatMoney(amounts.net) : MASKED_AMOUNT_TEXT}
                />
              )}
            </FormField>
            <FormField control={form.control} name="paymentDate" label="Fecha de Pago *">
              {(field) => <Input type="date" max={today} {...field} />}
            </FormField>
            <FormField control={form.control} name="paymentMethod" label="Método de Pago *">
              {({ onChange, ...field }) => (
                <SelectField {...field} onValueChange={onChange}>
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
                <Textarea
                  {...field}
                  value={field.value ?? (showsAmounts ? breakdownWith(adjustments) : '')}
                  rows={3}
                  placeholder="Detalles adicionales del pago..."
                />
              )}
            </FormField>
          </>
        )}
      </FormDialog>
      <OverlapConflictDialog
        message={conflict?.message ?? null}
        netAmount={amounts.net}
        figure={PAYROLL_AMOUNTS}
        isPending={form.isBusy}
        onClose={() => setConflict(null)}
        onConfirm={registerAnyway}
      />
    </>
  );
}
