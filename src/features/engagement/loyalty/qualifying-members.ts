/** How many members have the months of each loyalty level. */
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';

export interface MonthCount {
  meses: number;
  socios: number;
}

export function useLoyaltyMonthsDistribution() {
  const { gymId } = useGymContext();
  return useRows<MonthCount>(
    ['loyaltySimulation', gymId],
    `SELECT loyalty_months AS meses, COUNT(*) AS socios FROM members
     WHERE gym_id = ? AND deleted_at IS NULL AND loyalty_computed_at IS NOT NULL AND loyalty_months > 0
     GROUP BY loyalty_months`,
    [gymId ?? ''],
    { enabled: gymId !== null },
  );
}

/** The active levels, the lowest first. A member counts under every level that they reach, whatever its plan or branch. */
export const countQualifyingMembers = (tiers: readonly LoyaltyTier[], distribution: readonly MonthCount[]) =>
  tiers
    .filter(({ isActive }) => isActive)
    .toSorted((a, b) => a.minConsecutiveMonths - b.minConsecutiveMonths)
    .map(({ id, name, minConsecutiveMonths: months }) => ({
      id,
      name,
      months,
      members: distribution.reduce((sum, { meses, socios }) => (meses >= months ? sum + socios : sum), 0),
    }));
