/**
 * Chooses one among many that only a search can find: a field to type in with what it found below, and what was chosen
 * in its place. The caller searches. The focus stays here while the one takes the place of the other.
 */
import { Autocomplete as Base } from '@base-ui/react/autocomplete';
import { LoaderCircle, Search, X } from 'lucide-react';
import { useCallback, useEffect, useEffectEvent, useRef, useState, type ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { useDebouncedValue } from '../hooks/use-debounced-value';
import { goOnFrom } from '../hooks/use-enter-goes-on';
import { POP } from '../motion';
import { LIST_ITEM } from '../overlays/command';
import { CONTROL } from './control-style';
import { WithError } from './error-line';
import { useControlState } from './field-context';

const TYPING_PAUSE_MS = 300;
export const SHORTEST_SEARCH = 2;
const NOTHING: readonly SearchPickerOption[] = [];

/** `settled` follows the typed text once the typing pauses: search with it. */
export function useSearchText() {
  const [typed, setTyped] = useState('');
  const settled = useDebouncedValue(typed, TYPING_PAUSE_MS);
  return { typed, setTyped, settled, isTyping: typed.length >= SHORTEST_SEARCH && typed !== settled };
}

export interface SearchPickerOption {
  id: string;
  content: ReactNode;
  onPick: () => void;
  /** Something to do instead, when nothing was found. */
  isOffer?: boolean;
}

export interface SearchPickerProps {
  text: string;
  onTextChange: (text: string) => void;
  isSearching: boolean;
  /** What was chosen; null shows the search field. */
  chosen: ReactNode;
  onClear: () => void;
  clearLabel: string;
  placeholder: string;
  /** What the search found. */
  options: readonly SearchPickerOption[];
  /** In place of the options while there are none. */
  emptyText: string;
  /** Under the options. */
  footer?: ReactNode;
  disabled?: boolean;
  error?: ReactNode;
  id?: string;
  className?: string;
}

export function SearchPicker(props: SearchPickerProps) {
  const { text, onTextChange, isSearching, chosen, disabled, error, className } = props;
  const state = useControlState(props);
  const [open, setOpen] = useState(false);
  const keepsFocus = useRef(false);
  const options = isSearching ? NOTHING : props.options;
  const pressedEnterFor = useRef<string | null>(null);

  // An Enter that came before the results takes the only one. Among several the user chooses with them in view.
  const takeOnly = useEffectEvent(() => {
    const isWaiting = pressedEnterFor.current === text && open && !disabled;
    pressedEnterFor.current = null;
    const [found, ...others] = props.options;
    if (!isWaiting || !found || found.isOffer || others.length > 0) return;
    keepsFocus.current = true;
    setOpen(false);
    found.onPick();
  });
  useEffect(() => {
    if (!isSearching) takeOnly();
  }, [isSearching]);

  /** Called only when the search field or the chosen item mounts. */
  const takeOverFocus = useCallback((element: HTMLElement | null) => {
    if (!element || !keepsFocus.current) return;
    keepsFocus.current = false;
    element.focus();
  }, []);

  if (chosen)
    return (
      <WithError error={error}>
        {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- holds the focus in place of the field */}
        <div
          ref={takeOverFocus}
          tabIndex={-1}
          role="group"
          aria-labelledby={state.id && `${state.id}-label`}
          data-disabled={disabled || undefined}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.repeat || event.defaultPrevented) return;
            if (event.target !== event.currentTarget) return;
            event.preventDefault();
            goOnFrom(event.currentTarget);
          }}
          className={mergeClassNames(
            CONTROL,
            'flex min-h-10 items-center gap-2.5 py-1 pr-1.5 pl-2 focus:border-accent-tone',
            state['aria-invalid'] && 'border-danger',
            className,
          )}
        >
          {chosen}
          {!disabled && (
            <button
              type="button"
              aria-label={props.clearLabel}
              title={props.clearLabel}
              onClick={() => {
                keepsFocus.current = true;
                onTextChange('');
                props.onClear();
              }}
              className="flex size-7 shrink-0 items-center justify-center rounded-sm text-secondary hover:bg-hovered hover:text-main"
            >
              <X aria-hidden className="size-4" />
            </button>
          )}
        </div>
      </WithError>
    );

  return (
    <WithError error={error}>
      <Base.Root
        items={options}
        itemToStringValue={({ id }: SearchPickerOption) => id}
        open={open && !disabled}
        onOpenChange={(next, { reason }) => {
          if (reason === 'item-press') keepsFocus.current = true;
          setOpen(next);
        }}
        mode="none"
        autoHighlight="always"
        keepHighlight
        loopFocus={false}
        disabled={disabled}
        value={text}
        // Choosing an item empties the field; its name doesn't belong there.
        onValueChange={(next, { reason }) => reason !== 'item-press' && onTextChange(next)}
      >
        <div className={mergeClassNames('relative w-full', className)}>
          <Base.Input
            {...state}
            // While the list is open the label is hidden from assistive technology, and names the field only in this way.
            aria-labelledby={state.id && `${state.id}-label`}
            ref={takeOverFocus}
            placeholder={props.placeholder}
            onFocus={() => setOpen(true)}
            onBlur={() => {
              pressedEnterFor.current = null;
            }}
            // An Enter that comes before the results must not submit the form.
            onKeyDown={(event) => {
              pressedEnterFor.current = event.key === 'Enter' && isSearching ? text : null;
              if (event.key !== 'Enter' || !open || options.length > 0) return;
              event.preventDefault();
              event.preventBaseUIHandler();
            }}
            className={mergeClassNames(CONTROL, 'h-10 pr-9 pl-3')}
          />
          <span
            aria-hidden
            className="pointer-events-none absolute inset-y-0 right-3 flex items-center text-secondary [&>svg]:size-4"
          >
            {isSearching ? <LoaderCircle className="animate-spin" /> : <Search />}
          </span>
        </div>
        <Base.Portal>
          <Base.Positioner align="start" sideOffset={4} collisionPadding={8}>
            <Base.Popup className={mergeClassNames('glass-menu flex w-(--anchor-width) min-w-72 flex-col', POP)}>
              {options.length === 0 && (
                <p role="status" className="px-3 py-4 text-center text-sm text-secondary">
                  {isSearching ? 'Buscando...' : props.emptyText}
                </p>
              )}
              <Base.List className="max-h-[min(22rem,var(--available-height))] overflow-y-auto p-1 outline-none empty:p-0">
                {(option: SearchPickerOption) => (
                  <Base.Item key={option.id} value={option} onClick={option.onPick} className={LIST_ITEM}>
                    {option.content}
                  </Base.Item>
                )}
              </Base.List>
              {options.length > 0 && props.footer}
            </Base.Popup>
          </Base.Positioner>
        </Base.Portal>
      </Base.Root>
    </WithError>
  );
}
