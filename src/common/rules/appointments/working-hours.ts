/** When a specialist or an instructor works, as `working_hours` stores it. */

export interface DayHours {
  /** "HH:MM", as all of them. */
  start: string;
  end: string;
  /** Both or neither. */
  breakStart?: string;
  breakEnd?: string;
}

/** From Sunday, as JavaScript counts the days of the week. */
export const WEEKDAY_KEYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;
export type WeekdayKey = (typeof WEEKDAY_KEYS)[number];

/** By day of the week, Monday first; days off are absent. */
export type WorkingHours = { [Day in WeekdayKey]?: DayHours };

const TIME = /^([01]\d|2[0-3]):[0-5]\d$/;
const isTime = (value: unknown): value is string => typeof value === 'string' && TIME.test(value);

/** Rows written by older versions name the times `startTime` and `endTime`, and mark days off with `isWorking`. */
function readDay(stored: unknown): DayHours | null {
  if (typeof stored !== 'object' || stored === null) return null;
  const day = stored as Record<string, unknown>;
  const start = typeof day.start === 'string' ? day.start : day.startTime;
  const end = typeof day.end === 'string' ? day.end : day.endTime;
  if (day.isWorking === false || !isTime(start) || !isTime(end) || start >= end) return null;
  const { breakStart, breakEnd } = day;
  const hasBreak = isTime(breakStart) && isTime(breakEnd) && start <= breakStart && breakStart < breakEnd;
  return hasBreak && breakEnd <= end ? { start, end, breakStart, breakEnd } : { start, end };
}

const FROM_MONDAY = [...WEEKDAY_KEYS.slice(1), WEEKDAY_KEYS[0]];

/**
 * A day with unusable times is a day off; an unusable break is left out. The server's database keeps no order of the
 * days, and screens show the first one.
 */
export function normalizeWorkingHours(stored: unknown): WorkingHours {
  if (typeof stored !== 'object' || stored === null) return {};
  const days = stored as Record<string, unknown>;
  return Object.fromEntries(
    FROM_MONDAY.flatMap((day) => {
      const hours = readDay(days[day]);
      return hours ? [[day, hours]] : [];
    }),
  );
}
