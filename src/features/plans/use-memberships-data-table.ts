/** The plans for their table: a few dozen at most, so they are searched, sorted and paged in memory. */
import { useMemo } from 'react';
import { mapRead } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import { pageOf, sortRows, wantedState } from '@/common/data-table/rows-in-memory';
import type { TableQuery } from '@/common/data-table/table-query';
import { diaComparado } from '@/common/days/day-clauses';
import { useRows } from '@/common/replica/use-rows';
import { matchesSearch } from '@/common/text/search';
import { type MembershipPlan } from './public/membership-plans';
import { useMembershipsQuery } from './public/use-membership-plans';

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

export function selectPlans(plans: readonly MembershipPlan[], query: PlansQuery) {
  const wanted = wantedState(query.filters);
  const found = plans.filter(
    ({ name, description, isActive }) =>
      matchesSearch([name, description], query.globalFilter ?? '') && (wanted === undefined || isActive === wanted),
  );
  return pageOf(sortRows(found, query.sorting), query);
}

export function useMembershipsDataTable(params: PlansQuery, { enabled = true }: { retry?: 0; enabled?: boolean } = {}) {
  const today = useTodayDateString();
  const statement = activeMembersByPlanQuery(today);
  const counts = useRows<PlanCount>(['membershipsActivosPorPlan', today], statement.sql, statement.params, { enabled });
  // The plans wait for their counts, and are shown without them when those can't be read.
  const plans = useMembershipsQuery(undefined, { enabled: enabled && !counts.isLoading });

  return useMemo(() => {
    const byPlan = counts.data && new Map(counts.data.map(({ planId, count }) => [planId, count]));
    const withCount = (plan: MembershipPlan) => ({
      ...plan,
      activeMembersCount: byPlan ? (byPlan.get(plan.id) ?? 0) : null,
    });
    return mapRead(plans, ({ memberships }) => selectPlans(memberships.map(withCount), params));
  }, [plans, counts.data, params]);
}
