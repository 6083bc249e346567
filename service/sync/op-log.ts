/**
 * What the desks were told of each row, as a log that only grows. A bucket is the part of it that one group of people
 * may read; a desk that knows a bucket up to some operation is sent the later ones.
 */
import { crc32 } from 'node:zlib';
import type { Queries, Row } from '../core/rows';
import { tablesByName } from '../core/tables';
import { outputsOf, outputTypesOf } from './outputs';

export interface Operation {
  op_id: number;
  object_type: string;
  object_id: string;
  checksum: number;
  /** Null: the row is gone from the bucket. */
  data: string | null;
}

export interface BucketTotals {
  bucket: string;
  checksum: number;
  count: number;
}

interface Change {
  table_name: string;
  row_id: string;
}

/**
 * The first serves reading a bucket, the second finding what was last sent of a row. The second
 * covers only current operations, so it doesn't grow with the superseded ones.
 */
const INDEXES = `
  CREATE INDEX IF NOT EXISTS _operations_bucket ON _operations (bucket);
  CREATE INDEX IF NOT EXISTS _operations_current ON _operations (object_id) WHERE is_current = 1;
`;

/**
 * For each type, bucket and row at most one operation is current: the data that readers of the
 * bucket now have. publish() compares a changed row with these and appends only the differences.
 * It doesn't call the listeners; it returns whether there is something to tell, and announce() is
 * a separate step for after the commit.
 */
export class OpLog {
  readonly #store: Queries;
  readonly #listeners = new Set<() => void>();
  /**
   * Only what the running publish adds to each bucket; the full sums are in _buckets.
   */
  #totals = new Map<string, { checksum: number; count: number }>();

  constructor(store: Queries) {
    this.#store = store;
    store.sql.exec(`
      CREATE TABLE IF NOT EXISTS _operations (
        op_id INTEGER PRIMARY KEY, bucket TEXT NOT NULL, object_type TEXT NOT NULL, object_id TEXT NOT NULL,
        checksum INTEGER NOT NULL, data TEXT, is_current INTEGER NOT NULL
      );
      CREATE TABLE IF NOT EXISTS _buckets (bucket TEXT PRIMARY KEY, checksum INTEGER, count INTEGER) WITHOUT ROWID;
      ${INDEXES}
    `);
  }

  /** Calls back after every commit that changed something for some desk. */
  onChange(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  announce(): void {
    for (const listener of this.#listeners) listener();
  }

  /** Inside the transaction that changed the rows. */
  publish(changes: readonly Change[]): boolean {
    // Starts afresh, or the additions of an earlier publish would be counted again.
    this.#totals = new Map();
    for (const { table_name, row_id } of changes) this.#publishRow(table_name, row_id);
    return this.#saveTotals();
  }

  #publishRow(tableName: string, id: string) {
    const table = tablesByName.get(tableName)!;
    const row = this.#store.find(table, id);
    // What should be current after the change, by type and bucket. A row that no longer exists
    // gives an empty map, so every bucket that had it is sent a removal.
    const wanted = new Map<string, { type: string; bucket: string; data: string }>(
      (row ? outputsOf(table, row, this.#store) : []).flatMap(({ type, buckets, data }) =>
        buckets.map((bucket) => [`${type} ${bucket}`, { type, bucket, data }] as const),
      ),
    );
    // Operations are looked up by id alone, and rows of different tables may share an id. Without
    // this check, a change in one table would withdraw the other table's row.
    const types = new Set(outputTypesOf(tableName));
    for (const { op_id, object_type, bucket, data } of this.#store.all<Operation & { bucket: string }>(
      'SELECT * FROM _operations WHERE object_id = ? AND is_current = 1',
      id,
    )) {
      const key = `${object_type} ${bucket}`;
      const next = wanted.get(key);
      // The bucket already has exactly this data, so nothing is appended and its desks aren't sent
      // the row again.
      if (next?.data === data) wanted.delete(key);
      else if (types.has(object_type)) {
        this.#store.run('UPDATE _operations SET is_current = 0 WHERE op_id = ?', op_id);
        // Only a bucket that the row has left needs a removal; where the data merely changed, the
        // operation appended below replaces the old one. If a row moves from owner:g:1 to
        // owner:g:2, the first bucket gets null and the second the data.
        if (!next) this.#append(bucket, object_type, id, null);
      }
    }
    for (const { type, bucket, data } of wanted.values()) this.#append(bucket, type, id, data);
  }

  /** Everything at once, into an empty log: for a database that was just filled. */
  publishAll(): void {
    // Nothing is compared with what the log holds, so on a log that isn't empty each row would end
    // up with two current operations.
    this.#totals = new Map();
    // Building the indexes at the end is faster than keeping them up.
    this.#store.sql.exec('DROP INDEX _operations_bucket; DROP INDEX _operations_current');
    for (const table of tablesByName.values())
      for (const row of this.#store.all<Row & { id: string }>(`SELECT * FROM "${table.name}"`))
        for (const { type, buckets, data } of outputsOf(table, row, this.#store))
          for (const bucket of buckets) this.#append(bucket, type, row.id, data);
    this.#store.sql.exec(INDEXES);
    this.#saveTotals();
  }

  #append(bucket: string, type: string, id: string, data: string | null) {
    // A removal is hashed with the word "null" in place of the data, so it has a checksum like any
    // other operation.
    const checksum = crc32(`${type}/${id}/${data}`);
    this.#store.run(
      `INSERT INTO _operations (bucket, object_type, object_id, checksum, data, is_current)
       VALUES (?, ?, ?, ?, ?, ?)`,
      bucket,
      type,
      id,
      checksum,
      data,
      data === null ? 0 : 1,
    );
    const total = this.#totals.get(bucket) ?? { checksum: 0, count: 0 };
    // The sum wraps at 32 bits, as it does in #saveTotals: 4294967295 + 2 becomes 1. Superseded
    // operations and removals stay in it, so count is the number of operations and not of rows.
    this.#totals.set(bucket, { checksum: (total.checksum + checksum) >>> 0, count: total.count + 1 });
  }

  /**
   * Adds to the stored sums and doesn't replace them, so it must run once per publish. False means
   * that no operation was appended.
   */
  #saveTotals(): boolean {
    for (const [bucket, { checksum, count }] of this.#totals)
      this.#store.run(
        `INSERT INTO _buckets VALUES (?, ?, ?) ON CONFLICT DO UPDATE
         SET checksum = (checksum + excluded.checksum) & 4294967295, count = count + excluded.count`,
        bucket,
        checksum,
        count,
      );
    return this.#totals.size > 0;
  }

  lastOperation(): number {
    // MAX over an empty log is null, which becomes 0, a position before the first operation.
    return this.#store.get<{ last: number | null }>('SELECT MAX(op_id) AS last FROM _operations')?.last ?? 0;
  }

  totals(buckets: readonly string[]): BucketTotals[] {
    // A bucket that never had an operation has no row and is left out, so the result can be
    // shorter than the list asked for.
    return buckets.flatMap(
      (bucket) =>
        this.#store.get<BucketTotals>('SELECT bucket, checksum, count FROM _buckets WHERE bucket = ?', bucket) ?? [],
    );
  }

  operations(bucket: string, after: number, upTo: number, limit: number): Operation[] {
    // "after" is excluded and "upTo" included, so the op_id of the last row received is the
    // "after" of the next page. With operations 11 to 20 and a limit of 5, after 10 gives 11 to
    // 15, and after 15 the rest.
    return this.#store.all<Operation>(
      `SELECT op_id, object_type, object_id, checksum, data FROM _operations
       WHERE bucket = ? AND op_id > ? AND op_id <= ? ORDER BY op_id LIMIT ?`,
      bucket,
      after,
      upTo,
      limit,
    );
  }
}
