/**
 * The month calendar, in Spanish, for one day or a range. Month and year can be chosen directly. `{ before }` and
 * `{ after }` among the `disabled` days are its limits: it offers no month beyond them.
 */
import { addYears, endOfYear, max, min, startOfYear } from 'date-fns';
import { ChevronDown, ChevronLeft, ChevronRight } from 'lucide-react';
import {
  DayPicker,
  isDateAfterType,
  isDateBeforeType,
  isDateInterval,
  type DayPickerProps,
  type DropdownProps,
} from 'react-day-picker';
import { es } from 'react-day-picker/locale/es';
import { useTodayDate } from '@/common/clock/use-today';

export type { DateRange } from 'react-day-picker';

const ARROW =
  'flex h-8 w-7 items-center justify-center rounded-control text-secondary hover:bg-hovered hover:text-main aria-disabled:opacity-40';

const LOOK = {
  root: 'relative w-fit',
  months: 'relative flex flex-wrap gap-6',
  month: 'w-56',
  month_caption: 'flex h-8 items-center',
  dropdowns: 'flex',
  nav: 'absolute top-0 right-0 z-1 flex',
  button_previous: ARROW,
  button_next: ARROW,
  month_grid: 'mt-1 border-collapse',
  weekday: 'size-8 text-xs font-normal text-secondary',
  day: 'size-8 p-0 text-center text-base tabular-nums',
  day_button:
    'size-8 rounded-control outline-offset-0 hover:bg-hovered disabled:pointer-events-none disabled:opacity-50 transition-none',
  today:
    'not-aria-selected:[&>button]:bg-accent-soft not-aria-selected:[&>button]:font-semibold not-aria-selected:[&>button]:text-accent-tone not-aria-selected:[&>button]:inset-ring not-aria-selected:[&>button]:inset-ring-accent-tone/40',
  selected: '[&>button]:bg-accent [&>button]:font-semibold [&>button]:text-on-accent [&>button]:hover:bg-accent-hover',
  outside: 'text-secondary',
  disabled: 'text-secondary',
  hidden: 'invisible',
  range_start: 'rounded-l-control bg-accent-soft',
  range_end: 'rounded-r-control bg-accent-soft',
  range_middle:
    'bg-accent-soft [&>button]:bg-transparent! [&>button]:font-normal! [&>button]:text-main! [&>button]:hover:bg-hovered!',
} satisfies DayPickerProps['classNames'];

const LABELS = {
  labelPrevious: () => 'Ir al mes anterior',
  labelNext: () => 'Ir al mes siguiente',
  labelMonthDropdown: () => 'Mes',
  labelYearDropdown: () => 'Año',
};

/** Cheaper than the date library, which would format over a hundred years on every render. */
const FORMATTERS = { formatYearDropdown: (year: Date) => String(year.getFullYear()) };

const YEARS_BACK = 110;
const YEARS_AHEAD = 20;

/** The first and last month on offer. A side without a limit reaches far enough for a birth date or a long contract. */
function monthLimits({ disabled, month, defaultMonth }: Partial<DayPickerProps>, today: Date) {
  const limits = [disabled].flat();
  const first = limits.flatMap((limit) => (isDateBeforeType(limit) && !isDateInterval(limit) ? [limit.before] : []));
  const last = limits.flatMap((limit) => (isDateAfterType(limit) && !isDateInterval(limit) ? [limit.after] : []));
  const shown = month ?? defaultMonth ?? today;
  return {
    startMonth: first.length > 0 ? max(first) : startOfYear(min([addYears(today, -YEARS_BACK), shown, ...last])),
    endMonth: last.length > 0 ? min(last) : endOfYear(max([addYears(today, YEARS_AHEAD), shown, ...first])),
  };
}

export function Calendar({ classNames, labels, className, ...rest }: DayPickerProps) {
  const today = useTodayDate();
  return (
    <DayPicker
      // Beside its neighbour, a month would show the chosen days a second time.
      showOutsideDays={(rest.numberOfMonths ?? 1) === 1}
      // Or a popup above its field would move its month and year selects with every change of month.
      fixedWeeks={rest.mode === 'single'}
      locale={es}
      today={today}
      weekStartsOn={1}
      captionLayout="dropdown"
      formatters={FORMATTERS}
      {...monthLimits(rest, today)}
      components={COMPONENTS}
      labels={{ ...LABELS, ...labels }}
      className={className}
      classNames={{ ...LOOK, ...classNames }}
      {...rest}
    />
  );
}

const Arrow = ({ orientation }: { orientation?: 'up' | 'down' | 'left' | 'right' }) =>
  orientation === 'left' ? (
    <ChevronLeft aria-hidden className="size-4" />
  ) : (
    <ChevronRight aria-hidden className="size-4" />
  );

/** A native select: typing "1985" or "sep" jumps there. */
const CaptionSelect = ({ options, className: _, ...rest }: DropdownProps) => (
  <span className="relative flex items-center">
    <select
      {...rest}
      className="field-sizing-content h-8 appearance-none rounded-control pr-5 pl-1.5 font-semibold capitalize -outline-offset-2 hover:bg-hovered"
    >
      {options?.map(({ value, label, disabled }) => (
        <option key={value} value={value} disabled={disabled} className="bg-card font-normal">
          {label}
        </option>
      ))}
    </select>
    <ChevronDown aria-hidden className="pointer-events-none absolute right-1 size-3 text-secondary" />
  </span>
);

const COMPONENTS = { Chevron: Arrow, Dropdown: CaptionSelect };
