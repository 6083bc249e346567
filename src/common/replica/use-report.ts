/** How a screen reads what takes several statements or a computation: a summary, a page with its count. */
import { hashKey, keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect, useMemo } from 'react';
import { type Read, READ_FAILED_TEXT, ReadError } from '../async/read';
import type { QueryKey } from '../query-keys';
import { usePowerSyncAdapter } from './adapter';
import { READ_RETRIES, retryDelayMs } from './read-rows';
import { changeSignalSql, isReportCurrent, keepReportCurrent } from './report-refresh';
import type { ReadOptions } from './use-rows';
import { WATCHED } from './watched-reads';

type Refreshed =
  /**
   * `tables`: the declarations of those that it reads. A change in one of them computes it again, but not sooner than
   * `restMs` after the last time: for a report that hardly any change concerns.
   */
  | { tables: readonly [{ name: string }, ...{ name: string }[]]; restMs?: number; staleTime?: never }
  /** For a report that must hold still: a screen that opens computes it again once it is this many milliseconds old. */
  | { staleTime: number; tables?: never; restMs?: never };

/**
 * `compute` reads with `readRows` and throws when it fails; its signal aborts when no screen waits for it any more.
 * `queryKey` names everything that it depends on.
 */
export function useReport<Report>(
  queryKey: QueryKey,
  compute: (signal: AbortSignal) => Promise<Report>,
  { tables, restMs, staleTime = Infinity, enabled = true, keepPrevious = false }: ReadOptions & Refreshed,
): Read<Report> {
  const adapter = usePowerSyncAdapter();
  const cache = useQueryClient();
  const queryHash = hashKey(queryKey);
  const sql = enabled && tables ? changeSignalSql(tables.map(({ name }) => name)) : null;

  // Before the query's own effects, so that no change falls between the read and the watch.
  useEffect(
    () => (sql ? keepReportCurrent(cache, adapter, queryHash, sql, restMs) : undefined),
    [cache, adapter, queryHash, sql, restMs],
  );

  const { data, error, isLoading, isFetching, refetch } = useQuery({
    queryKey,
    queryFn: ({ signal }) =>
      compute(signal).catch((cause: unknown) => {
        if (cause instanceof ReadError || signal.aborted) throw cause;
        console.warn(`[Replica] The report ${String(queryKey[0])} failed:`, cause);
        throw new ReadError(READ_FAILED_TEXT, { cause });
      }),
    enabled,
    // From the first render on, `isFetching` says that what an earlier screen left in the cache is being read again.
    staleTime: ({ state }) =>
      state.status === 'error' || (tables && !isReportCurrent(cache, queryHash)) ? 0 : staleTime,
    placeholderData: keepPrevious ? keepPreviousData : undefined,
    retry: READ_RETRIES,
    retryDelay: retryDelayMs,
    networkMode: 'always',
    meta: tables && WATCHED,
  });
  // The figures from before a failure are out of date, and nobody may sign for them.
  return useMemo(
    () => ({ data: error ? undefined : data, error, isLoading, isFetching, refetch }),
    [data, error, isLoading, isFetching, refetch],
  );
}
