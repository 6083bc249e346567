/** What the sync texts share. */
import type { SyncStatus } from '@main/bridge/types/db.types';

/** Stands in until the main process answers, and when it fails to. */
export const SYNC_STATUS_DEFAULT: SyncStatus = {
  initialized: false,
  connected: false,
  lastSyncedAt: null,
  hasSynced: false,
  versionGate: null,
  openFailure: null,
};

/** The noun of every count of local changes. */
export const cambiosNoun = (count: number) => (count === 1 ? 'cambio' : 'cambios');
