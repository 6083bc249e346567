/**
 * The backend's database: one SQLite table for each table that the desk knows.
 * Every change to them is published to the sync stream when its transaction commits.
 */
import { randomUUID } from 'node:crypto';
import Database from 'better-sqlite3';
import { placeholders } from '@/common/text/sql-lists';
import type { ColumnDefinition, ColumnKind, TableDefinition } from '@main/powersync/tables/define-table';
import { OpLog } from '../sync/op-log';
import type { Queries, Row, RowInput, RowOf, Value } from './rows';
import { serverColumns, serviceTables } from './tables';

/**
 * SQLite has no boolean type: true and false are stored as 1 and 0, and readers get those numbers
 * back.
 */
const STORAGE: Record<ColumnKind, string> = { text: 'TEXT', integer: 'INTEGER', boolean: 'INTEGER', real: 'REAL' };

/** Columns that the backend looks rows up by; the desk's many other indexes would only slow the writing down. */
const LOOKUP_COLUMNS = [
  'count_id',
  'item_reference_id',
  'member_id',
  'membership_history_id',
  'order_id',
  'product_id',
  'purchase_order_id',
  'role_id',
  'sale_id',
  'session_id',
  'template_id',
  'user_id',
];

const quoted = (name: string) => `"${name}"`;

/**
 * better-sqlite3 refuses to bind a boolean, so true becomes 1; undefined becomes null.
 */
const asValue = (value: unknown): Value => (typeof value === 'boolean' ? Number(value) : ((value ?? null) as Value));

/** The source of ids and timestamps for new rows that have none. */
interface RowOrigin {
  newId: () => string;
  now: () => string;
}

/**
 * Wraps one SQLite connection. Writes leave their table and row id in changed_rows through
 * triggers, and transaction hands these to the op log before it commits.
 */
export class Store implements Queries {
  readonly sql: Database.Database;
  readonly log: OpLog;
  /**
   * Not readonly, because fill swaps it for the length of its work.
   */
  #origin: RowOrigin;
  /**
   * Keyed by SQL text and never emptied, so values belong in parameters: a value written into the
   * text would add a statement for each new value.
   */
  readonly #statements = new Map<string, Database.Statement>();
  readonly #inserts = new Map<TableDefinition, Database.Statement>();

  constructor(file: string, now: () => string) {
    this.#origin = { newId: randomUUID, now };
    this.sql = new Database(file);
    this.sql.pragma('journal_mode = WAL');
    // With WAL, a power cut may lose the last commits but does not corrupt the database.
    this.sql.pragma('synchronous = NORMAL');
    this.sql.pragma('temp_store = MEMORY');
    // A negative size is in KiB: 64,000 KiB, about 62 MiB.
    this.sql.pragma('cache_size = -64000');
    this.#createTables();
    this.log = new OpLog(this);
    // Comes after the tables, because a trigger can only be created on a table that exists.
    this.#followChanges();
  }

  #createTables() {
    this.sql.transaction(() => {
      this.sql.exec('CREATE TABLE IF NOT EXISTS _settings (name TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID');
      for (const table of serviceTables) {
        const columns = serverColumns(table).map(
          ([name, { kind }]) => `${quoted(name)} ${STORAGE[kind]}${name === 'id' ? ' PRIMARY KEY' : ''}`,
        );
        this.sql.exec(`CREATE TABLE IF NOT EXISTS ${quoted(table.name)} (${columns.join(', ')})`);
        // Must run before the indexes, which may name a column that was just added.
        this.#addMissingColumns(table);
        this.#createIndexes(table);
      }
    })();
  }

  /** A newer version may declare columns that an existing database lacks. */
  #addMissingColumns(table: TableDefinition) {
    // An added column is NULL in the rows already there, also where the declaration says notNull:
    // that rule is kept by insert, not by the SQL schema.
    const present = new Set(this.all('SELECT name FROM pragma_table_info(?)', table.name).map(({ name }) => name));
    for (const [column, { kind }] of serverColumns(table))
      if (!present.has(column))
        this.sql.exec(`ALTER TABLE ${quoted(table.name)} ADD COLUMN ${quoted(column)} ${STORAGE[kind]}`);
  }

  #createIndexes({ name, columns, indexes }: TableDefinition) {
    const create = (unique: boolean, index: string, on: readonly string[], where?: string) =>
      this.sql.exec(
        `CREATE ${unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS ${quoted(index)} ON ${quoted(name)} (${on.map(quoted).join(', ')})` +
          (where ? ` WHERE ${where}` : ''),
      );
    // Declared indexes without a kind are left out; the others are all created as unique, since
    // they guard the data.
    for (const index of indexes)
      if (index.kind && index.columns.length > 0) create(true, index.name, index.columns, index.where);
    // A unique index serves lookups as well, so such a column gets no second one.
    for (const [column, { unique }] of Object.entries(columns)) {
      if (unique) create(true, `${name}_${column}_unique`, [column]);
      else if (LOOKUP_COLUMNS.includes(column)) create(false, `${name}_${column}_lookup`, [column]);
    }
  }

  /**
   * The triggers are temporary: they see only this connection's writes and vanish with it, so each
   * start creates them anew. They have no IF NOT EXISTS, so old ones must be dropped before a
   * second call. A deleted row has only OLD to take the id from.
   */
  #followChanges() {
    this.sql.exec('CREATE TEMP TABLE IF NOT EXISTS changed_rows (table_name TEXT, row_id TEXT)');
    for (const { name } of serviceTables)
      for (const [event, row] of [
        ['INSERT', 'NEW'],
        ['UPDATE', 'NEW'],
        ['DELETE', 'OLD'],
      ])
        this.sql.exec(
          `CREATE TEMP TRIGGER ${quoted(`${name}_${event}`)} AFTER ${event} ON main.${quoted(name)}
           BEGIN INSERT INTO changed_rows VALUES ('${name}', ${row}.id); END`,
        );
  }

  #prepared(sql: string): Database.Statement {
    let statement = this.#statements.get(sql);
    if (!statement) this.#statements.set(sql, (statement = this.sql.prepare(sql)));
    return statement;
  }

  all<R = Row>(sql: string, ...params: Value[]): R[] {
    return this.#prepared(sql).all(...params) as R[];
  }

  get<R = Row>(sql: string, ...params: Value[]): R | undefined {
    return this.#prepared(sql).get(...params) as R | undefined;
  }

  run(sql: string, ...params: Value[]): void {
    this.#prepared(sql).run(...params);
  }

  find<T extends TableDefinition>(table: T, id: string): RowOf<T> | undefined {
    return this.get<RowOf<T>>(`SELECT * FROM ${quoted(table.name)} WHERE id = ?`, id);
  }

  /**
   * Returns the row's id, given or generated. An unknown column throws instead of being dropped
   * silently.
   */
  insert<T extends TableDefinition>(table: T, values: RowInput<T>): string {
    const given: Record<string, unknown> = values;
    for (const name in given) if (!(name in table.columns)) throw new Error(`${table.name} has no column ${name}`);
    const columns = serverColumns(table);
    const row = columns.map(([name, column]) => {
      // The default also replaces an explicit null, while 0, false and an empty string are kept.
      const value = asValue(given[name] ?? this.#defaultOf(column));
      if (value === null && column.notNull) throw new Error(`${table.name}.${name} must not be empty`);
      return value;
    });
    // Each insert names all columns in the same order, so one statement per table is enough and
    // the values line up by position.
    let statement = this.#inserts.get(table);
    if (!statement) {
      const names = columns.map(([name]) => quoted(name)).join(', ');
      statement = this.sql.prepare(`INSERT INTO ${quoted(table.name)} (${names}) VALUES (${placeholders(columns)})`);
      this.#inserts.set(table, statement);
    }
    statement.run(row);
    return row[columns.findIndex(([name]) => name === 'id')] as string;
  }

  #defaultOf({ generated, default: constant }: ColumnDefinition): unknown {
    if (generated === 'uuid') return this.#origin.newId();
    return generated === 'now' ? this.#origin.now() : constant;
  }

  /**
   * A given updated_at wins over the current time, as changes are spread last. With { is_active:
   * false } the statement sets updated_at to now and is_active to 0. An undefined value is written
   * as null, and an id that matches no row changes nothing and does not throw.
   */
  update<T extends TableDefinition>(table: T, id: string, changes: RowInput<T>): void {
    const given = { updated_at: this.#origin.now(), ...changes };
    const columns = Object.keys(given);
    this.#prepared(
      `UPDATE ${quoted(table.name)} SET ${columns.map((name) => `${quoted(name)} = ?`).join(', ')} WHERE id = ?`,
    ).run(...Object.values(given).map(asValue), id);
  }

  /**
   * Calls initial only when the name has no value yet, and saves the result, so later calls get
   * the same one.
   */
  setting(name: string, initial: () => string): string {
    const stored = this.get<{ value: string }>('SELECT value FROM _settings WHERE name = ?', name);
    if (stored) return stored.value;
    const value = initial();
    this.saveSetting(name, value);
    return value;
  }

  saveSetting(name: string, value: string): void {
    this.run('INSERT OR REPLACE INTO _settings VALUES (?, ?)', name, value);
  }

  /** Commits the rows and their entries in the sync log together. */
  transaction<T>(work: () => T): T {
    // The work must be synchronous: a promise would count as its result, and the commit would come
    // before its later writes. If it throws, the rollback takes the changed_rows entries along
    // with the rows.
    const { result, published } = this.sql.transaction(() => {
      const result = work();
      // A row inserted and then updated twice has three entries here but is published once.
      const changed = this.all<{ table_name: string; row_id: string }>('SELECT DISTINCT * FROM changed_rows');
      if (changed.length > 0) this.run('DELETE FROM changed_rows');
      return { result, published: this.log.publish(changed) };
    })();
    // Only after the commit, so that whoever is told can already read the new entries.
    if (published) this.log.announce();
    return result;
  }

  /** Like a transaction, but for an empty database and many rows: all of them are published at the end. */
  fill(origin: RowOrigin, work: () => void): void {
    const usual = this.#origin;
    this.#origin = origin;
    // Without the triggers, the many inserts leave no entries in changed_rows; publishAll takes
    // their place. The list is read in full before the first drop.
    for (const { name } of this.all('SELECT name FROM temp.sqlite_master WHERE type = ?', 'trigger'))
      this.sql.exec(`DROP TRIGGER temp.${quoted(String(name))}`);
    this.sql.transaction(() => {
      work();
      this.log.publishAll();
    })();
    this.#origin = usual;
    this.#followChanges();
    this.log.announce();
  }

  /**
   * The prepared statements end with the connection, so the store cannot be used afterwards.
   */
  close(): void {
    this.sql.close();
  }
}
