/** The editor's last sections: conditions that are switched on one by one, and the limits of use. */
import { Cake, Clock, Hash, History, Wallet } from 'lucide-react';
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  DEFAULT_BIRTHDAY_WINDOW_DAYS,
  LONGEST_BIRTHDAY_WINDOW_DAYS,
  LONGEST_MEMBERSHIP_MONTHS,
} from '@/common/rules/discounts/condition-limits';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { FormField } from '@/common/ui/forms/form';
import { FormSection } from '../public/form-section';
import type { SectionProps } from './section-props';

/**
 * Returns null when neither limit is set, and the section uses that as its "off" state too. With
 * 10_000 cents and no maximum it gives the "al menos" sentence for 100 pesos.
 */
function rangeSummary(least: Cents | null, most: Cents | null): string | null {
  const money = (cents: Cents) => formatMoney(fromCents(cents));
  // The case with both limits has to come first: the next check looks at the minimum alone and
  // would leave the maximum out of the sentence.
  if (least !== null && most !== null) return `Aplica cuando el subtotal está entre ${money(least)} y ${money(most)}`;
  if (least !== null) return `Aplica cuando el subtotal es al menos ${money(least)}`;
  // No minimum is left at this point, so the maximum alone decides between a sentence and null.
  return most === null ? null : `Aplica cuando el subtotal es máximo ${money(most)}`;
}

/**
 * The constant assertion keeps the names as literals, which lets them serve as typed form field
 * names. The placeholder is split off when rendering because it belongs to the input, while the
 * rest goes to the FormField.
 */
const PURCHASE_FIELDS = [
  {
    name: 'minimumPurchaseAmount',
    label: 'Monto mínimo ($)',
    placeholder: 'Sin mínimo',
    hint: 'Dejar vacío para sin mínimo',
  },
  {
    name: 'maximumPurchaseAmount',
    label: 'Monto máximo ($)',
    placeholder: 'Sin máximo',
    hint: 'Dejar vacío para sin máximo',
  },
] as const;

/**
 * Once the discount has been used, the switch and both amounts are locked, whether or not the form
 * is busy.
 */
export function PurchaseRangeSection({ form: { control, setValue, clearErrors, isBusy }, isUsed }: SectionProps) {
  // One tuple for watching and for clearing messages; its order matters to the line below.
  const names = ['minimumPurchaseAmount', 'maximumPurchaseAmount'] as const;
  // useWatch returns the values in the order of the names, so the spread puts the minimum in least
  // and the maximum in most. Reordering the names would swap the limits in the summary.
  const summary = rangeSummary(...useWatch({ control, name: names }));
  // Emptying both fields turns the switch off; the fields stay while one of them is being retyped.
  const [hasFocus, setHasFocus] = useState(false);
  // There is no stored flag for the switch: a set limit is what turns it on. An amount of 0 is
  // written as null by the inputs, so it counts as empty.
  const isOn = summary !== null;
  // React's focus and blur events bubble, so the wrapping div hears both inputs. Going from the
  // minimum to the maximum keeps hasFocus true, since relatedTarget is inside the div. Leaving for
  // another element, or for none, makes it false, and the fields then go if both are empty.
  return (
    <FormSection number="06" title="Rango de Compra" icon={<Wallet />}>
      <LabeledSwitch
        label="Restringir por monto de compra"
        help="Limita el descuento a un rango de subtotal (mínimo y/o máximo)"
        className="col-span-full"
        checked={isOn}
        disabled={isBusy || isUsed}
        onCheckedChange={(next) => {
          // Switching on has to write an amount: with both limits null the summary would be null
          // and the switch would stay off. The proposal is a minimum of 100 pesos and no maximum.
          setValue('minimumPurchaseAmount', next ? toCents(100) : null);
          setValue('maximumPurchaseAmount', null);
          // A focus flag left at true would keep the fields on screen after switching off.
          setHasFocus(false);
          // The amounts were just replaced, so messages about the former ones no longer apply.
          clearErrors(names);
        }}
      />
      {(isOn || hasFocus) && (
        <div
          className="col-span-full grid grid-cols-subgrid"
          onFocus={() => setHasFocus(true)}
          onBlur={({ currentTarget, relatedTarget }) => setHasFocus(currentTarget.contains(relatedTarget))}
        >
          {PURCHASE_FIELDS.map(({ placeholder, ...labelled }) => (
            <FormField key={labelled.name} control={control} {...labelled}>
              {(field) => (
                <MoneyInput
                  {...field}
                  signed
                  disabled={field.disabled || isUsed}
                  placeholder={placeholder}
                  onChange={(cents) => field.onChange(cents || null)}
                />
              )}
            </FormField>
          ))}
          <p className="col-span-full min-h-4 text-sm">{summary}</p>
        </div>
      )}
    </FormSection>
  );
}

/**
 * The proposed hour is written when the switch is turned on, and is also what a picker shows while
 * its own value is null.
 */
const TIME_FIELDS = [
  { name: 'validFromTime', label: 'Hora inicio', proposed: '09:00' },
  { name: 'validUntilTime', label: 'Hora fin', proposed: '18:00' },
] as const;

export function HoursSection({ form: { control, setValue, isBusy } }: SectionProps) {
  // Same order as TIME_FIELDS, because the pickers find their value by position in this array.
  const times = useWatch({ control, name: ['validFromTime', 'validUntilTime'] });
  const [from, until] = times;
  // One hour is enough to count as on, so a rule stored with a single hour still shows its
  // pickers. Switching off sets both to null.
  const isOn = from !== null || until !== null;
  // The warning compares the hours as text, which works because they are padded: '22:00' > '02:00'
  // warns, '09:00' > '18:00' does not. Equal hours give no warning.
  return (
    <FormSection number="07" title="Restricción de Horario" icon={<Clock />}>
      <LabeledSwitch
        label="Activar horario específico"
        help="Limita el uso del descuento a un rango de horas (ej: Happy Hour)"
        className="col-span-full"
        checked={isOn}
        disabled={isBusy}
        onCheckedChange={(next) => TIME_FIELDS.forEach(({ name, proposed }) => setValue(name, next ? proposed : null))}
      />
      {isOn &&
        TIME_FIELDS.map(({ name, label, proposed }, at) => (
          <Field key={name} label={label} mark="required">
            <TimePicker
              quarterHours
              value={times[at] ?? proposed}
              disabled={isBusy}
              onChange={(time) => setValue(name, time)}
            />
          </Field>
        ))}
      {from && until && from > until && (
        <Alert kind="warning" className="col-span-full">
          La hora de fin es anterior a la de inicio: un horario no cruza la medianoche, así que la caja nunca lo
          aplicaría.
        </Alert>
      )}
    </FormSection>
  );
}

/**
 * Unlike the other switches here, this one has a boolean of its own in the form, and the window of
 * days is a separate number.
 */
export function BirthdaySection({ form: { control, setValue, clearErrors, isBusy } }: SectionProps) {
  const [isOn, days] = useWatch({ control, name: ['isBirthdayDiscount', 'birthdayWindowDays'] });
  return (
    <FormSection number="08" title="Descuento de Cumpleaños" icon={<Cake />}>
      <LabeledSwitch
        label="Activar descuento de cumpleaños"
        help="Solo aplica a clientes cerca de su fecha de cumpleaños"
        className="col-span-full"
        checked={isOn}
        disabled={isBusy}
        onCheckedChange={(next) => {
          // The number of days is left as it is, so switching off and on again brings back the
          // same window. While off, discountUpdateBody sends null for it.
          setValue('isBirthdayDiscount', next);
          // The window isn't checked while the switch is off, so a message from before would be
          // out of date.
          clearErrors('birthdayWindowDays');
        }}
      />
      {isOn && (
        <FormField
          control={control}
          name="birthdayWindowDays"
          label="Ventana de días alrededor del cumpleaños"
          hint={`El descuento aplicará ${days} días antes y después del cumpleaños`}
          className="col-span-full"
        >
          {(field) => (
            <NumberInput
              {...field}
              fallback={DEFAULT_BIRTHDAY_WINDOW_DAYS}
              min={1}
              max={LONGEST_BIRTHDAY_WINDOW_DAYS}
              className="w-32"
            />
          )}
        </FormField>
      )}
    </FormSection>
  );
}

export function SenioritySection({ form: { control, setValue, clearErrors, isBusy } }: SectionProps) {
  // Null means that no seniority is required, and the switch is derived from it. That is why the
  // input falls back to 1 when emptied: a null would turn the switch off and remove the field
  // during typing.
  const months = useWatch({ control, name: 'minimumMembershipMonths' });
  return (
    <FormSection number="09" title="Antigüedad de Membresía" icon={<History />}>
      <LabeledSwitch
        label="Requerir antigüedad mínima"
        help="Solo para miembros con cierto tiempo de antigüedad"
        className="col-span-full"
        checked={months !== null}
        disabled={isBusy}
        onCheckedChange={(next) => {
          // Six months is a starting value that can be edited; null removes the condition.
          setValue('minimumMembershipMonths', next ? 6 : null);
          clearErrors('minimumMembershipMonths');
        }}
      />
      {months !== null && (
        <FormField
          control={control}
          name="minimumMembershipMonths"
          label="Meses mínimos como miembro"
          // An emptied field holds one month.
          mark={undefined}
          hint={`El cliente debe tener al menos ${months} meses consecutivos como miembro`}
          className="col-span-full"
        >
          {(field) => <NumberInput {...field} fallback={1} min={1} max={LONGEST_MEMBERSHIP_MONTHS} className="w-32" />}
        </FormField>
      )}
    </FormSection>
  );
}

/**
 * No switch is needed, since an empty field is null and means no limit. Values that are typed must
 * be whole and at least 1, which validateDiscountForm checks again. A creation leaves a null limit
 * out, while an update can send the null to remove a stored one.
 */
export const UsageSection = ({ form: { control } }: SectionProps) => (
  <FormSection number="10" title="Límites de Uso" icon={<Hash />}>
    <FormField
      control={control}
      name="maxUsageCount"
      label="Usos totales máximos"
      hint="Número total de veces que puede usarse"
    >
      {(field) => <NumberInput {...field} min={1} placeholder="Sin límite" />}
    </FormField>
    <FormField control={control} name="maxUsagePerCustomer" label="Usos por cliente" hint="Máximo por cada cliente">
      {(field) => <NumberInput {...field} min={1} placeholder="Sin límite" />}
    </FormField>
  </FormSection>
);
