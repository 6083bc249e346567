/**
 * The replica in memory, for tests: the sync client's own views and upload queue and the guards of the main process,
 * without threads or a connection.
 */
import Database from 'better-sqlite3';
import { endsWithTheFile } from '@/common/testing/end-of-file';
import { errorMessageOr, errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue, WriteResult } from '@main/bridge/types/db.types';
import { extensionPath } from '../extension-path';
import { bound } from '../local-writes';
import { clientSchema } from '../open-database';
import { checkReadSql, checkWriteSql, refuseSql } from '../sql-guards';
import { tableByName } from '../tables/replica-schema';
import { refuseRepeatedScans } from './repeated-scans';

function open(image?: Buffer) {
  const db = new Database(image ?? ':memory:');
  // The typings lack the entry point, which the library's file name doesn't give away.
  (db.loadExtension as (file: string, entryPoint: string) => void)(extensionPath(), 'sqlite3_powersync_init');
  return db;
}

let emptyImage: Buffer | undefined;

/** Creating the views takes long; copying them doesn't. */
function openEmpty() {
  if (!emptyImage) {
    const db = open();
    db.transaction(() => {
      db.prepare('SELECT powersync_init()').get();
      db.prepare('SELECT powersync_replace_schema(?)').get(JSON.stringify(clientSchema.toJSON()));
    })();
    emptyImage = db.serialize();
    db.close();
  }
  return open(emptyImage);
}

/** Where the sync client keeps the rows behind a view. */
function storageOf(table: string): string {
  const declared = tableByName(table);
  if (!declared) throw new Error(`The replica has no table ${table}`);
  return `"ps_data${declared.writtenBy === 'local' ? '_local' : ''}__${table}"`;
}

/** Times of day in the longest form in which a sync service sends them, so that every test of a screen reads that one. */
function syncedRow(table: string, row: Record<string, SqlValue>): string {
  const { columns } = tableByName(table)!;
  return JSON.stringify(row, (name, value) =>
    columns[name]?.format === 'time of day' && /^\d\d:\d\d$/.test(value) ? `${value}:00.000000` : value,
  );
}

async function answer<T>(work: () => T): Promise<ResultEnvelope<T>> {
  try {
    return okResult(work());
  } catch (error) {
    return errorResult('DB_ERROR', errorMessageOr(error, 'The statement failed'));
  }
}

/** Statements whose plan was looked at. */
const planned = new Set<string>();

export function createMemoryReplica() {
  const db = openEmpty();
  endsWithTheFile(() => db.close());

  const read = (sql: string, params?: readonly SqlValue[]) => {
    refuseSql(checkReadSql(sql), sql);
    if (!planned.has(sql)) refuseRepeatedScans(db, sql, params);
    planned.add(sql);
    return db.prepare(sql).all(bound(params)) as SqlRow[];
  };

  /** A write to a view reports no changes, so the rows are counted where they are stored. */
  let rowsChanged = 0;
  const changedTables = new Set<string>();
  db.function('note_change', (table) => {
    rowsChanged++;
    changedTables.add(table as string);
    return null;
  });
  const followed = new Set<string>();
  function follow(table: string) {
    if (followed.has(table)) return;
    followed.add(table);
    for (const event of ['INSERT', 'UPDATE', 'DELETE'])
      db.exec(
        `CREATE TEMP TRIGGER "${event} ${table}" AFTER ${event} ON ${storageOf(table)}
         BEGIN SELECT note_change('${table}'); END`,
      );
  }

  /** The declared tables that a statement reads or writes, also through views and triggers. */
  function tablesOf(sql: string, params?: readonly SqlValue[]): string[] {
    const steps = db.prepare(`EXPLAIN ${sql}`).all(bound(params)) as { opcode: string; p2: number; p3: number }[];
    const pages = steps.filter(({ opcode, p3 }) => /^Open(Read|Write)$/.test(opcode) && p3 === 0).map(({ p2 }) => p2);
    const stored = db
      .prepare('SELECT DISTINCT tbl_name FROM sqlite_master WHERE rootpage IN (SELECT value FROM json_each(?))')
      .pluck()
      .all(JSON.stringify(pages)) as string[];
    return stored.map((name) => name.replace(/^ps_data(?:_local)?__/, ''));
  }

  const write = (statements: readonly SqlStatement[]): WriteResult => {
    for (const { sql } of statements) refuseSql(checkWriteSql(sql), sql);
    for (const { sql, params } of statements) tablesOf(sql, params).filter(tableByName).forEach(follow);
    rowsChanged = 0;
    db.transaction(() => {
      for (const { sql, params } of statements) {
        const statement = db.prepare(sql);
        if (statement.reader) statement.all(bound(params));
        else statement.run(bound(params));
      }
    })();
    return { rowsAffected: rowsChanged };
  };

  return {
    db,
    tablesOf,
    /** Stores rows as the sync does: nothing is queued for upload. A row with a known id replaces the stored one. */
    put(table: string, ...rows: Record<string, SqlValue>[]) {
      const insert = db.prepare(`INSERT OR REPLACE INTO ${storageOf(table)} (id, data) VALUES (?, ?)`);
      for (const { id = crypto.randomUUID(), ...columns } of rows) {
        const unknown = Object.keys(columns).find((column) => !(column in tableByName(table)!.columns));
        if (unknown) throw new Error(`${table} has no column ${unknown}`);
        insert.run(id, syncedRow(table, columns));
      }
      changedTables.add(table);
    },
    /** Takes rows away as the sync does. */
    remove(table: string, ...ids: string[]) {
      for (const id of ids) db.prepare(`DELETE FROM ${storageOf(table)} WHERE id = ?`).run(id);
      changedTables.add(table);
    },
    /** The tables that changed since the last call. */
    takeChangedTables() {
      const tables = [...changedTables];
      changedTables.clear();
      return tables;
    },
    /** The same interface that the window uses. */
    adapter: {
      query: (sql: string, params?: readonly SqlValue[]) => answer(() => read(sql, params)),
      execute: (sql: string, params?: readonly SqlValue[]) => answer(() => write([{ sql, params }])),
      executeBatch: (statements: readonly SqlStatement[]) => answer(() => write(statements)),
      getStatus: async () => errorResult('DB_ERROR', 'Nothing syncs here'),
      watch: () => () => {},
    },
  };
}

export type MemoryReplica = ReturnType<typeof createMemoryReplica>;
