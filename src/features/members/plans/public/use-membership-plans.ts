/** Membership plans for screens, current after every change here or on the server. */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRefreshOnChange } from '@/common/replica/use-refresh-on-change';
import { type MembershipPlanFilters, readMembershipPlans, readMembershipWithAccessConfigs } from './membership-plans';

const MINUTE_MS = 60_000;
const PLAN_TABLES = ['MEMBERSHIPS', 'MEMBERSHIP_CLASS_ACCESS', 'MEMBERSHIP_APPOINTMENT_ACCESS'];

/** Every cached read of plans; keys match by their beginning. */
const PLAN_KEYS = [['memberships'], QUERY_KEYS.MEMBERSHIPS.LIST(), QUERY_KEYS.MEMBERSHIPS.ALL_ACTIVE()];

/**
 * The query hooks below call this themselves, and so does the plans table, whose key also begins
 * with 'memberships'. A table that the plan reads start to depend on must join PLAN_TABLES, or its
 * changes don't refresh these keys.
 */
export function useMembershipPlanTablesWatch(): void {
  useRefreshOnChange(PLAN_TABLES, ...PLAN_KEYS);
}

interface Options {
  enabled?: boolean;
}

/**
 * The filters are part of the key, so each set of them is cached apart, and the rows of the
 * previous set stay up while the next is read. `options` is spread last and overrides what stands
 * above it.
 */
export function useMembershipsQuery(filters?: MembershipPlanFilters, options: Options = {}) {
  useMembershipPlanTablesWatch();
  return useQuery({
    queryKey: QUERY_KEYS.MEMBERSHIPS.LIST(filters),
    queryFn: async () => {
      const found = await readMembershipPlans(filters);
      return { memberships: found, total: found.length };
    },
    staleTime: 10 * MINUTE_MS,
    placeholderData: keepPreviousData,
    ...options,
  });
}

/** What can be sold now, by name. */
export function useActiveMembershipPlans(options: Options = {}) {
  useMembershipPlanTablesWatch();
  return useQuery({
    queryKey: QUERY_KEYS.MEMBERSHIPS.ALL_ACTIVE(),
    queryFn: () => readMembershipPlans({ isActive: true }),
    staleTime: 15 * MINUTE_MS,
    placeholderData: keepPreviousData,
    ...options,
  });
}

/**
 * Without a plan the key holds an empty id and the query stays off. `enabled` comes after the
 * spread so that a caller's `enabled: true` can't start a read with a null id. Unlike the lists,
 * it keeps no previous data: another plan's details would pass for this one's.
 */
export function useMembershipWithAccessConfigs(planId: string | null, options: Options = {}) {
  useMembershipPlanTablesWatch();
  return useQuery({
    queryKey: [...QUERY_KEYS.MEMBERSHIPS.DETAIL(planId ?? ''), 'with-access-configs'],
    queryFn: () => (planId ? readMembershipWithAccessConfigs(planId) : null),
    staleTime: 5 * MINUTE_MS,
    ...options,
    enabled: planId !== null && options.enabled !== false,
  });
}
