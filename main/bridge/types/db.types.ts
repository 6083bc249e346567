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

export interface DbRequests {
  'db:powersync:connect': (token: string) => unknown;
  'db:powersync:disconnect': () => unknown;
  'db:powersync:update-token': (token: string) => unknown;
  'db:powersync:query': (sql: string, params?: readonly SqlValue[]) => SqlRow[];
  'db:powersync:execute': (sql: string, params?: readonly SqlValue[]) => unknown;
  'db:powersync:execute-batch': (statements: readonly SqlStatement[]) => unknown;
  'db:powersync:get-status': () => unknown;
  'db:powersync:watch': (sql: string, params?: readonly SqlValue[]) => unknown;
  'db:powersync:unwatch': (watchId: string) => unknown;
}
