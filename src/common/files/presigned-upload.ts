/** Asks where to put a logo or a document of the gym. Other files get their address from their own resource. */
import { restCall } from '../server/rest-calls';
import { createApiClient } from '../session/session';
import type { StorageCategory } from './storage-category';

export interface PresignedUpload {
  uploadUrl: string;
  publicUrl: string;
  r2Key: string;
}

export interface FileToStore {
  gymId: string;
  branchId?: string;
  mimeType: string;
}

const storage = createApiClient('/storage');

export const requestUploadUrl = (kind: StorageCategory, file: FileToStore) =>
  restCall<PresignedUpload>(
    storage,
    'post',
    '/presigned-upload-url',
    { kind, ...file },
    'Failed to obtain presigned upload URL',
  );
