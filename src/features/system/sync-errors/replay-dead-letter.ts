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
import { placeholders } from '@/common/text/sql-lists';
import { okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement } from '@main/bridge/types/db.types';
import { tableByName } from '@main/powersync/tables/replica-schema';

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

const quoted = (name: string) => `"${name}"`;

const columnsOf = ({ opData }: DeadLetterOp) => Object.entries(opData ?? {}).filter(([column]) => column !== 'id');

function replayStatement(operation: DeadLetterOp): SqlStatement | [] {
  const { table, op, id } = operation;
  if (op === 'DELETE') return { sql: `DELETE FROM ${quoted(table)} WHERE id = ?`, params: [id] };
  const written = columnsOf(operation);
  const params = [...written.map(([, value]) => value ?? null), id];
  if (op === 'PUT') {
    const columns = [...written.map(([column]) => quoted(column)), 'id'];
    const places = placeholders(columns);
    return { sql: `INSERT OR REPLACE INTO ${quoted(table)} (${columns.join(', ')}) VALUES (${places})`, params };
  }
  if (written.length === 0) return [];
  const assignments = written.map(([column]) => `${quoted(column)} = ?`).join(', ');
  return { sql: `UPDATE ${quoted(table)} SET ${assignments} WHERE id = ?`, params };
}

function checkNames(ops: readonly DeadLetterOp[]): void {
  for (const operation of ops)
    [operation.table, ...columnsOf(operation).map(([column]) => column)].forEach(safeSqlIdentifier);
}

/**
 * Another version of the program may have written the change. As in the ordinary upload, tables and columns that this
 * one doesn't have, or leaves to the server, stay behind.
 */
function inThisVersion(operation: DeadLetterOp): DeadLetterOp | [] {
  const columns = tableByName(operation.table)?.columns;
  if (!columns) return [];
  const written = columnsOf(operation).filter(([name]) => columns[name] && columns[name].serverOwned !== true);
  return { ...operation, opData: Object.fromEntries(written) };
}

const isChange = (operation: DeadLetterOp) =>
  operation.op !== 'PATCH' || !isSyncBookkeepingOnly(Object.fromEntries(columnsOf(operation)));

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
  const columns = tableByName(table)?.columns;
  return Object.fromEntries(
    Object.entries(written).filter(([name, value]) => !isSameStoredValue(columns?.[name]?.format, row[name], value)),
  );
}

interface Replay {
  /** What went before the refused operation has already reached the server. */
  accepted: DeadLetterOp[];
  unsent: DeadLetterOp[];
}

/** An update that changes nothing, or whose row is gone, uploads nothing: marked as sent, its data would be lost. */
function whyNothingToSend({ accepted, unsent }: Replay, rows: Map<string, SqlRow>): string | null {
  for (const [index, operation] of [...accepted, ...unsent].entries()) {
    const key = keyOf(operation);
    const row = rows.get(key);
    const written = Object.fromEntries(columnsOf(operation));
    if (index >= accepted.length && operation.op !== 'PUT' && isChange(operation)) {
      if (!row) return 'El registro ya no está en esta computadora';
      const changed = changedColumns(operation.table, row, written);
      if (operation.op === 'PATCH' && isSyncBookkeepingOnly(changed)) return 'Esta computadora ya muestra esos datos';
    }
    if (operation.op === 'DELETE') rows.delete(key);
    else if (row || operation.op === 'PUT') rows.set(key, { ...(operation.op === 'PATCH' && row), ...written });
  }
  return null;
}

function replayOf({ opsJson, tableName, opType, rowId }: DeadLetter): ResultEnvelope<Replay> {
  try {
    const ops = parseDeadLetterOps(opsJson);
    checkNames(ops);
    const isRefused = ({ table, op, id }: DeadLetterOp) => table === tableName && op === opType && id === rowId;
    const refusedAt = Math.max(0, ops.findLastIndex(isRefused));
    const accepted = ops.slice(0, refusedAt).flatMap(inThisVersion);
    const unsent = ops.slice(refusedAt).flatMap(inThisVersion);
    if (unsent.some(isChange)) return okResult({ accepted, unsent });
    return refusedResult(
      ops.some(isChange)
        ? 'Esta versión de Nubo Desk no tiene esos datos: no hay nada que enviar. Si son de una versión más nueva, actualiza y reintenta; si no, descarta el cambio.'
        : 'La transacción no contiene operaciones reproducibles',
    );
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
  const ops = [...replay.data.accepted, ...replay.data.unsent];
  const why = whyNothingToSend(replay.data, await readRows(ops));
  if (why)
    return refusedResult(
      `${why}: no hay nada que enviar. Si se acaba de rechazar, espera a que sincronice y reintenta; si no, descarta el cambio.`,
    );
  // In the same transaction, so that a change is never sent twice nor counted as sent when it isn't.
  const mark = {
    sql: `UPDATE ${DEAD_LETTER_TABLE} SET status = 'retried', retried_at = ? WHERE id = ?`,
    params: [new Date().toISOString(), letter.id],
  };
  return writeLocally([...ops.flatMap(replayStatement), mark], null, 'Failed to queue the change again');
}

export function discardDeadLetter({ id }: Pick<DeadLetter, 'id'>): Promise<ResultEnvelope<unknown>> {
  const sql = `UPDATE ${DEAD_LETTER_TABLE} SET status = 'discarded', deleted_at = ? WHERE id = ?`;
  return writeLocally([{ sql, params: [new Date().toISOString(), id] }], null, 'Failed to discard the change');
}
