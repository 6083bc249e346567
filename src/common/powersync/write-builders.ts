/** Builds the statements of local writes. Keys are the camelCase names of the columns; tables are program text. */
import type { SqlStatement, SqlValue } from '@main/bridge/types/db.types';
import type { ChangesOf, TableDefinition, TextFormat } from '@main/powersync/tables/define-table';
import { propertyOf, writeOptionsOf } from '@main/powersync/tables/rows';
import { placeholders } from '../text/sql-lists';
import { unlessSameSql } from './stored-values';

/** Names are camelCase keys of the record. */
export interface WriteOptions {
  /** Columns only the server writes: left out. */
  serverOwnedColumns?: ReadonlySet<string>;
  /** Stored as JSON text. */
  jsonFields?: ReadonlySet<string>;
  /** Stored as 1 or 0, whatever truthy or falsy value comes. */
  booleanFields?: ReadonlySet<string>;
  /** Of the columns that the server sends back in another form; an update with the same value leaves them alone. */
  formats?: ReadonlyMap<string, TextFormat>;
}

/** A property set to undefined is absent and isn't written; one set to null is written as NULL. */
export type WriteRecord = Readonly<Record<string, unknown>>;

const columnOf = (key: string) => key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);

function toSqlValue(key: string, value: unknown, { booleanFields, jsonFields }: WriteOptions): SqlValue {
  if (value === null) return null;
  if (booleanFields?.has(key)) return value ? 1 : 0;
  if (jsonFields?.has(key) && typeof value !== 'string') return JSON.stringify(value);
  // SQLite has no booleans and refuses the whole batch for one.
  if (typeof value === 'boolean') return value ? 1 : 0;
  return value as SqlValue;
}

function writtenColumns(record: WriteRecord, options: WriteOptions): [column: string, value: SqlValue][] {
  return Object.entries(record)
    .filter(([key, value]) => value !== undefined && !options.serverOwnedColumns?.has(key))
    .map(([key, value]) => [columnOf(key), toSqlValue(key, value, options)]);
}

/** Adds nothing of its own: the record brings its id, gym and timestamps. */
export function buildInsert(table: string, record: WriteRecord, options: WriteOptions = {}): SqlStatement {
  const written = writtenColumns(record, options);
  const columns = written.map(([column]) => column).join(', ');
  return {
    sql: `INSERT INTO ${table} (${columns}) VALUES (${placeholders(written)})`,
    params: written.map(([, value]) => value),
  };
}

function assignment(column: string, value: SqlValue, { formats }: WriteOptions): Required<SqlStatement> {
  const format = formats?.get(propertyOf(column));
  const sql = `${column} = ${format && value !== null ? unlessSameSql(column, format) : '?'}`;
  return { sql, params: Array.from(sql.matchAll(/\?/g), () => value) };
}

/** Also stamps the row as changed here, which it stays until the server's copy comes back. */
export function buildUpdate<T extends TableDefinition>(
  table: T,
  id: string,
  changes: ChangesOf<T>,
  options: WriteOptions = writeOptionsOf(table),
): SqlStatement {
  const written = writtenColumns(changes, options).map(([column, value]) => assignment(column, value, options));
  const assignments = [...written.map(({ sql }) => sql), 'updated_at = ?', 'is_synced = 0'];
  return {
    sql: `UPDATE ${table.name} SET ${assignments.join(', ')} WHERE id = ?`,
    params: [...written.flatMap(({ params }) => params), new Date().toISOString(), id],
  };
}

/** Removes the row outright; the removal is uploaded. */
export function buildDelete(table: string, id: string): SqlStatement {
  return { sql: `DELETE FROM ${table} WHERE id = ?`, params: [id] };
}
