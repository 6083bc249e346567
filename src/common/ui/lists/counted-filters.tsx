/** The filters of a list that say how many rows they would leave, and the criteria that such filters are made of. */
import type { ReactNode } from 'react';
import { SelectField, SelectItem } from '../fields/select-field';
import { toggleInList } from './filter-criteria';
import { FilterChip, FilterPopover, FilterResultCount } from './filter-popover';
import { useBorradorDeFiltros } from './use-filter-draft';

interface CountedFiltersProps<Criteria extends object> {
  value: Criteria;
  onApply: (criteria: Criteria) => void;
  /** What is being chosen, to be counted. */
  onPreviewChange: (criteria: Criteria) => void;
  onCerrar?: (() => void) | undefined;
  resultCount: number | undefined;
  isCounting: boolean;
  /** Leaves out what filters nothing. */
  podar: (criteria: Criteria) => Criteria;
  contar: (criteria: Criteria) => number;
  /** Whether a period ends before it begins. */
  hayRangoInvalido: (draft: Criteria) => boolean;
  /** See `FilterResultCount`. */
  uno: string;
  varios: string;
  ninguno: string;
  className?: string | undefined;
  children: (draft: Criteria, patch: (changes: Partial<Criteria>) => void) => ReactNode;
}

export function CountedFilters<Criteria extends object>(props: CountedFiltersProps<Criteria>) {
  const { value, onApply, onPreviewChange, onCerrar, podar, contar, children, className, ...count } = props;
  const filters = useBorradorDeFiltros(value, podar, onPreviewChange, onCerrar);
  const draft = filters.borrador;
  const hayRangoInvalido = props.hayRangoInvalido(draft);
  return (
    <FilterPopover
      abierto={filters.abierto}
      onAbrir={filters.abrir}
      onDescartar={filters.descartar}
      criteriosAplicados={contar(value)}
      criteriosBorrador={contar(draft)}
      onLimpiar={() => filters.setBorrador({} as Criteria)}
      onAplicar={() => {
        onApply(podar(draft));
        filters.cerrar();
      }}
      aplicarDeshabilitado={hayRangoInvalido}
      pie={<FilterResultCount {...count} hayRangoInvalido={hayRangoInvalido} />}
      className={className}
    >
      {children(draft, filters.parchear)}
    </FilterPopover>
  );
}

export type FilterChoices<Value extends string = string> = readonly (readonly [value: Value, label: string])[];

interface FilterChipsProps<Value extends string> {
  choices: FilterChoices<Value>;
  value: readonly Value[] | undefined;
  onChange: (value: Value[]) => void;
}

/** Any number of them. */
export const FilterChips = <Value extends string>({ choices, value = [], onChange }: FilterChipsProps<Value>) =>
  choices.map(([choice, label]) => (
    <FilterChip
      key={choice}
      label={label}
      seleccionado={value.includes(choice)}
      onClick={() => onChange(toggleInList(value, choice))}
    />
  ));

/** Stands for "no criterion": a choice list has no empty value. */
const ANY = 'any';

interface FilterChoiceProps {
  label: string;
  value: string | number | undefined;
  /** The text of no criterion. */
  any: string;
  choices: FilterChoices;
  onChange: (value: string | undefined) => void;
}

/** One of them, or none. */
export const FilterChoice = ({ label, value, any, choices, onChange }: FilterChoiceProps) => (
  <SelectField
    aria-label={label}
    value={value === undefined || value === '' ? ANY : String(value)}
    onValueChange={(next) => onChange(next === ANY ? undefined : next)}
  >
    <SelectItem value={ANY}>{any}</SelectItem>
    {choices.map(([choice, text]) => (
      <SelectItem key={choice} value={choice}>
        {text}
      </SelectItem>
    ))}
  </SelectField>
);
