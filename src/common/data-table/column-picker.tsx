/** Chooses which columns a table shows. */
import { Columns3 } from 'lucide-react';
import { Button } from '../ui/controls/button';
import { LabeledCheckbox } from '../ui/fields/labeled-checkbox';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../ui/overlays/popover';
import { Hint } from '../ui/overlays/tooltip';
import type { HideableColumn } from './table-columns';

interface ColumnPickerProps {
  columns: readonly HideableColumn[];
  hidden: ReadonlySet<string>;
  onChange: (hidden: ReadonlySet<string>) => void;
}

export function ColumnPicker({ columns, hidden, onChange }: ColumnPickerProps) {
  // Counted from the columns and not from the size of `hidden`, which may hold ids that no column
  // here has. With three columns and `hidden` of price and gone, two are shown.
  const shown = columns.filter(({ id }) => !hidden.has(id)).length;
  const toggle = (id: string) => {
    // The set that came in as a prop stays untouched, and a changed copy goes to `onChange`.
    // `delete` returns true only if the id was there, so one call both tests and removes: from
    // {price}, toggling price gives {}, and toggling name gives {price, name}.
    const next = new Set(hidden);
    if (!next.delete(id)) next.add(id);
    onChange(next);
  };
  return (
    <Popover>
      <Hint text="Columnas">
        <PopoverTrigger
          render={<Button variant="neutral" outline aria-label="Columnas" icon={<Columns3 aria-hidden />} />}
        />
      </Hint>
      <PopoverContent align="end" className="flex w-60 flex-col gap-1 overflow-y-auto">
        <PopoverTitle className="text-sm font-medium">Columnas visibles</PopoverTitle>
        {columns.map(({ id, label }) => {
          // The box is ticked for a shown column, the reverse of what the set holds.
          const isShown = !hidden.has(id);
          return (
            <LabeledCheckbox
              key={id}
              label={label}
              checked={isShown}
              // One column has to stay.
              disabled={isShown && shown === 1}
              onCheckedChange={() => toggle(id)}
            />
          );
        })}
        <Button
          variant="neutral"
          text
          size="small"
          disabled={shown === columns.length}
          onClick={() => onChange(new Set())}
        >
          Mostrar todas
        </Button>
      </PopoverContent>
    </Popover>
  );
}
