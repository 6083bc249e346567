/** An expense's files on the server. Their rows come back by sync. */
import type { Attachment } from '@/common/files/attachment';
import { wrapApiResult } from '@/common/rest/api-result';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { expenseAttachments } from '@main/powersync/tables/cash.tables';

export interface ExpenseAttachment extends Attachment {
  expenseId: string;
}

/**
 * `uploadUrl` is where the file is sent; `publicUrl` and `r2Key` are what gets recorded
 * afterwards.
 */
interface PresignedUpload {
  uploadUrl: string;
  publicUrl: string;
  r2Key: string;
}

/**
 * `fileUrl` and `r2Key` come from the signing answer, the size and the hash from the file itself.
 */
interface NewAttachment {
  expenseId: string;
  fileName: string;
  fileType: string;
  fileSize: number;
  fileUrl: string;
  r2Key: string;
  fileHash: string;
}

const client = createApiClient('/expense-attachments');

/**
 * An upload uses `requestPresignedUrl` first and `create` last, with the storing of the file in
 * between.
 */
export const expenseAttachmentsService = {
  requestPresignedUrl: (body: { mimeType: string }) =>
    restCall<PresignedUpload>(client, 'post', '/presigned-upload-url', body, 'Failed to obtain presigned upload URL'),

  /** Null on any failure. */
  requestDownloadUrl: (id: string): Promise<string | null> =>
    wrapApiResult(
      () => client.get<{ url?: string } | null>(`/${id}/download-url`),
      'Failed to obtain download URL',
    ).then((answer) => (answer.success && answer.data?.url) || null),

  // To be called only once the file is stored, because the record points to it.
  create: (body: NewAttachment) =>
    restCall<ExpenseAttachment>(client, 'post', '', body, 'Failed to create expense attachment'),

  // The list leaves out rows that have `deleted_at` set, so a removed file disappears from it once
  // the row says so.
  softDelete: (id: string) => restDelete(client, expenseAttachments, id, 'Failed to delete expense attachment'),
};
