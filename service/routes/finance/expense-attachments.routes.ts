/** The files of an expense. The bytes go straight to the storage; these routes sign its addresses and keep the records. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { expenseAttachments, expenses } from '@main/powersync/tables/cash.tables';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { createRow, deleteRow, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';

const KEY_PREFIX = 'expense-attachments/';

const fileType = z.enum([
  'application/pdf',
  'image/jpeg',
  'image/png',
  'image/webp',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/vnd.ms-excel',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
]);

/**
 * Strict, so an unknown property is refused. An empty file is allowed and the largest is 10 * 1024
 * * 1024 = 10,485,760 bytes, that size included. The hash must be 64 lowercase hex digits;
 * uppercase ones fail the pattern.
 */
const newAttachment = z.strictObject({
  expenseId: z.uuid(),
  fileName: z.string().min(1).max(255),
  fileType,
  fileSize: z
    .int()
    .min(0)
    .max(10 * 1024 * 1024),
  fileUrl: z.url(),
  r2Key: z.string().startsWith(KEY_PREFIX),
  fileHash: z.string().regex(/^[\da-f]{64}$/),
  description: z.string().optional(),
});

/** The record keeps only this address, so the object's key is its path. It opens nothing without a signature. */
const publicUrlOf = ({ storageAddress }: Call, key: string) => `${storageAddress}/${key}`;

export default [
  route('POST /expense-attachments/presigned-upload-url', 'expenses:create', (call) => {
    readBody(call.body, z.strictObject({ mimeType: fileType }));
    // The server picks the key, so two uploads of the same file name don't overwrite each other.
    const r2Key = KEY_PREFIX + randomUUID();
    const uploadUrl = call.storageAddress + call.objects.pathFor('PUT', call.session.gymId, r2Key);
    return { uploadUrl, publicUrl: publicUrlOf(call, r2Key), r2Key };
  }),
  route('POST /expense-attachments', 'expenses:create', (call) => {
    const given = readBody(call.body, newAttachment);
    requireOwn(call, expenses, given.expenseId);
    // The download route gets its key from the stored address, not from r2Key. Without this
    // comparison, a record could name one object here and have another signed later.
    if (given.fileUrl !== publicUrlOf(call, given.r2Key))
      throw new Refusal(400, ['fileUrl must be the address of r2Key']);
    // The record comes after the bytes: while the upload is absent or partial, the sizes differ
    // and no row is created.
    if (call.objects.sizeOf(call.session.gymId, given.r2Key) !== given.fileSize)
      throw new Refusal(400, 'El archivo no llegó completo. Súbelo de nuevo.');
    return createRow(call, expenseAttachments, {
      id: randomUUID(),
      expense_id: given.expenseId,
      file_name: given.fileName,
      file_type: given.fileType,
      file_size: given.fileSize,
      file_url: given.fileUrl,
      file_hash: given.fileHash,
      description: given.description ?? null,
      uploaded_by: call.session.userId,
    }).record;
  }),
  route('GET /expense-attachments/:id/download-url', 'expenses:read', (call) => {
    const { file_url } = requireOwn(call, expenseAttachments, call.params.id!);
    // Turns publicUrlOf around: the path "/expense-attachments/<uuid>" without its first slash is
    // the key again. This holds only while the storage address has no path of its own.
    const key = new URL(String(file_url)).pathname.slice(1);
    return { url: call.storageAddress + call.objects.pathFor('GET', call.session.gymId, key) };
  }),
  route('DELETE /expense-attachments/:id', 'expenses:delete', (call) =>
    deleteRow(call, expenseAttachments, call.params.id!),
  ),
];
