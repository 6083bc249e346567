/** The services that a specialist offers. */
import { Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { fromCents, toCents } from '@/common/money/cents';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { addedService, type FormErrors, type ServiceDraft } from './specialist-form';

interface ServiceFieldsProps {
  services: readonly ServiceDraft[];
  onChange: (services: ServiceDraft[]) => void;
  /**
   * Keyed by position, as in `service_0_name`, with `services` for the list as a whole.
   */
  errors: FormErrors;
}

/**
 * A controlled list: edits, additions and removals each hand a new array to `onChange`. The ids
 * noted in `inactiveAtFirst` are taken once, on mount, so a service added later never gets the
 * "Activo" checkbox, while one that was inactive keeps it even after being switched on.
 */
export function ServiceFields({ services, onChange, errors }: ServiceFieldsProps) {
  // It stays where it was switched on, in case that was a mistake.
  const [inactiveAtFirst] = useState(() => services.filter(({ status }) => status === 'INACTIVE').map(({ id }) => id));
  // Merges the changes into the service with this id and leaves the other objects as they are.
  // Going by id rather than position keeps an edit on its own service when others are removed.
  const change = (id: string, changes: Partial<ServiceDraft>) =>
    onChange(services.map((service) => (service.id === id ? { ...service, ...changes } : service)));
  // React keys go by id, so inputs stay with their service after a removal, while labels and error
  // keys go by position. A cleared duration becomes 0, which the form's check refuses, and a
  // fraction is cut off, 45.9 to 45. A cleared price also becomes 0, but that is accepted as a
  // price. The draft holds the price in whole currency units; only the input works in cents, hence
  // the conversion both ways. The last service can't be deleted, since the form needs at least
  // one.
  return (
    <div className="flex flex-col gap-3">
      {services.map(({ id, name, description, duration, price, status }, index) => (
        <div
          key={id}
          role="group"
          aria-label={`Servicio ${index + 1}`}
          className="relative grid grid-cols-2 gap-x-3 rounded-control border border-line p-3"
        >
          <Field label="Nombre del servicio" mark="required" error={errors[`service_${index}_name`]}>
            <Input
              value={name}
              onChange={({ target }) => change(id, { name: target.value })}
              placeholder="Nombre del servicio"
            />
          </Field>
          <Field label="Descripción del servicio" mark="optional">
            <Input
              value={description}
              onChange={({ target }) => change(id, { description: target.value })}
              placeholder="Descripción del servicio"
            />
          </Field>
          <Field label="Duración (min)" mark="required" error={errors[`service_${index}_duration`]}>
            <NumberInput
              value={duration}
              onChange={(next) => change(id, { duration: Math.trunc(next ?? 0) })}
              fallback={0}
              min={15}
              step={15}
              placeholder="45"
            />
          </Field>
          <Field label="Precio ($)" error={errors[`service_${index}_price`]}>
            <MoneyInput
              value={toCents(price)}
              onChange={(cents) => change(id, { price: fromCents(cents ?? 0) })}
              placeholder="500"
            />
          </Field>
          {inactiveAtFirst.includes(id) && (
            <LabeledCheckbox
              label="Activo: se ofrece al agendar"
              checked={status === 'ACTIVE'}
              onCheckedChange={(isActive) => change(id, { status: isActive ? 'ACTIVE' : 'INACTIVE' })}
            />
          )}
          <IconButton
            title="Eliminar servicio"
            label={`Eliminar el servicio ${name}`}
            icon={<Trash2 aria-hidden />}
            disabledReason={services.length === 1 && 'Debe tener al menos un servicio'}
            onClick={() => onChange(services.filter((service) => service.id !== id))}
            className="absolute top-1 right-1"
          />
        </div>
      ))}
      <ErrorLine>{errors.services}</ErrorLine>
      <Button
        variant="neutral"
        outline
        icon={<Plus aria-hidden />}
        onClick={() => onChange([...services, addedService()])}
        className="self-start"
      >
        Agregar Tipo de Servicio
      </Button>
    </div>
  );
}
