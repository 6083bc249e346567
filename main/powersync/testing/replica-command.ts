/** Lets component tests, which run in the browser, use replicas that are held here in Node. */
import { createMemoryReplica, type MemoryReplica } from './memory-replica';
import type { RemoteReplica } from './remote-replica';

const replicas = new Map<string, MemoryReplica>();

function methodsOf(id: string): RemoteReplica {
  // Looked up at each use, because `open` has to work before the id has a replica.
  const replica = () => replicas.get(id)!;
  return {
    open: async () => void replicas.set(id, createMemoryReplica()),
    close: async () => {
      replica().db.close();
      replicas.delete(id);
    },
    async read(sql, params) {
      const answer = await replica().adapter.query(sql, params);
      // Only a read that succeeded is explained again for its tables: a statement that can't be
      // prepared would throw here, outside the envelope.
      return { answer, tables: answer.success ? replica().tablesOf(sql, params) : [] };
    },
    async write(statements) {
      const answer = await replica().adapter.executeBatch(statements);
      // Taken even when the batch failed: a rollback doesn't undo the noted names, and they would
      // turn up in the next answer.
      const tables = replica().takeChangedTables();
      return { answer, tables: answer.success ? tables : [] };
    },
    async put(table, rows) {
      // The replica's `put` replaces the whole row, so the stored columns are merged in first.
      // `defaults` count only where no row has the id.
      const stored = replica().db.prepare(`SELECT * FROM "${table}" WHERE id = ?`);
      for (const { defaults, values } of rows)
        replica().put(table, { ...(stored.get(values.id ?? null) ?? defaults), ...values });
      replica().takeChangedTables();
    },
    async remove(table, ids) {
      replica().remove(table, ...ids);
      replica().takeChangedTables();
    },
  };
}

export const callReplica = (id: string, method: keyof RemoteReplica, args: unknown[]) =>
  (methodsOf(id)[method] as (...args: unknown[]) => unknown)(...args);
