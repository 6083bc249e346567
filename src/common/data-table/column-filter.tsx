/** The filter in a column's header: values to choose among, a lowest and a highest number, or a day. */
import { ListFilter } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '../ui/class-names';
import { Button } from '../ui/controls/button';
import { CancelButton } from '../ui/controls/cancel-button';
import { BAD_DAY_TEXT } from '../ui/fields/bad-text';
import { Input } from '../ui/fields/input';
import { LabeledCheckbox } from '../ui/fields/labeled-checkbox';
import { toggleInList } from '../ui/lists/filter-criteria';
import {
  Popover,
  PopoverClose,
  PopoverContent,
  PopoverForm,
  PopoverTitle,
  PopoverTrigger,
} from '../ui/overlays/popover';
import type { FilterOption } from './table-columns';

/**
 * What the three filters share. `applied` is what the table filters by now; `draft` is what the
 * open panel shows, and it is kept by the filter that renders the panel.
 */
interface FilterPanelProps<Value> {
  /** Names the column. */
  label: string;
  title: string;
  /** What is chosen so far, beside the title. */
  note?: ReactNode;
  className: string;
  applied: Value;
  draft: Value;
  onDraft: (draft: Value) => void;
  /**
   * Decides the trigger's colour, whether "Limpiar" has anything to remove, and whether "Aplicar"
   * sends the draft or undefined.
   */
  isEmpty: (value: Value) => boolean;
  /** Undefined removes the filter. */
  onApply: (value: Value | undefined) => void;
  /** Why the text that its fields hold can't be applied, when it can't. */
  fault?: string;
  children: ReactNode;
}

/**
 * The draft is set back on opening as well as on closing. This matters after "Aplicar", when the
 * closing may still see the value from before; the next opening then takes the new one. "Limpiar"
 * also stays enabled for bad text, because a number or date input reports text it can't read as
 * '', which makes the draft look empty although the field isn't.
 */
function FilterPanel<Value>(props: FilterPanelProps<Value>) {
  const { label, applied, draft, onDraft, isEmpty, onApply } = props;
  return (
    // However the panel closes, the next time it begins with what is applied.
    <Popover onOpenChange={() => onDraft(applied)}>
      <PopoverTrigger
        aria-label={`Filtrar ${label}`}
        className={mergeClassNames(
          'flex size-6 items-center justify-center rounded-sm hover:bg-hovered',
          isEmpty(applied) ? 'text-secondary' : 'text-accent-tone',
        )}
      >
        <ListFilter aria-hidden className="size-3.5" />
      </PopoverTrigger>
      <PopoverContent className={mergeClassNames('flex flex-col gap-2', props.className)}>
        <PopoverForm>
          {({ hasBadText }) => (
            <>
              <header className="flex items-baseline justify-between gap-2">
                <PopoverTitle className="text-sm font-medium">{props.title}</PopoverTitle>
                <span className="text-xs text-secondary">{props.note}</span>
              </header>
              {props.children}
              <footer className="flex justify-end gap-1">
                <PopoverClose render={<CancelButton size="small" />} />
                <PopoverClose
                  disabled={isEmpty(applied) && isEmpty(draft) && !hasBadText}
                  onClick={() => onApply(undefined)}
                  render={<Button variant="neutral" text size="small" />}
                >
                  Limpiar
                </PopoverClose>
                <PopoverClose
                  onClick={() => onApply(isEmpty(draft) ? undefined : draft)}
                  render={<Button type="submit" size="small" disabledReason={hasBadText && props.fault} />}
                >
                  Aplicar
                </PopoverClose>
              </footer>
            </>
          )}
        </PopoverForm>
      </PopoverContent>
    </Popover>
  );
}

interface ColumnFilterProps {
  label: string;
  /**
   * Unknown, because a column's filter value has no fixed shape. Each filter checks it and treats
   * any other shape as no filter.
   */
  value: unknown;
  onChange: (value: unknown) => void;
}

/**
 * No choice made. An empty list is never applied: the panel turns it into undefined, which removes
 * the filter.
 */
const NONE: readonly string[] = [];

export function SelectColumnFilter({
  label,
  options,
  value,
  onChange,
}: ColumnFilterProps & { options: readonly FilterOption[] }) {
  const applied = Array.isArray(value) ? (value as readonly string[]) : NONE;
  // `applied` only counts here on the first render. Later values reach the draft when the panel
  // opens or closes.
  const [draft, setDraft] = useState(applied);
  return (
    <FilterPanel
      label={label}
      title="Filtrar por"
      note={draft.length > 0 && `${formatCount(draft.length)} seleccionado(s)`}
      className="w-70"
      applied={applied}
      draft={draft}
      onDraft={setDraft}
      isEmpty={(chosen) => chosen.length === 0}
      onApply={onChange}
    >
      <div className="-mx-1 max-h-75 overflow-y-auto px-1">
        {options.length === 0 && <p className="py-2 text-sm text-secondary">No hay opciones disponibles</p>}
        {options.map((option) => {
          // A plain string is both value and label: 'Norte' becomes the value 'Norte' with the
          // text 'Norte'.
          const { value: choice, label: text } = typeof option === 'string' ? { value: option, label: option } : option;
          return (
            <LabeledCheckbox
              key={choice}
              label={text}
              checked={draft.includes(choice)}
              onCheckedChange={() => setDraft(toggleInList(draft, choice))}
            />
          );
        })}
      </div>
    </FilterPanel>
  );
}

/**
 * Bounds stay text as typed, so that '' can mean an open end, which a number couldn't tell from 0.
 */
type Range = readonly [minimum: string, maximum: string];

const ANY: Range = ['', ''];

/**
 * One bound is enough: ['10', ''] isn't empty and is applied with an open end, while ['', ' ']
 * counts as empty and removes the filter. Bounds go out trimmed but still as strings, so whoever
 * filters by them must convert them. "Limpiar" passes undefined, hence the optional call before
 * `map`.
 */
export function RangeColumnFilter({ label, value, onChange }: ColumnFilterProps) {
  const applied = Array.isArray(value) ? (value as unknown as Range) : ANY;
  const [draft, setDraft] = useState(applied);
  // Each input replaces its own bound and passes the other one on, as the pair is stored as a
  // whole.
  const [minimum, maximum] = draft;
  return (
    <FilterPanel
      label={label}
      title="Rango"
      className="w-65"
      applied={applied}
      draft={draft}
      onDraft={setDraft}
      isEmpty={(range) => range.every((bound) => bound.trim() === '')}
      onApply={(range) => onChange(range?.map((bound) => bound.trim()))}
      fault="Escribe números completos"
    >
      <div className="flex items-center gap-2 text-sm text-secondary">
        <Input
          type="number"
          inputMode="decimal"
          placeholder="Mínimo"
          aria-label="Mínimo"
          value={minimum}
          onChange={(event) => setDraft([event.target.value, maximum])}
        />
        a
        <Input
          type="number"
          inputMode="decimal"
          placeholder="Máximo"
          aria-label="Máximo"
          value={maximum}
          onChange={(event) => setDraft([minimum, event.target.value])}
        />
      </div>
    </FilterPanel>
  );
}

/** One day. */
export function DateColumnFilter({ label, value, onChange }: ColumnFilterProps) {
  // A day is the input's own text, such as '2025-03-11', and '' means no filter. An unfinished
  // date also reads as '', so the draft alone can't tell it from an empty field; the panel's
  // `hasBadText` does. `fault` only supplies the reason shown then, with its own text for a short
  // year.
  const applied = typeof value === 'string' ? value : '';
  const [draft, setDraft] = useState(applied);
  return (
    <FilterPanel
      label={label}
      title="Día"
      className="w-65"
      applied={applied}
      draft={draft}
      onDraft={setDraft}
      isEmpty={(day) => day === ''}
      onApply={onChange}
      fault={hasShortYear(draft) ? SHORT_YEAR_TEXT : BAD_DAY_TEXT}
    >
      <Input type="date" aria-label="Día" value={draft} onChange={(event) => setDraft(event.target.value)} />
    </FilterPanel>
  );
}
