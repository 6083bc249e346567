/** A cached query that a watch keeps current, with an envelope as its data. Screens use it through `useRows`. */
import { hashKey, type QueryClient, useQuery, useQueryClient, type UseQueryOptions } from '@tanstack/react-query';
import type { FailureEnvelope, SuccessEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { pause } from '../async/pause';
import { camelizeRow } from '../powersync/rows';
import type { QueryKey } from '../query-keys';
import { type PowerSyncAdapter, usePowerSyncAdapter } from './adapter';
import { READ_RETRIES, retryDelayMs } from './read-rows';
import { firstRowsOfWatch } from './shared-watches';
import { useReplicaWatch } from './use-replica-watch';
import { WATCHED } from './watched-reads';

/** A failed read is a failure, never an empty list. */
export type ReplicaQueryResult<T> = SuccessEnvelope<T[]> | (FailureEnvelope<T[]> & { data: T[] });

export interface ReplicaQueryOptions<T> extends Omit<
  UseQueryOptions<ReplicaQueryResult<T>, Error, ReplicaQueryResult<T>, QueryKey>,
  'queryKey' | 'queryFn' | 'enabled'
> {
  /** From a row as stored to what the screen uses; by default the row with camelCase keys. */
  transform?: (row: SqlRow) => T;
  enabled?: boolean;
}

function failed<T>(queryKey: QueryKey, message: string): ReplicaQueryResult<T> {
  // Screens show a general text, so the reason is only here. The rest of a key can hold what the user typed.
  console.warn(`[Replica] The read ${String(queryKey[0])} failed: ${message}`);
  return { success: false, data: [], error: { code: 'DB_ERROR', message } };
}

/** The keys under which a watch's result is stored already: components that share a read convert its rows once. */
const storedUnder = new WeakMap<SqlRow[], Set<string>>();

export function useReplicaQuery<T = Record<string, unknown>>(
  queryKey: QueryKey,
  sql: string,
  params: readonly SqlValue[] = [],
  { transform = camelizeRow<T>, enabled = true, ...options }: ReplicaQueryOptions<T> = {},
) {
  const adapter = usePowerSyncAdapter();
  const cache = useQueryClient();

  const resultOf = (rows: SqlRow[]): ReplicaQueryResult<T> => {
    try {
      return { success: true, data: rows.map(transform) };
    } catch (error) {
      return failed(queryKey, String(error));
    }
  };

  const key = hashKey(queryKey);
  useReplicaWatch(sql, params, {
    enabled,
    restartKey: key,
    onResult(rows) {
      const keys = storedUnder.get(rows) ?? new Set<string>();
      if (keys.has(key)) return;
      storedUnder.set(rows, keys.add(key));
      // The cache keeps its object when the rows are equal, so that writes elsewhere in the table render nothing.
      cache.setQueryData(queryKey, resultOf(rows));
    },
    onError(message) {
      // A read that is being repeated may still succeed, so it decides.
      if (!cache.isFetching({ queryKey, exact: true })) cache.setQueryData(queryKey, failed(queryKey, message));
    },
  });

  return useQuery({
    queryKey,
    queryFn: async () => {
      const broughtByWatch = watchUpdates<T>(cache, queryKey);
      await firstRowsOfWatch(adapter, sql, params);
      const brought = broughtByWatch();
      if (brought) return brought;
      const answer = await queryWithRetries(adapter, sql, params);
      // What the watch brought meanwhile is newer than what this read saw.
      return (
        broughtByWatch() ??
        (answer.success
          ? resultOf(answer.data ?? [])
          : failed<T>(queryKey, answer.error.message || 'Replica query failed'))
      );
    },
    enabled,
    staleTime: ({ state }) => (state.data?.success ? Infinity : 0),
    networkMode: 'always',
    meta: WATCHED,
    ...options,
  });
}

async function queryWithRetries(adapter: PowerSyncAdapter, sql: string, params: readonly SqlValue[]) {
  for (let retries = 0; ; retries++) {
    const answer = await adapter.query(sql, params);
    if (answer.success || retries === READ_RETRIES) return answer;
    await pause(retryDelayMs(retries));
  }
}

/** Returns what gives the rows that a watch has stored since now, if any. */
function watchUpdates<T>(cache: QueryClient, queryKey: QueryKey) {
  const updatesBefore = cache.getQueryState(queryKey)?.dataUpdateCount;
  return () => {
    const state = cache.getQueryState<ReplicaQueryResult<T>>(queryKey);
    return state?.data?.success && state.dataUpdateCount !== updatesBefore ? state.data : null;
  };
}
