/** An employee's week as tables and forms show it: one row for each day, Sunday first. */
import { shiftHours } from '@/common/rules/payroll/period-pay';
import type { EmployeeSchedule } from '@/common/rules/payroll/schedules';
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
      .toSorted((a, b) => (a.startTime < b.startTime ? -1 : 1));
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
  return `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}
