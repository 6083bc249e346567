/** The day's plan for screens. */
import { useClockTick } from '@/common/clock/use-clock-tick';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { useReport } from '@/common/replica/use-report';
import { useCountPolicy } from '../policy/count-policy';
import { COUNT_QUERY_KEYS } from '../records/count-queries';
import { readBranchCount } from '../sheet/count-candidates';
import { loadCyclePlan } from './load-cycle-plan';

/**
 * Holds still while somebody chooses from it: it changes with the hour, the policy, and a count that is signed or resolved
 * on this computer.
 */
export function useCyclePlan() {
  const { policy, isLoading } = useCountPolicy();
  const hour = useClockTick(HOUR_MS);
  return useReport(
    [...COUNT_QUERY_KEYS.CYCLE_PLAN, hour, policy],
    async () => loadCyclePlan(policy, await readBranchCount(), hour),
    { staleTime: 5 * MINUTE_MS, enabled: !isLoading, keepPrevious: true },
  );
}
