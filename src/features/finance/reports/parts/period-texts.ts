/** The days of a report in its headings. */
import type { DayString } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';

/** "1 dic" */
export const dayAndMonth = (day: DayString): string =>
  `${Number(day.slice(8))} ${formatDayLocale(day, { month: 'short' })}`;

/** "21 dic 2026" */
export const dayMonthAndYear = (day: DayString): string => `${dayAndMonth(day)} ${day.slice(0, 4)}`;

/** "del 1 dic al 21 dic 2026" */
export const periodText = (from: DayString, to: DayString): string =>
  `del ${dayAndMonth(from)} al ${dayMonthAndYear(to)}`;
