/** What the window asks of the `db` namespace (the local replica) and what comes back, channel by channel. */

/** What SQLite takes and gives; booleans travel as 1 and 0. */
export type SqlValue = string | number | null;

export type SqlRow = Record<string, SqlValue>;

/** One parameterised statement; a list of them is one local transaction. */
export interface SqlStatement {
  sql: string;
  params?: readonly SqlValue[];
}

export interface WatchResult {
  watchId: string;
  rows: SqlRow[];
}

export interface WatchError {
  watchId: string;
  message: string;
}

export type NivelDePolitica = 'avisar' | 'bloquear-escrituras' | 'bloquear-todo';

/** What the server's minimum version means for this one; the members that are null say that nothing is demanded. */
export interface VeredictoDeVersion {
  /** False: local writes wait in the queue until the program is updated. */
  puedeEscribir: boolean;
  bloqueoTotal: boolean;
  aviso: string | null;
  nivel: NivelDePolitica | null;
  versionActual: string | null;
  minVersion: string | null;
}

/** The oldest local change, when it has failed to reach the server several times. All others wait behind it. */
export interface StuckUpload {
  tableName: string;
  opType: string;
  /** When the change was made. */
  since: string;
  /** Of the server's last answer; null when there was none. */
  statusCode: number | null;
}

export interface SyncStatus {
  /** False until the replica is open. */
  initialized: boolean;
  connected: boolean;
  lastSyncedAt: string | null;
  /** Whether the rows of the person signed in are here. Absent before the replica is open. */
  hasSynced?: boolean;
  /** The user whose rows the last complete sync brought. Somebody else's stay until the present user's first one. */
  rowsOf?: string | null;
  /** They are still a colleague's, and those of the person signed in can be here any moment. */
  awaitsOwnRows?: boolean;
  /** The user who is signed in as far as this computer has noted it, null for nobody. Absent before it has noted anything. */
  sessionOf?: string | null;
  stuckUpload?: StuckUpload | null;
  versionGate: VeredictoDeVersion | null;
  /** The replica's native component did not load. */
  openFailure: 'componente-nativo' | null;
}

export interface WriteResult {
  rowsAffected: number;
}

export interface DbRequests {
  'db:powersync:connect': (token: string) => void;
  'db:powersync:disconnect': () => void;
  'db:powersync:update-token': (token: string) => void;
  'db:powersync:query': (sql: string, params?: readonly SqlValue[]) => SqlRow[];
  'db:powersync:execute': (sql: string, params?: readonly SqlValue[]) => WriteResult;
  'db:powersync:execute-batch': (statements: readonly SqlStatement[]) => WriteResult;
  'db:powersync:get-status': () => SyncStatus;
  'db:powersync:watch': (sql: string, params?: readonly SqlValue[]) => { watchId: string };
  'db:powersync:unwatch': (watchId: string) => void;
}
