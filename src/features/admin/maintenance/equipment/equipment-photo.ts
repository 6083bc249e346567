/** A machine's one photo: checked, uploaded, and kept on its record by the object's key. */
import { messageForUser } from '@/common/async/action-error';
import { fileRefusal, type FileRules, MEGABYTE } from '@/common/files/file-checks';
import { getPresignedDownloadUrl } from '@/common/files/presigned-image';
import { signAndUpload } from '@/common/files/sign-and-upload';
import { TIPOS_DE_FOTO_ADMITIDOS } from '@/common/rules/orders/message-limits';
import { restCall } from '@/common/server/rest-calls';
import { ErrorDelServidor } from '@/common/server/server-error';
import { isOnline } from '@/common/server/use-online-only-action';
import { createApiClient } from '@/common/session/session';
import { isOneOf } from '@/common/text/codes';

const MAX_BYTES_FOTO_EQUIPO = 5 * MEGABYTE;

/** The texts name no AVIF, which few people know. */
const RULES: FileRules = {
  accept: TIPOS_DE_FOTO_ADMITIDOS,
  maxBytes: MAX_BYTES_FOTO_EQUIPO,
  wrongType: 'Formato no admitido. Usa JPG, PNG o WebP.',
  tooLarge: 'La imagen supera los 5 MB.',
};

/** Why the file is refused; null when it passes. */
export const validarFotoDeEquipo = (file: File): string | null =>
  isOneOf(TIPOS_DE_FOTO_ADMITIDOS, file.type) ? fileRefusal(file, RULES) : RULES.wrongType!;

export interface FotoDeEquipo {
  photoR2Key: string | null;
  photoMimeType: string | null;
}

const equipment = createApiClient('/equipment');

export const equipmentPhotoService = {
  requestUploadUrl: (mimeType: string) =>
    restCall<{ uploadUrl: string; r2Key: string } | null>(
      equipment,
      'post',
      '/photo-upload-url',
      { mimeType },
      'No se pudo preparar la subida de la foto',
    ),
  resolveDisplayUrl: getPresignedDownloadUrl,
  /** A failure is certain, and safe to repeat: a photo that no record names is never shown. */
  async uploadPhoto(file: File): Promise<{ r2Key: string; mimeType: string }> {
    const failure = 'No se pudo subir la foto';
    const stored = await signAndUpload({ file, sign: equipmentPhotoService.requestUploadUrl, failure });
    if (!stored.success) throw new ErrorDelServidor(stored.error.message || failure, { code: stored.error.code });
    return { r2Key: stored.data.r2Key, mimeType: stored.data.mimeType };
  },
};

export type CambioDeFoto = { kind: 'keep' } | { kind: 'remove' } | { kind: 'replace'; file: File };

/** What to write on the record. The machine is saved in any case; `warning` says that its photo wasn't. */
export async function resolverCambioDeFoto(
  change: CambioDeFoto,
): Promise<{ patch: Partial<FotoDeEquipo>; warning: string | null }> {
  if (change.kind === 'keep') return { patch: {}, warning: null };
  if (change.kind === 'remove') return { patch: { photoR2Key: null, photoMimeType: null }, warning: null };
  const addLater = 'Agrégala desde la ficha del equipo.';
  if (!isOnline()) return { patch: {}, warning: `No hay conexión. ${addLater}` };
  try {
    const { r2Key, mimeType } = await equipmentPhotoService.uploadPhoto(change.file);
    return { patch: { photoR2Key: r2Key, photoMimeType: mimeType }, warning: null };
  } catch (error) {
    const reason = messageForUser(error, 'No se pudo subir la foto').replace(/\.$/, '');
    return { patch: {}, warning: `${reason}. ${addLater}` };
  }
}
