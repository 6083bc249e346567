/** How long the check that a member works at the company lasts. It still holds on its expiry day. */
import { addDaysToDay, calendarDay, type DayString, daysBetween } from '@/common/days/calendar-days';

export const DEFAULT_VERIFICATION_DAYS = 365;
export const EXPIRING_SOON_DAYS = 30;

/** "NONE": it never expires. */
export type ExpiryState = 'NONE' | 'EXPIRED' | 'EXPIRING_SOON' | 'VALID';

export const verificationDaysOf = (validDays: number | null | undefined): number =>
  validDays && validDays > 0 ? validDays : DEFAULT_VERIFICATION_DAYS;

export const verificationExpiryDay = (validDays: number | null | undefined, today: DayString): DayString =>
  addDaysToDay(today, verificationDaysOf(validDays));

/** Negative once the day has passed; null when there is none, or it can't be read. */
export function daysUntilDay(today: DayString, stored: string | null | undefined): number | null {
  const day = calendarDay(stored);
  try {
    return day ? daysBetween(today, day) : null;
  } catch {
    return null;
  }
}

export function expiryState(days: number | null): ExpiryState {
  if (days === null) return 'NONE';
  if (days < 0) return 'EXPIRED';
  return days <= EXPIRING_SOON_DAYS ? 'EXPIRING_SOON' : 'VALID';
}
