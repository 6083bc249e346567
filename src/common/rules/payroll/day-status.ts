/** What a calendar day was for one employee. */
import { addDaysToDay, calendarDay, daysBetween, type DayString, dayStringInZone } from '@/common/days/calendar-days';
import { DAY_MINUTES, minuteOfDayInZone } from '@/common/days/clock-times';
import { HOUR_MS, type Instant } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { AttendanceConfig } from './attendance-config';
import type { AttendanceRecord } from './attendance-records';
import { timeToMinutes } from './checker-times';
import { isPaidHoliday } from './holidays';
import type { ShiftTimes } from './schedules';

export type AttendanceDayStatus = 'present' | 'late' | 'absent' | 'day_off' | 'holiday' | 'pending';
export type ClockOutState = 'closed' | 'in_progress' | 'missing_clock_out';

/** One shift, or all shifts of a day taken together. The two flags are set only on the latter. */
export interface AttendanceDay extends Pick<AttendanceRecord, 'checkIn' | 'checkOut' | 'status'> {
  clockIn: string | null;
  clockOut: string | null;
  minutesLate: number | null;
  minutesWorked: number | null;
  wasAutoClosed?: boolean;
  hasOpenShift?: boolean;
}

/** What a day is judged by besides its shifts. A day outside the employment is a day off. */
export interface DayContext {
  now?: Instant;
  startDate?: string | null;
  endDate?: string | null;
}

type MaybeDay = Readonly<Partial<AttendanceDay>> | null | undefined;
type MaybeShift = Readonly<Partial<ShiftTimes>> | null | undefined;

const isFinite = (value: unknown): value is number => Number.isFinite(value);

const WEEKDAY_NAMES = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado'];

/** 0 for Sunday. */
export const weekdayName = (index: number): string => WEEKDAY_NAMES[index] ?? '';

/** Never below 0: it doesn't run past midnight. */
const hoursBetweenTimes = (from: string | null | undefined, to: string | null | undefined): number =>
  from && to ? Math.max(0, timeToMinutes(to) - timeToMinutes(from)) / 60 : 0;

/** A shift without an exit counts 0 until somebody closes it. */
export function workedHoursOf(record: Readonly<AttendanceDay>): number {
  if (isFinite(record.minutesWorked)) return Math.max(0, record.minutesWorked / 60);
  const [start, end] = [leerMarcaDeTiempo(record.clockIn), leerMarcaDeTiempo(record.clockOut)];
  if (start !== null && end !== null) return Math.max(0, end - start) / HOUR_MS;
  return hoursBetweenTimes(record.checkIn, record.checkOut);
}

/** Closed by the system, so that its hours are an estimate. */
export const isAutoClosed = (record: MaybeDay): boolean => record?.wasAutoClosed ?? record?.status === 'AUTO_CLOSED';

function hasOpenShift(record: MaybeDay): boolean {
  if (!record) return false;
  if (record.hasOpenShift !== undefined) return record.hasOpenShift;
  const hasExit = leerMarcaDeTiempo(record.clockOut) !== null || Boolean(record.checkOut);
  return Boolean(record.clockIn || record.checkIn) && !hasExit && !isFinite(record.minutesWorked);
}

/** Takes the first entry, the last exit and the hours of all shifts. */
export function mergeAttendanceDay<Shift extends AttendanceDay>(
  records: readonly Shift[],
): Shift | AttendanceDay | null {
  if (records.length < 2) return records[0] ?? null;
  const ordered = records.toSorted(
    (a, b) =>
      Number(leerMarcaDeTiempo(a.clockIn) === null) - Number(leerMarcaDeTiempo(b.clockIn) === null) ||
      compareInstants(a.clockIn, b.clockIn),
  );
  const { checkIn, clockIn, minutesLate, status } = ordered[0]!;
  const closed = ordered.filter(({ clockOut }) => leerMarcaDeTiempo(clockOut) !== null);
  const last = closed.reduce<Shift | undefined>(
    (latest, shift) => (latest && compareInstants(shift.clockOut, latest.clockOut) <= 0 ? latest : shift),
    undefined,
  );
  return {
    checkIn,
    clockIn,
    minutesLate,
    status,
    checkOut: last?.checkOut ?? null,
    clockOut: last?.clockOut ?? null,
    minutesWorked: ordered.reduce((minutes, shift) => minutes + workedHoursOf(shift) * 60, 0),
    wasAutoClosed: ordered.some(isAutoClosed),
    hasOpenShift: ordered.some(hasOpenShift),
  };
}

/** What was recorded, or what the clock says when that is more. */
export function lateMinutesOf(
  startTime: string | null | undefined,
  day: MaybeDay,
  /** 1 for somebody who came after midnight for a shift that began before it, -1 for the opposite. */
  daysAfter = 0,
): number {
  const recorded = isFinite(day?.minutesLate) ? day.minutesLate : 0;
  const arrival = timeToMinutes(day?.checkIn) + daysAfter * DAY_MINUTES;
  const byClock = startTime && day?.checkIn ? arrival - timeToMinutes(startTime) : 0;
  return Math.max(0, recorded, byClock);
}

function daysUntilEntry(attendance: MaybeDay, day: DayString, zone: string): number {
  const arrival = leerMarcaDeTiempo(attendance?.clockIn);
  return arrival === null ? 0 : daysBetween(day, dayStringInZone(arrival, zone));
}

/** A shift whose end comes before its start ends on the next day. */
function hasShiftEnded(schedule: MaybeShift, day: DayString, zone: string, now: Instant): boolean {
  const end = timeToMinutes(schedule?.endTime);
  const lastDay = end < timeToMinutes(schedule?.startTime) ? addDaysToDay(day, 1) : day;
  const today = dayStringInZone(now, zone);
  return today === lastDay ? minuteOfDayInZone(now, zone) >= end : today > lastDay;
}

/** The dates may be followed by a time: the server sends some days as instants. */
const isOutsideEmployment = (day: DayString, { startDate, endDate }: DayContext): boolean =>
  day < (calendarDay(startDate) ?? '') || day > (calendarDay(endDate) ?? '9999');

/** Arriving exactly at a tolerance is still within it. */
export function computeDayStatus(
  schedule: MaybeShift,
  attendance: MaybeDay,
  rules: Pick<AttendanceConfig, 'lateToleranceMinutes' | 'absentToleranceMinutes'>,
  day: DayString,
  zone: string,
  context: DayContext = {},
): { status: AttendanceDayStatus; lateMinutes: number } {
  const { now = Date.now() } = context;
  const today = dayStringInZone(now, zone);
  const notLate = (status: AttendanceDayStatus) => ({ status, lateMinutes: 0 });
  const hasEntry = Boolean(attendance?.checkIn);
  if (!hasEntry && isOutsideEmployment(day, context)) return notLate('day_off');
  if (day > today) return notLate('pending');
  if (isPaidHoliday(day)) return notLate(hasEntry ? 'holiday' : 'day_off');
  if (!schedule?.startTime) return notLate('day_off');
  if (!hasEntry) return notLate(day === today && !hasShiftEnded(schedule, day, zone, now) ? 'pending' : 'absent');

  const lateMinutes = lateMinutesOf(schedule.startTime, attendance, daysUntilEntry(attendance, day, zone));
  if (lateMinutes > rules.absentToleranceMinutes) return { status: 'absent', lateMinutes };
  if (lateMinutes > rules.lateToleranceMinutes) return { status: 'late', lateMinutes };
  return notLate('present');
}

export function clockOutState(
  attendance: MaybeDay,
  day: DayString,
  zone: string,
  schedule: MaybeShift,
  now: Instant = Date.now(),
): ClockOutState {
  if (!hasOpenShift(attendance)) return 'closed';
  if (day >= dayStringInZone(now, zone)) return 'in_progress';
  const mayStillRun = schedule?.startTime && schedule.endTime && !hasShiftEnded(schedule, day, zone, now);
  return mayStillRun ? 'in_progress' : 'missing_clock_out';
}

export function missingClockOutText(count: number, unit: 'día' | 'jornada'): string {
  const [shift, shifts] = unit === 'día' ? ['su jornada cuenta', 'sus jornadas cuentan'] : ['cuenta', 'cuentan'];
  return count === 1
    ? `1 ${unit} sin salida en el periodo: ${shift} 0 horas hasta que alguien la cierre.`
    : `${count} ${unit}s sin salida en el periodo: ${shifts} 0 horas hasta que alguien las cierre.`;
}
