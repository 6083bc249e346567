/** The real sync client with the real schema, for tests of the backend. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import {
  column,
  PowerSyncDatabase,
  Schema,
  Table,
  type AbstractPowerSyncDatabase,
  type PowerSyncBackendConnector,
} from '@powersync/node';
import { replicaSchema } from '@main/powersync/tables/replica-schema';

const columnTypes = { TEXT: column.text, INTEGER: column.integer, REAL: column.real };

const schema = new Schema(
  Object.fromEntries(
    replicaSchema.map(({ name, columns, indexes, localOnly }) => [
      name,
      new Table(Object.fromEntries(Object.entries(columns).map(([column, type]) => [column, columnTypes[type]])), {
        localOnly,
        indexes: Object.fromEntries(Object.entries(indexes).map(([index, on]) => [index, [...on]])),
      }),
    ]),
  ),
);

export interface DeskClient extends AsyncDisposable {
  db: PowerSyncDatabase;
  rows<T = Record<string, unknown>>(sql: string, ...params: unknown[]): Promise<T[]>;
}

/** `token` is asked whenever the client needs one; `upload` sends what waits in its queue. */
export async function openDesk(
  endpoint: string,
  token: () => string | Promise<string>,
  upload: (db: AbstractPowerSyncDatabase) => Promise<void> = async () => {},
): Promise<DeskClient> {
  const folder = mkdtempSync(path.join(tmpdir(), 'desk-'));
  // The client locks by file name alone: two desks in one process need two names.
  const dbFilename = `${path.basename(folder)}.db`;
  const db = new PowerSyncDatabase({
    schema,
    database: { dbFilename, dbLocation: folder },
    // Tests break connections on purpose.
    logger: { log: () => {} },
  });
  await db.init();
  const connector: PowerSyncBackendConnector = {
    fetchCredentials: async () => ({ endpoint, token: await token() }),
    uploadData: upload,
  };
  await db.connect(connector, { crudUploadThrottleMs: 20, retryDelayMs: 200 });
  return {
    db,
    rows: (sql, ...params) => db.getAll(sql, params),
    [Symbol.asyncDispose]: async () => {
      await db.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
