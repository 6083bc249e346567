/** Computes a cached report again when one of its tables changes, for as long as a component shows it. */
import type { QueryClient } from '@tanstack/react-query';
import { pause } from '../async/pause';
import type { PowerSyncAdapter } from './adapter';
import { watchShared } from './shared-watches';

/** After a refresh a report pauses three times its duration, so that a slow one leaves the replica time for the till. */
const PAUSE_FACTOR = 3;

/** Reads of these tables are told of their changes, and this one costs nothing however many rows they hold. */
export const changeSignalSql = (tables: readonly string[]): string =>
  `SELECT ${tables.map((table) => `EXISTS (SELECT 1 FROM "${table}")`).join(', ')}`;

function startRefreshing(
  cache: QueryClient,
  adapter: PowerSyncAdapter,
  queryHash: string,
  sql: string,
  restMs: number,
): () => void {
  const report = { predicate: (query: { queryHash: string }) => query.queryHash === queryHash };
  let isStale = false;
  let isRefreshing = false;
  let isFirstResult = true;

  async function refresh() {
    isStale = true;
    if (isRefreshing) return;
    isRefreshing = true;
    while (isStale) {
      // A computation that is under way may have missed the change, but it finishes: changes may never stop coming.
      if (cache.isFetching(report)) await cache.refetchQueries(report, { cancelRefetch: false });
      isStale = false;
      const started = performance.now();
      await cache.refetchQueries(report);
      await pause(Math.max(restMs, PAUSE_FACTOR * (performance.now() - started)));
    }
    isRefreshing = false;
  }

  const stopWatch = watchShared(adapter, sql, [], {
    onResult() {
      // The first result is no change. After a failure it says that the replica answers again.
      const hasFailed = cache.getQueryCache().get(queryHash)?.state.status === 'error';
      if (!isFirstResult || hasFailed) void refresh();
      isFirstResult = false;
    },
    onError() {
      isFirstResult = false;
      void refresh();
    },
  });
  // Nobody watched until now, so what is cached may be out of date.
  void cache.invalidateQueries(report);
  return () => {
    isStale = false;
    stopWatch();
  };
}

const refreshesByCache = new WeakMap<QueryClient, Map<string, { users: number; stop: () => void }>>();

/** False for what is cached while no component shows it: it may be out of date. */
export const isReportCurrent = (cache: QueryClient, queryHash: string): boolean =>
  refreshesByCache.get(cache)?.has(queryHash) === true;

/**
 * Components that show the same report share one refresh. After each it rests for `restMs` at least, and then catches up
 * with what changed meanwhile. Returns what ends this component's part in it.
 */
export function keepReportCurrent(
  cache: QueryClient,
  adapter: PowerSyncAdapter,
  queryHash: string,
  sql: string,
  restMs = 0,
) {
  const refreshes = refreshesByCache.get(cache) ?? new Map<string, { users: number; stop: () => void }>();
  refreshesByCache.set(cache, refreshes);
  const refresh = refreshes.get(queryHash) ?? {
    users: 0,
    stop: startRefreshing(cache, adapter, queryHash, sql, restMs),
  };
  refreshes.set(queryHash, refresh);
  refresh.users++;
  return () => {
    if (--refresh.users > 0) return;
    refresh.stop();
    refreshes.delete(queryHash);
  };
}
