import { useQuery } from '@tanstack/react-query';
import { QUERY_KEYS } from '@/common/query-keys';
/** How many members some criteria would find, while they are being chosen. */
import { unwrapApiResponse } from '@main/bridge/envelope';
import { fetchMembersList } from './fetch-members-list';
import type { MemberListFilters } from './member-list-filters';

export function useMembersCountQuery(criteria: MemberListFilters, enabled: boolean) {
  return useQuery({
    queryKey: [...QUERY_KEYS.MEMBERS.LIST(), 'count', criteria],
    queryFn: async () => {
      const answer = await fetchMembersList({ ...criteria, limit: 1, offset: 0 });
      return unwrapApiResponse(answer, 'No se pudo contar').totalRecords ?? 0;
    },
    staleTime: 30_000,
    enabled,
  });
}
