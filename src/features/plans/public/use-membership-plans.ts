/** Membership plans for screens, current after every change here or on the server. */
import { QUERY_KEYS } from '@/common/query-keys';
import { useReport } from '@/common/replica/use-report';
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { type MembershipPlanFilters, readMembershipPlans, readMembershipWithAccessConfigs } from './membership-plans';

const tables = [memberships, membershipClassAccess, membershipAppointmentAccess] as const;

export function useMembershipsQuery(filters?: MembershipPlanFilters, { enabled = true } = {}) {
  const readPlans = async () => {
    const found = await readMembershipPlans(filters);
    return { memberships: found, total: found.length };
  };
  return useReport(QUERY_KEYS.MEMBERSHIPS.LIST(filters), readPlans, { tables, keepPrevious: true, enabled });
}

/** What can be sold now, by name. */
export const useActiveMembershipPlans = ({ enabled = true } = {}) =>
  useReport(QUERY_KEYS.MEMBERSHIPS.ALL_ACTIVE(), () => readMembershipPlans({ isActive: true }), { tables, enabled });

export const useMembershipWithAccessConfigs = (planId: string | null, { enabled = true } = {}) =>
  useReport(
    [...QUERY_KEYS.MEMBERSHIPS.DETAIL(planId ?? ''), 'with-access-configs'],
    () => readMembershipWithAccessConfigs(planId ?? ''),
    { tables, enabled: enabled && planId !== null },
  );
