/** Dates and tones that the toast, the alert and the monitor share. */
import { esDiaValido, toDayString } from '@/common/days/calendar-days';
import { formatTime, parseDateTime, SHORT_MONTHS } from '@/common/days/date-texts';

/** "5 feb 2026", from the text's own digits: a day stored as its midnight UTC stays that day. */
export function shortSpanishDate(text: string): string {
  const day = text.slice(0, 10);
  const month = SHORT_MONTHS[Number(day.slice(5, 7)) - 1];
  return esDiaValido(day) && month ? `${Number(day.slice(8))} ${month} ${day.slice(0, 4)}` : text;
}

/** The same for an instant, on this computer's calendar. */
export function formatDateShort(text: string): string {
  const instant = text.length > 10 ? parseDateTime(text) : null;
  return shortSpanishDate(instant ? toDayString(instant) : text);
}

/** "5 feb 2026, 14:30" on this computer's clock; a day has no time to show. */
export function formatDateTimeShort(text: string): string {
  const time = text.length > 10 && formatTime(text);
  return time ? `${formatDateShort(text)}, ${time}` : formatDateShort(text);
}

export type Tone = 'emerald' | 'amber' | 'rose' | 'sky';

export const TONE_CLASSES: Record<Tone, string> = {
  emerald: 'text-success',
  amber: 'text-warning',
  rose: 'text-danger',
  sky: 'text-notice',
};

export function daysLeftTone(days: number): Tone {
  if (days <= 7) return 'rose';
  return days <= 30 ? 'amber' : 'emerald';
}
