/** A list of which any number may be chosen. Outside the edit mode it only shows the choice. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Checkbox } from '@/common/ui/fields/checkbox';

/**
 * The component keeps no state: `onToggle` reports the one value that was touched, and the parent
 * works out the new list and passes it back as `chosen`. A chosen value without an option gets no
 * tile.
 */
interface ChoiceTilesProps {
  legend: string;
  options: readonly { value: string; label: string; mark: ReactNode }[];
  chosen: readonly string[];
  isEditable: boolean;
  onToggle: (value: string) => void;
}

/**
 * Outside the edit mode the boxes are read-only and leave the tab order, yet aren't disabled.
 * Unchosen tiles are then dimmed so that the choice stands out; while editing, they keep the
 * normal colour because they can still be picked.
 */
export const ChoiceTiles = ({ legend, options, chosen, isEditable, onToggle }: ChoiceTilesProps) => (
  <fieldset>
    <legend className="pb-2 font-medium">{legend}</legend>
    <div className="grid grid-cols-[repeat(auto-fill,minmax(min(15rem,100%),1fr))] gap-2">
      {options.map(({ value, label, mark }) => (
        <label
          key={value}
          className={mergeClassNames(
            'flex h-10 items-center gap-2.5 rounded-control border border-line px-3',
            chosen.includes(value) ? 'border-accent font-medium' : !isEditable && 'text-secondary',
            isEditable && 'hover:bg-hovered',
          )}
        >
          <Checkbox
            checked={chosen.includes(value)}
            readOnly={!isEditable}
            tabIndex={isEditable ? 0 : -1}
            onCheckedChange={() => onToggle(value)}
          />
          <span className="min-w-0 flex-1 truncate">{label}</span>
          {mark}
        </label>
      ))}
    </div>
  </fieldset>
);
