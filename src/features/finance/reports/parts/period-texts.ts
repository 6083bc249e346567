/** The days of a report in its headings. */
import type { DayString } from '@/common/days/calendar-days';
import { formatDay } from '@/common/days/date-texts';

/** "1 dic" */
export const dayAndMonth = (day: DayString): string => formatDay(day).slice(0, -5);

/** "del 1 dic al 21 dic 2026" */
export const periodText = (from: DayString, to: DayString): string => `del ${dayAndMonth(from)} al ${formatDay(to)}`;
