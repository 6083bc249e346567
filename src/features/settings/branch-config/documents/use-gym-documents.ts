/** The active version of each of the gym's legal documents: read live, replaced and deleted by the server. */
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { getPresignedDownloadUrl } from '@/common/files/presigned-image';
import { sha256Of, signAndUpload } from '@/common/files/sign-and-upload';
import { openExternal } from '@/common/links/outside-links';
import { useRecord } from '@/common/replica/use-rows';
import { notSentResult } from '@/common/server/server-error';
import { useServerAction } from '@/common/server/use-server-action';
import type { GymDocumentType } from '@main/powersync/tables/enums';
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import type { GymDocument } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { gymDocumentsService } from './gym-documents-service';

const GYM_DOCUMENTS_QUERY_KEY = ['gym-documents'];

/**
 * More than one row can match, for instance while the retirement of an older version has not
 * synced yet, so the latest upload wins. It sorts by instant and not by text, because the stored
 * times come in more than one format.
 */
const ACTIVE_SQL = `SELECT * FROM "GYM_DOCUMENTS"
  WHERE gym_id = ? AND document_type = ? AND is_active = 1 AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('uploaded_at')} DESC LIMIT 1`;

/**
 * The key holds the gym and the type, so the four cards do not share one result. The values must
 * stay in the order of the two placeholders in ACTIVE_SQL.
 */
export const useActiveGymDocumentQuery = (gymId: string, type: GymDocumentType) =>
  useRecord<GymDocument>([...GYM_DOCUMENTS_QUERY_KEY, 'active', gymId || 'none', type], ACTIVE_SQL, [gymId, type], {
    transform: (row) => recordOf(gymDocuments, row),
  });

interface DocumentUpload {
  gymId: string;
  documentType: GymDocumentType;
  file: File;
}

const UPLOAD_FAILED = 'Error al subir el documento';

/**
 * Three steps in a fixed order: store the file, hash it, register it. The row comes last because
 * it needs the key from storage, and because the previous version must stay in force until the new
 * file is really there.
 */
async function uploadDocument({ gymId, documentType, file }: DocumentUpload) {
  const stored = await signAndUpload({
    file,
    sign: (mimeType) => gymDocumentsService.requestPresignedUrl({ gymId, mimeType }),
    failure: 'No se pudo subir el documento. Revisa tu conexión.',
  });
  // Without its row a stored file changes nothing, so this failure is never uncertain.
  if (!stored.success) return notSentResult(stored.error.message);
  // The type registered is the one the file was stored with, as signAndUpload reports it.
  const { r2Key, publicUrl, mimeType } = stored.data;
  // A failed hash does not stop the upload; the document is then registered without one.
  const fileHash = await sha256Of(file).catch(() => undefined);
  const described = { fileName: file.name, fileSize: file.size, mimeType, fileHash };
  return gymDocumentsService.create({ gymId, documentType, ...described, r2Key, publicUrl, isActive: true });
}

/**
 * Only the registration can fail with an unknown outcome, when its answer is lost; mayHaveHappened
 * words that case. A failure before it arrives through notSentResult.
 */
export const useUploadGymDocumentMutation = () =>
  useServerAction({
    send: uploadDocument,
    failure: UPLOAD_FAILED,
    mayHaveHappened: 'el documento sí se haya guardado',
  });

export const useDeleteGymDocumentMutation = () =>
  useServerAction({
    send: (id: string) => gymDocumentsService.softDelete(id),
    failure: 'Error al eliminar el documento',
    mayHaveHappened: 'el documento sí se haya eliminado',
  });

/** One of each for the four cards, so that all of them wait while one is at work. */
export interface DocumentActions {
  /**
   * Both types are taken from the hooks, so a change in what useServerAction returns reaches the
   * cards without an edit here.
   */
  upload: ReturnType<typeof useUploadGymDocumentMutation>;
  deletion: ReturnType<typeof useDeleteGymDocumentMutation>;
}

/** Opens a stored document in the system's browser. */
export const useOpenGymDocument = () =>
  useAction(async (r2Key: string) => {
    // Asked for at each opening and not kept, since a presigned address expires.
    const address = await getPresignedDownloadUrl(r2Key);
    // No address becomes an error with a text for the user, so the click does not end in silence.
    if (!address) throw new ActionError('No se pudo abrir el documento. Intenta de nuevo.');
    openExternal(address, 'Abrir el documento');
  });
