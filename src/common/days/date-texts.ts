/** Dates as people read them, and the reading of the replica's date texts. */
import { dayStringInZone, esDiaValido, parseDay } from './calendar-days';
import { timeOfDayInZone } from './clock-times';
import type { Instant, TimeZone } from './time-zones';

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

/** "09/03/2025". A day stays the day it names; an instant shows on the zone's calendar, without one on this computer's. */
export function formatDayShort(value: Date | string, zone?: TimeZone): string {
  const day = esDiaValido(value) ? value : dayStringInZone(toDate(value), zone);
  return day.split('-').reverse().join('/');
}

/** "09/03/2025 14:30" in the zone, without one on this computer's clock. */
export function formatDayTime(value: Date | string, zone?: TimeZone): string {
  const date = toDate(value);
  return `${formatDayShort(date, zone)} ${timeOfDayInZone(date, zone)}`;
}

function toDate(value: Date | string): Date {
  return typeof value === 'string' ? parseDay(value) : value;
}

export function formatDayLocale(text: string, options: Intl.DateTimeFormatOptions, locale = 'es-MX'): string {
  return formatInZone(parseDay(text), options, null, locale);
}

/** "dom 9 de mar, 14:30" in the zone, without one on this computer's clock. */
export function formatShortDateTime(value: Date | string, zone?: TimeZone): string {
  return formatInZone(new Date(value), SHORT_DATE_TIME, zone);
}

const SHORT_DATE_TIME: Intl.DateTimeFormatOptions = {
  weekday: 'short',
  month: 'short',
  day: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
};

/** Reads "2025-03-09 14:30" as well as ISO text; null for text that is no date. */
export function parseDateTime(text: string | null | undefined): Date | null {
  if (!text) return null;
  const date = new Date(text.includes('T') ? text : text.replace(' ', 'T'));
  return Number.isNaN(date.getTime()) ? null : date;
}
