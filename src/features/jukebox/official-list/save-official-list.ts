/** Saving the official list, as its own tab and the results of a round do. */
import { type QueryClient, useMutation, type UseMutationOptions, useQueryClient } from '@tanstack/react-query';
import { refreshUnwatched } from '@/common/query-keys';
import { jukeboxClient, type OfficialListBody } from '../client/jukebox-client';
import { jukeboxQueryKeys, officialListQuery } from '../client/jukebox-queries';
import type { JukeboxOfficialList } from '../client/jukebox-records';
import { officialListIds, operationKey, type OperationResult, runWithOpId } from '../client/operation-ids';

export type OfficialListInput = Omit<OfficialListBody, 'opId'>;
export type OfficialListResult = OperationResult<{ data: { list: JukeboxOfficialList } }>;

/** In the operation's key, where null stands for a cleared note. */
const UNCHANGED_NOTE = false;

/** A read that is still under way would bring the older list back. */
async function showList(cache: QueryClient, list: JukeboxOfficialList) {
  await cache.cancelQueries({ queryKey: jukeboxQueryKeys.officialList });
  cache.setQueryData(officialListQuery.queryKey, { data: list });
}

export const officialListMutationOptions = (
  cache: QueryClient,
  client: Pick<typeof jukeboxClient, 'setOfficialList'> = jukeboxClient,
  store = officialListIds,
): UseMutationOptions<OfficialListResult, Error, OfficialListInput> => ({
  networkMode: 'always',
  mutationFn(input) {
    const { expectedVersion, requestIds, note = UNCHANGED_NOTE } = input;
    return runWithOpId(store, operationKey(expectedVersion, requestIds, note), (opId) =>
      client.setOfficialList({ ...input, opId }),
    );
  },
  async onSuccess(result) {
    if (result.ok) {
      await showList(cache, result.value.data.list);
      void refreshUnwatched(cache, jukeboxQueryKeys.requests, jukeboxQueryKeys.queues);
    } else if (result.error.code === 'jukebox_list_version_conflict' && result.error.list)
      await showList(cache, result.error.list);
    else if (result.error.kind === 'nubo')
      void refreshUnwatched(cache, jukeboxQueryKeys.officialList, jukeboxQueryKeys.requests);
  },
});

/** Never rejects. */
export const useSetOfficialListMutation = () => useMutation(officialListMutationOptions(useQueryClient()));
