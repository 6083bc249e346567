/** How often the gym counts its stock, and how large a difference is corrected without a question. */
import { useEffectEvent, useLayoutEffect } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import { formatMoney, formatWholePesos } from '@/common/money/money-display';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { type CountPolicy, LARGEST_RULE } from '@/common/rules/counts/count-policy';
import { Input, type InputProps } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useBarcodeScanner } from '../sheet/use-barcode-scanner';
import { useCountPolicy, useSaveCountPolicy } from './count-policy';

/**
 * The schema checks types only. That the numbers are whole, not negative and within LARGEST_RULE
 * is kept by DigitsInput while typing, so a field with another input would need its own limits.
 */
const policySchema = z.object({
  isEnabled: z.boolean(),
  cadenceDays: z.number(),
  maxSkusPerSession: z.number(),
  toleranceUnits: z.number(),
  /** In cents. */
  toleranceValue: z.number(),
});

type PolicyDraft = z.input<typeof policySchema>;

/**
 * Picks the fields one by one because the whole draft is sent on saving. A rule without a field
 * here, such as graceDays, stays out of the write and keeps its stored value. The tolerance
 * changes from pesos to cents, 49.5 to 4950, and goes back on submit.
 */
const draftOf = ({ toleranceValue, ...policy }: CountPolicy): PolicyDraft => ({
  isEnabled: policy.isEnabled,
  cadenceDays: policy.cadenceDays,
  maxSkusPerSession: policy.maxSkusPerSession,
  toleranceUnits: policy.toleranceUnits,
  toleranceValue: toCents(toleranceValue),
});

/** Whole numbers from 0 on. A number that is too large leaves the last one. */
function digitsOrPrevious(typed: string, previous: number): number {
  // Everything but digits is dropped before the conversion: "-3" gives 3, "1.5" gives 15, and an
  // empty text gives 0 because Number('') is 0. The result is therefore not NaN, and a very long
  // code simply fails the comparison below.
  const number = Number(typed.replace(/\D/g, ''));
  return number <= LARGEST_RULE ? number : previous;
}

/** "$50", "$49.90". */
function shortAmount(cents: Cents): string {
  const pesos = fromCents(cents);
  // 5000 cents are 50 pesos and show no decimals; 4990 are 49.9, which is no integer, and show
  // two.
  return Number.isInteger(pesos) ? formatWholePesos(pesos) : formatMoney(pesos);
}

interface CountPolicyDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function CountPolicyDialog({ open, onOpenChange }: CountPolicyDialogProps) {
  // policyId decides whether a save adds a row or changes one. The policy alone cannot tell, since
  // it is filled with defaults when there is no row.
  const { policy, policyId, isLoading, error } = useCountPolicy();
  const { hasSynced } = useSyncStatus();
  const saving = useSaveCountPolicy();
  const form = useZodForm(policySchema, draftOf(policy));
  // Watching the whole form renders the dialog again on each change, which keeps the switch and
  // the example sentence in step with what is typed. The tolerance in it is in cents.
  const draft = useWatch({ control: form.control }) as PolicyDraft;

  // The rules as another computer saved them replace what is being typed here.
  const fillFields = useEffectEvent(() => form.isBusy || form.restart());
  // Depends on the policy and not on the draft, which is a new object on each render and would
  // refill the form at every keystroke. A layout effect runs before the browser paints, so the old
  // values do not flash. A busy form is left as it is, and void keeps the result from being taken
  // for a cleanup function.
  useLayoutEffect(() => void fillFields(), [policy]);

  // A product's code is no number of days, and its Enter would save it as one.
  useBarcodeScanner({ enabled: open, onScan: () => {} });

  // The reasons for a disabled button are tried in order: still loading, failed read, first sync
  // outstanding. The last applies only without a policyId, so a gym whose row is already here can
  // save even if hasSynced is false.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Configuración de conteos"
      description="Cada cuánto pedir un conteo y cuánta diferencia se ajusta sin preguntar."
      submitLabel="Guardar"
      disabledReason={
        (isLoading && 'Leyendo la configuración guardada…') ||
        (error && 'No se pudo leer la configuración guardada.') ||
        // A second row would be added beside the one that is still to arrive.
        (!policyId && !hasSynced && 'Falta la primera sincronización.')
      }
      onSubmit={async ({ toleranceValue, ...input }) => {
        // Turns the tolerance back into pesos before it is written. Awaiting the mutation makes a
        // failed write reject the submit handler instead of passing for a finished save.
        await saving.mutateAsync({
          input: { ...input, toleranceValue: fromCents(toleranceValue) },
          existingId: policyId,
        });
      }}
    >
      <div className="col-span-full pb-2">
        <LabeledSwitch
          checked={draft.isEnabled}
          onCheckedChange={(isEnabled) => form.setValue('isEnabled', isEnabled)}
          label="Pedir conteos periódicos"
          help="Al desactivarlo dejan de aparecer los avisos de vencimiento."
        />
      </div>
      <FormField control={form.control} name="cadenceDays" label="Contar cada">
        {(field) => <DigitsInput {...field} unit="días" />}
      </FormField>
      <FormField control={form.control} name="maxSkusPerSession" label="Productos por sesión">
        {(field) => <DigitsInput {...field} />}
      </FormField>
      <div className="col-span-full grid grid-cols-2 gap-x-4 rounded-control bg-recessed px-3.5 py-3">
        <p className="col-span-full pb-2 font-medium">Se ajusta sin preguntar cuando la diferencia es…</p>
        <FormField control={form.control} name="toleranceUnits" label="hasta">
          {(field) => <DigitsInput {...field} unit="pieza(s)" />}
        </FormField>
        <FormField control={form.control} name="toleranceValue" label="y hasta">
          {({ onChange, ...field }) => (
            <div className="w-32">
              <MoneyInput {...field} onChange={(cents) => onChange(cents ?? 0)} />
            </div>
          )}
        </FormField>
        <p className="col-span-full text-xs text-secondary">
          Se tienen que cumplir las dos. Con {draft.toleranceUnits} pieza y {shortAmount(draft.toleranceValue)}: un agua
          de $15 se ajusta sola, pero una proteína de $600 espera aprobación.
        </p>
      </div>
      <p className="col-span-full py-3 text-xs text-secondary">
        Los turnos del análisis salen de las aperturas de caja, así que funciona aunque tu equipo no use checador. Si lo
        usa, además puede saber quién más estaba en cada turno — y eso reparte mejor la responsabilidad en vez de
        dejarla toda en quien abrió.
      </p>
    </FormDialog>
  );
}

/**
 * The input's own value and onChange are left out because this one takes and reports numbers, as
 * the form stores them, in place of text and events.
 */
interface DigitsInputProps extends Omit<InputProps, 'value' | 'onChange'> {
  value: number;
  onChange: (value: number) => void;
  unit?: string;
}

/**
 * The text shown is always the stored number, so a refused entry disappears at once: typing an
 * eighth digit that exceeds the limit reports the old value again. It also drops leading zeros, so
 * "05" becomes 5. The spread comes first so that the caller's props cannot replace the number
 * handling.
 */
const DigitsInput = ({ value, onChange, unit, ...rest }: DigitsInputProps) => (
  <div className="flex items-center gap-2">
    <Input
      {...rest}
      inputMode="numeric"
      value={String(value)}
      onChange={({ target }) => onChange(digitsOrPrevious(target.value, value))}
      className="w-24 text-right tabular-nums"
    />
    {unit && <span className="text-secondary">{unit}</span>}
  </div>
);
