/** The filters of the class calendars. */
import { useEffect } from 'react';
import { CLASS_TYPE_LABELS } from '@/common/rules/classes/type-labels';
import { compareSpanish } from '@/common/text/collation';
import { Button } from '@/common/ui/controls/button';
import { Combobox } from '@/common/ui/fields/combobox';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { locationLabel } from '@/features/classes/templates/public/class-labels';
import { useClassTemplates } from '@/features/classes/templates/public/class-templates';
import { useInstructors } from '@/features/classes/templates/public/instructors';
import { CLASS_CALENDAR_DEFAULT_FILTERS, type ClassCalendarFilters, useClassCalendarFilters } from './calendar-filters';

/**
 * The spread comes first, so the `crossfit` label here wins over one of the same key in the shared
 * labels.
 */
const SCHEDULE_CLASS_TYPE_LABELS = { ...CLASS_TYPE_LABELS, crossfit: 'Crossfit' };

/** A choice list has no empty value. */
const ALL = 'all';

/**
 * Taken from the defaults so that a filter added there is also counted by `isFiltered`. The cast
 * is needed because `Object.keys` is typed as plain strings.
 */
const FIELDS = Object.keys(CLASS_CALENDAR_DEFAULT_FILTERS) as (keyof ClassCalendarFilters)[];

/**
 * Keeps no filter state of its own: each control shows a value from `useClassCalendarFilters` and
 * writes it back with `setFilter`. Unmounting the panel clears them all, so whoever renders it
 * must keep it mounted for as long as the choices should last.
 */
export function ScheduleFiltersPanel() {
  // `reset` must keep its identity between renders. It is the cleanup of the effect below and also
  // its dependency, so a new function on each render would clear the filters right after they were
  // set.
  const { filters, setFilter, reset } = useClassCalendarFilters();
  // Only active instructors are offered. While the list is loading or after it failed, `data` may
  // be missing, and the box still offers the choice of all instructors.
  const instructors = useInstructors({ status: 'active' });
  const templates = useClassTemplates();
  // Locations come from the templates, not from a list of their own. Trimming before the Set makes
  // "Sala 1" and "Sala 1 " one choice, and `filter(Boolean)` drops the '' left by templates
  // without a location. Sorting goes by the label people see, while the stored value is the
  // trimmed text. With none left, the select is disabled.
  const locations = [...new Set((templates.data ?? []).map(({ location }) => location?.trim() ?? ''))]
    .filter(Boolean)
    .sort((a, b) => compareSpanish(locationLabel(a), locationLabel(b)));
  // Compares with `!==`, which works because the filters are strings and booleans; an array or
  // object would need another comparison. A single space typed in the search already counts as
  // filtered and enables the clear button.
  const isFiltered = FIELDS.some((field) => filters[field] !== CLASS_CALENDAR_DEFAULT_FILTERS[field]);
  // The calendar of the classes page always starts unfiltered.
  useEffect(() => reset, [reset]);

  const chosen = (value: string) => (value === ALL ? '' : value);
  // Makes the handler for one of two boxes that exclude each other; `other` is the one to turn
  // off.
  const tick = (field: 'onlyToday' | 'onlyNext24Hours', other: typeof field) => (isOn: boolean) => {
    setFilter(field, isOn);
    // Only ticking touches the other box. With "Clases de hoy" on, ticking "Próximas 24 horas"
    // turns the first off; unticking the second then leaves both off, so no time limit is a valid
    // state.
    if (isOn) setFilter(other, false);
  };

  return (
    <div className="grid gap-x-4 sm:grid-cols-2 xl:grid-cols-4">
      <Field label="Tipo de Clase">
        <SelectField
          value={filters.classType || ALL}
          onValueChange={(type) => setFilter('classType', chosen(type))}
          placeholder="Todos los tipos"
        >
          <SelectItem value={ALL}>Todos los tipos</SelectItem>
          {Object.entries(SCHEDULE_CLASS_TYPE_LABELS).map(([type, label]) => (
            <SelectItem key={type} value={type}>
              {label}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Field label="Instructor" error={instructors.error && 'No se pudieron leer los instructores'}>
        <Combobox
          value={filters.instructorId || ALL}
          onChange={(id) => setFilter('instructorId', chosen(id))}
          options={[
            { value: ALL, label: 'Todos los instructores' },
            ...(instructors.data ?? []).map(({ id, fullName }) => ({ value: id, label: fullName })),
          ]}
          loading={instructors.isLoading}
          searchPlaceholder="Buscar instructor…"
          emptyMessage="Ningún instructor coincide."
        />
      </Field>
      <Field label="Ubicación" error={templates.error && 'No se pudieron leer las ubicaciones'}>
        <SelectField
          value={filters.location || ALL}
          onValueChange={(location) => setFilter('location', chosen(location))}
          placeholder="Todas las ubicaciones"
          disabled={locations.length === 0}
        >
          <SelectItem value={ALL}>Todas las ubicaciones</SelectItem>
          {locations.map((location) => (
            <SelectItem key={location} value={location}>
              {locationLabel(location)}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Field label="Buscar">
        <Input
          value={filters.search}
          onChange={({ target }) => setFilter('search', target.value)}
          placeholder="Clase, instructor o ubicación..."
        />
      </Field>
      <div role="group" aria-label="Mostrar solo" className="col-span-full flex flex-wrap items-center gap-x-5">
        <span className="font-medium">Mostrar solo</span>
        <span>
          <LabeledCheckbox
            label="Con cupo disponible"
            checked={filters.onlyAvailable}
            onCheckedChange={(isOn) => setFilter('onlyAvailable', isOn)}
          />
        </span>
        <span>
          <LabeledCheckbox
            label="Clases de hoy"
            checked={filters.onlyToday}
            onCheckedChange={tick('onlyToday', 'onlyNext24Hours')}
          />
        </span>
        <span>
          <LabeledCheckbox
            label="Próximas 24 horas"
            checked={filters.onlyNext24Hours}
            onCheckedChange={tick('onlyNext24Hours', 'onlyToday')}
          />
        </span>
        <Button variant="neutral" size="small" className="ml-auto" disabled={!isFiltered} onClick={reset}>
          Limpiar filtros
        </Button>
      </div>
    </div>
  );
}
