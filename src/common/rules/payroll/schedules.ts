/** An employee's weekly schedule. Screens and rules number the weekdays from Sunday (0); the tables name them in English. */
import { addDaysToDay, type DayString, dayStringInZone, weekdayOf } from '@/common/days/calendar-days';
import { DAY_MINUTES, minuteOfDayInZone, withoutSeconds } from '@/common/days/clock-times';
import type { Instant } from '@/common/days/time-zones';
import type { StoredInstant } from '@/common/days/timestamps';
import { isOneOf } from '@/common/text/codes';
import type { RecordOf, UnknownCode } from '@main/powersync/tables/define-table';
import { type Weekday, WEEKDAYS } from '@main/powersync/tables/enums';
import { recordOf } from '@main/powersync/tables/rows';
import { employeeSchedules } from '@main/powersync/tables/staff.tables';
import { timeToMinutes } from './checker-times';

export interface EmployeeSchedule extends Omit<RecordOf<typeof employeeSchedules>, 'dayOfWeek'> {
  /** 0 for Sunday. */
  dayOfWeek: number;
}

/** What the pay rules read of a schedule. */
export interface ScheduleSlot {
  dayOfWeek: number;
  startTime: string;
  endTime: string;
  isActive: boolean;
  /** When that weekday was last saved. */
  updatedAt?: StoredInstant;
}

/** Start and end of one day's shift. */
export type ShiftTimes = Pick<ScheduleSlot, 'startTime' | 'endTime'>;

/** The number by which screens and rules know a stored weekday; -1, which is no day, for one that is unknown here. */
export const weekdayNumber = (name: Weekday | UnknownCode): number =>
  isOneOf(WEEKDAYS, name) ? (WEEKDAYS.indexOf(name) + 1) % 7 : -1;

/** Its parameter is the employee's id. */
export const WEEK_OF_EMPLOYEE = 'SELECT * FROM employee_schedules WHERE employee_id = ? AND +deleted_at IS NULL';

export function normalizeSchedule(row: Readonly<Record<string, unknown>>): EmployeeSchedule {
  const { dayOfWeek, startTime, endTime, ...slot } = recordOf(employeeSchedules, row);
  return {
    ...slot,
    dayOfWeek: typeof dayOfWeek === 'number' ? dayOfWeek : weekdayNumber(dayOfWeek),
    startTime: startTime && withoutSeconds(startTime),
    endTime: endTime && withoutSeconds(endTime),
  };
}

/** The name under which the tables and the API keep a weekday. */
export const storedWeekday = (dayOfWeek: number): Weekday => WEEKDAYS[(dayOfWeek + 6) % 7]!;

export const compareByDayOfWeek = (a: Pick<ScheduleSlot, 'dayOfWeek'>, b: Pick<ScheduleSlot, 'dayOfWeek'>): number =>
  a.dayOfWeek - b.dayOfWeek;

/** The shift that the schedule has for the day; null on a rest day. */
export function scheduleOn<Slot extends Pick<ScheduleSlot, 'dayOfWeek' | 'isActive'>>(
  schedules: readonly Slot[],
  day: DayString,
): Slot | null {
  const weekday = weekdayOf(day);
  return schedules.find(({ dayOfWeek, isActive }) => isActive && dayOfWeek === weekday) ?? null;
}

/** How early somebody may come for a shift that begins at or after midnight. */
const EARLY_MINUTES = 60;

/**
 * The day whose shift somebody comes for. Around midnight that may be another one than on the calendar, whose entry would
 * leave an absence behind and share the pay of the wrong day.
 */
export function workDayOf(arrival: Instant, schedules: readonly ScheduleSlot[], zone: string): DayString {
  const today = dayStringInZone(arrival, zone);
  const minute = minuteOfDayInZone(arrival, zone);
  /** From the midnight that began today; a shift over midnight ends on the next day. */
  const shiftOf = (days: -1 | 0 | 1) => {
    const slot = scheduleOn(schedules, addDaysToDay(today, days));
    if (!slot) return null;
    const [start, end] = [timeToMinutes(slot.startTime), timeToMinutes(slot.endTime)];
    const midnight = days * DAY_MINUTES;
    return { start: midnight + start, end: midnight + end + (end < start ? DAY_MINUTES : 0) };
  };
  const [last, own, next] = [shiftOf(-1), shiftOf(0), shiftOf(1)];
  const isOwnNearer = own !== null && last !== null && own.start - minute < minute - last.start;
  if (last && minute < last.end && !isOwnNearer) return addDaysToDay(today, -1);
  const isOwnRunning = own !== null && own.start <= minute && minute < own.end;
  return next && next.start - minute <= EARLY_MINUTES && !isOwnRunning ? addDaysToDay(today, 1) : today;
}
