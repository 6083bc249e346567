/** How many members some criteria would find, while they are being chosen. */
import { QUERY_KEYS } from '@/common/query-keys';
import { useReport } from '@/common/replica/use-report';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { fetchMembersList, MEMBER_LIST_TABLES } from './fetch-members-list';
import type { MemberListFilters } from './member-list-filters';

export function useMembersCountQuery(criteria: MemberListFilters, enabled: boolean) {
  const count = async () => {
    // Only `totalRecords` is read, so one row is enough. `limit` and `offset` come after the
    // spread to win over any in the criteria.
    const answer = await fetchMembersList({ ...criteria, limit: 1, offset: 0 });
    return unwrapApiResponse(answer, 'No se pudo contar').totalRecords ?? 0;
  };
  // The criteria are part of the key, and 'count' keeps these numbers apart from the table's own
  // pages.
  return useReport([...QUERY_KEYS.MEMBERS.LIST(), 'count', criteria], count, { tables: MEMBER_LIST_TABLES, enabled });
}
