/** Names the occasion of days given for birthdays, so that the server gives them once, whichever screen they come from. */
import { calendarDay, type DayString } from '@/common/days/calendar-days';

/** `month`: "MM". Around New Year, days are given late for last December and early for next January. */
export function birthdayOccasion(month: string, today: DayString): string {
  const monthsAhead = Number(month) - Number(today.slice(5, 7));
  const otherYear = monthsAhead > 9 ? -1 : monthsAhead < -9 ? 1 : 0;
  return `cumpleanos ${Number(today.slice(0, 4)) + otherYear}-${month}`;
}

/** Undefined for people who have no month in common: one grant carries one occasion. */
export function sharedBirthdayOccasion(
  people: readonly { birthDate?: string | null | undefined }[],
  today: DayString,
): string | undefined {
  const months = new Set(people.map(({ birthDate }) => calendarDay(birthDate)?.slice(5, 7)));
  const [month] = months;
  return months.size === 1 && month ? birthdayOccasion(month, today) : undefined;
}
