/** Shifts as the door records them: what the checker offers next, and the exit of a shift that was left open. */
import { addDaysToDay, dayStringInZone } from '@/common/days/calendar-days';
import { timeOfDayInZone, timeOfMinutes, withoutSeconds } from '@/common/days/clock-times';
import { type Instant, MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { TodayAttendance } from '@main/bridge/types/door.types';
import type { RecordOf } from '@main/powersync/tables/define-table';
import { recordOf } from '@main/powersync/tables/rows';
import { employeeAttendance } from '@main/powersync/tables/staff.tables';
import {
  CLOCK_TIME_PATTERN,
  clockTimeInZone,
  dayLabelInZone,
  formatDuration,
  MAX_SHIFT_HOURS,
  shiftFreshness,
  type ShiftStart,
  shiftWeekday,
  zonedDateTime,
} from './checker-times';
import type { ScheduleSlot } from './schedules';

/** One shift. An open one has no `clockOut`. */
export interface AttendanceRecord extends RecordOf<typeof employeeAttendance> {
  /** The day the shift counts for. */
  date: string;
  /** "HH:MM:SS" in the gym's zone, as `checkOut`. */
  checkIn: string | null;
  checkOut: string | null;
  /** "08:05" for 485 minutes. */
  workHours: string | null;
}

export function mapAttendanceRow(row: Readonly<Record<string, unknown>>, zone: string): AttendanceRecord {
  const record = recordOf(employeeAttendance, row);
  const { workDate, clockIn, clockOut, minutesWorked } = record;
  return {
    ...record,
    date: workDate,
    checkIn: clockTimeInZone(clockIn, zone),
    checkOut: clockTimeInZone(clockOut, zone),
    workHours: typeof minutesWorked === 'number' ? timeOfMinutes(Math.max(0, Math.round(minutesWorked))) : null,
  };
}

export interface AttendanceCheckerAction {
  action: 'CHECK_IN' | 'CHECK_OUT' | 'DONE';
  requiresPreviousShiftClose: boolean;
}

/** `now` is the instant of the door event, not of the click. */
export function resolveAttendanceAction(input: {
  todayAttendance: TodayAttendance | null | undefined;
  autoClockOutAfterHours: number | null | undefined;
  now: Instant;
}): AttendanceCheckerAction {
  const { todayAttendance, autoClockOutAfterHours, now } = input;
  if (!todayAttendance?.hasCheckedIn) return { action: 'CHECK_IN', requiresPreviousShiftClose: false };
  if (todayAttendance.hasCheckedOut) return { action: 'DONE', requiresPreviousShiftClose: false };
  const isStale = shiftFreshness({ clockIn: todayAttendance.checkInTime, autoClockOutAfterHours, now }) === 'STALE';
  return { action: isStale ? 'CHECK_IN' : 'CHECK_OUT', requiresPreviousShiftClose: isStale };
}

export const EXIT_BEFORE_ENTRY = 'La salida debe ser posterior a la entrada';

export type ManualClockOutResult =
  | { ok: false; error: string }
  | {
      ok: true;
      at: Date;
      minutesWorked: number;
      rolledToNextDay: boolean;
      exceedsAutoCloseThreshold: boolean;
      /** "mar 4 mar, 18:30 · 8h 58m" */
      preview: string;
    };

/** A typed exit belongs to the shift's day, or to the next one when it would come before the entry. */
export function parseManualClockOut(input: {
  ctx: ShiftStart;
  time: string;
  now: Instant;
  autoClockOutAfterHours: number;
}): ManualClockOutResult {
  const { ctx, now, autoClockOutAfterHours } = input;
  const { timeZone } = ctx;
  const refused = (error: string): ManualClockOutResult => ({ ok: false, error });
  const start = leerMarcaDeTiempo(ctx.clockIn);
  if (start === null) return refused('No se pudo leer la hora de entrada del turno anterior');
  const [, hour, minute] = CLOCK_TIME_PATTERN.exec(input.time.trim()) ?? [];
  if (!hour) return refused('Formato de hora inválido (HH:MM)');

  const day = dayStringInZone(start, timeZone);
  const exitOn = (date: string) => zonedDateTime(date, Number(hour), Number(minute), timeZone);
  const sameDay = exitOn(day);
  const rolledToNextDay = sameDay.getTime() <= start;
  const at = rolledToNextDay ? exitOn(addDaysToDay(day, 1)) : sameDay;
  if (at.getTime() > Number(now)) return refused('La salida no puede ser posterior a la hora del acceso');

  const minutesWorked = Math.floor((at.getTime() - start) / MINUTE_MS);
  if (minutesWorked <= 0) return refused(EXIT_BEFORE_ENTRY);
  if (minutesWorked > MAX_SHIFT_HOURS * 60) return refused(`La jornada no puede pasar de ${MAX_SHIFT_HOURS}h`);
  const exit = `${dayLabelInZone(at, timeZone, 'EEE d MMM')}, ${timeOfDayInZone(at, timeZone)}`;
  return {
    ok: true,
    at,
    minutesWorked,
    rolledToNextDay,
    exceedsAutoCloseThreshold: minutesWorked > autoClockOutAfterHours * 60,
    preview: `${exit} · ${formatDuration(minutesWorked / 60)}`,
  };
}

/** The scheduled end of that weekday, unless it would need a confirmation; empty when there is none to suggest. */
export function suggestedClockOutTime(input: {
  ctx: ShiftStart;
  schedules: readonly Pick<ScheduleSlot, 'dayOfWeek' | 'endTime' | 'isActive'>[];
  now: Instant;
  autoClockOutAfterHours: number;
}): string {
  const { schedules, ...shift } = input;
  const weekday = shiftWeekday(shift.ctx);
  const slot = schedules.find(({ dayOfWeek, endTime, isActive }) => isActive && endTime && dayOfWeek === weekday);
  if (!slot) return '';
  const time = withoutSeconds(slot.endTime);
  const exit = parseManualClockOut({ ...shift, time });
  return exit.ok && !exit.exceedsAutoCloseThreshold ? time : '';
}
