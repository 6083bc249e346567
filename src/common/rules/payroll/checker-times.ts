/** The times of a shift: how fresh it is, which day it counts for, and how its times are stored and shown. */
import { format } from 'date-fns';
import { es } from 'date-fns/locale/es';
import { daysBetween, type DayString, dayStringInZone, parseDay, weekdayOf } from '@/common/days/calendar-days';
import { timeOfDayInZone, withoutSeconds } from '@/common/days/clock-times';
import { formatDayShort } from '@/common/days/date-texts';
import { DAY_MS, HOUR_MS, type Instant, MINUTE_MS, type TimeZone, zoneOffsetMsAt } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

export const DEFAULT_AUTO_CLOCK_OUT_HOURS = 12;
/** A shift shorter than this is probably a typing mistake. */
export const SHORT_SHIFT_MINUTES = 60;
export const MAX_SHIFT_HOURS = 24;
const LONG_SHIFT_HOURS = 16;
export const CLOCK_TIME_PATTERN = /^([01]\d|2[0-3]):([0-5]\d)$/;

export const effectiveAutoClockOutHours = (hours: number | null | undefined): number =>
  typeof hours === 'number' && hours > 0 ? hours : DEFAULT_AUTO_CLOCK_OUT_HOURS;

export type ShiftFreshness = 'FRESH' | 'STALE';

/** An open shift is stale once the server may have closed it by itself. */
export function shiftFreshness(shift: {
  clockIn: string | null | undefined;
  autoClockOutAfterHours: number | null | undefined;
  now?: Instant;
}): ShiftFreshness {
  const start = leerMarcaDeTiempo(shift.clockIn);
  if (start === null) return 'FRESH';
  const openFor = Number(shift.now ?? Date.now()) - start;
  return openFor >= effectiveAutoClockOutHours(shift.autoClockOutAfterHours) * HOUR_MS ? 'STALE' : 'FRESH';
}

export function isSameDay(clockIn: string | null | undefined, now: Instant, zone: string): boolean {
  const start = leerMarcaDeTiempo(clockIn);
  return start !== null && dayStringInZone(start, zone) === dayStringInZone(now, zone);
}

/**
 * Whether somebody who passes the door may be ending their open shift, however early the gym closes such shifts. On the day
 * on which it began nobody comes for the next one.
 */
export const mayBeLeaving = (clockIn: string | null | undefined, now: Instant, zone: string): boolean =>
  isSameDay(clockIn, now, zone) ||
  shiftFreshness({ clockIn, autoClockOutAfterHours: LONG_SHIFT_HOURS, now }) === 'FRESH';

/** The instant at which clocks of the zone show that time on that day. */
export function zonedDateTime(day: DayString, hour: number, minute: number, zone: string): Date {
  const asUtc = daysBetween('1970-01-01', day) * DAY_MS + hour * HOUR_MS + minute * MINUTE_MS;
  const nearby = asUtc - zoneOffsetMsAt(asUtc, zone);
  return new Date(asUtc - zoneOffsetMsAt(nearby, zone));
}

/** The instant's day in the zone in Spanish, by a date-fns pattern. */
export const dayLabelInZone = (instant: Instant, zone: TimeZone, pattern: string): string =>
  format(parseDay(`${dayStringInZone(instant, zone)}T12:00:00`), pattern, { locale: es });

export interface ShiftStart {
  clockIn: string | null | undefined;
  timeZone: string;
}

/** The day a shift counts for, also when it ends on the next one. */
function shiftDay({ clockIn, timeZone }: ShiftStart): DayString | null {
  const start = leerMarcaDeTiempo(clockIn);
  return start === null ? null : dayStringInZone(start, timeZone);
}

function shiftNoon(shift: ShiftStart): Date | null {
  const day = shiftDay(shift);
  return day === null ? null : zonedDateTime(day, 12, 0, shift.timeZone);
}

/** "mar 4 mar" */
export function shiftDayLabel(clockIn: string | null | undefined, timeZone: string): string {
  const noon = shiftNoon({ clockIn, timeZone });
  return noon ? dayLabelInZone(noon, timeZone, 'EEE d MMM') : '';
}

/** 0 for a Sunday. */
export function shiftWeekday(shift: ShiftStart): number | null {
  const day = shiftDay(shift);
  return day === null ? null : weekdayOf(day);
}

/** Marks an exit that somebody typed, for whoever checks the payroll. */
export function manualClockOutNote(notes: string | null | undefined, exit: Date, zone: string): string {
  const mark = `[Salida capturada manualmente: ${formatDayShort(exit, zone)} ${timeOfDayInZone(exit, zone)}]`;
  return [notes?.trim(), mark].filter(Boolean).join(' ');
}

/** The instant as the zone's clocks show it: "2025-03-04T08:02:11.345-06:00". */
export function isoWithZoneOffset(instant: Instant, zone: string): string {
  const offset = zoneOffsetMsAt(instant, zone);
  const wallTime = new Date(Number(instant) + offset).toISOString().slice(0, 23);
  return `${wallTime}${offset < 0 ? '-' : '+'}${new Date(Math.abs(offset)).toISOString().slice(11, 16)}`;
}

/** "08:02:11" in the zone; null for what is no instant. */
export function clockTimeInZone(stored: string | null | undefined, zone: string): string | null {
  const instant = leerMarcaDeTiempo(stored);
  return instant === null ? null : new Date(instant + zoneOffsetMsAt(instant, zone)).toISOString().slice(11, 19);
}

/** "08:02" in the zone, without one on this computer's clock; a text that is no instant stays as it is. */
export function formatClockTime(value: Date | string, zone?: TimeZone): string {
  const instant = leerMarcaDeTiempo(value);
  return instant === null ? String(value) : timeOfDayInZone(instant, zone);
}

/** The same for a text that may be a time of day already. */
export const formatAttendanceTime = (text: string, zone?: TimeZone): string =>
  /[T ]/.test(text) ? formatClockTime(text, zone) : withoutSeconds(text);

/** "1h 30m", "2h", "45m" */
export function formatDuration(hours: number): string {
  if (!Number.isFinite(hours) || hours <= 0) return '0m';
  const minutes = Math.round(hours * 60);
  if (minutes === 0) return '<1m';
  const [wholeHours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return [wholeHours && `${wholeHours}h`, rest && `${rest}m`].filter(Boolean).join(' ');
}

/** Minutes since midnight of "HH:MM" or "HH:MM:SS"; what is no number counts 0. */
export function timeToMinutes(time: string | null | undefined): number {
  const [hours = 0, minutes = 0] = (time ?? '').split(':').map((part) => Number(part) || 0);
  return hours * 60 + minutes;
}
