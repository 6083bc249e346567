/** Registers a staff member's entry or exit at the moment of the door event, and tells the outcome by toast. */
import { ActionError, messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { useLocalWrite } from '@/common/replica/use-local-write';
import type { AttendanceRecord } from '@/common/rules/payroll/attendance-records';
import {
  effectiveAutoClockOutHours,
  formatClockTime,
  manualClockOutNote,
  shiftDayLabel,
  shiftFreshness,
} from '@/common/rules/payroll/checker-times';
import { toast } from '@/common/ui/feedback/toast';
import { useAttendanceConfig } from '../public/use-attendance-config';
import { attendanceLocalService } from '../records/attendance-writers';
import { openAttendanceOfEmployee } from '../records/open-shift';

/**
 * With no option set, an old open shift stops the entry and the caller is told to ask for its
 * exit. When closePreviousAt is given, allowStaleWithoutClose has no effect.
 */
export interface CheckInOptions {
  /** The exit of the open shift, written before the entry. */
  closePreviousAt?: Date;
  /** Only closes the open shift. */
  skipCheckIn?: boolean;
  /** Leaves an old shift open beside the new one. */
  allowStaleWithoutClose?: boolean;
  /** The shift for which the exit was typed. */
  expectedOpenId?: string;
}

/**
 * The reason tells the panel which step comes next. The open shift in it is the row just read,
 * which may differ from the one the door reported.
 */
export type CheckInOutcome =
  | { ok: true; closedPreviousId: string | null; checkedIn: boolean }
  | { ok: false; reason: 'OPEN_FRESH' | 'OPEN_STALE_NEEDS_CLOSE'; open: AttendanceRecord }
  | { ok: false; reason: 'CHECK_IN_FAILED_AFTER_CLOSE'; closedAt: Date }
  | { ok: false; reason: 'CLOSE_FAILED' | 'ERROR' };

interface DoorEvent {
  employeeId: string;
  accessTime: string;
}

/**
 * A timestamp that can't be read becomes an invalid date. A null passed to Date would give the
 * year 1970 instead.
 */
const instantOf = ({ accessTime }: DoorEvent) => new Date(leerMarcaDeTiempo(accessTime) ?? NaN);

/**
 * The optional never lets callers test refusal on both variants, and TypeScript then knows which
 * one they have. A null closedId means that the entry may go on though nothing was closed.
 */
type PreviousShift = { closedId: string | null; refusal?: never } | { refusal: CheckInOutcome };

/**
 * Both ways in take the door event and look up the open shift themselves. Outcomes come back as
 * values and failures of a write are turned into toasts, so the panel needs no error handling of
 * its own.
 */
export function useAttendanceChecker() {
  const zone = useGymTimeZone();
  const config = useAttendanceConfig();
  const hours = effectiveAutoClockOutHours(config.data.autoClockOutAfterHours);
  const enter = useLocalWrite({
    write: attendanceLocalService.clockInLocal,
    failure: 'No se pudo registrar la entrada localmente',
  });
  // Separates the id from the rest, because clockOutLocal takes the row and the exit as two
  // arguments.
  const leave = useLocalWrite({
    write: ({ id, ...exit }: { id: string; at: Date; notes?: string }) =>
      attendanceLocalService.clockOutLocal(id, exit),
    failure: 'No se pudo registrar la salida localmente',
  });
  const clock = (instant: Date) => timeOfDayInZone(instant, zone);

  /** The shift that it closed, if one had to be, or else what ends the attempt. */
  async function closePrevious(event: DoorEvent, options: CheckInOptions): Promise<PreviousShift> {
    const { closePreviousAt, allowStaleWithoutClose, skipCheckIn, expectedOpenId } = options;
    // Read anew on each attempt, since a sync may have closed the shift or brought another one
    // after the panel was shown.
    const open = await openAttendanceOfEmployee(event.employeeId);
    if (!open) {
      // Worth a message only if an exit was typed, because it will now go unused.
      if (closePreviousAt)
        toast.info('El turno anterior ya estaba cerrado', {
          description: skipCheckIn ? 'No quedó nada por registrar.' : 'Se registrará únicamente la entrada de hoy.',
        });
      return { closedId: null };
    }
    const { clockIn, checkIn } = open;
    // Comes before the choices for an old shift, so a shift that is still running can be neither
    // closed with a typed time nor doubled by a second entry.
    if (shiftFreshness({ clockIn, autoClockOutAfterHours: hours, now: instantOf(event) }) === 'FRESH') {
      toast.error('Entrada ya registrada', {
        description: `Ya existe una entrada abierta (${checkIn ?? formatClockTime(clockIn, zone)}). Registra la salida primero.`,
      });
      return { refusal: { ok: false, reason: 'OPEN_FRESH', open } };
    }
    if (!closePreviousAt) {
      // No toast here, as the panel answers this outcome by opening the form.
      if (!allowStaleWithoutClose) return { refusal: { ok: false, reason: 'OPEN_STALE_NEEDS_CLOSE', open } };
      toast.warning('El turno anterior quedó sin cerrar', {
        description: `Se registrará la entrada de hoy; la jornada del ${shiftDayLabel(clockIn, zone)} la cerrará el sistema a las ${hours}h. Pide a un supervisor que corrija la hora.`,
      });
      return { closedId: null };
    }
    // The time was typed for one particular shift and must not end up on another. The current
    // shift goes back in the refusal, so that the form can be shown again for it.
    if (expectedOpenId && expectedOpenId !== open.id) {
      toast.warning('El turno abierto cambió', {
        description: 'Se recargó con el turno vigente; confirma la hora de salida.',
      });
      return { refusal: { ok: false, reason: 'OPEN_STALE_NEEDS_CLOSE', open } };
    }
    try {
      // Awaited, so the exit is stored before the entry is tried. The note is built from the
      // existing one, which keeps its text: "Cubre a Ana" is followed by the remark on the manual
      // exit.
      await leave.mutateAsync({
        id: open.id,
        at: closePreviousAt,
        notes: manualClockOutNote(open.notes, closePreviousAt, zone),
      });
      return { closedId: open.id };
    } catch (error) {
      // Caught here and not in checkIn, so that a failed exit ends the attempt before any entry is
      // written.
      const failure = 'No se pudo cerrar el turno anterior';
      toast.error(failure, { description: messageForUser(error, failure) });
      return { refusal: { ok: false, reason: 'CLOSE_FAILED' } };
    }
  }

  async function checkIn(event: DoorEvent, options: CheckInOptions): Promise<CheckInOutcome> {
    const { closePreviousAt, skipCheckIn } = options;
    // Declared outside the try so that the catch can tell whether the exit was already stored.
    // Exit and entry are two separate writes, and the first stays when the second fails.
    let closedPreviousId: string | null = null;
    try {
      const previous = await closePrevious(event, options);
      if (previous.refusal) return previous.refusal;
      closedPreviousId = previous.closedId;
      // Counts as success even if there was nothing left to close, since this person has no
      // further step to take.
      if (skipCheckIn) {
        const missing = 'Falta registrar la entrada de hoy (requiere permiso de entrada).';
        if (closedPreviousId && closePreviousAt)
          toast.success('Turno anterior cerrado', { description: `Salida ${clock(closePreviousAt)}. ${missing}` });
        else toast.info('No había turno anterior que cerrar', { description: `Ya estaba cerrado. ${missing}` });
        return { ok: true, closedPreviousId, checkedIn: false };
      }
      const at = instantOf(event);
      await enter.mutateAsync({ employeeId: event.employeeId, at });
      toast.success('Entrada registrada correctamente', {
        description:
          closedPreviousId && closePreviousAt
            ? `Turno anterior cerrado a las ${clock(closePreviousAt)}. Entrada: ${clock(at)}`
            : `Hora de entrada: ${clock(at)}`,
      });
      return { ok: true, closedPreviousId, checkedIn: true };
    } catch (error) {
      // An ActionError is told by toast alone; anything else is unexpected and is logged too.
      if (!(error instanceof ActionError)) console.error('[Attendance] The entry failed:', error);
      const message = messageForUser(error, 'Error desconocido al registrar entrada');
      // The exit is stored by now, so the panel is told to offer the entry alone. Sending the
      // whole form again would find no open shift.
      if (closedPreviousId && closePreviousAt) {
        toast.warning('Turno anterior cerrado, falta la entrada', {
          description: `${message}. Vuelve a presionar "Registrar entrada".`,
        });
        return { ok: false, reason: 'CHECK_IN_FAILED_AFTER_CLOSE', closedAt: closePreviousAt };
      }
      toast.error('Error al registrar entrada', { description: message });
      return { ok: false, reason: 'ERROR' };
    }
  }

  // Does not look at the age of the shift, so one of 17 hours can be ended as well. The result is
  // false both when no shift is open and when the write fails.
  async function checkOut(event: DoorEvent): Promise<boolean> {
    const failure = 'Error al registrar salida';
    try {
      const open = await openAttendanceOfEmployee(event.employeeId);
      if (!open) {
        toast.error(failure, { description: 'No hay registro de entrada abierto para este empleado' });
        return false;
      }
      const at = instantOf(event);
      // The exit comes from the door and was not typed, so it gets no note about manual entry.
      await leave.mutateAsync({ id: open.id, at });
      toast.success('Salida registrada correctamente', { description: `Hora de salida: ${clock(at)}` });
      return true;
    } catch (error) {
      if (!(error instanceof ActionError)) console.error('[Attendance] The exit failed:', error);
      toast.error(failure, { description: messageForUser(error, 'Error desconocido al registrar salida') });
      return false;
    }
  }

  // The action takes a single argument, so the options travel inside the event and are split off
  // here. It is pending for the whole attempt, including the lookup and both writes.
  const entering = useAction(({ options, ...event }: DoorEvent & { options: CheckInOptions }) =>
    checkIn(event, options),
  );
  const leaving = useAction(checkOut);
  return {
    checkIn: (employeeId: string, accessTime: string, options: CheckInOptions = {}) =>
      entering.mutateAsync({ employeeId, accessTime, options }),
    checkOut: (employeeId: string, accessTime: string) => leaving.mutateAsync({ employeeId, accessTime }),
    autoClockOutAfterHours: hours,
    isConfigReady: !config.isLoading,
    isLoading: entering.isPending || leaving.isPending,
  };
}
