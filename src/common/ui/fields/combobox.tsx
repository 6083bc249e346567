/** A choice of one among many, with a search box. */
import { Combobox as Base } from '@base-ui/react/combobox';
import { Check, ChevronsUpDown, Search } from 'lucide-react';
import { type ReactNode, type Ref, useState } from 'react';
import { exactFirst } from '@/common/text/identity';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '../class-names';
import { useEnterGoesOn } from '../hooks/use-enter-goes-on';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { POP } from '../motion';
import { LIST_ITEM } from '../overlays/command';
import { CONTROL, TRIGGER } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';

export interface ComboboxOption {
  value: string;
  /**
   * Also what `exactFirst` is given to compare with the search text; the hint plays no part in
   * that order.
   */
  label: string;
  /** Shown after the label and found by the search as well. */
  hint?: string;
  /**
   * Such an option stays in the list but can't be chosen; if it is already the value, the trigger
   * still shows it.
   */
  disabled?: boolean;
}

export interface ComboboxProps {
  options: readonly ComboboxOption[];
  /**
   * Matched against the options' `value`. Null, undefined or a value that no option has shows the
   * placeholder.
   */
  value?: string | null;
  /**
   * Called on every click on an enabled item, even the one already chosen, so it must bear being
   * called with the current value.
   */
  onChange: (value: string) => void;
  /**
   * Tied to the trigger button, not to the search box in the popup.
   */
  onBlur?: () => void;
  placeholder?: string;
  searchPlaceholder?: string;
  emptyMessage?: string;
  loadingMessage?: string;
  /**
   * Disables the whole control and shows `loadingMessage` in place of the chosen label, even when
   * a value is set.
   */
  loading?: boolean;
  disabled?: boolean;
  error?: ReactNode;
  id?: string;
  /**
   * Goes to the element around the control; `triggerClassName` goes to the button.
   */
  className?: string;
  triggerClassName?: string;
  'aria-label'?: string;
  ref?: Ref<HTMLButtonElement>;
}

/**
 * The text that the search runs on, and Base's text for an item. Label "Caja" with hint "12" gives
 * "Caja 12"; without a hint, the trim removes the space left at the end.
 */
const matchText = ({ label, hint }: ComboboxOption) => `${label} ${hint ?? ''}`.trim();

/**
 * The choice belongs to the caller: `value` comes in, a click on an item reports through
 * `onChange`, and nothing here stores it. The only state kept is the search text.
 */
export function Combobox({
  options,
  value,
  onChange,
  onBlur,
  placeholder = 'Seleccionar…',
  searchPlaceholder = 'Buscar…',
  emptyMessage = 'Sin resultados.',
  loadingMessage = 'Cargando…',
  loading = false,
  disabled = false,
  error,
  id,
  className,
  triggerClassName,
  'aria-label': ariaLabel,
  ref,
}: ComboboxProps) {
  // Spread on the trigger before the props set here, which therefore win. Its `id` also names the
  // button, through the element whose id is that one plus "-label", unless an `aria-label` is
  // given.
  const state = useControlState({ id, error });
  // `noteChoice` runs only when the popup's open state changes because an item was pressed;
  // closing it in another way, such as with Escape, doesn't count as a choice.
  const { trigger, triggerProps, noteChoice } = useEnterGoesOn();
  // Both the hook and the caller need the same button element, which takes one ref.
  const refs = useMergedRefs(trigger, ref);
  // A copy of Base's input text, needed to put the options in order before Base filters them with
  // `matchesSearch`.
  const [search, setSearch] = useState('');
  // Looked up again on every render, so a changed label shows at once. Null and not undefined
  // tells Base that nothing is chosen, while the value stays controlled.
  const chosen = options.find((option) => option.value === value) ?? null;
  // Here the hint stands in brackets, "Caja (12)", unlike in the searched text. Without a choice
  // it is null, and the placeholder takes its place.
  const text = chosen && (chosen.hint ? `${chosen.label} (${chosen.hint})` : chosen.label);
  return (
    <WithError error={error}>
      <div className={className}>
        <Base.Root
          items={exactFirst(options, search, ({ label }) => label)}
          value={chosen}
          onInputValueChange={setSearch}
          itemToStringLabel={matchText}
          filter={(option: ComboboxOption, search) => matchesSearch(matchText(option), search)}
          disabled={disabled || loading}
          onOpenChange={(_, { reason }) => reason === 'item-press' && noteChoice()}
          autoHighlight
        >
          <Base.Trigger
            {...state}
            {...triggerProps}
            ref={refs}
            aria-label={ariaLabel}
            aria-labelledby={state.id && !ariaLabel ? `${state.id}-label` : undefined}
            onBlur={onBlur}
            className={mergeClassNames(CONTROL, TRIGGER, 'h-10', triggerClassName)}
          >
            <span className={mergeClassNames('min-w-0 flex-1 truncate', (loading || !text) && 'text-placeholder')}>
              {loading ? loadingMessage : (text ?? placeholder)}
            </span>
            <ChevronsUpDown aria-hidden />
          </Base.Trigger>
          <Base.Portal>
            <Base.Positioner align="start" sideOffset={4} collisionPadding={8}>
              <Base.Popup
                aria-label={ariaLabel ?? placeholder}
                className={mergeClassNames('glass-menu flex w-(--anchor-width) flex-col overflow-hidden', POP)}
              >
                <div className="flex h-9 shrink-0 items-center gap-2 border-b border-line px-3">
                  <Search aria-hidden className="size-4 shrink-0 text-secondary" />
                  <Base.Input
                    placeholder={searchPlaceholder}
                    aria-label={searchPlaceholder}
                    className="h-full min-w-0 flex-1 bg-transparent outline-none"
                  />
                </div>
                <Base.Empty className="text-center text-sm text-balance text-secondary not-empty:px-3 not-empty:py-6">
                  {loading ? loadingMessage : emptyMessage}
                </Base.Empty>
                <Base.List className="max-h-[min(18rem,calc(var(--available-height)-3rem))] overflow-y-auto p-1 outline-none empty:p-0">
                  {(option: ComboboxOption) => (
                    <Base.Item
                      key={option.value}
                      value={option}
                      disabled={option.disabled}
                      // Not the change of value: choosing what is already chosen is reported too.
                      onClick={() => !option.disabled && onChange(option.value)}
                      className={mergeClassNames(LIST_ITEM, 'min-h-8 gap-2 px-2 py-1')}
                    >
                      <Check aria-hidden className={option.value === value ? 'text-main!' : 'invisible'} />
                      <span className="min-w-0 wrap-anywhere">{option.label}</span>
                      {option.hint && <span className="shrink-0 text-sm text-secondary">{option.hint}</span>}
                    </Base.Item>
                  )}
                </Base.List>
              </Base.Popup>
            </Base.Positioner>
          </Base.Portal>
        </Base.Root>
      </div>
    </WithError>
  );
}
