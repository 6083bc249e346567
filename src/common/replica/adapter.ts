/** The window's handle on the local replica, for components and for code outside them. */
import { createContext, useContext } from 'react';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue, SyncStatus, WriteResult } from '@main/bridge/types/db.types';

export interface WatchCallbacks {
  /** The whole current result: at the start, and again whenever a table that it reads changes. */
  onResult: (rows: SqlRow[]) => void;
  onError: (message: string) => void;
}

/** Failures come back in the envelope. */
export interface PowerSyncAdapter {
  query: (sql: string, params?: readonly SqlValue[]) => Promise<ResultEnvelope<SqlRow[]>>;
  execute: (sql: string, params?: readonly SqlValue[]) => Promise<ResultEnvelope<WriteResult>>;
  /** One transaction: all or nothing. */
  executeBatch: (statements: readonly SqlStatement[]) => Promise<ResultEnvelope<WriteResult>>;
  getStatus: () => Promise<ResultEnvelope<SyncStatus>>;
  /** Returns at once what ends the live read, also one that hasn't started yet. */
  watch: (sql: string, params: readonly SqlValue[], callbacks: WatchCallbacks) => () => void;
}

export const PowerSyncContext = createContext<PowerSyncAdapter | null>(null);

export function usePowerSyncAdapter(): PowerSyncAdapter {
  const adapter = useContext(PowerSyncContext);
  if (!adapter) throw new Error('usePowerSyncAdapter necesita un PowerSyncProvider por encima');
  return adapter;
}

let registered: PowerSyncAdapter | null = null;
let waiting: ((adapter: PowerSyncAdapter) => void)[] = [];

/** The provider's adapter becomes the one that code outside components gets. */
export function registerReplicaAdapter(adapter: PowerSyncAdapter): void {
  registered = adapter;
  const woken = waiting;
  waiting = [];
  for (const resolve of woken) resolve(adapter);
}

export function clearReplicaAdapter(): void {
  registered = null;
}

/** Long enough for the window to start; a save that waits longer would only look stuck. */
const ADAPTER_WAIT_MS = 10_000;

/** Waits while none is registered yet; rejects when none comes in time, which callers treat like a failed read. */
export function getPowerSyncAdapter(waitMs = ADAPTER_WAIT_MS): Promise<PowerSyncAdapter> {
  if (registered) return Promise.resolve(registered);
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      waiting = waiting.filter((waiter) => waiter !== settle);
      reject(new Error('No hay un PowerSyncAdapter registrado'));
    }, waitMs);
    const settle = (adapter: PowerSyncAdapter) => {
      clearTimeout(timer);
      resolve(adapter);
    };
    waiting.push(settle);
  });
}
