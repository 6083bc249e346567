/** Writes what a row cost into the table kept apart for it, under the row's own id. */
import type { SqlStatement } from '@main/bridge/types/db.types';

/** To run after the row's own statement. Null: it has no cost. */
export function escribirEspejoDeCosto(table: string, id: string, cost: number | null): SqlStatement[] {
  const now = new Date().toISOString();
  return [
    {
      // An unchanged cost would queue an upload without content.
      sql: `UPDATE ${table} SET cost = ?, deleted_at = NULL, updated_at = ?
        WHERE id = ? AND (cost IS NOT ? OR deleted_at IS NOT NULL)`,
      params: [cost, now, id, cost],
    },
    {
      sql: `INSERT INTO ${table} (id, cost, created_at, updated_at)
        SELECT ?, ?, ?, ? WHERE NOT EXISTS (SELECT 1 FROM ${table} WHERE id = ?)`,
      params: [id, cost, now, now, id],
    },
  ];
}
