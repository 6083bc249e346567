/** How long a session lasts or lasted: "3h 25m". */
import { durationOfMinutes } from '@/common/days/clock-times';
import { parseDateTime } from '@/common/days/date-texts';
import { MINUTE_MS } from '@/common/days/time-zones';

export function elapsedText(openedAt: string, closedAt: string | null, now = Date.now()): string {
  // A session without a readable closing time is counted up to `now`.
  const [start, end] = [parseDateTime(openedAt)?.getTime(), parseDateTime(closedAt)?.getTime() ?? now];
  // Part minutes are dropped: 205 minutes and 40 seconds count as 205. An unreadable start, or an
  // end before it, gives 0.
  const minutes = start === undefined ? 0 : Math.max(0, Math.floor((end - start) / MINUTE_MS));
  return durationOfMinutes(minutes);
}
