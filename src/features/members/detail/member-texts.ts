/** Texts that several parts of the member's page share. */
import { calendarDay } from '@/common/days/calendar-days';
import { formatDay, formatDayLong, formatDayShort } from '@/common/days/date-texts';
import type { MemberRecord } from '@/features/members/records/public/member-record';

const dayText = (format: (day: string) => string) => (date: string | null | undefined) => {
  const day = calendarDay(date);
  return day ? format(day) : 'N/A';
};

/** "05/03/2025". These three take the day as the text writes it: give an instant to `storedDay` first. */
export const shortDay = dayText(formatDayShort);

/** "5 mar 2025". */
export const mediumDay = dayText((day) => formatDay(day));

/** "5 de marzo de 2025". */
export const longDay = dayText((day) => formatDayLong(day));

export const planNameOf = ({ currentMembership, membershipExpirationDate }: MemberRecord): string =>
  currentMembership?.name || (membershipExpirationDate ? 'Plan no especificado' : 'Sin membresía');
