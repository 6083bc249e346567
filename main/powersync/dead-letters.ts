/** Keeps queued changes that will never reach the server: `upload_dead_letters` then holds the only copy of their data. */
import type { Transaction } from '@powersync/node';
import type { UploadOp } from '@/common/powersync/upload-contract';

const MESSAGE_MAX = 600;

export interface DeadLetterInput {
  /** The same for the same transaction, so that recording it again after a crash changes nothing. */
  id: string;
  /** The whole transaction. */
  ops: readonly UploadOp[];
  /** The op that was refused; the first one where none was. */
  op?: UploadOp;
  /** HTTP status; 0 where no server was involved. */
  statusCode: number;
  message: string;
  status: 'pending' | 'orphaned';
}

export async function recordDeadLetter(tx: Transaction, letter: DeadLetterInput): Promise<void> {
  const { ops, op = ops[0]! } = letter;
  await tx.execute(
    `INSERT OR IGNORE INTO upload_dead_letters (id, transaction_id, table_name, op_type, row_id, status_code,
       error_message, ops_json, status, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    [
      letter.id,
      String(op.transactionId ?? op.clientId),
      op.table,
      op.op,
      op.id,
      letter.statusCode,
      letter.message.slice(0, MESSAGE_MAX),
      JSON.stringify(ops.map(({ table, op: kind, id, opData }) => ({ table, op: kind, id, opData: opData ?? null }))),
      letter.status,
      new Date().toISOString(),
    ],
  );
}

interface MissingChanges {
  id: string;
  /** ISO; null when unknown. */
  since: string | null;
  /** The damaged replica that may still hold them. */
  file: string;
}

/** Stays until somebody has read that changes of this computer may be lost. */
export async function recordMissingChanges(tx: Transaction, { id, since, file }: MissingChanges): Promise<void> {
  await tx.execute(
    `INSERT OR IGNORE INTO upload_dead_letters (id, status, created_at, error_message) VALUES (?, 'missing', ?, ?)`,
    [id, since, file],
  );
}

/** A row of the sync client's upload queue. */
export interface QueueRow {
  id: number;
  tx_id: number | null;
  data: string;
}

export const READ_QUEUE = 'SELECT id, tx_id, data FROM ps_crud ORDER BY id';

/** The queue as local transactions, oldest first; a row that can't be read is left out and logged. */
export function transactionsOf(queue: Iterable<QueueRow>): UploadOp[][] {
  const transactions = new Map<string, UploadOp[]>();
  for (const { id: clientId, tx_id, data } of queue) {
    try {
      const { type: table, op, id, data: opData } = JSON.parse(data);
      const key = tx_id === null ? `op ${clientId}` : String(tx_id);
      const ops = transactions.get(key) ?? [];
      transactions.set(key, ops);
      ops.push({ table, op, id, opData, transactionId: tx_id ?? undefined, clientId });
    } catch (error) {
      console.error(`[PowerSync] cambio ilegible en la cola (${clientId}):`, error);
    }
  }
  return [...transactions.values()];
}
