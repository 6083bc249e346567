/** Registers a member in the replica and refreshes what counts or lists members. */
import { QUERY_KEYS, refreshQueries } from '@/common/query-keys';
import { useLocalWrite } from '@/common/replica/use-local-write';
import { membersLocalWriter } from '@/features/members/records/public/members-local-writer';

const { LIST, STATS, WITH_MEMBERSHIP } = QUERY_KEYS.MEMBERS;

export const useCreateMemberMutation = () =>
  useLocalWrite({
    write: membersLocalWriter.create,
    invalidate: (cache) => void refreshQueries(cache, LIST(), STATS(), WITH_MEMBERSHIP()),
  });
