/** The fields that the dialogs that give days share. */
import { MAX_ADJUSTMENT_DAYS, MAX_NOTE_LENGTH } from '@/common/rules/membership/adjustments';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { ReasonSelect } from './reason-select';
import { type DayAdjustmentForm, INVALID_DAYS, INVALID_PERIOD } from './use-day-adjustment-form';

/**
 * The fields keep no state of their own: they read form.values and hand form.change a patch with
 * just the property that changed. What follows from a change, such as days counted from the dates,
 * is left to the form. The hint admits an explicit undefined so that a caller can pass one on.
 */
interface FieldsProps {
  form: DayAdjustmentForm;
  hint?: string | undefined;
}

export const ReasonField = ({ form, className }: FieldsProps & { className?: string }) => (
  <Field label="Motivo" mark="required" className={className}>
    <ReasonSelect value={form.values.reasonCode} onChange={(reasonCode) => form.change({ reasonCode })} />
  </Field>
);

/** The closure's dates and the days that follow from them, in one row. */
export const PeriodFields = ({ form, hint }: FieldsProps) => (
  <div className="grid grid-cols-[3fr_3fr_2.2fr] gap-x-4 sm:col-span-2">
    <Field label="Cerrado desde" mark="optional" error={form.showsInvalidPeriod && INVALID_PERIOD}>
      <PartialDayInput
        value={form.values.closureStartDate}
        onChange={(closureStartDate) => form.change({ closureStartDate })}
      />
    </Field>
    <Field label="Hasta" mark="optional">
      <PartialDayInput
        value={form.values.closureEndDate}
        onChange={(closureEndDate) => form.change({ closureEndDate })}
      />
    </Field>
    <Field label="Días a sumar" mark="required" error={form.areDaysInvalid && INVALID_DAYS}>
      <Input
        type="number"
        inputMode="numeric"
        min={1}
        max={MAX_ADJUSTMENT_DAYS}
        value={form.values.days}
        onChange={({ target }) => form.change({ days: target.value })}
      />
    </Field>
    {hint && <p className="col-span-full -mt-1 mb-2 text-xs text-secondary">{hint}</p>}
  </div>
);

/**
 * The tick isn't only the user's to change: the dialog test ticks it, edits the days and the
 * period, and then finds it cleared. The box must therefore stay controlled by form.values.
 */
export const IncludeLapsedField = ({ form, hint }: FieldsProps) => (
  <div className="mb-2 sm:col-span-2">
    <LabeledCheckbox
      checked={form.values.includeLapsed}
      onCheckedChange={(includeLapsed) => form.change({ includeLapsed })}
      label="Incluir a quienes vencieron durante el cierre"
      className="py-0"
    />
    <p className="pl-6 text-xs text-secondary">{hint}</p>
  </div>
);

/**
 * The browser stops typing at the maximum length. A change here doesn't make a preview stale,
 * since the note has no effect on who gets days; the dialog tests rely on the preview staying in
 * view while the note is edited.
 */
export const NoteField = ({ form, hint }: FieldsProps) => (
  <Field label="Nota (opcional)" hint={hint} className="sm:col-span-2">
    <Textarea
      rows={2}
      maxLength={MAX_NOTE_LENGTH}
      placeholder="Ej. Cierre por reparación de la bomba de agua"
      value={form.values.reasonNote}
      onChange={({ target }) => form.change({ reasonNote: target.value })}
    />
  </Field>
);
