/** Writes what the desk itself changes, as opposed to what the service sends. */
import type { LockContext, PowerSyncDatabase } from '@powersync/node';
import type { SqlStatement, SqlValue, WriteResult } from '@main/bridge/types/db.types';
import { replicaSchema } from './tables/replica-schema';

/** SQLite has no booleans. */
export const bound = (params: readonly SqlValue[] = []) =>
  params.map((value: unknown) => (typeof value === 'boolean' ? Number(value) : value));

/** The tables that queue nothing: their changes are counted one statement at a time. */
const LOCAL_ONLY = new RegExp(
  `\\b(?:${replicaSchema
    .filter(({ localOnly }) => localOnly)
    .map(({ name }) => name)
    .join('|')})\\b`,
);

/** Statements that can run many times in one call to the database's thread: they answer no rows. */
const REPEATABLE = /^\s*(?:insert|update|delete)\b(?!.*\breturning\b)/is;

/** How many statements from `start` on only differ in their parameters: an import has thousands. */
function repetitions(statements: readonly SqlStatement[], start: number): number {
  const { sql } = statements[start]!;
  if (!REPEATABLE.test(sql)) return 1;
  let end = start + 1;
  while (statements[end]?.sql === sql) end++;
  return end - start;
}

/** The client's own count is always 0, since its tables are views. */
async function run(tx: LockContext, statements: readonly SqlStatement[]): Promise<WriteResult> {
  const figure = async (sql: string) => (await tx.get<{ n: number | null }>(sql)).n ?? 0;
  const queued = () => figure(`SELECT (SELECT seq FROM sqlite_sequence WHERE name = 'ps_crud') AS n`);
  const changed = () => figure('SELECT total_changes() AS n');
  let rowsAffected = 0;
  for (let next = 0; next < statements.length;) {
    const { sql, params } = statements[next]!;
    const times = repetitions(statements, next);
    const alike = statements.slice(next, next + times);
    const count = LOCAL_ONLY.test(sql) ? changed : queued;
    // Sent together, since the thread keeps their order: on a busy computer each wait for it costs milliseconds.
    const [before, , after] = await Promise.all([
      count(),
      times === 1
        ? tx.execute(sql, bound(params))
        : tx.executeBatch(
            sql,
            alike.map((statement) => bound(statement.params)),
          ),
      count(),
    ]);
    rowsAffected += after - before;
    next += times;
  }
  return { rowsAffected };
}

/**
 * One transaction: all statements or none. What the till has confirmed must survive a power cut, so that these commits
 * reach the disk before they return. Those of the sync don't: what a power cut takes of them is sent again, and a first
 * sync has hundreds. `check` may still refuse, once nothing else is writing.
 */
export function writeDurably(
  db: PowerSyncDatabase,
  statements: readonly SqlStatement[],
  check: () => void,
): Promise<WriteResult> {
  return db.writeLock(async (connection) => {
    check();
    try {
      await Promise.all([connection.execute('PRAGMA synchronous = FULL'), connection.execute('BEGIN IMMEDIATE')]);
      const result = await run(connection, statements);
      await connection.execute('COMMIT');
      return result;
    } catch (error) {
      // A full disk has already undone it.
      await connection.execute('ROLLBACK').catch(() => {});
      throw error;
    } finally {
      // Nobody waits for it: whatever is written next comes after it.
      connection.execute('PRAGMA synchronous = NORMAL').catch(() => {});
    }
  });
}
