/** The replica of this process, for every service of the main process. Only what comes from the window is guarded. */
import type { SqlRow, SqlValue, SyncStatus, WriteResult } from '@main/bridge/types/db.types';
import { type ReadOptions, Replica, type ReplicaOptions } from './replica';
import { NOTHING_DEMANDED } from './version-policy';

let replica: Replica | null = null;

/** Returns at once: the file opens in the background, and whatever is asked of it meanwhile waits. */
export function initPowerSync(options: ReplicaOptions): void {
  replica ??= new Replica(options);
}

export const isReplicaInitialized = (): boolean => replica !== null;

export const isReplicaCurrent = (): boolean => replica?.isCurrent ?? false;

export const expectNewSync = (): void => replica?.expectNewSync();

export function requireReplica(): Replica {
  if (!replica) throw new Error('PowerSync not initialized — call initPowerSync() first.');
  return replica;
}

export const getReplicaStatus = (): SyncStatus =>
  replica?.status ?? {
    initialized: false,
    connected: false,
    lastSyncedAt: null,
    versionGate: NOTHING_DEMANDED,
    openFailure: null,
  };

export const connectReplica = async (token: string): Promise<void> => requireReplica().connect(token);

export async function disconnectReplica(): Promise<void> {
  await replica?.disconnect();
}

export async function updateReplicaToken(token: string): Promise<void> {
  await replica?.updateToken(token);
}

/** Never fails, and ends within 3 seconds. */
export async function closeReplica(): Promise<void> {
  const closing = replica;
  if (!closing) return;
  replica = null;
  try {
    await closing.close();
    console.log('[PowerSync] closed');
  } catch (error) {
    console.error('[PowerSync] Error closing database:', error);
  }
}

export const replicaGetAll = async <Row = SqlRow>(
  sql: string,
  params?: readonly SqlValue[],
  options?: ReadOptions,
): Promise<Row[]> => requireReplica().getAll<Row>(sql, params, options);

export const replicaGetOptional = async <Row = SqlRow>(
  sql: string,
  params?: readonly SqlValue[],
): Promise<Row | null> => (await replicaGetAll<Row>(sql, params))[0] ?? null;

export const replicaExecute = async (sql: string, params?: readonly SqlValue[]): Promise<WriteResult> =>
  requireReplica().write([{ sql, params }]);
