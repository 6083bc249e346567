import { type QueryClient, useQuery, useQueryClient, type UseQueryOptions } from '@tanstack/react-query';
/** How screens read the replica: a cached query that a live read keeps current. */
import type { FailureEnvelope, SuccessEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { camelizeRow } from '../powersync/rows';
import type { QueryKey } from '../query-keys';
import { type PowerSyncAdapter, usePowerSyncAdapter } from './adapter';
import { useReplicaWatch } from './use-replica-watch';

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

const FIRST_READ_ATTEMPTS = 3;
const RETRY_STEP_MS = 150;

const failed = <T>(message: string): ReplicaQueryResult<T> => ({
  success: false,
  data: [],
  error: { code: 'DB_ERROR', message },
});

export function useReplicaQuery<T = Record<string, unknown>>(
  queryKey: QueryKey,
  sql: string,
  params: readonly SqlValue[] = [],
  { transform = camelizeRow<T>, enabled = true, ...options }: ReplicaQueryOptions<T> = {},
) {
  const adapter = usePowerSyncAdapter();
  const cache = useQueryClient();
  const store = (result: ReplicaQueryResult<T>) => cache.setQueryData(queryKey, result);

  // Equal rows keep the cached object (the cache compares them), so that writes elsewhere in the table redraw nothing.
  useReplicaWatch(sql, params, {
    enabled,
    onResult: (rows) => store({ success: true, data: rows.map(transform) }),
    onError: (message) => store(failed(message)),
  });

  return useQuery({
    queryKey,
    queryFn: () => firstRead(cache, queryKey, () => readRows(adapter, sql, params, transform)),
    enabled,
    staleTime: Infinity,
    networkMode: 'always',
    ...options,
  });
}

async function readRows<T>(
  adapter: PowerSyncAdapter,
  sql: string,
  params: readonly SqlValue[],
  transform: (row: SqlRow) => T,
): Promise<ReplicaQueryResult<T>> {
  for (let attempt = 1; ; attempt++) {
    const answer = await adapter.query(sql, params);
    if (answer.success) return { success: true, data: (answer.data ?? []).map(transform) };
    if (attempt === FIRST_READ_ATTEMPTS) return failed(answer.error?.message || 'Replica query failed');
    await new Promise((resolve) => setTimeout(resolve, attempt * RETRY_STEP_MS));
  }
}

/** Rows that the live read brought meanwhile are newer than what this read saw. */
async function firstRead<T>(cache: QueryClient, queryKey: QueryKey, read: () => Promise<ReplicaQueryResult<T>>) {
  const updatesBefore = cache.getQueryState(queryKey)?.dataUpdateCount;
  const result = await read();
  const state = cache.getQueryState<ReplicaQueryResult<T>>(queryKey);
  return state?.data?.success && state.dataUpdateCount !== updatesBefore ? state.data : result;
}
