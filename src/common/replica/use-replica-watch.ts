/** For a component that acts on changes in the replica. One that shows rows uses `useRows`. */
import { useEffect } from 'react';
import type { SqlValue } from '@main/bridge/types/db.types';
import { useLatestRef } from '../ui/hooks/use-latest-ref';
import { usePowerSyncAdapter, type WatchCallbacks } from './adapter';
import { watchShared } from './shared-watches';

interface ReplicaWatchOptions extends Pick<WatchCallbacks, 'onResult'>, Partial<Pick<WatchCallbacks, 'onError'>> {
  enabled?: boolean;
  /** When it changes, the current rows are delivered again. */
  restartKey?: string;
}

/** A new list of equal parameters keeps the watch; the callbacks are always those of the latest render. */
export function useReplicaWatch(
  sql: string,
  params: readonly SqlValue[] | undefined,
  { onResult, onError, enabled = true, restartKey }: ReplicaWatchOptions,
): void {
  const adapter = usePowerSyncAdapter();
  const paramsKey = JSON.stringify(params ?? []);
  const latest = useLatestRef({ sql, paramsKey, onResult, onError });

  useEffect(() => {
    if (!enabled) return;
    // Between a render with other parameters and this watch's end, its rows must not pass for the new ones.
    const isCurrent = () => latest.current.sql === sql && latest.current.paramsKey === paramsKey;
    return watchShared(adapter, sql, JSON.parse(paramsKey), {
      onResult: (rows) => isCurrent() && latest.current.onResult(rows),
      onError: (message) => isCurrent() && latest.current.onError?.(message),
    });
  }, [adapter, sql, paramsKey, enabled, restartKey, latest]);
}
