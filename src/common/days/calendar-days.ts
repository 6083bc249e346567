/** Calendar days as the gym counts them: which day an instant falls on, where a day begins and ends, days added. */
import { parseISO } from 'date-fns';
import { DAY_MS, type Instant, type TimeZone, zoneOffsetMsAt } from './time-zones';
import { leerMarcaDeTiempo } from './timestamps';

/** A calendar day as yyyy-MM-dd. Days sort as text, so they are compared as text everywhere. */
export type DayString = string;

/** The form only: 2024-02-31 passes. */
export function esDiaValido(value: unknown): value is DayString {
  return typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value);
}

/** A day that exists. The years 0 to 99 don't count: somebody wrote the year with two digits. */
export function esFechaDeCalendario(value: unknown): value is DayString {
  if (!esDiaValido(value) || value < '0100') return false;
  const midnight = Date.parse(`${value}T00:00:00Z`);
  // The parser turns 31 April into 1 May.
  return !Number.isNaN(midnight) && new Date(midnight).toISOString().startsWith(value);
}

/** The day as the text writes it, whatever time or zone follows; null for a text that doesn't begin with a day. */
export function calendarDay(text: string | null | undefined): DayString | null {
  const day = text?.slice(0, 10);
  return esDiaValido(day) ? day : null;
}

/** Throws a RangeError for text that is no day, so that no made-up date is passed on. */
function midnightUtcOf(day: DayString): number {
  const midnight = esDiaValido(day) ? Date.parse(`${day}T00:00:00Z`) : NaN;
  if (Number.isNaN(midnight)) throw new RangeError(`Se esperaba un día YYYY-MM-DD y llegó ${JSON.stringify(day)}`);
  return midnight;
}

const dayTexts = new Map<number, DayString>();

/** A page asks for the same few days thousands of times, and writing a date as text is slow. */
function textOfDay(daysSince1970: number): DayString {
  let text = dayTexts.get(daysSince1970);
  if (text === undefined) {
    text = new Date(daysSince1970 * DAY_MS).toISOString().slice(0, 10);
    dayTexts.set(daysSince1970, text);
  }
  return text;
}

export function addDaysToDay(day: DayString, days: number): DayString {
  return textOfDay(midnightUtcOf(day) / DAY_MS + days);
}

/** Negative when `to` comes first. */
export function daysBetween(from: DayString, to: DayString): number {
  return (midnightUtcOf(to) - midnightUtcOf(from)) / DAY_MS;
}

/** Birthdays and anniversaries passed since the day, which may carry a time. */
export function wholeYearsSince(day: string | null | undefined, today: DayString): number | null {
  const since = day?.slice(0, 10);
  if (!esDiaValido(since) || !esDiaValido(today)) return null;
  const years = Number(today.slice(0, 4)) - Number(since.slice(0, 4));
  return Math.max(0, today.slice(5) < since.slice(5) ? years - 1 : years);
}

/** 0 for a Sunday. */
export const weekdayOf = (day: DayString): number => new Date(midnightUtcOf(day)).getUTCDay();

/** The date's day on this computer's calendar. */
export function toDayString(date: Date): DayString {
  return textOfDay(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS);
}

/** A day of the zone as the number of days since 1970: for thousands of instants, where texts would take too long. */
export const dayNumberInZone = (instant: Instant, zone: string): number =>
  Math.floor((Number(instant) + zoneOffsetMsAt(instant, zone)) / DAY_MS);

/** The day on which the instant falls in the zone. */
export function dayStringInZone(instant: Instant, zone?: TimeZone): DayString {
  return zone ? textOfDay(dayNumberInZone(instant, zone)) : toDayString(new Date(instant));
}

/**
 * The day of a column that holds a day or an instant. A day stored as its midnight UTC stays that day, although at the
 * gym it is still the evening before; any other instant falls on its day in the zone.
 */
export function storedDay(text: string, zone: TimeZone): DayString {
  const instant = leerMarcaDeTiempo(text);
  return instant === null || instant % DAY_MS === 0 ? text.slice(0, 10) : dayStringInZone(instant, zone);
}

export function todayInZone(zone?: TimeZone): DayString {
  return dayStringInZone(Date.now(), zone);
}

/**
 * The first instant of the day in the zone, in epoch milliseconds. Where clocks skip midnight that is 01:00, and where
 * they show it twice the first of both.
 */
export function zonedDayStartUtc(day: DayString, zone: string): number {
  const midnightUtc = midnightUtcOf(day);
  const first = midnightUtc - zoneOffsetMsAt(midnightUtc, zone);
  const second = midnightUtc - zoneOffsetMsAt(first, zone);
  // Clocks set back from 01:00 to 00:00 show the earlier midnight only under the offset before the change.
  const beforeChange = midnightUtc - zoneOffsetMsAt(Math.min(first, second) - 1, zone);
  const onThatDay = [first, second, beforeChange].filter((instant) => dayStringInZone(instant, zone) === day);
  return onThatDay.length > 0 ? Math.min(...onThatDay) : Math.max(first, second);
}

export interface DayBounds {
  startOfDay: string;
  endOfDay: string;
}

/** The day's first and last millisecond as ISO instants, for columns that hold instants. A day may have 23 or 25 hours. */
export function dayBoundsInZone(day: DayString, zone?: TimeZone): DayBounds {
  const startOf = (one: DayString) => (zone ? zonedDayStartUtc(one, zone) : parseDay(one).getTime());
  return {
    startOfDay: new Date(startOf(day)).toISOString(),
    endOfDay: new Date(startOf(addDaysToDay(day, 1)) - 1).toISOString(),
  };
}

/**
 * For days and for what a person typed: a day becomes this computer's midnight of that day, unreadable text an invalid
 * date. Stored instants go through `leerMarcaDeTiempo`.
 */
export function parseDay(text: string): Date {
  return parseISO(text);
}
