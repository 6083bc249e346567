/** The plans for their table: a few dozen at most, so they are searched, sorted and paged in memory. */
import { okListResult } from '@main/bridge/envelope';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useTodayDateString } from '@/common/clock/use-today';
import type { TableQuery, TableSorting } from '@/common/data-table/table-query';
import { diaComparado } from '@/common/days/day-clauses';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { type MembershipPlan, readMembershipPlans } from './public/membership-plans';
import { useMembershipPlanTablesWatch } from './public/use-membership-plans';

export const activeMembersByPlanQuery = (today: string) => {
  const isCurrent = diaComparado('membership_expiration_date', '>=', today);
  return {
    sql: `SELECT current_membership_id AS plan_id, COUNT(*) AS count FROM members
      WHERE deleted_at IS NULL AND current_membership_id IS NOT NULL AND membership_status = 'ACTIVE'
        AND ${isCurrent.clause}
      GROUP BY current_membership_id`,
    params: isCurrent.params,
  };
};

interface PlanCount {
  planId: string;
  count: number;
}

/** Missing values stand last in both directions. */
export function sortPlans(plans: readonly MembershipPlan[], [first]: TableSorting): MembershipPlan[] {
  if (!first) return [...plans];
  const valueOf = (plan: MembershipPlan) => (plan as unknown as Record<string, unknown>)[first.id] ?? null;
  const direction = first.desc ? -1 : 1;
  return plans.toSorted((one, other) => {
    const [a, b] = [valueOf(one), valueOf(other)];
    if (a === null || b === null) return Number(a === null) - Number(b === null);
    if (typeof a === 'string' && typeof b === 'string') return direction * a.localeCompare(b);
    if (typeof a !== typeof b) return 0;
    return direction * (Number(a) - Number(b));
  });
}

type PlansQuery = Partial<TableQuery>;

export function selectPlans(
  plans: readonly MembershipPlan[],
  { page = 1, pageSize = 10, sorting = [], filters, globalFilter }: PlansQuery,
) {
  const search = globalFilter?.toLowerCase() ?? '';
  const [state, ...others] = [filters?.isActive ?? []].flat();
  const wanted = state === undefined || others.length > 0 ? null : state === 'true';
  const found = plans.filter(
    ({ name, description, isActive }) =>
      [name, description ?? ''].some((text) => text.toLowerCase().includes(search)) &&
      (wanted === null || isActive === wanted),
  );
  return okListResult(sortPlans(found, sorting).slice((page - 1) * pageSize, page * pageSize), found.length);
}

export function useMembershipsDataTable(params: PlansQuery, options: { retry?: number; enabled?: boolean } = {}) {
  useMembershipPlanTablesWatch();
  const today = useTodayDateString();
  const statement = activeMembersByPlanQuery(today);
  const read = useReplicaQuery<PlanCount>(['membershipsActivosPorPlan', today], statement.sql, statement.params);
  const isKnown = read.data !== undefined || read.isError;
  // Without the counts the plans are shown all the same.
  const counts = read.data?.success ? read.data.data : null;

  return useQuery({
    queryKey: ['memberships', 'list', 'datatable', params, counts],
    queryFn: async () => {
      const byPlan = counts && new Map(counts.map(({ planId, count }) => [planId, Number(count)]));
      const plans = await readMembershipPlans();
      const counted = plans.map((plan) => ({
        ...plan,
        activeMembersCount: byPlan && (byPlan.get(plan.id) ?? 0),
      }));
      return selectPlans(counted, params);
    },
    staleTime: 10 * 60_000,
    placeholderData: keepPreviousData,
    ...options,
    enabled: isKnown && options.enabled !== false,
  });
}
