/**
 * Names the occasion of a gift. The server gives the same days for the same reason once in an occasion, whichever screen
 * they come from, and without one once a year.
 */
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import { type GrantReason, MAX_MEMBERS_PER_GRANT } from '@/common/rules/membership/adjustments';

/** `month`: "MM". Around New Year, days are given late for last December and early for next January. */
export function birthdayOccasion(month: string, today: DayString): string {
  const monthsAhead = Number(month) - Number(today.slice(5, 7));
  const otherYear = monthsAhead > 9 ? -1 : monthsAhead < -9 ? 1 : 0;
  return `cumpleanos ${Number(today.slice(0, 4)) + otherYear}-${month}`;
}

interface Recipient {
  birthDate?: string | null | undefined;
}

/** Undefined for people who have no month in common: one grant carries one occasion. */
function sharedBirthdayOccasion(people: readonly Recipient[], today: DayString): string | undefined {
  const months = new Set(people.map(({ birthDate }) => calendarDay(birthDate)?.slice(5, 7)));
  const [month] = months;
  return months.size === 1 && month ? birthdayOccasion(month, today) : undefined;
}

interface Gift {
  reason: GrantReason;
  /** A closure's dates are its occasion. */
  hasClosure: boolean;
  people: readonly Recipient[];
  today: DayString;
  /** By which the people were found, such as the month of their birthdays. */
  filterOccasion?: string | undefined;
}

export function giftOccasion({ reason, hasClosure, people, today, filterOccasion }: Gift): string | undefined {
  // A member may be ill several times a year, but two desks that give the days on the same day mean the same illness,
  // whether they chose one member or a family. More than one request may break off and be launched again another day.
  if (reason === 'MEDICAL' && !hasClosure && people.length <= MAX_MEMBERS_PER_GRANT) return today;
  return filterOccasion || (reason === 'BIRTHDAY' ? sharedBirthdayOccasion(people, today) : undefined);
}
