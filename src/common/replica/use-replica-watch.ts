/** Keeps a live read of the replica registered while a component shows it. */
import type { SqlValue } from '@main/bridge/types/db.types';
import { useEffect } from 'react';
import { useLatestRef } from '../ui/use-latest-ref';
import { usePowerSyncAdapter, type WatchCallbacks } from './adapter';

interface ReplicaWatchOptions extends Pick<WatchCallbacks, 'onResult'>, Partial<Pick<WatchCallbacks, 'onError'>> {
  enabled?: boolean;
}

/** A new list of equal parameters keeps the watch; the callbacks are always those of the latest render. */
export function useReplicaWatch(
  sql: string,
  params: readonly SqlValue[] | undefined,
  { onResult, onError, enabled = true }: ReplicaWatchOptions,
): void {
  const adapter = usePowerSyncAdapter();
  const paramsKey = JSON.stringify(params ?? []);
  const latest = useLatestRef({ sql, paramsKey, onResult, onError });

  useEffect(() => {
    if (!enabled) return;
    // Between a render with other parameters and this watch's end, its rows must not pass for the new ones.
    const isCurrent = () => latest.current.sql === sql && latest.current.paramsKey === paramsKey;
    return adapter.watch(sql, JSON.parse(paramsKey), {
      onResult: (rows) => isCurrent() && latest.current.onResult(rows),
      onError: (message) => isCurrent() && latest.current.onError?.(message),
    });
  }, [adapter, sql, paramsKey, enabled, latest]);
}
