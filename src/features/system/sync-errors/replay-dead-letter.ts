import {
  DEAD_LETTER_TABLE,
  parseDeadLetterOps,
  safeSqlIdentifier,
  type DeadLetterOp,
} from '@/common/powersync/dead-letters';
import { isSyncBookkeepingOnly } from '@/common/powersync/request-body';
import type { PowerSyncAdapter } from '@/common/replica/adapter';
/**
 * Sends a refused change again: its operations are written into the replica anew, from where they are uploaded like any
 * other local change.
 */
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';

/** A refused upload, as this computer keeps it. */
export interface DeadLetter {
  id: string;
  transactionId: string | null;
  tableName: string;
  opType: string;
  rowId: string;
  statusCode: number;
  errorMessage: string | null;
  opsJson: string;
  status: string;
  createdAt: string;
  retriedAt: string | null;
}

const quoted = (name: string) => `"${safeSqlIdentifier(name)}"`;

const columnsOf = ({ opData }: DeadLetterOp) => Object.entries(opData ?? {}).filter(([column]) => column !== 'id');

function replayStatement(operation: DeadLetterOp): SqlStatement | [] {
  const { table, op, id } = operation;
  if (op === 'DELETE') return { sql: `DELETE FROM ${quoted(table)} WHERE id = ?`, params: [id] };
  const written = columnsOf(operation);
  const params = [...written.map(([, value]) => value ?? null), id];
  if (op === 'PUT') {
    const columns = [...written.map(([column]) => quoted(column)), 'id'];
    const places = columns.map(() => '?').join(', ');
    return { sql: `INSERT OR REPLACE INTO ${quoted(table)} (${columns.join(', ')}) VALUES (${places})`, params };
  }
  if (written.length === 0) return [];
  const assignments = written.map(([column]) => `${quoted(column)} = ?`).join(', ');
  return { sql: `UPDATE ${quoted(table)} SET ${assignments} WHERE id = ?`, params };
}

export const deadLetterReplayStatements = (ops: readonly DeadLetterOp[]): SqlStatement[] =>
  ops.flatMap(replayStatement);

const nothingToSend = (why: string) =>
  new Error(
    `${why}: no hay nada que enviar. Si se acaba de rechazar, espera a que sincronice y reintenta; si no, descarta el cambio.`,
  );

const keyOf = ({ table, id }: { table: string; id: string }) => `${table}/${id}`;

/** The rows that the operations change, by table and id, as they stand now. */
async function readRows(adapter: PowerSyncAdapter, ops: readonly DeadLetterOp[]): Promise<Map<string, SqlRow>> {
  const rows = new Map<string, SqlRow>();
  for (const table of new Set(ops.map((op) => op.table))) {
    const ids = JSON.stringify(ops.flatMap((op) => (op.table === table ? op.id : [])));
    const sql = `SELECT * FROM ${quoted(table)} WHERE id IN (SELECT value FROM json_each(?))`;
    const answer = await adapter.query(sql, [ids]);
    if (!answer.success) throw new Error(answer.error.message);
    for (const row of answer.data) rows.set(keyOf({ table, id: String(row.id) }), row);
  }
  return rows;
}

/**
 * An update that changes nothing, or whose row is gone, uploads nothing: marked as sent, its data would be lost. What
 * went before the refused operation has already reached the server.
 */
async function requireSomethingToSend(adapter: PowerSyncAdapter, letter: DeadLetter, ops: readonly DeadLetterOp[]) {
  const rows = await readRows(adapter, ops);
  const refusedAt = ops.findLastIndex(
    ({ table, op, id }) => table === letter.tableName && op === letter.opType && id === letter.rowId,
  );
  for (const [index, operation] of ops.entries()) {
    const key = keyOf(operation);
    const row = rows.get(key);
    const written = Object.fromEntries(columnsOf(operation));
    const isBookkeeping = operation.op === 'PATCH' && isSyncBookkeepingOnly(written);
    if (index >= refusedAt && operation.op !== 'PUT' && !isBookkeeping) {
      if (!row) throw nothingToSend('El registro ya no está en esta computadora');
      const changed = Object.fromEntries(Object.entries(written).filter(([column, value]) => row[column] !== value));
      if (operation.op === 'PATCH' && isSyncBookkeepingOnly(changed))
        throw nothingToSend('Esta computadora ya muestra esos datos');
    }
    if (operation.op === 'DELETE') rows.delete(key);
    else if (row || operation.op === 'PUT') rows.set(key, { ...(operation.op === 'PATCH' && row), ...written });
  }
}

/** Fails with a reason for the user, and then the change is as it was. */
export async function retryDeadLetter(adapter: PowerSyncAdapter, letter: DeadLetter): Promise<void> {
  const ops = parseDeadLetterOps(letter.opsJson);
  const statements = deadLetterReplayStatements(ops);
  if (statements.length === 0) throw new Error('La transacción no contiene operaciones reproducibles');
  await requireSomethingToSend(adapter, letter, ops);
  // In the same transaction, so that a change is never sent twice nor counted as sent when it isn't.
  const mark = {
    sql: `UPDATE ${DEAD_LETTER_TABLE} SET status = 'retried', retried_at = ? WHERE id = ?`,
    params: [new Date().toISOString(), letter.id],
  };
  const answer = await adapter.executeBatch([...statements, mark]);
  if (!answer.success) throw new Error(answer.error.message || 'No se pudo re-encolar la transacción');
}

export async function discardDeadLetter(adapter: PowerSyncAdapter, { id }: DeadLetter): Promise<void> {
  const answer = await adapter.execute(
    `UPDATE ${DEAD_LETTER_TABLE} SET status = 'discarded', deleted_at = ? WHERE id = ?`,
    [new Date().toISOString(), id],
  );
  if (!answer.success) throw new Error(answer.error.message || 'La escritura local falló');
}
