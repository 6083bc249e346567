/** A real SQLite replica for a test in the browser. It is held in Node and ends with the test. */
import { onTestFinished } from 'vitest';
import { commands } from 'vitest/browser';
import { errorResult, okResult, unwrapApiResponse } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue, SyncStatus } from '@main/bridge/types/db.types';
import type { RemoteReplica } from '@main/powersync/testing/remote-replica';
import {
  clearReplicaAdapter,
  type PowerSyncAdapter,
  registerReplicaAdapter,
  type WatchCallbacks,
} from '../replica/adapter';
import {
  defaultRow,
  storedRow,
  TEST_BRANCH_ID,
  TEST_GYM_ID,
  TEST_TABLES,
  type TestRows,
  type TestTable,
} from './test-rows';

declare module 'vitest/browser' {
  interface BrowserCommands {
    replica: (id: string, method: string, args: unknown[]) => Promise<unknown>;
  }
}

interface Watch extends WatchCallbacks {
  sql: string;
  params: readonly SqlValue[];
  /** Unknown until its first result. */
  tables?: readonly string[];
}

/** One local write as it waits for its upload. */
interface QueuedWrite {
  table: string;
  op: 'PUT' | 'PATCH' | 'DELETE';
  id: string;
  data: SqlRow;
  /** Writes with the same number were one transaction. */
  transaction: number;
}

const BASE_ROWS: TestRows = {
  gyms: [{ id: TEST_GYM_ID, name: 'Gimnasio Ánimo', timezone: 'America/Mexico_City' }],
  branches: [{ id: TEST_BRANCH_ID, name: 'Centro' }],
};

const QUEUE_SQL = `SELECT data ->> 'type' AS "table", data ->> 'op' AS op, data ->> 'id' AS id, data -> 'data' AS data,
  tx_id AS "transaction" FROM ps_crud ORDER BY ps_crud.id`;

const DISK_ERROR = errorResult('DB_ERROR', 'disk I/O error');
const CLOSED = { answer: errorResult('DB_ERROR', 'The test is over'), tables: [] };

const namesOf = (tables: readonly TestTable[]) => tables.map((table) => TEST_TABLES[table].name);

/**
 * Holds `rows`, plus the gym "g1" and its branch "b1" unless `gyms` or `branches` are given. Code outside components
 * gets it from `getPowerSyncAdapter`.
 */
export async function openTestReplica(rows: TestRows = {}) {
  const id = crypto.randomUUID();
  let lastCall: Promise<unknown> = Promise.resolve();
  /** One at a time: Vitest runs commands side by side, so that a later one could overtake an earlier one. */
  function call<Method extends keyof RemoteReplica>(method: Method, ...args: Parameters<RemoteReplica[Method]>) {
    const answer = lastCall.then(() => commands.replica(id, method, args));
    lastCall = answer.catch(() => {});
    return answer as ReturnType<RemoteReplica[Method]>;
  }

  const watches = new Set<Watch>();
  let isOpen = true;
  let isUnreadable = (_tables: readonly string[]) => false;
  let writeFailure: string | null = null;
  let readsResume = Promise.resolve();

  async function read(sql: string, params: readonly SqlValue[] = []) {
    const result = isOpen ? await call('read', sql, params) : CLOSED;
    await readsResume;
    return isUnreadable(result.tables) ? { ...result, answer: DISK_ERROR } : result;
  }

  async function runWatch(watch: Watch) {
    const { answer, tables } = await read(watch.sql, watch.params);
    if (!watches.has(watch)) return;
    watch.tables = tables;
    if (answer.success) return watch.onResult(answer.data);
    // As in the main process, the first error ends a watch.
    watches.delete(watch);
    watch.onError(answer.error.message);
  }

  async function runWatchesOf(changed: readonly string[] | 'all') {
    const isAffected = ({ tables }: Watch) =>
      changed === 'all' || !tables || tables.some((table) => changed.includes(table));
    await Promise.all([...watches].filter(isAffected).map(runWatch));
  }

  async function write(statements: readonly SqlStatement[]) {
    if (writeFailure !== null) return errorResult('DB_ERROR', writeFailure);
    const { answer, tables } = isOpen ? await call('write', statements) : CLOSED;
    void runWatchesOf(tables);
    return answer;
  }

  const adapter: PowerSyncAdapter = {
    query: async (sql, params) => (await read(sql, params)).answer,
    execute: (sql, params) => write([{ sql, params }]),
    executeBatch: write,
    getStatus: async () =>
      okResult({
        initialized: true,
        connected: true,
        hasSynced: true,
        lastSyncedAt: new Date().toISOString(),
        versionGate: null,
        openFailure: null,
      }),
    watch(sql, params, callbacks) {
      const watch = { sql, params, ...callbacks };
      watches.add(watch);
      void runWatch(watch);
      return () => void watches.delete(watch);
    },
  };

  /** For the test's own reads, which `failReads` doesn't affect. */
  const select = async (sql: string, params: readonly SqlValue[] = []) =>
    unwrapApiResponse((await call('read', sql, params)).answer, 'The read failed').data;

  const replica = {
    adapter,
    select,

    /** Delivers rows as the sync does. A row with a stored id changes only the columns given. */
    async sync(changes: TestRows) {
      const tables = Object.keys(changes) as TestTable[];
      await Promise.all(
        tables.map((key) => {
          const table = TEST_TABLES[key];
          const changed = (changes[key] ?? []).map((row) => ({ defaults: defaultRow(table), values: storedRow(row) }));
          return call('put', table.name, changed);
        }),
      );
      await runWatchesOf(namesOf(tables));
    },

    /** Takes rows out of the replica as the sync does. */
    async remove(table: TestTable, ...ids: string[]) {
      await call('remove', TEST_TABLES[table].name, ids);
      await runWatchesOf(namesOf([table]));
    },

    /** What a table holds now. */
    rows: (table: TestTable) => select(`SELECT * FROM "${TEST_TABLES[table].name}"`),

    /** What the screen has written, in order. */
    writes: async () =>
      (await select(QUEUE_SQL)).map((row) => ({ ...row, data: JSON.parse(String(row.data)) }) as QueuedWrite),

    /** From now on the reads of these tables fail, open watches included; without a table, all reads. */
    async failReads(...tables: TestTable[]) {
      const names = namesOf(tables);
      isUnreadable = (read) => names.length === 0 || read.some((table) => names.includes(table));
      await runWatchesOf(names.length === 0 ? 'all' : names);
    },

    /** Holds back the answers of reads, as a slow disk would, until the returned function is called. */
    holdReads() {
      let resume = () => {};
      readsResume = new Promise((resolve) => (resume = resolve));
      return resume;
    },

    failWrites: (message = 'database or disk is full') => void (writeFailure = message),

    /** Ends `failReads` and `failWrites`. */
    repair() {
      isUnreadable = () => false;
      writeFailure = null;
    },

    /** The watches that are open in the main process. */
    watches: () => [...watches].map(({ sql, params }) => ({ sql, params })),
  };

  await call('open');
  onTestFinished(async () => {
    isOpen = false;
    watches.clear();
    clearReplicaAdapter();
    await call('close');
  });
  await replica.sync({ ...BASE_ROWS, ...rows });
  registerReplicaAdapter(adapter);
  return replica;
}

export type TestReplica = Awaited<ReturnType<typeof openTestReplica>>;

/** The same for a computer that is offline or has not finished its first sync. */
export async function replicaWithStatus(status: Partial<SyncStatus>, rows?: TestRows) {
  const replica = await openTestReplica(rows);
  replica.adapter.getStatus = async () => okResult(status as SyncStatus);
  return replica;
}
