/** Registers and deletes the gym's legal documents. The server retires the previous version; the rows come by sync. */
import { requestUploadUrl } from '@/common/files/presigned-upload';
import { StorageCategory } from '@/common/files/storage-category';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import type { GymDocument } from '@main/powersync/tables/row-types';

/**
 * The hash is optional because a document is registered even when its hash could not be computed.
 */
type NewGymDocument = Pick<
  GymDocument,
  'gymId' | 'documentType' | 'fileName' | 'fileSize' | 'mimeType' | 'r2Key' | 'publicUrl' | 'isActive'
> & { fileHash?: string };

const client = createApiClient('/gym-documents');

export const gymDocumentsService = {
  // Comes before create, which needs the r2Key and publicUrl of a file that is already stored.
  requestPresignedUrl: (file: { gymId: string; mimeType: string }) =>
    requestUploadUrl(StorageCategory.GYM_DOCUMENT, file),
  create: (document: NewGymDocument) =>
    restCall<GymDocument>(client, 'post', '', document, 'Failed to create gym document'),
  // Sends a DELETE for the id. The card changes once a synced row carries deleted_at, which the
  // query for the active version filters out.
  softDelete: (id: string) => restDelete(client, gymDocuments, id, 'Failed to delete gym document'),
};
