/** What the screens read of the jukebox. The server tells of no changes, so whatever is shown is read again and again. */
import { type Query, queryOptions, type QueryKey, useQuery, type UseQueryOptions } from '@tanstack/react-query';
import { MINUTE_MS } from '@/common/days/time-zones';
import { jukeboxClient } from './jukebox-client';
import { describeJukeboxError, jukeboxRetry } from './jukebox-errors';
import { forgetResolutions } from './operation-ids';

/**
 * Each key starts with the key of its group, and TanStack Query matches by prefix: invalidating
 * `requests` reaches the pending and the approved ones, `queues` the queue of each branch.
 */
export const jukeboxQueryKeys = {
  all: ['jukebox'],
  requests: ['jukebox', 'requests'],
  pending: ['jukebox', 'requests', 'pending'],
  approvedIn: (roundId: string | null) => ['jukebox', 'requests', 'approved', roundId],
  rounds: ['jukebox', 'rounds'],
  officialList: ['jukebox', 'officialList'],
  queues: ['jukebox', 'queue'],
  queue: (branchId: string | null) => ['jukebox', 'queue', branchId],
  settings: ['jukebox', 'settings'],
} as const;

const NOT_ENABLED_INTERVAL_MS = 10 * MINUTE_MS;

/** A gym without the jukebox is asked less often, until the service switches it on. */
const polledEvery = (intervalMs: number) => ({
  staleTime: intervalMs / 2,
  // Looks at the query's current error each time, so the usual interval comes back by itself after
  // a read that succeeds.
  refetchInterval: ({ state: { error } }: Pick<Query<any, any, any, any>, 'state'>) =>
    error && describeJukeboxError(error).kind === 'not_enabled' ? NOT_ENABLED_INTERVAL_MS : intervalMs,
  retry: jukeboxRetry,
});

const pendingRequestsQuery = queryOptions({
  ...polledEvery(MINUTE_MS),
  queryKey: jukeboxQueryKeys.pending,
  queryFn: () => jukeboxClient.listRequests({ status: 'pending' }),
});

export const approvedRequestsQuery = (roundId: string | null) =>
  queryOptions({
    ...polledEvery(MINUTE_MS),
    queryKey: jukeboxQueryKeys.approvedIn(roundId),
    // The `!` holds only while the query is disabled for a null round, as `useApprovedRequests`
    // does. Other users of these options must do the same.
    queryFn: () => jukeboxClient.listRequests({ status: 'approved', roundId: roundId! }),
  });

export const roundsQuery = queryOptions({
  ...polledEvery(MINUTE_MS),
  queryKey: jukeboxQueryKeys.rounds,
  queryFn: jukeboxClient.listRounds,
});

/**
 * No `polledEvery`, so no interval is set here: the list just counts as fresh for half a minute.
 */
export const officialListQuery = queryOptions({
  queryKey: jukeboxQueryKeys.officialList,
  queryFn: jukeboxClient.getOfficialList,
  staleTime: MINUTE_MS / 2,
  retry: (failures, error: Error) => jukeboxRetry(failures, error),
});

/**
 * Read every 15 seconds, the shortest interval here, and fresh for half of that.
 */
export const queueQuery = (branchId: string | null) =>
  queryOptions({
    ...polledEvery(MINUTE_MS / 4),
    queryKey: jukeboxQueryKeys.queue(branchId),
    async queryFn() {
      const answer = await jukeboxClient.getQueue(branchId);
      // Runs only after a read that succeeded, so a failed one forgets no ids. If the queue holds
      // songs A and B, an id kept for C in this branch is dropped. A null branch matches no key,
      // as keys are built with a real one.
      forgetResolutions(
        branchId,
        answer.data.map(({ songKey }) => songKey),
      );
      return answer;
    },
  });

export const usePendingRequests = (enabled = true) => useQuery({ ...pendingRequestsQuery, enabled });

export const useApprovedRequests = (roundId: string | null, enabled = true) =>
  useQuery({ ...approvedRequestsQuery(roundId), enabled: enabled && roundId !== null });

export const useRounds = (enabled = true) => useQuery({ ...roundsQuery, enabled });

/** The round in which members vote now, with its songs. */
export function useOpenRound(enabled = true) {
  const rounds = useRounds(enabled);
  const abierta = rounds.data?.data.find(({ state }) => state === 'open') ?? null;
  // Waits for the rounds: while they load, or when none is open, the id is null and nothing is
  // asked.
  const aprobadas = useApprovedRequests(abierta?.id ?? null, enabled);
  return { rounds, abierta, aprobadas };
}

export const useOfficialList = (enabled = true) => useQuery({ ...officialListQuery, enabled });

/**
 * Unlike a null round, a null branch doesn't stop the read.
 */
export const useQueue = (branchId: string | null, enabled = true) => useQuery({ ...queueQuery(branchId), enabled });

/** What other screens have read under these options, without ever asking the server. */
export function useCachedQueryData<Data, Key extends QueryKey>(
  options: UseQueryOptions<Data, Error, Data, Key>,
): Data | undefined {
  // The disabled query still listens to the cache, so the component is drawn again when another
  // screen's read brings new data. Undefined until there is some.
  return useQuery({ ...options, enabled: false }).data;
}
