/** Times of day in the gym's zone, and how long ago or how long something was. */
import { type DayString, dayStringInZone } from './calendar-days';
import { DAY_MS, type Instant, MINUTE_MS, type TimeZone, zoneOffsetMinutes } from './time-zones';
import { leerMarcaDeTiempo } from './timestamps';

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

export const DAY_MINUTES = 24 * 60;

export function minuteOfDayInZone(instant: Instant, zone?: TimeZone): number {
  const wallClock = Number(instant) - zoneOffsetMinutes(instant, zone) * MINUTE_MS;
  if (Number.isNaN(wallClock)) throw new RangeError('Invalid time value');
  return Math.floor((((wallClock % DAY_MS) + DAY_MS) % DAY_MS) / MINUTE_MS);
}

export function hourInZone(instant: Instant, zone?: TimeZone): number {
  return Math.floor(minuteOfDayInZone(instant, zone) / 60);
}

/** "HH:mm" from 00:00 to 23:59. */
export function timeOfDayInZone(instant: Instant, zone?: TimeZone): string {
  return timeOfMinutes(minuteOfDayInZone(instant, zone));
}

/** "HH:mm" of a stored time of day, which the server sends with seconds. Use it before comparing, showing or editing one. */
export function withoutSeconds(time: string): string {
  return time.slice(0, 5);
}

/** Minutes since midnight of "HH:mm" or "HH:mm:ss"; NaN for any other text. */
export function minutesOfTime(time: string): number {
  const [hours, minutes] = time.split(':');
  return Number(hours || NaN) * 60 + Number(minutes || NaN);
}

/** "HH:mm". Hours go on after midnight: 1470 minutes are "24:30". */
export const timeOfMinutes = (minutes: number): string =>
  `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

/** The day may be a longer date text; the time is zero-filled, because times are compared as text. */
export function hasMomentPassed(day: string, time: string, zone?: TimeZone, now: Instant = Date.now()): boolean {
  const date: DayString = day.slice(0, 10);
  const today = dayStringInZone(now, zone);
  return date === today ? withoutSeconds(time) <= timeOfDayInZone(now, zone) : date < today;
}

/** "8h 30m" for 510 minutes. */
export const durationOfMinutes = (minutes: number): string => `${Math.floor(minutes / 60)}h ${minutes % 60}m`;

/** From "09:45" to "11:15" is "1h 30m". */
export function durationBetweenTimes(start: string, end: string): string {
  const [startHour = 0, startMinute = 0] = start.split(':').map(Number);
  const [endHour = 0, endMinute = 0] = end.split(':').map(Number);
  const borrowed = endMinute < startMinute ? 1 : 0;
  return `${endHour - startHour - borrowed}h ${endMinute - startMinute + borrowed * 60}m`;
}

export function tiempoRelativo(instant: string, now: Instant = Date.now()): string {
  const minutes = Math.max(0, Math.round((Number(now) - (leerMarcaDeTiempo(instant) ?? NaN)) / MINUTE_MS));
  if (minutes < 1) return 'hace un momento';
  if (minutes < 60) return `hace ${minutes} min`;
  const hours = Math.round(minutes / 60);
  return hours < 24 ? `hace ${hours} h` : 'hace más de un día';
}

/** Now, cut down to a whole multiple of the interval, so that it changes only once per interval. */
export function clockBucket(intervalMs: number): number {
  return Math.floor(Date.now() / intervalMs) * intervalMs;
}
