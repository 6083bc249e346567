/** Stores a photo or PDF of an order. The message, payment or receipt that carries the result records it. */
import { ActionError } from '@/common/async/action-error';
import { MEGABYTE } from '@/common/files/file-checks';
import { reducirImagen } from '@/common/files/reduce-image';
import { signAndUpload } from '@/common/files/sign-and-upload';
import { type AdjuntoSubido, pedidosRemoteService, type TipoDeAdjunto } from './orders-client';

const TIPOS_DE_ADJUNTO: readonly string[] = ['image/jpeg', 'image/png', 'image/webp', 'image/avif', 'application/pdf'];
/** Of the file as it is sent, so after a photo was reduced. */
const MAX_BYTES_DE_ADJUNTO = 10 * MEGABYTE;

/** A failure is certain, and safe to repeat: without its record an uploaded file is never shown. */
export async function subirAdjuntoDelPedido(orderId: string, file: File, kind?: TipoDeAdjunto): Promise<AdjuntoSubido> {
  const isPdf = file.type === 'application/pdf';
  if (!isPdf && !file.type.startsWith('image/')) throw new ActionError('Sólo se pueden adjuntar fotos o PDF.');
  const reduced = isPdf ? file : await reducirImagen(file);
  const mimeType = reduced.type || file.type;
  if (!TIPOS_DE_ADJUNTO.includes(mimeType)) throw new ActionError('Formato no admitido. Usa JPG, PNG, WebP o PDF.');
  if (reduced.size > MAX_BYTES_DE_ADJUNTO) throw new ActionError('El archivo supera los 10 MB.');
  const stored = await signAndUpload({
    file: reduced,
    sign: (type) => pedidosRemoteService.urlDeSubida(orderId, { mimeType: type }),
  });
  if (!stored.success)
    throw new ActionError(stored.error.message || 'No se pudo preparar la subida del archivo', stored.error.code);
  return { r2Key: stored.data.r2Key, mimeType: stored.data.mimeType, ...(kind && { kind }) };
}
