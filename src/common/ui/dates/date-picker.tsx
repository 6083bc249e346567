/** A button that shows the chosen day and opens the calendar to pick another. */
import { format } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { CalendarDays } from 'lucide-react';
import { useState } from 'react';
import type { Matcher } from 'react-day-picker';
import { mergeClassNames } from '../class-names';
import { Button } from '../controls/button';
import { Calendar } from '../fields/calendar';
import { useEnterGoesOn } from '../hooks/use-enter-goes-on';
import { Popover, PopoverContent, PopoverTrigger } from '../overlays/popover';

export interface DatePickerProps {
  /**
   * Also decides the month that the calendar opens on. Without it the button shows the
   * placeholder.
   */
  date?: Date | undefined;
  /**
   * Called for a pick of the day already chosen as well, so it must bear a repeated value.
   */
  onDateChange: (date: Date) => void;
  /** Days that can't be chosen. */
  disabled?: Matcher | Matcher[];
  placeholder?: string;
  className?: string;
}

/**
 * Keeps no day of its own: after a pick the button shows the old text until the caller passes the
 * new `date`.
 */
export function DatePicker({
  date,
  onDateChange,
  disabled,
  placeholder = 'Seleccionar fecha',
  className,
}: DatePickerProps) {
  // Controlled from here because picking a day has to close the popover.
  const [open, setOpen] = useState(false);
  // The ref and the props both belong on the trigger button, and `noteChoice` is called from the
  // calendar inside the popover.
  const { trigger, triggerProps, noteChoice } = useEnterGoesOn();
  return (
    <Popover open={open} onOpenChange={setOpen}>
      <PopoverTrigger
        {...triggerProps}
        ref={trigger}
        data-field
        render={
          <Button
            variant="neutral"
            outline
            icon={<CalendarDays aria-hidden />}
            className={mergeClassNames('w-60 justify-start font-normal', !date && 'text-placeholder', className)}
          />
        }
      >
        {date ? format(date, 'PPP', { locale: es }) : placeholder}
      </PopoverTrigger>
      <PopoverContent aria-label="Calendario" align="end" initialFocus={false}>
        <Calendar
          autoFocus
          mode="single"
          // Enter on the day that is chosen already chooses it again.
          required
          selected={date}
          defaultMonth={date}
          disabled={disabled}
          onSelect={(day) => {
            // Tells the hook that a day was picked. Closing the popover in another way runs only
            // `setOpen`, so the hook isn't told of a choice then.
            noteChoice();
            onDateChange(day);
            setOpen(false);
          }}
        />
      </PopoverContent>
    </Popover>
  );
}
