/** Rows that travel inside the request of the row they belong to, when both are inserted in one transaction. */
import type { UploadOp } from './upload-contract';

interface ParentLink {
  parent: string;
  /** Of the child; holds the parent's id. */
  column: string;
}

/** These have no request of their own. */
export const INLINE_CHILD_PARENT: Readonly<Record<string, ParentLink>> = {
  sale_details: { parent: 'sales', column: 'sale_id' },
  inventory_count_lines: { parent: 'inventory_counts', column: 'count_id' },
};

/** Whether the insert of the row's own parent carries this change. */
export function travelsWithParent(
  { table, id }: UploadOp,
  ops: readonly UploadOp[],
  { parent, column }: ParentLink,
): boolean {
  const insert = ops.find((one) => one.op === 'PUT' && one.table === table && one.id === id);
  const parentId = insert?.opData?.[column];
  return ops.some((one) => one.op === 'PUT' && one.table === parent && one.id === parentId);
}

/**
 * The rows that the transaction gives a parent, as they stand at its end. They come from the queued changes and not from
 * the replica, which moves on: a retry has to send the very same body.
 */
export function insertedRows(
  ops: readonly UploadOp[],
  table: string,
  column: string,
  parentId: string,
): Record<string, unknown>[] {
  const rows = new Map<string, Record<string, unknown>>();
  for (const { table: changed, op, id, opData } of ops) {
    if (changed !== table) continue;
    if (op === 'PUT') rows.set(id, { id, ...opData });
    else if (op === 'DELETE') rows.delete(id);
    else Object.assign(rows.get(id) ?? {}, opData);
  }
  return [...rows.values()].filter((row) => row[column] === parentId && !row.deleted_at);
}
