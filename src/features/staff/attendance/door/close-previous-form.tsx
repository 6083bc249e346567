/** Asks when a shift ended that was left open on an earlier day. */
import { useEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useRows } from '@/common/replica/use-rows';
import {
  type AttendanceRecord,
  parseManualClockOut,
  suggestedClockOutTime,
} from '@/common/rules/payroll/attendance-records';
import { formatAttendanceTime, SHORT_SHIFT_MINUTES, shiftDayLabel } from '@/common/rules/payroll/checker-times';
import { normalizeSchedule } from '@/common/rules/payroll/schedules';
import { TimePicker } from '@/common/ui/dates/time-picker';
import { Alert } from '@/common/ui/feedback/alert';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { goOnFrom } from '@/common/ui/hooks/use-enter-goes-on';

interface ClosePreviousFormProps {
  shift: AttendanceRecord;
  /** The instant of the door event. */
  accessAt: number;
  /**
   * Past this many hours an exit needs a confirmation. The number also appears in the warning.
   */
  autoClockOutAfterHours: number;
  /**
   * Affects just the notice about the missing right; whether there is a submit button is up to
   * children.
   */
  canClose: boolean;
  disabled: boolean;
  /**
   * Called with an exit that has been parsed and, where that is needed, confirmed for that very
   * time.
   */
  onSubmit: (exit: Date) => void;
  /** The buttons. The form can be sent as soon as the exit is valid and, where that is needed, confirmed. */
  children: (canSubmit: boolean) => ReactNode;
}

/**
 * Shown once the schedules have loaded or failed, so it does not flash up while they are still on
 * their way.
 */
const NO_SUGGESTION = 'Sin hora sugerida para ese turno; captúrala manualmente.';

/**
 * Fetches the schedules of the whole week, leaving out deleted ones; suggestedClockOutTime
 * receives them all together with the clock-in.
 */
const SCHEDULES_OF_EMPLOYEE = 'SELECT * FROM employee_schedules WHERE employee_id = ? AND deleted_at IS NULL';

export function ClosePreviousForm(props: ClosePreviousFormProps) {
  const { shift, accessAt, autoClockOutAfterHours, canClose, disabled, onSubmit, children } = props;
  const timeZone = useGymTimeZone();
  // Null means that nothing was typed, so a suggestion that arrives late still fills the field. A
  // cleared field is an empty string, which the ?? below keeps, so the suggestion does not come
  // back.
  const [typed, setTyped] = useState<string | null>(null);
  // Holds the time that was confirmed and not a plain yes. After a tick at 23:30, a change to
  // 00:30 leaves the box unticked without any reset.
  const [confirmedTime, setConfirmedTime] = useState<string | null>(null);
  const { data: schedules, error } = useRows(
    ['attendance-door', 'schedules', shift.employeeId],
    SCHEDULES_OF_EMPLOYEE,
    [shift.employeeId],
    { transform: normalizeSchedule },
  );

  // The suggestion and the parser get the same context. Their present is the door event, so the
  // time spent filling in the form does not shift any limit.
  const shared = { ctx: { clockIn: shift.clockIn, timeZone }, now: accessAt, autoClockOutAfterHours };
  // Until the schedules arrive, or if they fail to load, the list is empty and the field can still
  // be filled in by hand.
  const suggestion = suggestedClockOutTime({ ...shared, schedules: schedules ?? [] });
  const time = typed ?? suggestion;
  const exit = parseManualClockOut({ ...shared, time });
  // A clock-in at 08:00 needs the tick for 23:30, which is 15.5 hours, and for 00:30, which falls
  // on the next day. A very short shift only gets a warning.
  const needsConfirmation = exit.ok && (exit.rolledToNextDay || exit.exceedsAutoCloseThreshold);
  const isConfirmed = confirmedTime === time;
  // Null both blocks onSubmit and tells children that the form can't be sent.
  const exitAt = exit.ok && (!needsConfirmation || isConfirmed) ? exit.at : null;
  const day = shiftDayLabel(shift.clockIn, timeZone);

  const form = useRef<HTMLFormElement>(null);
  // Beside a field that is typed in, the alert is too low for all of it, and the main button comes last.
  useEffect(() => {
    // Repeats when the time or the schedules change, since hints, warnings and the checkbox then
    // alter the height of the form.
    form.current?.scrollIntoView({ block: 'end' });
  }, [time, schedules]);

  const field = useRef<HTMLInputElement>(null);
  // It comes when the field has the focus already, and what is typed must replace it.
  useEffect(() => {
    // Selects only while the field still shows the suggestion, so a different time already being
    // typed is not overwritten by the next digit.
    const { current } = field;
    if (current === document.activeElement && current?.value === suggestion) current.select();
  }, [suggestion]);

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
    // The form can't be sent yet, so that the key would do nothing.
    if (event.key !== 'Enter' || !needsConfirmation || isConfirmed) return;
    // Otherwise Enter would submit the form and onSubmit would drop it, as exitAt is null. Once
    // the time is confirmed or needs no tick, the function has returned above and Enter submits as
    // usual.
    event.preventDefault();
    goOnFrom(event.currentTarget.parentElement!);
  }

  return (
    <form
      ref={form}
      noValidate
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew.
        event.preventDefault();
        if (exitAt) onSubmit(exitAt);
      }}
      className="flex scroll-mb-5 flex-col gap-3"
    >
      <Alert kind="warning" title="Turno abierto sin salida">
        {day && `${day} · `}entrada {formatAttendanceTime(shift.clockIn, timeZone)}
      </Alert>
      <Field
        id="previous-clock-out"
        label="Hora de salida de ese turno"
        error={time !== '' && !exit.ok && exit.error}
        hint={
          exit.ok ? (
            <>
              Se registrará la salida: <span className="font-medium text-main tabular-nums">{exit.preview}</span>
            </>
          ) : (
            (schedules || error) && !suggestion && NO_SUGGESTION
          )
        }
      >
        <TimePicker
          ref={field}
          autoFocus
          disabled={disabled}
          value={time}
          onChange={setTyped}
          onKeyDown={onKeyDown}
          className="w-36"
        />
      </Field>
      {exit.ok && (
        <div className="flex flex-col gap-1 text-sm empty:hidden">
          {exit.rolledToNextDay && <p className="text-warning">Cruza medianoche: la salida cae el día siguiente.</p>}
          {exit.exceedsAutoCloseThreshold && (
            <p className="text-warning">Pasa del auto-cierre de {autoClockOutAfterHours}h; confirma que es correcto.</p>
          )}
          {exit.minutesWorked < SHORT_SHIFT_MINUTES && (
            <p className="text-warning">Menos de 1 hora trabajada — confirma que es correcto.</p>
          )}
        </div>
      )}
      {needsConfirmation && (
        <LabeledCheckbox
          label="Confirmo que esa fue la hora real de salida"
          disabled={disabled}
          checked={isConfirmed}
          onCheckedChange={(checked) => setConfirmedTime(checked ? time : null)}
        />
      )}
      {!canClose && (
        <p className="text-sm text-warning">
          Se necesita permiso de salida para cerrar este turno. Pide a un supervisor que lo registre.
        </p>
      )}
      {children(exitAt !== null)}
    </form>
  );
}
