/**
 * Whether the server did what was asked of it, told by the row that the sync brings. For answers that hold nothing: a proxy
 * gives such an answer too. Hand the functions to `restCall` or `withKey` as `isDone`.
 */
import type { SqlValue } from '@main/bridge/types/db.types';
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { readRow } from './read-rows';
import { waitForRow } from './wait-for-row';

/** The user waits meanwhile. After that the outcome is uncertain. */
const LIMIT_MS = 10_000;

type Outcome = () => Promise<boolean>;
type Named = Pick<TableDefinition, 'name'>;

const comes = async (condition: string, params: SqlValue[]) =>
  (await waitForRow(`SELECT 1 AS done WHERE ${condition}`, params, LIMIT_MS)) !== null;

export const isDeleted =
  ({ name }: Named, id: string): Outcome =>
  () =>
    comes(`NOT EXISTS (SELECT 1 FROM "${name}" WHERE id = ? AND deleted_at IS NULL)`, [id]);

/** `values`: some columns as the write leaves them; none when it creates the row. */
export const isNow =
  <T extends TableDefinition>(
    { name }: T,
    id: string,
    values: { [C in keyof T['columns'] & string]?: SqlValue } = {},
  ): Outcome =>
  () => {
    const columns = Object.entries<SqlValue>(values as Record<string, SqlValue>);
    const conditions = columns.map(([column]) => ` AND "${column}" IS ?`).join('');
    return comes(`EXISTS (SELECT 1 FROM "${name}" WHERE id = ?${conditions})`, [
      id,
      ...columns.map(([, value]) => value),
    ]);
  };

/** For a write whose effect no single column shows. Call it before the request leaves: it reads how the row is until then. */
export function isChanged({ name }: Named, id: string): Outcome {
  const before = readRow<{ updated_at: string }>(`SELECT updated_at FROM "${name}" WHERE id = ?`, [id]).catch(
    () => null,
  );
  return async () => {
    const row = await before;
    return (
      row !== null &&
      comes(`EXISTS (SELECT 1 FROM "${name}" WHERE id = ? AND updated_at IS NOT ?)`, [id, row.updated_at])
    );
  };
}
