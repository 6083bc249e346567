/** A time of day in quarter hours, written "HH:MM". */
import { SelectField, SelectItem } from '../fields/select-field';

export interface TimePickerProps {
  value?: string;
  onChange: (time: string) => void;
  disabled?: boolean;
}

const two = (value: number) => String(value).padStart(2, '0');
const HOURS = Array.from({ length: 24 }, (_, hour) => two(hour));
const STEPS = ['00', '15', '30', '45'];

export function TimePicker({ value = '00:00', onChange, disabled = false }: TimePickerProps) {
  const [hour = 0, minute = 0] = value.split(':').map((part) => Number(part) || 0);
  const shared = { disabled, className: 'w-17.5 px-2 tabular-nums' };
  return (
    <div className="flex items-center gap-1.5">
      <SelectField
        {...shared}
        aria-label="Hora"
        placeholder="HH"
        value={two(hour)}
        onValueChange={(next) => onChange(`${next}:${two(minute)}`)}
      >
        {HOURS.map((option) => (
          <SelectItem key={option} value={option}>
            {option}
          </SelectItem>
        ))}
      </SelectField>
      <span aria-hidden>:</span>
      <SelectField
        {...shared}
        aria-label="Minutos"
        // A time loaded from elsewhere may lie between the steps: it is shown, but no step is the chosen one.
        placeholder={two(minute)}
        value={two(minute)}
        onValueChange={(next) => onChange(`${two(hour)}:${next}`)}
      >
        {STEPS.map((option) => (
          <SelectItem key={option} value={option}>
            {option}
          </SelectItem>
        ))}
      </SelectField>
    </div>
  );
}
