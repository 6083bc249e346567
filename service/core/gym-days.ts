/** Calendar days as the gym counts them. */
import { dayStringInZone, type DayString } from '@/common/days/calendar-days';
import { normalizeTimeZone } from '@/common/days/time-zones';
import type { Bookkeeper } from './bookkeeper';

export function gymZone({ store, session }: Bookkeeper): string {
  return normalizeTimeZone(store.get('SELECT timezone FROM "GYMS" WHERE id = ?', session.gymId)?.timezone);
}

/** The gym's day of an instant; today without one. */
export function gymDay(keeper: Bookkeeper, instant: number = keeper.clock.now()): DayString {
  return dayStringInZone(instant, gymZone(keeper));
}
