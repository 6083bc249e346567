/** Calendar days as the caller's gym counts them. */
import { dayStringInZone, type DayString } from '@/common/days/calendar-days';
import { normalizeTimeZone } from '@/common/days/time-zones';
import type { Call } from './routes';

export function gymZone({ store, session }: Call): string {
  return normalizeTimeZone(store.get('SELECT timezone FROM "GYMS" WHERE id = ?', session.gymId)?.timezone);
}

/** The gym's day of an instant; today without one. */
export function gymDay(call: Call, instant: number = call.clock.now()): DayString {
  return dayStringInZone(instant, gymZone(call));
}
