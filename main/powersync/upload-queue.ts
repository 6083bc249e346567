/** Hands the queued local transactions to the uploader, one at a time. */
import type { PowerSyncDatabase } from '@powersync/node';
import type { UploadTransaction } from '@/common/powersync/upload-contract';
import { recordDeadLetter } from './dead-letters';

/** `replicaId`: the client id of `db`. */
export async function nextUpload(db: PowerSyncDatabase, replicaId: string): Promise<UploadTransaction | null> {
  const transaction = await db.getNextCrudTransaction();
  if (!transaction) return null;
  const crud = transaction.crud.map((entry) => ({
    table: entry.table,
    op: entry.op,
    id: entry.id,
    opData: entry.opData,
    transactionId: entry.transactionId,
    clientId: entry.clientId,
  }));
  // The transaction stays at the head of the queue until `complete` or `drop` has run.
  return {
    crud,
    transactionId: transaction.transactionId,
    complete: () => transaction.complete(),
    async drop({ op, status, message }) {
      // Dropping the same transaction again gives the same id: replica `a` and a first entry 7
      // make `a:7`.
      const id = `${replicaId}:${crud[0]!.clientId}`;
      // Recorded before the transaction leaves the queue: if this write fails, `complete` isn't
      // reached and the changes stay queued.
      await db.writeTransaction((tx) =>
        recordDeadLetter(tx, { id, ops: crud, op, statusCode: status, message, status: 'pending' }),
      );
      await transaction.complete();
    },
  };
}
