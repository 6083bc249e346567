/** Days whose hours are an estimate, missing or not over yet. The payment waits until each kind was confirmed. */
import type { ReactNode } from 'react';
import { type Control, useController } from 'react-hook-form';
import type { DayString } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { missingClockOutText } from '@/common/rules/payroll/day-status';
import { acknowledgementKey } from '@/common/rules/payroll/payment-texts';
import { formatPayPeriodRange } from '@/common/rules/payroll/wage-rules';
import { Badge } from '@/common/ui/display/badge';
import { Alert } from '@/common/ui/feedback/alert';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import type { DaysToReview, PaymentForm } from './payment-form';

/**
 * The dates come from outside and the answers go into the form, so this component keeps no state.
 */
interface DaysToConfirmProps {
  control: Control<PaymentForm>;
  days: DaysToReview;
}

/**
 * Shows up to three confirmations, one for each kind of day that occurs in the period. Each writes
 * to its own field of the form, so ticking one leaves the others open.
 */
export function DaysToConfirm({ control, days }: DaysToConfirmProps) {
  const { autoClosedDates, missingClockOutDates, unfinishedDates } = days;
  // Picks between singular and plural in the text below.
  const closed = autoClosedDates.length;
  // The texts are built even for an empty list, because JSX evaluates the children before
  // Confirmation decides to show nothing; hence the fallbacks for the first and last unfinished
  // day. Those two are shown as a range, so the dates have to come in ascending order.
  return (
    <>
      <Confirmation
        control={control}
        name="autoClosed"
        dates={autoClosedDates}
        label="Revisé esas jornadas en el detalle y el monto es correcto"
      >
        {closed === 1 ? '1 jornada cerrada automáticamente' : `${closed} jornadas cerradas automáticamente`} en este
        periodo: nadie registró la salida y el sistema {closed === 1 ? 'la cerró' : 'las cerró'} por su cuenta, así que
        esas horas son una estimación y ya están sumadas en el total.
      </Confirmation>
      <Confirmation
        control={control}
        name="missingClockOut"
        dates={missingClockOutDates}
        kind="danger"
        label="Revisé esos días en el detalle y el monto es correcto"
      >
        {missingClockOutText(missingClockOutDates.length, 'día')}
        <span className="mt-1 flex flex-wrap gap-1">
          {missingClockOutDates.map((day) => (
            <Badge key={day}>{formatAcknowledgedDay(day)}</Badge>
          ))}
        </span>
      </Confirmation>
      <Confirmation
        control={control}
        name="unfinished"
        dates={unfinishedDates}
        label="Entiendo que esos días quedarán como pagados"
      >
        Este periodo incluye días que aún no terminan:{' '}
        {formatPayPeriodRange(unfinishedDates[0] ?? '', unfinishedDates.at(-1) ?? '')}. Una jornada que siga sin salida
        cuenta 0 horas, y esos días contarán como pagados.
      </Confirmation>
    </>
  );
}

/** "mar, 4 mar" */
const formatAcknowledgedDay = (day: DayString) =>
  formatDayLocale(day, { weekday: 'short', day: 'numeric', month: 'short' });

interface ConfirmationProps {
  control: Control<PaymentForm>;
  /**
   * The form's field that receives the key of the confirmed days.
   */
  name: 'autoClosed' | 'missingClockOut' | 'unfinished';
  dates: readonly DayString[];
  kind?: 'warning' | 'danger';
  label: string;
  children: ReactNode;
}

/** Ticked only for exactly these days: when new shifts change them, it has to be ticked again. */
function Confirmation({ control, name, dates, kind = 'warning', label, children }: ConfirmationProps) {
  // The field holds the key of the days that were ticked, or null. The hook has to stay above the
  // early return, since React needs the same hooks in every render.
  const { field, fieldState } = useController({ control, name });
  // Example: the box was ticked for the 4th and 5th, then the 6th joins them. The key is now
  // another one, so the box shows as unticked although the form still holds the old key.
  const key = acknowledgementKey(dates);
  // Nothing to confirm. The field is left as it is, so a check of the form must not ask for a tick
  // on an empty list.
  if (dates.length === 0) return null;
  return (
    <Alert kind={kind} role="status" className="col-span-2 mb-2">
      {children}
      <div className="mt-1.5">
        <LabeledCheckbox
          checked={field.value === key}
          onCheckedChange={(isChecked) => field.onChange(isChecked ? key : null)}
          label={label}
          error={fieldState.error?.message}
        />
      </div>
    </Alert>
  );
}
