/** Dates as people read them, and the reading of the replica's date texts. */
import { dayStringInZone, esDiaValido, parseDay } from './calendar-days';
import { timeOfDayInZone } from './clock-times';
import type { Instant, TimeZone } from './time-zones';
import { leerMarcaDeTiempo } from './timestamps';

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Building a formatter takes a hundred times longer than using it. */
function formatterFor(locale: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = `${locale}|${JSON.stringify(options, Object.keys(options).sort())}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    // Clocks run from 00:00 to 23:59: es-MX alone writes "12:05 a.m.", and `hour12: false` writes "24:05".
    const { hour12, ...rest } = options;
    formatter = new Intl.DateTimeFormat(locale, hour12 ? options : { hourCycle: 'h23', ...rest });
    formatters.set(key, formatter);
  }
  return formatter;
}

export function formatInZone(
  instant: Instant,
  options: Intl.DateTimeFormatOptions,
  zone?: TimeZone,
  locale = 'es-MX',
): string {
  return formatterFor(locale, zone ? { ...options, timeZone: zone } : options).format(instant);
}

export const SHORT_MONTHS: readonly string[] = 'ene feb mar abr may jun jul ago sep oct nov dic'.split(' ');

const dayOf = (value: Date | string, zone?: TimeZone): string =>
  esDiaValido(value) ? value : dayStringInZone(toDate(value), zone);

const isThere = (value: Date | string | null | undefined): value is Date | string =>
  value instanceof Date || Boolean(value);

/**
 * "9 mar 2025", the form of a day unless a screen needs another; "—" for none. A day stays the day it names; an instant shows on the zone's
 * calendar, without one on this computer's.
 */
export function formatDay(value: Date | string | null | undefined, zone?: TimeZone): string {
  if (!isThere(value)) return '—';
  const [year, month, day] = dayOf(value, zone).split('-');
  return `${Number(day)} ${SHORT_MONTHS[Number(month) - 1]} ${year}`;
}

/** "9 mar 2025, 14:30". */
export const formatMoment = (value: Date | string | null | undefined, zone?: TimeZone): string =>
  isThere(value) ? `${formatDay(value, zone)}, ${timeOfDayInZone(toDate(value), zone)}` : '—';

/** "1 – 15 dic 2026", "28 nov – 3 dic 2026" or "28 dic 2026 – 3 ene 2027". */
export function formatDayRange(from: Date | string, to: Date | string, zone?: TimeZone): string {
  const [first, last] = [from, to].map((value) => formatDay(value, zone).split(' '));
  // What both ends share stands only at the second.
  const shared = first![2] !== last![2] ? 0 : first![1] !== last![1] ? 1 : 2;
  const end = last!.join(' ');
  return first!.join(' ') === end ? end : `${first!.slice(0, 3 - shared).join(' ')} – ${end}`;
}

/** "09/03/2025", for tables of figures and files. A day stays the day it names; an instant shows on the zone's calendar, without one on this computer's. */
export function formatDayShort(value: Date | string, zone?: TimeZone): string {
  return dayOf(value, zone).split('-').reverse().join('/');
}

/** "09/03/2025 14:30" in the zone, without one on this computer's clock. */
export function formatDayTime(value: Date | string, zone?: TimeZone): string {
  const date = toDate(value);
  return `${formatDayShort(date, zone)} ${timeOfDayInZone(date, zone)}`;
}

/** "14:30" in the zone, without one on this computer's clock; empty for a text that is no instant. */
export function formatTime(stored: string | null | undefined, zone?: TimeZone): string {
  const instant = parseDateTime(stored);
  return instant ? timeOfDayInZone(instant, zone) : '';
}

function toDate(value: Date | string): Date {
  if (typeof value !== 'string') return value;
  return esDiaValido(value) ? parseDay(value) : (parseDateTime(value) ?? new Date(NaN));
}

export function formatDayLocale(text: string, options: Intl.DateTimeFormatOptions, locale = 'es-MX'): string {
  return formatInZone(toDate(text), options, null, locale);
}

/** "9 de marzo de 2025" */
export const formatDayLong = (day: string): string =>
  formatDayLocale(day, { day: 'numeric', month: 'long', year: 'numeric' });

/** "domingo, 9 de marzo de 2025" */
export const formatWeekdayLong = (day: string): string =>
  formatDayLocale(day, { weekday: 'long', day: 'numeric', month: 'long', year: 'numeric' });

/** "dom 9 de mar, 14:30" in the zone, without one on this computer's clock. */
export function formatShortDateTime(value: Date | string, zone?: TimeZone): string {
  return formatInZone(toDate(value), SHORT_DATE_TIME, zone);
}

const SHORT_DATE_TIME: Intl.DateTimeFormatOptions = {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
};

/** What a date-and-time field holds. Stored instants always have seconds. */
const TYPED_DATE_TIME = /^\d{4}-\d{2}-\d{2}[T ]\d{2}:\d{2}$/;

/**
 * A stored instant in any of its forms as a date; null for text that is no date. What a person typed
 * ("2025-03-09 14:30": no seconds, no zone) is a time on this computer's clock.
 */
export function parseDateTime(text: string | null | undefined): Date | null {
  if (!text) return null;
  const date = TYPED_DATE_TIME.test(text) ? parseDay(text) : new Date(leerMarcaDeTiempo(text) ?? NaN);
  return Number.isNaN(date.getTime()) ? null : date;
}
