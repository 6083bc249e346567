/** How far ahead and how close together a specialist is booked, and until when a client may cancel. */
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { FormErrors, SpecialistFormState } from './specialist-form';

/**
 * Pairs of stored value and shown label. The values are text even for numbers, since the select
 * takes and returns strings.
 */
type Options = readonly (readonly [value: string, label: string])[];

/**
 * Counted in days, so '14' is shown as "2 semanas". A stored count that has no entry here is shown
 * by Choice as a plain number of days.
 */
const ADVANCE: Options = [
  ['1', '1 día'],
  ['3', '3 días'],
  ['7', '1 semana'],
  ['14', '2 semanas'],
  ['30', '1 mes'],
];
const BUFFERS: Options = [
  ['0', 'Sin tiempo'],
  ['15', '15 minutos'],
  ['30', '30 minutos'],
];
const UNITS: Options = [
  ['hours', 'Horas'],
  ['days', 'Días'],
];

interface ChoiceProps {
  label: string;
  options: Options;
  value: string;
  onChange: (value: string) => void;
  /** Of a value that is stored and not among the options. */
  unit?: string;
  error?: string;
}

/**
 * Adds one more item when the current value is not among the options, so that the select can still
 * show what is stored. With ADVANCE, a stored '10' appears as "10 días"; once '7' is chosen, that
 * extra item is gone at the next render.
 */
const Choice = ({ label, options, value, onChange, unit, error }: ChoiceProps) => (
  <Field label={label} error={error}>
    <SelectField value={value} onValueChange={onChange}>
      {options.map(([option, text]) => (
        <SelectItem key={option} value={option}>
          {text}
        </SelectItem>
      ))}
      {!options.some(([option]) => option === value) && (
        <SelectItem value={value}>
          {value} {unit}
        </SelectItem>
      )}
    </SelectField>
  </Field>
);

interface BookingFieldsProps {
  form: SpecialistFormState;
  change: (changes: Partial<SpecialistFormState>) => void;
  errors: FormErrors;
}

/**
 * Keeps no state of its own: each control reports just the field it changed, and the owner of the
 * form merges it.
 */
export function BookingFields({ form, change, errors }: BookingFieldsProps) {
  const { amount, unit } = form.cancellationPolicy;
  // The owner merges only the top level of the form, so the policy has to be handed over whole.
  // From 24 and 'hours', choosing 'days' sends amount 24 with unit 'days'; sending the unit alone
  // would drop the amount.
  const changePolicy = (policy: Partial<SpecialistFormState['cancellationPolicy']>) =>
    change({ cancellationPolicy: { amount, unit, ...policy } });
  // Unticking the cancellations box hides the policy inputs but leaves amount and unit in the
  // form, so ticking it again brings them back. An emptied amount is stored as 0, and fractions
  // are cut: 2.9 becomes 2. The sentence below drops the plural only for exactly 1: "1 hora", but
  // "2 horas" and "0 horas".
  return (
    <div className="grid gap-x-4 sm:grid-cols-2">
      <Choice
        label="Reserva Anticipada"
        options={ADVANCE}
        unit="días"
        value={form.advanceBooking}
        onChange={(advanceBooking) => change({ advanceBooking })}
        error={errors.advanceBooking}
      />
      <Choice
        label="Tiempo entre Citas"
        options={BUFFERS}
        unit="minutos"
        value={form.bufferTime}
        onChange={(bufferTime) => change({ bufferTime })}
      />
      <LabeledCheckbox
        checked={form.sendReminders}
        onCheckedChange={(sendReminders) => change({ sendReminders })}
        label="Enviar recordatorios automáticos"
      />
      <LabeledCheckbox
        checked={form.allowCancellations}
        onCheckedChange={(allowCancellations) => change({ allowCancellations })}
        label="Permitir cancelaciones"
      />
      {form.allowCancellations && (
        <>
          <Field label="Cantidad" mark="required">
            <NumberInput
              value={amount}
              onChange={(next) => changePolicy({ amount: Math.trunc(next ?? 0) })}
              fallback={0}
              min={1}
            />
          </Field>
          <Choice
            label="Unidad"
            options={UNITS}
            value={unit}
            onChange={(next) => changePolicy({ unit: next as typeof unit })}
          />
          <p className="text-sm text-secondary sm:col-span-2">
            <strong>Política:</strong> Los clientes deben cancelar con al menos{' '}
            <strong>
              {amount} {unit === 'hours' ? 'hora' : 'día'}
              {amount !== 1 && 's'}
            </strong>{' '}
            de anticipación.
          </p>
        </>
      )}
      <ErrorLine className="sm:col-span-2">{errors.cancellation}</ErrorLine>
    </div>
  );
}
