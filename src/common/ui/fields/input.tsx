/** The text field of every form and search box. */
import { Search, X } from 'lucide-react';
import { useRef, type ComponentProps, type KeyboardEvent, type ReactNode, type RefObject } from 'react';
import { mergeClassNames } from '../class-names';
import { useFocusWhenBack } from '../hooks/use-focus-when-back';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { CONTROL } from './control-style';
import { DateInput } from './date-input';
import { WithError } from './error-line';
import { useControlState } from './field-context';
import { markedNumber } from './marked-number';
import { setNativeValue } from './set-native-value';

export interface InputProps extends ComponentProps<'input'> {
  error?: ReactNode;
  /** What the clear button of a search box does; without it the field reports an empty text. */
  onClear?: () => void;
}

/**
 * The browser leaves a comma out of a number, and makes 25 of "2,5". As in amounts of money, it separates thousands when
 * three digits follow it, and decimals otherwise: "12,000" is twelve thousand.
 */
function typeComma(event: KeyboardEvent<HTMLInputElement>, isAfterComma: RefObject<boolean>) {
  const { key, currentTarget: field } = event;
  if (key === ',') {
    event.preventDefault();
    document.execCommand('insertText', false, '.');
    isAfterComma.current = true;
  } else if (!/^\d$/.test(key)) {
    isAfterComma.current = false;
  } else if (isAfterComma.current && /^-?[1-9]\d*\.\d\d$/.test(field.value)) {
    event.preventDefault();
    setNativeValue(field, field.value.replace('.', '') + key);
    isAfterComma.current = false;
  }
}

export function Input({ error, onClear, ...props }: InputProps) {
  const state = useControlState({ ...props, error });
  const ref = useMergedRefs(useFocusWhenBack<HTMLInputElement>(Boolean(props.disabled)), props.ref);
  const isAfterComma = useRef(false);
  const shared = { ...props, ...state, ref };
  return (
    <WithError error={error}>
      {props.type === 'search' ? (
        <SearchInput {...shared} onClear={onClear} />
      ) : props.type === 'date' ? (
        <DateInput {...shared} />
      ) : (
        <input
          {...markedNumber(shared)}
          // Scrolling a form with the pointer over a number being edited would count it up or down.
          onWheel={props.type === 'number' ? (event) => event.currentTarget.blur() : props.onWheel}
          onKeyDown={(event) => {
            props.onKeyDown?.(event);
            if (props.type === 'number') typeComma(event, isAfterComma);
          }}
          className={mergeClassNames(CONTROL, 'h-10 px-3', props.className)}
        />
      )}
    </WithError>
  );
}

function SearchInput({ onClear, className, ref, placeholder, ...props }: Omit<InputProps, 'error'>) {
  const field = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(field, ref);

  const clear = () => {
    if (onClear) onClear();
    else if (field.current) setNativeValue(field.current, '');
    field.current?.focus();
  };

  return (
    <div className={mergeClassNames('relative h-8 w-full', className)}>
      <Search
        aria-hidden
        className="pointer-events-none absolute top-1/2 left-3 size-4 -translate-y-1/2 text-secondary"
      />
      <input
        data-codes
        {...props}
        ref={refs}
        type="text"
        // Never empty: `placeholder-shown` tells the clear button that there is nothing to clear.
        placeholder={placeholder || ' '}
        onKeyDown={(event) => {
          props.onKeyDown?.(event);
          if (event.key !== 'Escape' || event.currentTarget.value === '') return;
          // It would also close the dialog around it, with everything that was entered there.
          event.stopPropagation();
          clear();
        }}
        className={mergeClassNames(CONTROL, 'peer h-full border-line pr-8 pl-9')}
      />
      <button
        type="button"
        aria-label="Limpiar búsqueda"
        disabled={props.disabled}
        onClick={clear}
        className="absolute top-1/2 right-1 flex size-6 -translate-y-1/2 items-center justify-center rounded-sm text-secondary peer-placeholder-shown:invisible hover:bg-hovered hover:text-main"
      >
        <X aria-hidden className="size-3.5" />
      </button>
    </div>
  );
}
