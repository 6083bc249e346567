import Database from 'better-sqlite3';
/** The replica's tables in memory, for tests of SQL: the same names, columns and types, without anything that syncs. */
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue, WriteResult } from '@main/bridge/types/db.types';
import { replicaSchema } from '../tables/replica-schema';

export function createMemoryReplica() {
  const db = new Database(':memory:');
  for (const { name, columns } of replicaSchema)
    db.exec(
      `CREATE TABLE "${name}" (id TEXT PRIMARY KEY, ${Object.entries(columns)
        .map((column) => column.join(' '))
        .join()})`,
    );
  const run = ({ sql, params = [] }: SqlStatement) => {
    const statement = db.prepare(sql);
    if (!statement.reader) return statement.run(params).changes;
    statement.all(params);
    return 0;
  };
  const answer = async <T>(work: () => T): Promise<ResultEnvelope<T>> => {
    try {
      return okResult(work());
    } catch (error) {
      return errorResult('DB_ERROR', (error as Error).message);
    }
  };

  return {
    db,
    put(table: string, ...rows: Record<string, SqlValue>[]) {
      for (const row of rows) {
        const columns = Object.keys(row);
        const places = columns.map(() => '?').join();
        db.prepare(`INSERT INTO "${table}" (${columns.join()}) VALUES (${places})`).run(Object.values(row));
      }
    },
    /** As the window reaches the replica. */
    adapter: {
      query: (sql: string, params: readonly SqlValue[] = []) => answer(() => db.prepare(sql).all(params) as SqlRow[]),
      execute: (sql: string, params: readonly SqlValue[] = []): Promise<ResultEnvelope<WriteResult>> =>
        answer(() => ({ rowsAffected: run({ sql, params }) })),
      executeBatch: (statements: readonly SqlStatement[]): Promise<ResultEnvelope<WriteResult>> =>
        answer(() => ({
          rowsAffected: db.transaction(() => statements.reduce((total, one) => total + run(one), 0))(),
        })),
      getStatus: () =>
        answer<never>(() => {
          throw new Error('Nothing syncs here');
        }),
      watch: () => () => {},
    },
  };
}
