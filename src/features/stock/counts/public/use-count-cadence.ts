/** When the gym last counted its stock and when the next count is due, over all branches. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { dayStringInZone } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRecord } from '@/common/replica/use-rows';
import { type CountCadence, computeCountCadence } from '../plan/count-cadence';
import { useCountPolicy } from '../policy/count-policy';
import { COUNT_QUERY_KEYS } from '../records/count-queries';

export type { CountCadence, CountCadenceStatus } from '../plan/count-cadence';

/**
 * The left join keeps a count whose user is not in the replica; its name is then null. The order
 * goes through expresionDeInstante, not the bare column, so that the newest instant comes first.
 */
const LAST_COUNT_SQL = `SELECT c.submitted_at AS lastAt, ${USER_FULL_NAME_SQL} AS lastBy
  FROM inventory_counts c LEFT JOIN "USERS" u ON u.id = c.counted_by_user_id
  WHERE c.deleted_at IS NULL ORDER BY ${expresionDeInstante('c.submitted_at', 'DESC')} LIMIT 1`;

/**
 * Joins two reads into one: the last count supplies the state and the data, and the policy holds
 * the data back while it loads.
 */
export function useCountCadence(): Read<CountCadence> {
  const zone = useGymTimeZone();
  const todayLocal = useTodayDateString();
  const { policy, isLoading } = useCountPolicy();
  const last = useRecord<{ lastAt: string; lastBy: string | null }>(
    [...COUNT_QUERY_KEYS.ALL, 'cadence'],
    LAST_COUNT_SQL,
  );
  // Today's date is a dependency of its own, so the cadence is computed again when the day
  // changes, even if no new count has arrived.
  return useMemo(() => {
    const cadence = mapRead(last, (count) => {
      // The instant becomes a calendar day in the gym's zone before it is compared with today:
      // 02:00 UTC on 6 March is still 5 March at UTC-6. A null instant is passed on as no last
      // day.
      const countedAt = leerMarcaDeTiempo(count?.lastAt);
      return computeCountCadence({
        lastCountedOnLocal: countedAt === null ? null : dayStringInZone(countedAt, zone),
        lastCountedByName: count?.lastBy ?? null,
        todayLocal,
        policy,
      });
    });
    // Until the policy is known, a gym that switched its counts off would be told to count.
    return isLoading ? { ...cadence, data: undefined, isLoading } : cadence;
  }, [last, zone, todayLocal, policy, isLoading]);
}
