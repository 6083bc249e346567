/** Stores a photo for a maintenance order. The request or the message that carries the result records it. */
import { ActionError } from '@/common/async/action-error';
import { reducirImagen } from '@/common/files/reduce-image';
import { signAndUpload } from '@/common/files/sign-and-upload';
import { TIPOS_DE_FOTO_ADMITIDOS } from '@/common/rules/orders/message-limits';
import { isOneOf } from '@/common/text/codes';
import { validarFotoDeEquipo } from '../../equipment/equipment-photo';
import { type FotoSubida, maintenancePortalApi } from '../../maintenance-portal';

/**
 * The order may not exist yet. A failure is certain, and safe to repeat: a photo that no record names is never shown.
 */
export async function subirFotoDeOrden(orderId: string, file: File): Promise<FotoSubida> {
  // The size counts as it is sent: a telephone's picture is far above the limit before.
  const reduced = isOneOf(TIPOS_DE_FOTO_ADMITIDOS, file.type) ? await reducirImagen(file) : file;
  const photo = new File([reduced], file.name, { type: reduced.type || file.type });
  const refusal = validarFotoDeEquipo(photo);
  if (refusal) throw new ActionError(refusal);
  const stored = await signAndUpload({
    file: photo,
    sign: (type) => maintenancePortalApi.urlDeSubida(orderId, type),
    failure: 'No se pudo subir la foto. Revisa tu conexión.',
  });
  if (!stored.success) throw new ActionError(stored.error.message || 'No se pudo subir la foto', stored.error.code);
  return { r2Key: stored.data.r2Key, mimeType: stored.data.mimeType };
}
