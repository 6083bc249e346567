/** Small questions that every list with filters asks of its criteria. */
import type { DayString } from '@/common/days/calendar-days';

export const isRangeInverted = (desde?: DayString, hasta?: DayString): boolean =>
  Boolean(desde && hasta && desde > hasta);

export const toggleInList = <T>(list: readonly T[], value: T): T[] =>
  list.includes(value) ? list.filter((entry) => entry !== value) : [...list, value];
