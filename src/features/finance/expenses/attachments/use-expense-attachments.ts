/** An expense's files: the list is read from the replica, everything else needs the server. */
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { sha256Of, signAndUpload } from '@/common/files/sign-and-upload';
import { useRows } from '@/common/replica/use-rows';
import { useServerAction } from '@/common/server/use-server-action';
import { errorResult } from '@main/bridge/envelope';
import { refusalWhileUnsent } from '../public/unsent-changes';
import { type ExpenseAttachment, expenseAttachmentsService as service } from './expense-attachments-service';

/**
 * Newest first, without the files that were removed.
 */
const LIST_SQL = `SELECT * FROM "EXPENSE_ATTACHMENTS" WHERE expense_id = ? AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at')} DESC`;

const NOT_UPLOADED = 'No se pudo subir el archivo. Revisa tu conexión.';

/**
 * Without an id the read is switched off; the empty string only fills the parameter meanwhile.
 */
export const useExpenseAttachments = (expenseId: string | undefined) =>
  useRows<ExpenseAttachment>(['expense-attachments', 'list', expenseId], LIST_SQL, [expenseId ?? ''], {
    enabled: Boolean(expenseId),
  });

/**
 * Checks for unsent changes of the expense, then signs and stores the file, and records it last.
 * Each step runs only if the one before succeeded, and a failure is returned as a result, not
 * thrown.
 */
async function uploadAttachment({ entityId, file }: { entityId: string; file: File }) {
  const refusal = await refusalWhileUnsent(entityId);
  if (refusal) return refusal;
  const stored = await signAndUpload({ file, sign: (mimeType) => service.requestPresignedUrl({ mimeType }) });
  if (!stored.success) {
    const { code, message, status } = stored.error;
    // No record was asked for yet, so the user needn't be told that the file may be there.
    const isRefusal = code === 'PREVIEW_WRITE_BLOCKED' || (status !== undefined && status < 500);
    // A 409 keeps its own message, since the server said why. A 503, or a failure without a status
    // such as a lost connection, becomes NOT_UPLOADED, unless it is PREVIEW_WRITE_BLOCKED.
    return isRefusal ? stored : errorResult('NOT_UPLOADED', message);
  }
  // A failure from here on is returned untouched, because the record may have been made although
  // the answer got lost. The type is the one the upload was signed with, not `file.type`.
  return service.create({
    expenseId: entityId,
    fileName: file.name,
    fileType: stored.data.mimeType,
    fileSize: file.size,
    fileUrl: stored.data.publicUrl,
    r2Key: stored.data.r2Key,
    fileHash: await sha256Of(file),
  });
}

export const useUploadExpenseAttachment = () =>
  useServerAction({
    send: uploadAttachment,
    failure: 'Error al subir el archivo',
    mayHaveHappened: 'el archivo sí se haya guardado',
    // Only a failure before recording gets this text. For the others it gives undefined, which
    // leaves room for the warning that the file may have been saved.
    explain: ({ code }) => (code === 'NOT_UPLOADED' ? NOT_UPLOADED : undefined),
  });

/**
 * A lost connection leaves open whether the file was removed, hence the wording of
 * `mayHaveHappened`.
 */
export const useDeleteExpenseAttachment = () =>
  useServerAction({
    send: (id: string) => service.softDelete(id),
    failure: 'Error al eliminar el archivo',
    mayHaveHappened: 'el archivo sí se haya eliminado',
  });

export const useDownloadExpenseAttachment = () =>
  useAction(async (id: string) => {
    // The address is requested at each click and not kept.
    const address = await service.requestDownloadUrl(id);
    // The service turns every failure into null, so the reason is unknown here and one general
    // message has to do.
    if (!address) throw new ActionError('No se pudo abrir el adjunto. Intenta de nuevo.', 'NETWORK_ERROR');
    // Not `openExternal`: looking at a file is a read, which "Ver como" allows.
    window.open(address, '_blank', 'noopener,noreferrer');
  });
