/**
 * A day that is typed or picked: the browser's own date field (digits, arrows, its value always "yyyy-MM-dd" or empty)
 * with the kit's calendar beside it. At rest it shows the day written out.
 */
import { CalendarDays } from 'lucide-react';
import { use, useEffect, useLayoutEffect, useRef, useState, type ComponentProps, type SyntheticEvent } from 'react';
import { esDiaValido, parseDay, toDayString } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { mergeClassNames } from '../class-names';
import { goOnFrom } from '../hooks/use-enter-goes-on';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/popover';
import { BAD_DAY_TEXT } from './bad-text';
import { CONTROL } from './control-style';
import { FieldContext } from './field-context';
import { setNativeValue } from './set-native-value';

/** Ends the year after its fourth digit. */
const LAST_DAY = '9999-12-31';

const dayText = (day: string, month: 'short' | 'long') =>
  formatDayLocale(day, { day: 'numeric', month, year: 'numeric' });

/** Loaded with the first date field: every text field imports this file, and the sign-in screen needs no calendar. */
function useCalendarModule() {
  const [module, setModule] = useState<typeof import('./calendar')>();
  useEffect(() => void import('./calendar').then(setModule), []);
  return module;
}

export function DateInput({ className, ref, ...props }: ComponentProps<'input'>) {
  const field = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(field, ref);
  const loaded = useCalendarModule();
  const [open, setOpen] = useState(false);
  // The field itself takes years of six digits.
  const shown = esDiaValido(props.value) ? props.value : '';
  const wasPicked = useRef(false);
  const [chosen, setChosen] = useState<Date>();
  const limits = [
    ...(props.min ? [{ before: parseDay(String(props.min)) }] : []),
    ...(props.max ? [{ after: parseDay(String(props.max)) }] : []),
  ];

  const around = use(FieldContext);
  const hasOwnError = 'data-own-partial-error' in props;
  /** Or submitted. Ends with the next key that is pressed here, not with one that is released only now. */
  const isLeft = useRef(false);
  const noteBadDay = ({ currentTarget: { validity, value } }: SyntheticEvent<HTMLInputElement>) => {
    const message = validity.badInput ? BAD_DAY_TEXT : hasShortYear(value) && `${SHORT_YEAR_TEXT}.`;
    if (!hasOwnError) around?.noteBadText(message ? { message, isLeft: isLeft.current } : null);
  };
  const noteLeft = (event: SyntheticEvent<HTMLInputElement>) => {
    isLeft.current = true;
    noteBadDay(event);
  };

  const noteBadText = around?.noteBadText;
  // After every render: the browser drops half a day when the field gets other limits, which changes no value.
  useLayoutEffect(() => {
    const { value, validity } = field.current!;
    // The form around then refuses it as it does an impossible day.
    field.current!.setCustomValidity(hasShortYear(value) ? SHORT_YEAR_TEXT : '');
    // Also where something else than the keyboard has put the day right, or emptied the field.
    if (!hasShortYear(value) && !validity.badInput) noteBadText?.(null);
  });

  return (
    <div className={mergeClassNames('@container relative h-10 w-full', className)}>
      <input
        {...props}
        max={props.max ?? LAST_DAY}
        ref={refs}
        type="date"
        onChange={(event) => {
          noteBadDay(event);
          props.onChange?.(event);
        }}
        onMouseDown={(event) => {
          props.onMouseDown?.(event);
          if (event.currentTarget === document.activeElement) return;
          // At rest the written day hides the field's parts, so that no click means the month or the year.
          event.preventDefault();
          event.currentTarget.focus();
        }}
        onKeyUp={(event) => {
          // From one impossible day to another the browser fires no change.
          noteBadDay(event);
          props.onKeyUp?.(event);
        }}
        onBlur={(event) => {
          noteLeft(event);
          props.onBlur?.(event);
        }}
        onInvalid={(event) => {
          // The field around says it in Spanish, in its own line.
          const { badInput, customError } = event.currentTarget.validity;
          if (around && (badInput || customError)) event.preventDefault();
          noteLeft(event);
        }}
        onKeyDown={(event) => {
          props.onKeyDown?.(event);
          if (event.key !== 'Enter' && event.key !== 'Tab') isLeft.current = false;
          if (event.key !== 'Enter') wasPicked.current = false;
          // After a typed day, Enter submits the form as in any text field.
          else if (!event.defaultPrevented && (wasPicked.current || !event.currentTarget.form)) {
            event.preventDefault();
            if (!event.repeat) goOnFrom(event.currentTarget.parentElement!);
          }
        }}
        className={mergeClassNames(
          CONTROL,
          'peer h-full px-3 pr-10 tabular-nums [&::-webkit-calendar-picker-indicator]:hidden',
          !shown && 'not-focus:text-placeholder',
          shown && 'not-focus:text-transparent',
        )}
      />
      {shown && (
        <span
          aria-hidden
          className="pointer-events-none absolute inset-y-0 left-3 flex items-center peer-focus:hidden peer-disabled:text-secondary"
        >
          <span className="@min-[13rem]:hidden">{dayText(shown, 'short')}</span>
          <span className="hidden @min-[13rem]:inline">{dayText(shown, 'long')}</span>
        </span>
      )}
      <Popover
        open={open}
        onOpenChange={(next) => {
          const day = field.current?.value;
          // Not at a month two thousand years ago.
          setChosen(day && !hasShortYear(day) ? parseDay(day) : undefined);
          setOpen(next);
        }}
      >
        <PopoverTrigger
          aria-label="Elegir en el calendario"
          disabled={props.disabled || props.readOnly}
          className="absolute top-1/2 right-1.5 flex size-7 -translate-y-1/2 items-center justify-center rounded-sm text-secondary hover:bg-hovered hover:text-main disabled:pointer-events-none"
        >
          <CalendarDays aria-hidden className="size-4" />
        </PopoverTrigger>
        <PopoverContent aria-label="Calendario" anchor={field} align="start" initialFocus={false}>
          {loaded && (
            <loaded.Calendar
              autoFocus
              mode="single"
              required
              selected={chosen}
              defaultMonth={chosen}
              disabled={limits}
              onSelect={(day) => {
                if (field.current) setNativeValue(field.current, toDayString(day));
                setOpen(false);
                // In the field, Enter moves on in the form; on the button it would open the calendar again.
                field.current?.focus();
                wasPicked.current = true;
              }}
            />
          )}
        </PopoverContent>
      </Popover>
    </div>
  );
}
