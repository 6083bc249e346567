/** The "Filtros" button of the appointments page. */
import { useState } from 'react';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FilterPopover } from '@/common/ui/lists/filter-popover';
import { SPECIALTY_TYPE_FILTER_OPTIONS, useSpecialists } from '@/features/classes/specialists/public/specialists';
import type { AppointmentStatus, SpecialtyType } from '@main/powersync/tables/enums';
import { type AppointmentFilterState, countFilters, NO_FILTERS } from './page-filters';

/**
 * Stands for "no filter" in the two selects and the combobox. The state keeps null instead, so
 * their handlers turn this value back into null, and null is shown as this value.
 */
const ALL = 'all';

/**
 * The type ties every value to a known status or ALL but doesn't demand completeness: a status
 * left out here still compiles and simply can't be chosen.
 */
const APPOINTMENT_STATUS_FILTER_OPTIONS: readonly [value: AppointmentStatus | typeof ALL, label: string][] = [
  [ALL, 'Todos los estados'],
  ['confirmed', 'Confirmada'],
  ['pending', 'Pendiente'],
  ['completed', 'Completada'],
  ['cancelled', 'Cancelada'],
  ['no-show', 'No presentado'],
];

interface AppointmentFiltersPopoverProps {
  applied: AppointmentFilterState;
  onApply: (filters: AppointmentFilterState) => void;
}

/**
 * Keeps a draft beside the applied filters. The fields change only the draft, and the page learns
 * of it when "Aplicar filtros" hands it over.
 */
export function AppointmentFiltersPopover({ applied, onApply }: AppointmentFiltersPopoverProps) {
  const [isOpen, setOpen] = useState(false);
  // The argument counts on the first render only, so later changes of `applied` reach the draft
  // through the copy made on opening.
  const [draft, setDraft] = useState(applied);
  return (
    <FilterPopover
      titulo="Filtros de Citas"
      descripcion="Personaliza la visualización"
      textoAplicar="Aplicar filtros"
      abierto={isOpen}
      onAbrir={() => {
        // Starting from what is applied drops a draft left over from an earlier dismissal, since
        // dismissing only closes the popover.
        setDraft(applied);
        setOpen(true);
      }}
      onDescartar={() => setOpen(false)}
      criteriosAplicados={countFilters(applied)}
      criteriosBorrador={countFilters(draft)}
      onLimpiar={() => {
        // Clearing reaches the page at once, without "Aplicar filtros", and leaves the popover
        // open. The draft has to be reset too, or the fields would go on showing the old choices.
        setDraft(NO_FILTERS);
        onApply(NO_FILTERS);
      }}
      onAplicar={() => {
        onApply(draft);
        setOpen(false);
      }}
    >
      <AppointmentFiltersForm filters={draft} onChange={(changes) => setDraft({ ...draft, ...changes })} />
    </FilterPopover>
  );
}

interface AppointmentFiltersFormProps {
  filters: AppointmentFilterState;
  /**
   * Receives only the fields that change, and the parent lays them over its draft. Fields that
   * depend on each other must therefore change in one call: a new type also resets the specialist,
   * and either checkbox sets the other to false, so that "today" and "next 24 hours" are never
   * both on.
   */
  onChange: (changes: Partial<AppointmentFilterState>) => void;
}

function AppointmentFiltersForm({ filters, onChange }: AppointmentFiltersFormProps) {
  const { data = [], isLoading, error } = useSpecialists();
  const { specialistType } = filters;
  // Without a type everybody is offered. With one, the specialist chosen before might be missing
  // from these options, which is why the type's handler sets it to null.
  const specialists = specialistType ? data.filter((one) => one.specialtyType === specialistType) : data;
  return (
    <div>
      <Field label="Tipo de Especialista">
        <SelectField
          placeholder="Todos los tipos"
          value={specialistType ?? ALL}
          onValueChange={(type) =>
            onChange({ specialistType: type === ALL ? null : (type as SpecialtyType), specialist: null })
          }
        >
          {SPECIALTY_TYPE_FILTER_OPTIONS.map(({ value, label }) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Field label="Especialista" error={error?.message}>
        <Combobox
          options={[
            { value: ALL, label: 'Todos los especialistas' },
            ...specialists.map(({ id, fullName }) => ({ value: id, label: fullName })),
          ]}
          value={filters.specialist ?? ALL}
          onChange={(id) => onChange({ specialist: id === ALL ? null : id })}
          loading={isLoading}
          placeholder="Todos los especialistas"
          searchPlaceholder="Buscar especialista…"
          emptyMessage="Ningún especialista coincide."
        />
      </Field>
      <Field label="Estado">
        <SelectField
          placeholder="Todos los estados"
          value={filters.status ?? ALL}
          onValueChange={(status) => onChange({ status: status === ALL ? null : (status as AppointmentStatus) })}
        >
          {APPOINTMENT_STATUS_FILTER_OPTIONS.map(([value, label]) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <div role="group" aria-label="Mostrar solo">
        <p className="text-sm font-medium">Mostrar solo</p>
        <LabeledCheckbox
          checked={filters.todayOnly}
          onCheckedChange={(todayOnly) => onChange({ todayOnly, next24Hours: false })}
          label="Citas de hoy"
        />
        <LabeledCheckbox
          checked={filters.next24Hours}
          onCheckedChange={(next24Hours) => onChange({ next24Hours, todayOnly: false })}
          label="Próximas 24 horas"
        />
      </div>
    </div>
  );
}
