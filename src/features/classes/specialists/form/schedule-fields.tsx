/** On which days and hours a specialist works. */
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Status } from '@/common/ui/display/status';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import type { DayScheduleRow, FormErrors } from './specialist-form';

interface ScheduleFieldsProps {
  days: readonly DayScheduleRow[];
  /**
   * Gets the whole week back, not just the changed row, so the parent can store it as it comes.
   */
  onChange: (days: DayScheduleRow[]) => void;
  errors: FormErrors;
}

/**
 * Holds no state of its own: an edit builds a new week in which the edited row, found by object
 * identity, is replaced by a merged copy, and the other rows stay the same objects. Errors are
 * looked up by position, `time_0` for the first row, so inactive days must stay in `days` or the
 * later messages would land on the wrong day.
 */
export function ScheduleFields({ days, onChange, errors }: ScheduleFieldsProps) {
  return (
    <div className="flex flex-col gap-2">
      {days.map((row, index) => (
        <DayFields
          key={row.key}
          row={row}
          error={errors[`time_${index}`]}
          onChange={(changes) => onChange(days.map((other) => (other === row ? { ...row, ...changes } : other)))}
        />
      ))}
      <ErrorLine>{errors.workingHours}</ErrorLine>
    </div>
  );
}

interface DayFieldsProps {
  row: DayScheduleRow;
  error: string | undefined;
  onChange: (changes: Partial<DayScheduleRow>) => void;
}

function DayFields({ row, error, onChange }: DayFieldsProps) {
  // Builds the picker for one of the four times. A day has a single message, so a fault marks all
  // its visible pickers as invalid, not just the one that caused it.
  const time = (label: string, key: 'start' | 'end' | 'breakStart' | 'breakEnd') => (
    <Field label={label} mark="required" className="w-36">
      <TimePicker
        value={row[key]}
        aria-invalid={error ? true : undefined}
        onChange={(next) => onChange({ [key]: next })}
      />
    </Field>
  );
  // Switching a day or its break off only hides the pickers. The times stay in the row and show
  // again when it is switched back on.
  return (
    <div role="group" aria-label={row.day} className="rounded-control border border-line px-3 py-1.5">
      <div className="flex min-h-9 items-center justify-between gap-3">
        <LabeledCheckbox checked={row.active} onCheckedChange={(active) => onChange({ active })} label={row.day} />
        {row.active ? <Status>Activo</Status> : <span className="shrink-0 text-secondary">No disponible</span>}
      </div>
      {row.active && (
        <div className="flex flex-wrap items-center gap-x-3">
          {time('Inicio', 'start')}
          {time('Fin', 'end')}
          <div className="w-40">
            <LabeledCheckbox
              checked={row.hasBreak}
              onCheckedChange={(hasBreak) => onChange({ hasBreak })}
              label="Incluir descanso"
            />
          </div>
          {row.hasBreak && (
            <>
              {time('Desde', 'breakStart')}
              {time('Hasta', 'breakEnd')}
            </>
          )}
        </div>
      )}
      <ErrorLine className="pb-1">{error}</ErrorLine>
    </div>
  );
}
