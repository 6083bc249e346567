/** A time zone as a terminal writes it: the POSIX form, whose sign is inverted. UTC-6 is "CST+6:00:00". */
import { twoDigits } from '@/common/days/clock-times';

const wordOrGmt = (abbreviation = '') => (/^[A-Za-z]{3,}$/.test(abbreviation) ? abbreviation : 'GMT');

/** "GMT" for a zone whose short name is an offset, such as "GMT-3". */
export function zoneAbbreviation(instant: number, zone?: string): string {
  try {
    const parts = new Intl.DateTimeFormat('en-US', { timeZone: zone, timeZoneName: 'short' }).formatToParts(instant);
    return wordOrGmt(parts.find(({ type }) => type === 'timeZoneName')?.value);
  } catch {
    return 'GMT';
  }
}

/** The offset is positive west of Greenwich. */
export function posixZoneText(offsetMinutes: number, abbreviation?: string): string {
  const size = Math.abs(offsetMinutes);
  const minutes = twoDigits(size % 60);
  return `${wordOrGmt(abbreviation)}${offsetMinutes < 0 ? '-' : '+'}${Math.floor(size / 60)}:${minutes}:00`;
}

export function posixZoneOffsetMinutes(zoneText: string): number | null {
  const [, sign, hours, minutes = 0] = /^[A-Za-z]{3,}([+-])?(\d\d?)(?::(\d\d))?/.exec(zoneText) ?? [];
  if (!hours) return null;
  const size = Number(hours) * 60 + Number(minutes);
  return sign === '-' ? 0 - size : size;
}
