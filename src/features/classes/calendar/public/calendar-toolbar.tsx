/** The line above a calendar: what it shows, and the ways to another day. */
import { CalendarDays, ChevronLeft, ChevronRight, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { Button } from '@/common/ui/controls/button';
import { CalendarHoursPopover } from '@/common/ui/dates/calendar-hours-popover';
import { Calendar } from '@/common/ui/fields/calendar';
import { Popover, PopoverContent, PopoverTrigger } from '@/common/ui/overlays/popover';
import type { CalendarDay } from './calendar-days';
import type { CalendarHours } from './use-calendar-hours';

interface CalendarToolbarProps {
  title: string;
  /**
   * The toolbar keeps no day itself: its buttons call the functions of this object, and the caller
   * passes the new day and title back in.
   */
  day: CalendarDay;
  /** Without them there is no hours setting. */
  hours?: CalendarHours | undefined;
  /**
   * Needed along with `hours`: if either is missing, the setting isn't drawn.
   */
  onHoursChange?: ((startHour: number, endHour: number) => void) | undefined;
  /**
   * Just the two fields that the refresh button uses, so a read of any data fits. The promise that
   * `refetch` may return is ignored.
   */
  read: { refetch: () => unknown; isFetching: boolean };
}

const SMALL = { variant: 'neutral', outline: true, size: 'small' } as const;

/**
 * The title is a polite live region, so a screen reader announces the new range after a move,
 * although the focus stays on the button.
 */
export const CalendarToolbar = ({ title, day, hours, onHoursChange, read }: CalendarToolbarProps) => (
  <div className="flex flex-wrap items-center justify-between gap-2">
    <h3 aria-live="polite" className="text-base font-semibold">
      {title}
    </h3>
    <div className="flex flex-wrap items-center gap-2">
      <Button {...SMALL} onClick={day.goToToday}>
        Hoy
      </Button>
      <Button {...SMALL} aria-label="Anterior" icon={<ChevronLeft aria-hidden />} onClick={() => day.move(-1)} />
      <Button {...SMALL} aria-label="Siguiente" icon={<ChevronRight aria-hidden />} onClick={() => day.move(1)} />
      <DayPopover day={day} />
      {hours && onHoursChange && (
        <CalendarHoursPopover
          currentStartHour={hours.startHour}
          currentEndHour={hours.endHour}
          onSettingsChange={onHoursChange}
        />
      )}
      <Button
        {...SMALL}
        aria-label="Actualizar"
        icon={<RefreshCw aria-hidden />}
        isLoading={read.isFetching}
        onClick={() => void read.refetch()}
      />
    </div>
  </div>
);

function DayPopover({ day }: { day: CalendarDay }) {
  // The popover is controlled from here because choosing a day has to close it, besides the ways
  // it closes itself through `onOpenChange`.
  const [isOpen, setOpen] = useState(false);
  // The date picker works with `Date` objects and the rest with day strings: `parseDay` on the way
  // in, `toDayString` on the way out.
  const selected = parseDay(day.selected);
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button {...SMALL} icon={<CalendarDays aria-hidden />} />}>
        Seleccionar fecha
      </PopoverTrigger>
      <PopoverContent aria-label="Calendario" align="end" initialFocus={false}>
        <Calendar
          autoFocus
          mode="single"
          required
          selected={selected}
          defaultMonth={selected}
          onSelect={(date) => {
            // Unlike `move`, `pick` also sets `picked`, which marks the chosen day's column.
            day.pick(toDayString(date));
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
