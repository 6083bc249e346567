/** Registers a member in the replica and refreshes what counts or lists members. */
import { useMutation, useQueryClient } from '@tanstack/react-query';
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
import { membersLocalWriter } from '@/features/members/records/public/members-local-writer';

const { LIST, STATS, WITH_MEMBERSHIP } = QUERY_KEYS.MEMBERS;

export function useCreateMemberMutation() {
  const cache = useQueryClient();
  return useMutation({
    mutationFn: membersLocalWriter.create,
    onSettled: () => void refreshQueries(cache, LIST(), STATS(), WITH_MEMBERSHIP()),
  });
}
