/** On which days a template's task is due. */
import { type DayString, weekdayOf } from '@/common/days/calendar-days';
import type { TaskTemplate } from '../public/task-records';

/** Weekdays from Sunday (0), or days of the month. Null when the stored text can't be read. */
export function storedDays(recurrenceDays: string | null): number[] | null {
  try {
    const days: unknown = JSON.parse(recurrenceDays || '[]');
    return Array.isArray(days) ? days.filter((day) => typeof day === 'number') : [];
  } catch {
    return null;
  }
}

function isDayListed(recurrenceDays: string | null, day: number): boolean {
  const days = storedDays(recurrenceDays);
  if (!days) console.warn('[TaskGen] Malformed recurrence_days, skipping template:', recurrenceDays);
  return days?.includes(day) ?? false;
}

/** A monthly task of the 31st isn't due in shorter months. */
export function isTaskDueOn(
  recurrenceType: TaskTemplate['recurrenceType'],
  recurrenceDays: string | null,
  startDate: DayString,
  day: DayString,
): boolean {
  switch (recurrenceType) {
    case 'NONE':
      return day === startDate;
    case 'DAILY':
      return true;
    case 'WEEKLY':
      return isDayListed(recurrenceDays, weekdayOf(day));
    case 'MONTHLY':
      return isDayListed(recurrenceDays, Number(day.slice(8, 10)));
    default:
      return false;
  }
}
