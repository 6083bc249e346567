/** A choice of several: the chosen ones show in the field, the list offers the rest. */
import { Combobox as Base } from '@base-ui/react/combobox';
import { X } from 'lucide-react';
import { useMemo, useRef, useState, type ReactNode } from 'react';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '../class-names';
import { useDebouncedValue } from '../hooks/use-debounced-value';
import { POP } from '../motion';
import { LIST_ITEM } from '../overlays/command';
import { CONTROL } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';
import { groupOptions, groupsHaveValue, withoutSelectedOptions, type MultiSelectOption } from './multi-select-options';

export interface MultiSelectProps {
  /**
   * The full list, chosen ones included: they are taken out here by their `value`. Each option
   * must be plain data, since `structuredClone` throws on a function.
   */
  options: readonly MultiSelectOption[];
  /**
   * The chips are drawn from these objects, so a chosen option shows even if `options` doesn't
   * contain it.
   */
  value: readonly MultiSelectOption[];
  /**
   * Gets the whole new choice, not the difference. The chips change only when the owner passes it
   * back as `value`.
   */
  onChange: (chosen: MultiSelectOption[]) => void;
  /** The field of the options whose value heads their group. */
  groupBy?: string;
  /** Offers what is typed as a new option. */
  creatable?: boolean;
  placeholder?: string;
  /**
   * Shown only when nothing matches and no new option is offered either.
   */
  emptyMessage?: string;
  /** Milliseconds that the typing pauses before the list follows it. */
  delay?: number;
  disabled?: boolean;
  error?: ReactNode;
  id?: string;
  className?: string;
  'aria-label'?: string;
}

/**
 * The text in the input changes at once, while the filter follows it after `delay`. What is left
 * after taking out the chosen options and filtering by label is listed by group; the choice itself
 * stays with the owner.
 */
export function MultiSelect({
  options,
  value,
  onChange,
  groupBy,
  creatable = false,
  placeholder = 'Seleccionar…',
  emptyMessage = 'Sin resultados.',
  delay = 150,
  disabled,
  error,
  id,
  className,
  'aria-label': ariaLabel,
}: MultiSelectProps) {
  const state = useControlState({ id, error });
  // The list is anchored to the whole box with its chips. The input alone shrinks as chips fill
  // the row, and the list takes its width from the anchor.
  const frame = useRef<HTMLDivElement>(null);
  const [typed, setTyped] = useState('');
  const search = useDebouncedValue(typed, delay).trim();
  // Spares grouping and cloning at each key, provided the owner keeps passing the same arrays. The
  // result holds copies, which is why options are compared by `value` and never by identity.
  const groups = useMemo(
    () => withoutSelectedOptions(groupOptions(options, groupBy), value),
    [options, groupBy, value],
  );

  // Made from the text as typed, not from the delayed search, so the offer doesn't lag behind the
  // input.
  const created: MultiSelectOption = { value: typed.trim(), label: typed.trim() };
  // `groups` already lacks the chosen options, so the check needs the full list and, for options
  // created earlier, the choice as well. Ungrouped options all sit under the empty name, which
  // keeps `chosen` free as a key. Only an equal `value` withholds the offer.
  const offersNew =
    creatable && created.value !== '' && !groupsHaveValue({ ...groupOptions(options), chosen: [...value] }, [created]);
  // A group without a match is dropped together with its heading, also one whose options have all
  // been chosen. This is the only filtering, as the combobox's own is switched off.
  const shown = Object.entries(groups).flatMap(([name, group]) => {
    const matching = group.filter((option) => matchesSearch(option.label, search));
    return matching.length > 0 ? [{ name, options: matching }] : [];
  });

  return (
    <WithError error={error}>
      <Base.Root
        multiple
        value={[...value]}
        onValueChange={(chosen) => {
          onChange(chosen);
          // Otherwise the text that found this option would go on filtering the list for the next
          // one.
          setTyped('');
        }}
        isItemEqualToValue={(a, b) => a.value === b.value}
        itemToStringLabel={(option) => option.label}
        inputValue={typed}
        onInputValueChange={setTyped}
        filter={null}
        disabled={disabled}
      >
        <Base.Chips
          ref={frame}
          className={mergeClassNames(
            CONTROL,
            'flex min-h-10 flex-wrap items-center gap-1 px-2 py-1.5 focus-within:border-accent-tone focus-within:ring-1 focus-within:ring-accent-tone',
            state['aria-invalid'] && 'border-danger',
            className,
          )}
        >
          {value.map((option) => (
            <Base.Chip
              key={option.value}
              className="flex h-6 items-center gap-1 rounded-sm bg-tint pl-2 text-sm text-accent-tone outline-none data-highlighted:ring-2 data-highlighted:ring-accent-tone"
            >
              {option.label}
              <Base.ChipRemove
                aria-label={`Quitar ${option.label}`}
                className="flex size-6 items-center justify-center rounded-sm hover:bg-hovered"
              >
                <X aria-hidden className="size-3" />
              </Base.ChipRemove>
            </Base.Chip>
          ))}
          <Base.Input
            {...state}
            aria-label={ariaLabel}
            placeholder={value.length === 0 ? placeholder : undefined}
            className="h-6 min-w-20 flex-1 bg-transparent px-1 outline-none"
          />
        </Base.Chips>
        <Base.Portal>
          <Base.Positioner anchor={frame} align="start" sideOffset={4} collisionPadding={8}>
            <Base.Popup className={mergeClassNames('glass-menu w-(--anchor-width) overflow-hidden', POP)}>
              <Base.List className="max-h-[min(18rem,var(--available-height))] overflow-y-auto p-1 outline-none">
                {shown.map(({ name, options: group }) => (
                  <Base.Group key={name}>
                    {name && (
                      <Base.GroupLabel className="px-2 pt-2 pb-1 text-xs font-medium text-secondary">
                        {name}
                      </Base.GroupLabel>
                    )}
                    {group.map((option) => (
                      <Choice key={option.value} option={option}>
                        {option.label}
                      </Choice>
                    ))}
                  </Base.Group>
                ))}
                {offersNew && <Choice option={created}>{`Create "${created.label}"`}</Choice>}
                {shown.length === 0 && !offersNew && (
                  <p className="py-4 text-center text-sm text-secondary">{emptyMessage}</p>
                )}
              </Base.List>
            </Base.Popup>
          </Base.Positioner>
        </Base.Portal>
      </Base.Root>
    </WithError>
  );
}

/**
 * Serves listed and new options alike: the item carries the whole option, so a created one reaches
 * `onChange` with its label, ready to be drawn as a chip.
 */
const Choice = ({ option, children }: { option: MultiSelectOption; children: ReactNode }) => (
  <Base.Item value={option} disabled={option.disabled} className={mergeClassNames(LIST_ITEM, 'min-h-8 px-2 py-1')}>
    {children}
  </Base.Item>
);
