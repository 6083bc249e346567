/** The month calendar, in Spanish, for one day or a range. */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { DayPicker, type DayPickerProps } from 'react-day-picker';
import { es } from 'react-day-picker/locale/es';
import { useTodayDate } from '@/common/clock/use-today';

export type { DateRange } from 'react-day-picker';

const ARROW =
  'flex size-8 items-center justify-center rounded-control text-secondary hover:bg-hovered hover:text-main aria-disabled:opacity-40';

const LOOK = {
  root: 'relative w-fit',
  months: 'relative flex flex-wrap gap-6',
  month: 'w-56',
  month_caption: 'flex h-8 items-center px-2 text-base font-semibold first-letter:uppercase',
  caption_label: 'inline-block first-letter:uppercase',
  nav: 'absolute top-0 right-0 z-1 flex gap-1',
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

export function Calendar({ classNames, labels, className, ...rest }: DayPickerProps) {
  const today = useTodayDate();
  return (
    <DayPicker
      showOutsideDays
      locale={es}
      today={today}
      weekStartsOn={1}
      components={{ Chevron: Arrow }}
      labels={{ labelPrevious: () => 'Ir al mes anterior', labelNext: () => 'Ir al mes siguiente', ...labels }}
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
