/** A terminal's local time, written and read. */
import { MINUTE_MS, zoneOffsetMinutes } from '@/common/days/time-zones';
import type { DeviceTime } from '@main/bridge/types/terminal-settings.types';
import { posixZoneOffsetMinutes } from './posix-tz.util';

/** "2026-03-09T09:30:00-06:00". Without a zone, the computer's own. */
export function localIsoWithOffset(instant: number, zone?: string): string {
  const westMinutes = zoneOffsetMinutes(instant, zone);
  const wallTime = new Date(instant - westMinutes * MINUTE_MS).toISOString().slice(0, 19);
  const offset = new Date(Math.abs(westMinutes) * MINUTE_MS).toISOString().slice(11, 16);
  return `${wallTime}${westMinutes > 0 ? '-' : '+'}${offset}`;
}

/** Positive west of Greenwich; null when the terminal tells none. */
export function deviceOffsetMinutes({
  localTime,
  timeZone,
}: Pick<DeviceTime, 'localTime' | 'timeZone'>): number | null {
  const found = /\d:\d\d(?:\.\d+)?(?:Z|([+-])(\d\d):?(\d\d))$/i.exec(localTime);
  if (!found) return posixZoneOffsetMinutes(timeZone);
  const [, sign, hours = 0, minutes = 0] = found;
  const size = Number(hours) * 60 + Number(minutes);
  return sign === '-' ? size : 0 - size;
}
