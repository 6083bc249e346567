/**
 * A time of day from "00:00" to "23:59", typed ("815", "0815" or "8:15") or picked. A text that is no time stays as it was
 * typed, in error, and no form is sent with it.
 */
import { Clock } from 'lucide-react';
import { use, useLayoutEffect, useRef, useState, type ComponentProps, type KeyboardEvent } from 'react';
import { DAY_MINUTES, minutesOfTime, timeOfMinutes, twoDigits, withoutSeconds } from '@/common/days/clock-times';
import { mergeClassNames } from '../class-names';
import { buttonVariants } from '../controls/button-variants';
import { FieldContext } from '../fields/field-context';
import { Input } from '../fields/input';
import { goOnFrom } from '../hooks/use-enter-goes-on';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/popover';

export interface TimePickerProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type' | 'step'> {
  /** "HH:MM", also with seconds; empty or null for none. */
  value: string | null | undefined;
  /** Gets "HH:MM", or an empty text once the field is emptied. */
  onChange: (time: string) => void;
  /** Takes only quarter hours beside the time that it has, and keeps that when it is emptied. */
  quarterHours?: boolean;
}

const QUARTER = 15;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);
const minutesEvery = (step: number) => Array.from({ length: 60 / step }, (_, at) => at * step);

/** "24:00" is midnight. A single digit for the minutes isn't read: "8:3" may mean 08:03 or 08:30. */
const TYPED = /^(?:(\d|[01]\d|2[0-3]):?([0-5]\d)?|24(?::?00)?)$/;

/** The minutes since midnight that a text stands for; null if it is no time. */
function minutesOfText(text: string): number | null {
  const [match, hour = 0, minute = 0] = TYPED.exec(text.trim()) ?? [];
  return match === undefined ? null : Number(hour) * 60 + Number(minute);
}

const NO_TIME = 'Escribe la hora como 08:15.';
const NO_QUARTER = 'Escribe la hora en cuartos, como 08:15.';

export function TimePicker({ value, onChange, quarterHours = false, className, ref, ...rest }: TimePickerProps) {
  const field = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(field, ref);
  // Stands only over the time that it was typed over: one set from outside replaces it.
  const [typing, setTyping] = useState<{ text: string; over: string } | null>(null);
  const [open, setOpen] = useState(false);
  const wasPicked = useRef(false);
  const around = use(FieldContext);
  const [isLeft, setLeft] = useState(false);
  const time = withoutSeconds(value ?? '');
  const minutes = time ? minutesOfTime(time) : null;
  const typed = typing?.over === time ? typing.text : null;

  const problemOf = (text: string) => {
    const next = minutesOfText(text);
    if (text === '') return null;
    if (next === null) return NO_TIME;
    return quarterHours && next % QUARTER !== 0 && next !== minutes ? NO_QUARTER : null;
  };
  const problem = typed === null ? null : problemOf(typed);
  const noteBadText = around?.noteBadText;
  useLayoutEffect(() => {
    field.current!.setCustomValidity(problem ?? '');
    noteBadText?.(problem && { message: problem, isLeft });
  }, [problem, isLeft, noteBadText]);

  const report = (next: number) => {
    const text = timeOfMinutes(next);
    setTyping(null);
    if (text !== time) onChange(text);
  };
  const typedMinutes = typed && !problem ? minutesOfText(typed) : null;
  const finish = () => {
    if (typedMinutes !== null) report(typedMinutes);
    else if (!problem) setTyping(null);
    else if (!quarterHours && time) {
      setTyping({ text: typed!, over: '' });
      onChange('');
    }
  };
  const type = (text: string) => {
    setLeft(false);
    const next = minutesOfText(text);
    if (next !== null && !problemOf(text) && text.replace(':', '').trim().length === 4) return report(next);
    const isEmptied = text === '' && !quarterHours;
    setTyping({ text, over: isEmptied ? '' : time });
    if (isEmptied) onChange('');
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    rest.onKeyDown?.(event);
    const { key, currentTarget } = event;
    const direction = key === 'ArrowUp' ? 1 : key === 'ArrowDown' ? -1 : 0;
    if (key === 'ArrowDown' && event.altKey) {
      event.preventDefault();
      setOpen(true);
    } else if (direction !== 0) {
      event.preventDefault();
      const from = typedMinutes ?? minutes ?? 0;
      const next = (direction > 0 ? Math.floor(from / QUARTER) : Math.ceil(from / QUARTER)) + direction;
      report((next * QUARTER + DAY_MINUTES) % DAY_MINUTES);
    } else if (key === 'Enter') {
      finish();
      if (event.defaultPrevented || (!wasPicked.current && currentTarget.form)) return;
      event.preventDefault();
      if (!event.repeat) goOnFrom(currentTarget.parentElement!);
    } else wasPicked.current = false;
  };

  return (
    <div className={mergeClassNames('relative h-10 w-full', className)}>
      <Input
        placeholder="HH:MM"
        autoComplete="off"
        {...rest}
        ref={refs}
        inputMode="numeric"
        value={typed ?? time}
        onChange={(event) => type(event.target.value.trimStart())}
        onKeyDown={onKeyDown}
        aria-invalid={(problem && isLeft) || rest['aria-invalid']}
        onInvalid={(event) => {
          // The field around says it in its own line.
          if (around) event.preventDefault();
          setLeft(true);
        }}
        onBlur={(event) => {
          setLeft(true);
          finish();
          rest.onBlur?.(event);
        }}
        className="h-full pr-9 tabular-nums"
      />
      <Popover open={open} onOpenChange={setOpen}>
        <PopoverTrigger
          aria-label="Elegir la hora"
          // Alt and ↓ in the field open it too, so that a week of times has one tab stop for each.
          tabIndex={-1}
          disabled={rest.disabled || rest.readOnly}
          className="absolute top-1/2 right-1.5 flex size-7 -translate-y-1/2 items-center justify-center rounded-sm text-secondary hover:bg-hovered hover:text-main disabled:pointer-events-none disabled:opacity-55"
        >
          <Clock aria-hidden className="size-4" />
        </PopoverTrigger>
        <PopoverContent aria-label="Hora" anchor={field} align="start" className="flex flex-col gap-3">
          <Choices
            label="Horas"
            values={HOURS}
            chosen={minutes === null ? null : Math.floor(minutes / 60)}
            onChoose={(hour) => report(hour * 60 + ((minutes ?? 0) % 60))}
          />
          <Choices
            label="Minutos"
            values={minutesEvery(quarterHours ? QUARTER : 5)}
            chosen={minutes === null ? null : minutes % 60}
            onChoose={(minute) => {
              report(Math.floor((minutes ?? 0) / 60) * 60 + minute);
              setOpen(false);
              // In the field, Enter moves on in the form.
              field.current?.focus();
              wasPicked.current = true;
            }}
          />
        </PopoverContent>
      </Popover>
    </div>
  );
}

interface ChoicesProps {
  label: string;
  values: readonly number[];
  chosen: number | null;
  onChoose: (value: number) => void;
}

const Choices = ({ label, values, chosen, onChoose }: ChoicesProps) => (
  <div role="group" aria-label={label}>
    <p className="mb-1 text-xs text-secondary">{label}</p>
    <div className="grid grid-cols-6 gap-1">
      {values.map((value) => (
        <button
          key={value}
          type="button"
          aria-pressed={value === chosen}
          onClick={() => onChoose(value)}
          className={buttonVariants({
            size: 'small',
            variant: value === chosen ? 'primary' : 'neutral',
            text: value !== chosen,
            className: 'px-2 tabular-nums',
          })}
        >
          {twoDigits(value)}
        </button>
      ))}
    </div>
  </div>
);
