/** The working days of a week and their hours. */
import { mergeClassNames } from '@/common/ui/class-names';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Badge } from '@/common/ui/display/badge';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import type { ScheduleWeekRow } from '../schedules/week-rows';

/**
 * Only decides which rows carry the "Fin" badge. A day numbered 0 or 6 can be ticked and given
 * hours like the others.
 */
const WEEKEND = [0, 6];

interface WeekFieldsProps {
  value: readonly ScheduleWeekRow[];
  /**
   * Gets the whole week, not just the changed row. The parent must hand it back as `value`, since
   * no copy is kept here and a change that isn't stored would not show.
   */
  onChange: (week: ScheduleWeekRow[]) => void;
  disabled?: boolean | undefined;
}

export function WeekFields({ value, onChange, disabled }: WeekFieldsProps) {
  // Builds a new week in which the row with this `dayOfWeek` has the changes merged in, while the
  // others keep their order and identity. It starts from the `value` of the current render, so of
  // two calls made before the parent renders again the second would undo the first.
  const change = (dayOfWeek: number, changes: Partial<ScheduleWeekRow>) =>
    onChange(value.map((row) => (row.dayOfWeek === dayOfWeek ? { ...row, ...changes } : row)));
  return (
    <ul className="flex flex-col gap-1.5">
      {value.map(({ dayOfWeek, day, isActive, startTime, endTime }) => (
        <li
          key={day}
          className={mergeClassNames(
            'flex h-12 items-center gap-3 rounded-control border border-line px-3',
            isActive && 'bg-warning-soft',
          )}
        >
          <div className="flex w-40 items-center gap-2">
            <LabeledCheckbox
              label={day}
              checked={isActive}
              disabled={disabled}
              // Its hours stay, in case the day is ticked again.
              onCheckedChange={(checked) => change(dayOfWeek, { isActive: checked })}
            />
            {WEEKEND.includes(dayOfWeek) && <Badge>Fin</Badge>}
          </div>
          {isActive ? (
            <>
              <TimeField
                label="Entrada"
                day={day}
                value={startTime}
                disabled={disabled}
                onChange={(time) => change(dayOfWeek, { startTime: time })}
              />
              <TimeField
                label="Salida"
                day={day}
                value={endTime}
                disabled={disabled}
                onChange={(time) => change(dayOfWeek, { endTime: time })}
              />
              {!(startTime && endTime) && (
                <span className="text-sm text-warning">Sin las dos horas cuenta como descanso</span>
              )}
            </>
          ) : (
            <span className="text-secondary">Día de descanso</span>
          )}
        </li>
      ))}
    </ul>
  );
}

interface TimeFieldProps {
  label: string;
  day: string;
  /**
   * An empty text is an hour not chosen yet; one of the two being empty is enough for the row to
   * warn that the day counts as rest.
   */
  value: string;
  disabled: boolean | undefined;
  onChange: (time: string) => void;
}

/**
 * The visible label is the same in each row, so the picker gets a name with its day, such as
 * "Entrada del Lunes". For assistive technology `aria-label` takes precedence over the text of the
 * surrounding label.
 */
const TimeField = ({ label, day, value, disabled, onChange }: TimeFieldProps) => (
  <label className="flex items-center gap-2 text-sm text-secondary">
    {label}
    <TimePicker
      aria-label={`${label} del ${day}`}
      className="h-8 w-24"
      value={value}
      disabled={disabled}
      onChange={onChange}
    />
  </label>
);
