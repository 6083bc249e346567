/** Stores a product's picture: the server gives an address, the file goes there, the product gets the file's key. */
import { uploadToR2 } from '@/common/files/upload-to-r2';
import { waitForCreation } from '@/common/replica/wait-for-uploads';
import type { IdempotencyKey } from '@/common/rest/api-client';
import { notSentResult } from '@/common/server/server-error';
import type { FailureEnvelope } from '@main/bridge/envelope';
import { products } from '@main/powersync/tables/products.tables';
import { productsRemoteService } from './products-remote-service';

/** Types that some systems report and the server doesn't know. */
const IMAGE_MIME_ALIASES: Readonly<Record<string, string>> = { 'image/jpg': 'image/jpeg', 'image/pjpeg': 'image/jpeg' };

export class ErrorDeSubidaDeImagen extends Error {
  override readonly name = 'ErrorDeSubidaDeImagen';
  /** Only of the first step, so that an import knows from a 403 that the other pictures would be refused too. */
  readonly status?: number;
  /** For a server action. Until the last step nothing has happened to the product, so the failure is certain. */
  readonly answer: FailureEnvelope;

  constructor(message: string, answer: FailureEnvelope, status?: number) {
    super(message);
    this.answer = answer;
    this.status = status;
  }
}

/** Resolves to the server's answer, or throws an `ErrorDeSubidaDeImagen`. */
export async function uploadProductImage(productId: string, file: Blob, key?: IdempotencyKey): Promise<unknown> {
  const mimeType = IMAGE_MIME_ALIASES[file.type] ?? file.type;
  const ticket = await productsRemoteService.requestImageUploadUrl(mimeType);
  if (!ticket.success) {
    const { message, status } = ticket.error;
    throw new ErrorDeSubidaDeImagen(message, notSentResult(message), status);
  }

  const { uploadUrl, r2Key } = ticket.data;
  const stored = await uploadToR2({ uploadUrl, blob: file, mimeType });
  if (!stored.success) {
    const { code, message } = stored.error;
    const isRefusedHere = code === 'PREVIEW_WRITE_BLOCKED';
    const reason = isRefusedHere ? message : 'No se pudo subir la foto. Revisa tu conexión.';
    throw new ErrorDeSubidaDeImagen(message, notSentResult(reason));
  }

  if (!(await waitForCreation(products.name, productId))) {
    const reason = 'El producto todavía no llega al servidor';
    throw new ErrorDeSubidaDeImagen(reason, notSentResult(reason));
  }

  const attached = await productsRemoteService.setImageUrl(productId, r2Key, key);
  if (!attached.success) throw new ErrorDeSubidaDeImagen(attached.error.message, attached);
  return attached.data;
}
