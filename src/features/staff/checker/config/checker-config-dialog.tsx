/** Edits the gym's rules for lateness, absences and pay. Who may not change what people are paid sees them only. */
import { type ReactNode, useState } from 'react';
import { useWatch } from 'react-hook-form';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { fromCents, toCents } from '@/common/money/cents';
import { type AttendanceConfigInput, toAttendanceConfigInput } from '@/common/rules/payroll/attendance-config';
import { mergeClassNames } from '@/common/ui/class-names';
import { Alert } from '@/common/ui/feedback/alert';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm, type ZodForm } from '@/common/ui/forms/use-zod-form';
import { useAttendanceConfig, useSaveAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { type CheckerConfigForm, checkerConfigSchema } from './checker-config-form';

/**
 * The config holds the minimum deduction in pesos and the form holds it in cents, which is what
 * MoneyInput works with: 50.5 pesos become 5050. `save` converts it back with fromCents, so the
 * two conversions have to stay a pair. The other rules pass through unchanged.
 */
const toForm = (config: AttendanceConfigInput): CheckerConfigForm => ({
  ...config,
  minimumLateDeduction: toCents(config.minimumLateDeduction),
});

/**
 * The first text of a pair is the value that the form holds and saves, the second is what the user
 * reads. The values must be members of PAY_PERIODS, or the schema's enum refuses the choice.
 */
const PERIODS = [
  ['weekly', 'Semanal'],
  ['biweekly', 'Quincenal'],
  ['monthly', 'Mensual'],
] as const;

/**
 * The select works with text, so a value has to be written just as String() writes the number.
 * With '2.0' here, a stored 2 would find no match and would be offered as an extra choice.
 */
const MULTIPLIERS: readonly (readonly [value: string, label: string])[] = [
  ['1.5', '1.5x (Tiempo y medio)'],
  ['2', '2x (Pago doble)'],
  ['3', '3x (Pago triple)'],
];

/**
 * The rules that `numberField` can draw. The three left out have controls of their own: a money
 * input and two selects. A key that is added to the schema falls in here by itself, so one that
 * isn't a whole number has to be excluded too.
 */
type WholeNumberField = Exclude<
  keyof CheckerConfigForm,
  'minimumLateDeduction' | 'holidayMultiplier' | 'defaultPayPeriod'
>;

interface CheckerConfigDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Fills a form from the gym's config and, on submit, sends the rules that differ from those seen
 * at opening. Without the payroll permission to change a salary, the fields and the submit button
 * are disabled but the values stay readable.
 */
export function CheckerConfigDialog({ open, onOpenChange }: CheckerConfigDialogProps) {
  const { data: config, hasStoredConfig, isLoading, error } = useAttendanceConfig();
  const { hasAccess: mayEdit } = usePermissionGuard({ module: 'payroll', permissionLevel: 'update', accion: 'sueldo' });
  const saving = useSaveAttendanceConfig();
  // Computed again on every render, so it follows the latest read, while `before` stands still as
  // long as the dialog is open.
  const stored = toAttendanceConfigInput(config);
  const form = useZodForm(checkerConfigSchema, toForm(stored));
  /** The rules as the user found them, so that what another desk saves meanwhile is kept. */
  const [before, setBefore] = useState(stored);
  // The value of `open` in the previous render, which is how the moment of opening is noticed.
  const [wasOpen, setWasOpen] = useState(false);
  // State is set during render on purpose: React then renders this component again before it goes
  // on to the children, so they don't appear with the snapshot of an earlier opening. The
  // condition is what ends the loop, because `wasOpen` equals `open` in the repeated render.
  if (wasOpen !== open) {
    setWasOpen(open);
    // Taken at opening and not at closing. Refreshing it while the dialog is open would make a
    // rule that another desk changed meanwhile look like an edit of this user, and saving would
    // put the old value back.
    if (open) setBefore(stored);
  }

  // Example: the dialog opened with a tolerance of 10 and a holiday multiplier of 2, the user
  // types 15, and another desk saves a multiplier of 3 meanwhile. The changes hold just the
  // tolerance of 15, so the 3 survives. When the gym has no stored config and the read didn't
  // fail, the whole set is sent, untouched defaults included.
  async function save({ minimumLateDeduction, ...rules }: CheckerConfigForm) {
    // Back in pesos before the comparison, since `before` is in pesos too. Compared in cents, 5050
    // against 50.5 would count as a change although nobody touched it.
    const values = { ...rules, minimumLateDeduction: fromCents(minimumLateDeduction) };
    // After a failed read the form shows the defaults, which must not replace the gym's own rules.
    const changes = hasStoredConfig || error ? changedValues(values, before) : values;
    // Without changes nothing is written, and the submit still ends normally. The mutation is
    // awaited so that a failed save rejects here and reaches the form dialog.
    if (Object.keys(changes).length > 0) await saving.mutateAsync(changes);
  }

  // A function that is called while rendering, not a component: a component declared in here would
  // be a new type on every render, and its input would be mounted anew and lose the focus.
  // Decimals are cut, so 7.9 becomes 7, and an emptied field counts as 0. The limits passed in
  // repeat those of checkerConfigSchema and have to change together with them.
  const numberField = (name: WholeNumberField, label: string, max: number, hint?: string, min = 0) => (
    <FormField control={form.control} name={name} label={label} hint={hint}>
      {({ onChange, ...field }) => (
        <NumberInput
          {...field}
          min={min}
          max={max}
          step={1}
          fallback={0}
          disabled={field.disabled || !mayEdit}
          onChange={(value) => onChange(Math.trunc(value ?? 0))}
        />
      )}
    </FormField>
  );
  // Taken from the rules at opening and not from the form's current value, so an unusual
  // multiplier stays in the list after another one is picked and can be chosen again.
  const multiplier = String(before.holidayMultiplier);
  // A stored 2.5 isn't among the usual choices, so '2.5x' is put in front of them; a stored 2
  // leaves the list as it is. Without this the select would have no item for its own value.
  const multipliers = MULTIPLIERS.some(([value]) => value === multiplier)
    ? MULTIPLIERS
    : [[multiplier, `${multiplier}x`] as const, ...MULTIPLIERS];
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Configuraciones del Checador"
      description="Reglas del terminal biométrico y del cálculo de nómina"
      submitLabel="Guardar Configuración"
      busyLabel="Guardando..."
      submitDisabled={!mayEdit}
      disabledReason={isLoading && 'Cargando configuración...'}
      notice={<PayChangeNotice form={form} known={[toForm(before), toForm(stored)]} />}
      onSubmit={save}
    >
      {!mayEdit && (
        <p className="col-span-2 pb-2 text-secondary">
          Estas reglas cambian lo que se paga: para editarlas necesitas el permiso de Nómina (editar el sueldo).
        </p>
      )}
      <SectionTitle>Checador Biométrico</SectionTitle>
      {numberField(
        'toleranceMinutesLate',
        'Tolerancia antes de marcar retardo (minutos)',
        120,
        'Lo aplica el servidor al registrar la entrada: por debajo de este margen la asistencia queda como Presente.',
      )}
      {numberField(
        'autoClockOutAfterHours',
        'Auto-cierre de jornada (horas)',
        24,
        'Si un empleado olvida registrar salida, la jornada se cierra sola tras este tiempo y puede volver a checar entrada.',
        1,
      )}
      <SectionTitle>Descuentos por Retardo</SectionTitle>
      {numberField(
        'lateToleranceMinutes',
        'Tolerancia para descuento (minutos)',
        120,
        'Minutos de gracia antes de aplicar descuento por retardo',
      )}
      <FormField
        control={form.control}
        name="minimumLateDeduction"
        label="Descuento mínimo por retardo ($)"
        hint="Monto mínimo a descontar si el retardo excede la tolerancia. Si el descuento calculado es mayor, se aplica el calculado."
      >
        {({ onChange, ...field }) => (
          <MoneyInput {...field} disabled={field.disabled || !mayEdit} onChange={(cents) => onChange(cents ?? 0)} />
        )}
      </FormField>
      {numberField(
        'absentToleranceMinutes',
        'Tolerancia para falta (minutos)',
        480,
        'Si el retardo excede este tiempo, se marca como falta',
      )}
      <SectionTitle className="sm:col-start-1">Días Festivos</SectionTitle>
      <SectionTitle className="">Periodo de Pago</SectionTitle>
      <FormField
        control={form.control}
        name="holidayMultiplier"
        label="Multiplicador para días festivos"
        hint="Se aplica automáticamente a días festivos oficiales de México"
      >
        {({ onChange, value, ...field }) => (
          <SelectField
            {...field}
            value={String(value)}
            disabled={field.disabled || !mayEdit}
            onValueChange={(next) => onChange(Number(next))}
          >
            {multipliers.map(([option, label]) => (
              <SelectItem key={option} value={option}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={form.control} name="defaultPayPeriod" label="Periodo de pago por defecto">
        {({ onChange, ...field }) => (
          <SelectField {...field} disabled={field.disabled || !mayEdit} onValueChange={onChange}>
            {PERIODS.map(([value, label]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
    </FormDialog>
  );
}

/** Changing the others leaves the pay as it is. */
const PAY_RULES = ['lateToleranceMinutes', 'minimumLateDeduction', 'holidayMultiplier'] as const;

interface PayChangeNoticeProps {
  form: ZodForm<CheckerConfigForm>;
  /** The rules as the user found them, which aren't saved, and as they are now. */
  known: readonly CheckerConfigForm[];
}

/** Unpaid days are computed by the rules of the moment, whatever held when they were worked. */
function PayChangeNotice({ form, known }: PayChangeNoticeProps) {
  // Watched here and not in the dialog, so that this subscription doesn't render all the fields
  // again on each keystroke. The values come in the order of PAY_RULES, which the index below
  // relies on.
  const values = useWatch({ control: form.control, name: PAY_RULES });
  // A rule counts as kept when it equals either known set, both in cents like the form. Example:
  // the dialog opened with a multiplier of 2 and another desk has saved 3 since. Then 2 and 3 stay
  // silent, and 1.5 shows the warning.
  const isKept = PAY_RULES.every((rule, index) => known.some((rules) => rules[rule] === values[index]));
  if (isKept) return null;
  return (
    <Alert kind="warning" title="También cambia lo ya trabajado">
      Los días que aún no se pagan se calcularán con estas reglas. Págalos antes si deben contar con las anteriores.
    </Alert>
  );
}

/**
 * Spans both columns unless a class is passed. An empty text is enough to drop the span, since the
 * default stands in for undefined alone; that is how the holiday and pay period headings share a
 * row above their fields.
 */
const SectionTitle = ({ className = 'col-span-2', children }: { className?: string; children: ReactNode }) => (
  <h3 className={mergeClassNames('pt-2 pb-1 font-semibold', className)}>{children}</h3>
);
