/** The choice of one of a specialist's services, with its length and price. */
import { Check } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { SpecialistService } from '@/features/classes/specialists/public/specialists';

/** The label of a step, ticked once it is done. */
export const StepLabel = ({ isDone, children }: { isDone: boolean; children: ReactNode }) => (
  <span className="inline-flex items-center gap-1.5">
    {children}
    {isDone && <Check aria-label="Listo" className="size-3.5 text-success" />}
  </span>
);

/**
 * The choice is held by the caller: this takes the id and hands back the whole service, so the
 * caller gets its length and price without a search of its own.
 */
interface ServiceSelectProps {
  services: readonly SpecialistService[];
  value: string | null;
  /** Null when the choice is taken back. */
  onChange: (service: SpecialistService | null) => void;
}

/**
 * Being memoized, it skips a render only while services and onChange keep their identity between
 * the caller's renders.
 */
export const ServiceSelect = memo(function ServiceSelect({ services, value, onChange }: ServiceSelectProps) {
  // The tick, the hint and the shown value are derived from this lookup, not from value itself. An
  // id that isn't among the services, such as one of another specialist, therefore counts as no
  // choice: no tick, no description, and the field falls back to its placeholder text.
  const chosen = services.find(({ id }) => id === value);
  return (
    <Field label={<StepLabel isDone={Boolean(chosen)}>Servicio</StepLabel>} hint={chosen?.description}>
      <SelectField
        placeholder="Seleccionar servicio"
        value={chosen?.id ?? ''}
        onValueChange={(id) => onChange(services.find((service) => service.id === id) ?? null)}
      >
        {services.map(({ id, name, duration, price }) => (
          <SelectItem key={id} value={id}>
            {name}{' '}
            <span className="text-sm text-secondary tabular-nums">
              · {duration} min · {formatMoney(price)}
            </span>
          </SelectItem>
        ))}
      </SelectField>
    </Field>
  );
});
