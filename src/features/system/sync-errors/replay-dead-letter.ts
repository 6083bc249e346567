/**
 * Sends a refused change again: its operations are written into the replica anew, from where they are uploaded like any
 * other local change.
 */
import {
  DEAD_LETTER_TABLE,
  parseDeadLetterOps,
  safeSqlIdentifier,
  type DeadLetterOp,
} from '@/common/powersync/dead-letters';
import { isSyncBookkeepingOnly } from '@/common/powersync/request-body';
import { isSameStoredValue } from '@/common/powersync/stored-values';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { writeLocally } from '@/common/replica/write-locally';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import { allTables } from '@main/powersync/tables/replica-schema';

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

const deadLetterReplayStatements = (ops: readonly DeadLetterOp[]): SqlStatement[] => ops.flatMap(replayStatement);

const keyOf = ({ table, id }: { table: string; id: string }) => `${table}/${id}`;

/** The rows that the operations change, by table and id, with their current values. */
async function readRows(ops: readonly DeadLetterOp[]): Promise<Map<string, SqlRow>> {
  const adapter = await getPowerSyncAdapter();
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

function changedColumns(table: string, row: SqlRow, written: SqlRow): SqlRow {
  const columns = allTables.find(({ name }) => name === table)?.columns;
  return Object.fromEntries(
    Object.entries(written).filter(([name, value]) => !isSameStoredValue(columns?.[name]?.format, row[name], value)),
  );
}

/**
 * An update that changes nothing, or whose row is gone, uploads nothing: marked as sent, its data would be lost. What
 * went before the refused operation has already reached the server.
 */
function whyNothingToSend(letter: DeadLetter, ops: readonly DeadLetterOp[], rows: Map<string, SqlRow>): string | null {
  const refusedAt = ops.findLastIndex(
    ({ table, op, id }) => table === letter.tableName && op === letter.opType && id === letter.rowId,
  );
  for (const [index, operation] of ops.entries()) {
    const key = keyOf(operation);
    const row = rows.get(key);
    const written = Object.fromEntries(columnsOf(operation));
    const isBookkeeping = operation.op === 'PATCH' && isSyncBookkeepingOnly(written);
    if (index >= refusedAt && operation.op !== 'PUT' && !isBookkeeping) {
      if (!row) return 'El registro ya no está en esta computadora';
      const changed = changedColumns(operation.table, row, written);
      if (operation.op === 'PATCH' && isSyncBookkeepingOnly(changed)) return 'Esta computadora ya muestra esos datos';
    }
    if (operation.op === 'DELETE') rows.delete(key);
    else if (row || operation.op === 'PUT') rows.set(key, { ...(operation.op === 'PATCH' && row), ...written });
  }
  return null;
}

function replayOf({ opsJson }: DeadLetter): ResultEnvelope<{ ops: DeadLetterOp[]; statements: SqlStatement[] }> {
  try {
    const ops = parseDeadLetterOps(opsJson);
    const statements = deadLetterReplayStatements(ops);
    if (statements.length === 0) return refusedResult('La transacción no contiene operaciones reproducibles');
    return okResult({ ops, statements });
  } catch (error) {
    // The checks throw plain errors in Spanish; the JSON parser's are in English.
    const isCheck = error instanceof Error && error.name === 'Error';
    return refusedResult(isCheck ? error.message : 'ops_json corrupto: no se puede leer');
  }
}

/** After a failure the change is as it was. */
export async function retryDeadLetter(letter: DeadLetter): Promise<ResultEnvelope<unknown>> {
  const replay = replayOf(letter);
  if (!replay.success) return replay;
  const { ops, statements } = replay.data;
  const why = whyNothingToSend(letter, ops, await readRows(ops));
  if (why)
    return refusedResult(
      `${why}: no hay nada que enviar. Si se acaba de rechazar, espera a que sincronice y reintenta; si no, descarta el cambio.`,
    );
  // In the same transaction, so that a change is never sent twice nor counted as sent when it isn't.
  const mark = {
    sql: `UPDATE ${DEAD_LETTER_TABLE} SET status = 'retried', retried_at = ? WHERE id = ?`,
    params: [new Date().toISOString(), letter.id],
  };
  return writeLocally([...statements, mark], null, 'Failed to queue the change again');
}

export function discardDeadLetter({ id }: Pick<DeadLetter, 'id'>): Promise<ResultEnvelope<unknown>> {
  const sql = `UPDATE ${DEAD_LETTER_TABLE} SET status = 'discarded', deleted_at = ? WHERE id = ?`;
  return writeLocally([{ sql, params: [new Date().toISOString(), id] }], null, 'Failed to discard the change');
}
