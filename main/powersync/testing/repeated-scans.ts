/** Refuses reads that are quick with a test's few rows and hold up a large gym. */
import type { Database } from 'better-sqlite3';
import type { SqlValue } from '@main/bridge/types/db.types';
import { bound } from '../local-writes';
import { tableByName } from '../tables/replica-schema';

interface Step {
  id: number;
  /** 0 for the statement itself. */
  parent: number;
  detail: string;
}

/** These stay small however many members the gym has. */
const SMALL_TABLES = new Set(['GYM_CONFIGURATIONS', 'role_permissions']);

/** Whether the step reads all rows, or as good as all: through an index on a column that tells few of them apart. */
function readsWholeTable(detail: string): boolean {
  const [, scanned] = /^SCAN ps_data__(\w+)/.exec(detail) ?? [];
  if (scanned) return !SMALL_TABLES.has(scanned);
  const [, name, indexName] =
    /^SEARCH ps_data__(\w+) USING (?:COVERING )?INDEX ps_data__\1__(\w+) \(<expr>=\?\)/.exec(detail) ?? [];
  if (!name || SMALL_TABLES.has(name)) return false;
  const { indexes, columns } = tableByName(name)!;
  const column = indexes.find((index) => index.name === indexName)!.columns[0]!;
  const { kind, values } = columns[column]!;
  return column === 'deleted_at' || column === 'gym_id' || kind === 'boolean' || values !== undefined;
}

/**
 * Throws when the statement reads a whole table once for each row of another. The replica has no statistics, so that its
 * plans don't depend on how many rows there are.
 */
export function refuseRepeatedScans(db: Database, sql: string, params?: readonly SqlValue[]): void {
  const steps = db.prepare(`EXPLAIN QUERY PLAN ${sql}`).all(bound(params)) as Step[];
  const repeated = new Set<number>();
  // The first table of a join drives the ones listed after it.
  const joined = new Set<number>();
  for (const { id, parent, detail } of steps) {
    if ((repeated.has(parent) || joined.has(parent)) && readsWholeTable(detail))
      throw new Error(`For each row of another table, this read goes through a whole one (${detail}): ${sql}`);
    if (/^(?:SCAN|SEARCH) /.test(detail)) joined.add(parent);
    if (repeated.has(parent) || detail.startsWith('CORRELATED')) repeated.add(id);
  }
}
