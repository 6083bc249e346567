/** An employee's week as tables and forms show it: one row for each day, Sunday first. */
import { durationOfMinutes } from '@/common/days/clock-times';
import { groupBy } from '@/common/group-by';
import { shiftHours } from '@/common/rules/payroll/period-pay';
import type { EmployeeSchedule } from '@/common/rules/payroll/schedules';
import { compareTexts } from '@/common/text/collation';
import { type ScheduleDay, WEEKDAY_OPTIONS } from '@/features/staff/records/public/employee-services';

export interface ScheduleWeekRow extends ScheduleDay {
  /** "Lunes" */
  day: string;
  /** A day with several shows the earliest. Saving the week would delete the others. */
  slotCount: number;
}

export const weekRowsOf = (schedules: readonly EmployeeSchedule[]): ScheduleWeekRow[] =>
  WEEKDAY_OPTIONS.map(({ value: dayOfWeek, label: day }) => {
    const slots = schedules
      .filter((slot) => slot.dayOfWeek === dayOfWeek)
      .toSorted((a, b) => compareTexts(a.startTime, b.startTime));
    const { startTime = '', endTime = '', isActive = false, branchId, breakMinutes, notes } = slots[0] ?? {};
    return { dayOfWeek, day, startTime, endTime, isActive, branchId, breakMinutes, notes, slotCount: slots.length };
  });

export const WEEK_NOT_READ = 'No se pudo cargar el horario actual; no se guardará para no borrarlo. Reintenta.';

export const splitShiftDays = (week: readonly ScheduleWeekRow[]): string[] =>
  week.filter(({ slotCount }) => slotCount > 1).map(({ day }) => day);

type Hours = Pick<ScheduleDay, 'startTime' | 'endTime'>;

/** The stored week with the days that were edited here: the others may have changed at another desk meanwhile. */
export const withEditedDays = (
  stored: readonly ScheduleWeekRow[],
  edited: readonly (Hours & Pick<ScheduleDay, 'dayOfWeek' | 'isActive'>)[],
): ScheduleWeekRow[] =>
  stored.map((row) => {
    const day = edited.find(({ dayOfWeek }) => dayOfWeek === row.dayOfWeek);
    return day ? { ...row, startTime: day.startTime, endTime: day.endTime, isActive: day.isActive } : row;
  });

/** The week as it will be stored: a day that lacks a time is one of rest. */
export const workingDays = (week: readonly ScheduleWeekRow[]): ScheduleWeekRow[] =>
  week.filter(({ isActive, startTime, endTime }) => isActive && startTime !== '' && endTime !== '');

/** Times of one day compare as text. */
export const endsNextDay = ({ startTime, endTime }: Hours): boolean => endTime !== '' && endTime < startTime;

/** "8h 30m", also over midnight. */
export function shiftLengthText({ startTime, endTime }: Hours): string {
  const minutes = Math.round(shiftHours(startTime, endTime) * 60);
  return durationOfMinutes(minutes);
}

const placeInWeek = ({ dayOfWeek }: ScheduleWeekRow) => (dayOfWeek + 6) % 7;

function daysText(rows: readonly [ScheduleWeekRow, ...ScheduleWeekRow[]]): string {
  const names = rows.map(({ day }) => day.toLowerCase());
  const hasGaps = placeInWeek(rows.at(-1)!) - placeInWeek(rows[0]) >= rows.length;
  return rows.length < 3 || hasGaps ? new Intl.ListFormat('es-MX').format(names) : `${names[0]} a ${names.at(-1)}`;
}

/** "lunes a viernes de 09:00 a 18:00; sábado de 09:00 a 14:00"; empty without a working day. */
export function weekText(week: readonly ScheduleWeekRow[]): string {
  const days = workingDays(week).toSorted((a, b) => placeInWeek(a) - placeInWeek(b));
  return [...groupBy(days, ({ startTime, endTime }) => `de ${startTime} a ${endTime}`)]
    .map(([hours, rows]) => `${daysText(rows)} ${hours}`)
    .join('; ');
}
