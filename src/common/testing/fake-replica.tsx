import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
/** A replica for component tests: the test decides what reads answer, and pushes rows to the live reads. */
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { type PowerSyncAdapter, PowerSyncContext, type WatchCallbacks } from '../replica/adapter';

interface LiveRead extends WatchCallbacks {
  sql: string;
  params: readonly SqlValue[];
}

export function createFakeReplica(answer: (sql: string, params: readonly SqlValue[]) => ResultEnvelope<SqlRow[]>) {
  const liveReads = new Set<LiveRead>();
  const refuse = async () => errorResult('DB_ERROR', 'This replica takes no writes');
  const adapter: PowerSyncAdapter = {
    query: async (sql, params = []) => answer(sql, params),
    execute: refuse,
    executeBatch: refuse,
    getStatus: refuse,
    watch(sql, params, callbacks) {
      const live: LiveRead = {
        sql,
        params,
        onResult: callbacks.onResult,
        // As in the desk, the first error is the end.
        onError(message) {
          liveReads.delete(live);
          callbacks.onError(message);
        },
      };
      liveReads.add(live);
      return () => liveReads.delete(live);
    },
  };
  const cache = new QueryClient();
  return {
    adapter,
    cache,
    liveReads,
    /** New rows for every live read, as after a write. */
    push(rows: SqlRow[]) {
      for (const live of liveReads) live.onResult(rows);
    },
    wrapper: ({ children }: { children: ReactNode }) => (
      <QueryClientProvider client={cache}>
        <PowerSyncContext value={adapter}>{children}</PowerSyncContext>
      </QueryClientProvider>
    ),
  };
}

export const rowsOf = (...rows: SqlRow[]) => okResult(rows);
