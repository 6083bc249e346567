import { useEffect } from 'react';
/** Keeps a live read of the replica registered while a component shows it. */
import type { SqlValue } from '@main/bridge/types/db.types';
import { useLatestRef } from '../ui/hooks/use-latest-ref';
import { usePowerSyncAdapter, type WatchCallbacks } from './adapter';

/** What made a live read fail may pass: a full disk, a replica that is being replaced. */
const NEXT_TRY_MS = 5000;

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
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    let stop = () => {};
    const start = () => {
      stop();
      stop = adapter.watch(sql, JSON.parse(paramsKey), {
        onResult: (rows) => isCurrent() && latest.current.onResult(rows),
        onError(message) {
          // A live read is over with its first error; whoever shows the rows must not be left with old ones for good.
          nextTry = setTimeout(start, NEXT_TRY_MS);
          if (isCurrent()) latest.current.onError?.(message);
        },
      });
    };
    start();
    return () => {
      clearTimeout(nextTry);
      stop();
    };
  }, [adapter, sql, paramsKey, enabled, latest]);
}
