/** Staff pass the turnstiles because of their employment. Their window is written a year ahead and renewed in time. */
import { addMonths } from 'date-fns';
import { type DayString, parseDay, toDayString } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

const STAFF_HORIZON_MONTHS = 12;
const STAFF_RENEWAL_MARGIN_DAYS = 90;

/** For a query whose members table has the alias m. The plus signs keep SQLite to the index of the user. */
export const STAFF_MEMBER_EXISTS = `EXISTS (SELECT 1 FROM "EMPLOYEES" e
  WHERE e.user_id = m.user_id AND +e.gym_id = m.gym_id AND +e.is_active = 1 AND +e.deleted_at IS NULL)`;

/** The last day written for an employment without an end. */
export const staffHorizon = (today: DayString): DayString =>
  toDayString(addMonths(parseDay(today), STAFF_HORIZON_MONTHS));

/** Whether that is the last day written for an employment without an end: it moves with today. */
export const hasNoEnd = (lastDay: DayString | null | undefined, today: DayString): boolean =>
  lastDay === staffHorizon(today);

const isDue = (end: number, now: number) => Number.isNaN(end) || end - now <= STAFF_RENEWAL_MARGIN_DAYS * DAY_MS;

/** @param endTime the end of the window that a terminal holds */
export function isStaffValidityDueForRenewal(endTime: string | null | undefined, now: number): boolean {
  return !endTime || isDue(parseDay(endTime).getTime(), now);
}

/** For callers who know only when the window was last written. */
export function isStaffCredentialDueForRenewal(lastSyncedAt: string | null | undefined, now: number): boolean {
  const written = leerMarcaDeTiempo(lastSyncedAt);
  return written === null || isDue(addMonths(written, STAFF_HORIZON_MONTHS).getTime(), now);
}
