/** Chooses which hours a day or week calendar draws. The calendar itself keeps them. */
import { Settings2 } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../ui/button';
import { Field } from '../ui/field';
import { HOUR_OPTIONS } from '../ui/hour-options';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '../ui/popover';
import { SelectField, SelectItem } from '../ui/select-field';
import { toast } from '../ui/toast';

/**
 * The hours in force belong to the parent. The popover only proposes new ones through
 * `onSettingsChange`.
 */
interface CalendarHoursPopoverProps {
  /** Whole hours from 0 to 23. */
  currentStartHour: number;
  currentEndHour: number;
  /**
   * Gets both hours at once, the start always below the end: `save` checks this, and `USUAL`
   * fulfils it.
   */
  onSettingsChange: (startHour: number, endHour: number) => void;
}

/**
 * What "Restablecer" applies. `apply` doesn't compare the two, so the start must stay below the
 * end here.
 */
const USUAL = { start: 5, end: 23 };

export function CalendarHoursPopover(props: CalendarHoursPopoverProps) {
  const current = { start: props.currentStartHour, end: props.currentEndHour };
  const [isOpen, setIsOpen] = useState(false);
  const [draft, setDraft] = useState(current);
  // The hours from the props that the draft was last aligned with.
  const [seen, setSeen] = useState(current);
  // Adopts hours that changed outside during the render, so the old ones are never painted. The
  // numbers are compared because `current` is a new object each time, and comparing objects would
  // render without end. If the props go from 5–23 to 6–22, the draft becomes 6–22 and an unsaved
  // choice is dropped.
  if (seen.start !== current.start || seen.end !== current.end) {
    setSeen(current);
    setDraft(current);
  }

  // Sets the draft itself, since the alignment above only reacts to changed props. With 5–23 in
  // force and a draft of 9–23, a reset leaves the props as they are, and the draft would stay at
  // 9.
  const apply = (hours: typeof current) => {
    setDraft(hours);
    props.onSettingsChange(hours.start, hours.end);
    setIsOpen(false);
  };
  // Equal hours are refused too: 8 to 8 shows the message, and the popover stays open with the
  // draft.
  const save = () =>
    draft.start < draft.end ? apply(draft) : toast.error('La hora de inicio debe ser menor que la hora de fin');

  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger render={<Button variant="neutral" outline size="small" icon={<Settings2 aria-hidden />} />}>
        Configuración
      </PopoverTrigger>
      <PopoverContent align="end" className="flex w-80 flex-col gap-3 p-4">
        <div>
          <PopoverTitle className="flex items-center gap-2 text-base font-semibold">
            <Settings2 aria-hidden className="size-4 text-secondary" />
            Configuración del Calendario
          </PopoverTitle>
          <p className="mt-1 text-sm text-secondary">Configura el rango de horas visible en el calendario</p>
        </div>
        <HourField
          label="Hora de inicio"
          placeholder="Selecciona hora de inicio"
          hour={draft.start}
          onChange={(start) => setDraft({ ...draft, start })}
        />
        <HourField
          label="Hora de fin"
          placeholder="Selecciona hora de fin"
          hour={draft.end}
          onChange={(end) => setDraft({ ...draft, end })}
        />
        <div className="flex justify-end gap-2">
          <Button variant="neutral" text onClick={() => apply(USUAL)}>
            Restablecer
          </Button>
          <Button onClick={save}>Guardar</Button>
        </div>
      </PopoverContent>
    </Popover>
  );
}

interface HourFieldProps {
  label: string;
  placeholder: string;
  hour: number;
  onChange: (hour: number) => void;
}

/**
 * The select works with strings, so hour 8 goes in as '8' and a choice comes back through
 * `Number`.
 */
const HourField = ({ label, placeholder, hour, onChange }: HourFieldProps) => (
  <Field label={label}>
    <SelectField placeholder={placeholder} value={String(hour)} onValueChange={(value) => onChange(Number(value))}>
      {HOUR_OPTIONS.map((option) => (
        <SelectItem key={option.value} value={option.value}>
          {option.label}
        </SelectItem>
      ))}
    </SelectField>
  </Field>
);
