/** The plans for their table: a few dozen at most, so they are searched, sorted and paged in memory. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useTodayDateString } from '@/common/clock/use-today';
import { pageOf, sortRows, wantedState } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { diaComparado } from '@/common/days/day-clauses';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { type MembershipPlan, readMembershipPlans } from './public/membership-plans';
import { useMembershipPlanTablesWatch } from './public/use-membership-plans';

/**
 * Counts members per plan whose membership is active and expires today or later. A plan without
 * such members gets no row at all, which the table later turns into 0.
 */
const activeMembersByPlanQuery = (today: string) => {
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

type PlansQuery = Partial<TableQuery>;

/**
 * The order matters: filter, then sort, then cut the page, since paging first would sort and
 * search a single page. An empty search matches every plan because every text includes the empty
 * string, and without a wanted state both active and inactive plans pass.
 */
export function selectPlans(plans: readonly MembershipPlan[], query: PlansQuery) {
  const search = query.globalFilter?.toLowerCase() ?? '';
  const wanted = wantedState(query.filters);
  const found = plans.filter(
    ({ name, description, isActive }) =>
      [name, description ?? ''].some((text) => text.toLowerCase().includes(search)) &&
      (wanted === undefined || isActive === wanted),
  );
  return pageOf(sortRows(found, query.sorting), query);
}

export function useMembershipsDataTable(params: PlansQuery, options: { retry?: number; enabled?: boolean } = {}) {
  useMembershipPlanTablesWatch();
  const today = useTodayDateString();
  const statement = activeMembersByPlanQuery(today);
  const read = useReplicaQuery<PlanCount>(['membershipsActivosPorPlan', today], statement.sql, statement.params);
  // True once the counts have come or failed. The plans wait for either, so that a failed count
  // doesn't hold back the table and a slow one doesn't first show it without numbers.
  const isKnown = read.data !== undefined || read.isError;
  // Without the counts the plans are shown all the same.
  const counts = read.data?.success ? read.data.data : null;

  // The counts are in the key because the result is built from them: new counts make a new entry,
  // while the previous page stays visible.
  return useQuery({
    queryKey: ['memberships', 'list', 'datatable', params, counts],
    queryFn: async () => {
      // Null means unknown, 0 means none. With counts of 3 for plan A only, A gets 3 and B gets 0;
      // when the counts failed, both get null.
      const byPlan = counts && new Map(counts.map(({ planId, count }) => [planId, Number(count)]));
      const plans = await readMembershipPlans();
      const counted = plans.map((plan) => ({
        ...plan,
        activeMembersCount: byPlan && (byPlan.get(plan.id) ?? 0),
      }));
      // The counts are joined to all plans before this, so that sorting has them at hand for every
      // row and not just for one page.
      return selectPlans(counted, params);
    },
    staleTime: 10 * 60_000,
    placeholderData: keepPreviousData,
    ...options,
    enabled: isKnown && options.enabled !== false,
  });
}
