/** What the terminal, door and fingerprint services need from the rest of the main process. */
import type { EventChannel, Events } from '@main/bridge/contract';
import type { SqlRow, SqlValue, WriteResult } from '@main/bridge/types/db.types';
import type { ReadOptions } from '@main/powersync/replica';
import type { GymClock } from '@main/shell/gym-clock';
import type { Host } from '../../../platform/host/host';
import type { SecureStorage, ShellApp } from '../../../platform/port';
import type { AuditLog } from '../audit/audit-log';
import type { Clock } from './clock';

/** Reads and writes reject while the replica isn't initialized. */
export interface ReplicaAccess {
  isInitialized(): boolean;
  /** Whether it has the changes of other desks. Otherwise the terminals may know better. */
  isCurrent(): boolean;
  getAll<Row = SqlRow>(sql: string, params?: readonly SqlValue[], options?: ReadOptions): Promise<Row[]>;
  getOptional<Row = SqlRow>(sql: string, params?: readonly SqlValue[]): Promise<Row | null>;
  /** A local write: it is queued for upload like the window's. */
  execute(sql: string, params?: readonly SqlValue[]): Promise<WriteResult>;
}

export interface AccessContext {
  app: Pick<ShellApp, 'userDataPath' | 'resourcesPath' | 'isPackaged'>;
  env: NodeJS.ProcessEnv;
  host: Host;
  clock: Clock;
  gymClock: GymClock;
  replica: ReplicaAccess;
  secureStorage: SecureStorage;
  auditLog: AuditLog;
  broadcastToWindows: <C extends EventChannel>(channel: C, payload: Events[C]) => void;
}
