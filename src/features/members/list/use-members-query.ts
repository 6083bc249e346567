/** The member list's data hook. */
import { useGymTimeZoneState } from '@/common/clock/use-gym-time-zone';
import type { TableQuery } from '@/common/data-table/table-query';
import { QUERY_KEYS } from '@/common/query-keys';
import { useReport } from '@/common/replica/use-report';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { fetchMembersList, MEMBER_LIST_TABLES } from './fetch-members-list';
import { normalizeMemberListFilters } from './member-list-filters';

export function useMembersQuery(
  { page = 1, pageSize = 10, filters, globalFilter, sorting }: Partial<TableQuery>,
  { enabled }: { retry?: 0; enabled?: boolean } = {},
) {
  // Pages count from 1 and rows from 0: page 3 with 10 rows a page gives an offset of 20, page 1
  // an offset of 0. The whole object is also the cache key, so each page, sorting and search has
  // its own entry.
  const query = {
    ...normalizeMemberListFilters(filters),
    search: globalFilter,
    sorting,
    offset: (page - 1) * pageSize,
    limit: pageSize,
  };
  // The zone is passed on only once `lista` is true; until then the fetch gets undefined.
  const { zona, lista } = useGymTimeZoneState();
  return useReport(
    [...QUERY_KEYS.MEMBERS.LIST(), 'dataTable', query],
    async () => unwrapApiResponse(await fetchMembersList(query, lista ? zona : undefined), 'Failed to fetch members'),
    { tables: MEMBER_LIST_TABLES, keepPrevious: true, enabled },
  );
}
