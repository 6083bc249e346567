import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useGymTimeZoneState } from '@/common/clock/use-gym-time-zone';
import type { TableQuery } from '@/common/data-table/table-query';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRefreshOnChange } from '@/common/replica/use-refresh-on-change';
/** The member list's data hook. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import { fetchMembersList } from './fetch-members-list';
import { normalizeMemberListFilters } from './member-list-filters';

/** Employees make the mark "Personal", entries the criterion of who came in lately. */
const TABLES = ['members', 'USERS', 'EMPLOYEES', 'GYM_ACCESS_LOGS'];

export function useMembersQuery(
  { page = 1, pageSize = 10, filters, globalFilter, sorting }: Partial<TableQuery>,
  options: { retry?: number; enabled?: boolean } = {},
) {
  useRefreshOnChange(TABLES, QUERY_KEYS.MEMBERS.LIST());
  useRefreshOnChange(['members'], QUERY_KEYS.MEMBERS.STATS());
  const query = {
    ...normalizeMemberListFilters(filters),
    search: globalFilter,
    sorting,
    offset: (page - 1) * pageSize,
    limit: pageSize,
  };
  const { zona, lista } = useGymTimeZoneState();
  return useQuery({
    queryKey: [...QUERY_KEYS.MEMBERS.LIST(), 'dataTable', query],
    queryFn: async () =>
      unwrapApiResponse(await fetchMembersList(query, lista ? zona : undefined), 'Failed to fetch members'),
    staleTime: 30_000,
    placeholderData: keepPreviousData,
    ...options,
  });
}
