/** Columns that say something only together, as a contact's name and phone. */
import type { UploadOp } from './upload-contract';
import { requireOpData, type DispatcherDeps } from './upload-dispatcher';

/**
 * A queued update holds only what changed. Where one column of the group did, the others go with it as this desk has them:
 * two desks that each change one would otherwise make up a contact whom nobody entered.
 */
export async function withWholeGroup(
  op: UploadOp,
  { session, rowsRead }: DispatcherDeps,
  group: readonly string[],
): Promise<UploadOp> {
  const changed = requireOpData(op);
  const isWhole = group.every((column) => column in changed);
  if (isWhole || !group.some((column) => column in changed)) return op;
  const row =
    rowsRead.get(op.clientId) ??
    (await session.getOptional(`SELECT ${group.join(', ')} FROM ${op.table} WHERE id = ?`, [op.id])) ??
    {};
  rowsRead.set(op.clientId, row);
  return { ...op, opData: { ...row, ...changed } };
}
