/** Which hours of the day a calendar draws; the calendar keeps them. */
import { Settings2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../controls/button';
import { toast } from '../feedback/toast';
import { Field } from '../fields/field';
import { SelectField, SelectItem } from '../fields/select-field';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../overlays/popover';
import { HOUR_OPTIONS } from './hour-options';

/**
 * What "Restablecer" applies, whatever the calendar had before. It goes through the same check as
 * a typed range, so the start must stay below the end.
 */
const WHOLE_DAY = { start: 5, end: 23 };

interface CalendarHoursPopoverProps {
  /** 0 to 23, as the last. */
  currentStartHour: number;
  currentEndHour: number;
  onSettingsChange: (startHour: number, endHour: number) => void;
}

export function CalendarHoursPopover({
  currentStartHour,
  currentEndHour,
  onSettingsChange,
}: CalendarHoursPopoverProps) {
  const current = { start: currentStartHour, end: currentEndHour };
  const [isOpen, setOpen] = useState(false);
  // `of` remembers the calendar's hours that the draft began from. The state lives outside the
  // popover's content, so closing without saving keeps the draft for the next opening.
  const [draft, setDraft] = useState({ ...current, of: current });
  // Setting state while rendering makes React render again at once, before the old hours can be
  // seen. The numbers are compared because `current` is a new object on every render, and
  // comparing the objects would never settle. Example: a draft of 8 to 22 begun from 8 to 20
  // becomes 9 to 21 when the calendar changes to that.
  if (draft.of.start !== current.start || draft.of.end !== current.end) setDraft({ ...current, of: current });

  const apply = ({ start, end }: typeof current) => {
    // Equal hours are refused too: 8 to 8 fails. The popover then stays open with the draft as it
    // was.
    if (start >= end) return void toast.error('La hora de inicio debe ser menor que la hora de fin');
    onSettingsChange(start, end);
    setOpen(false);
  };
  // The select works with strings and the draft with numbers, hence the conversion both ways.
  // Spreading the draft keeps `of`, without which the comparison above would have nothing to go
  // by.
  const hourField = (name: keyof typeof current, label: string, placeholder: string) => (
    <Field label={label}>
      <SelectField
        placeholder={placeholder}
        value={String(draft[name])}
        onValueChange={(hour) => setDraft({ ...draft, [name]: Number(hour) })}
      >
        {HOUR_OPTIONS.map(({ value, label: hour }) => (
          <SelectItem key={value} value={value}>
            {hour}
          </SelectItem>
        ))}
      </SelectField>
    </Field>
  );

  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger render={<Button variant="neutral" outline size="small" icon={<Settings2 aria-hidden />} />}>
        Configuración
      </PopoverTrigger>
      <PopoverContent align="end" className="flex w-80 flex-col gap-3 p-4">
        <div>
          <PopoverTitle className="flex items-center gap-2 text-base font-semibold">
            <Settings2 aria-hidden className="size-4 text-secondary" />
            Configuración del Calendario
          </PopoverTitle>
          <p className="text-sm text-secondary">Configura el rango de horas visible en el calendario</p>
        </div>
        <div className="grid grid-cols-2 gap-x-3">
          {hourField('start', 'Hora de inicio', 'Selecciona hora de inicio')}
          {hourField('end', 'Hora de fin', 'Selecciona hora de fin')}
        </div>
        <footer className="flex justify-end gap-2">
          <Button
            variant="neutral"
            text
            onClick={() => {
              // Needed when the calendar already has 5 to 23: its hours then don't change, so
              // nothing else would replace a draft of, say, 8 to 20. `apply` gets the constant
              // itself, as `draft` holds the old hours until the next render.
              setDraft({ ...WHOLE_DAY, of: current });
              apply(WHOLE_DAY);
            }}
          >
            Restablecer
          </Button>
          <Button onClick={() => apply(draft)}>Guardar</Button>
        </footer>
      </PopoverContent>
    </Popover>
  );
}
