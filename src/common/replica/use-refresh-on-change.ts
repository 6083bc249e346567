/** Reads again what a screen has cached whenever a table behind it changes, here or on the server. */
import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import type { QueryKey } from '../query-keys';
import { useReplicaWatch } from './use-replica-watch';

/** A slow read gets three times its duration to rest, so that a busy day leaves room for everything else. */
const WEIGHT = 3;

/**
 * For lists that read a page at a time; whatever is read whole has `useReplicaQuery`. Call it before the hook of the
 * query that it refreshes, so that no change falls between the two.
 */
export function useRefreshOnChange(tables: readonly string[], ...queryKeys: readonly QueryKey[]): void {
  const cache = useQueryClient();
  const state = useRef({ isFirst: true, isStale: false, isRunning: false }).current;

  const refresh = async () => {
    state.isStale = true;
    if (state.isRunning) return;
    state.isRunning = true;
    while (state.isStale) {
      state.isStale = false;
      const started = performance.now();
      // The first report only says how things stand: a read that is under way already sees that.
      const options = { cancelRefetch: !state.isFirst };
      state.isFirst = false;
      await Promise.all(queryKeys.map((queryKey) => cache.invalidateQueries({ queryKey }, options)));
      await new Promise((resolve) => setTimeout(resolve, WEIGHT * (performance.now() - started)));
    }
    state.isRunning = false;
  };

  // Any read of the tables is told of their changes; this one costs nothing, however many rows they hold.
  const sql = `SELECT ${tables.map((table) => `EXISTS (SELECT 1 FROM "${table}")`).join(', ')}`;
  useReplicaWatch(sql, [], { onResult: () => void refresh() });
}
