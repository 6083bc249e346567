/** Answers the `inventory` namespace. */
import { errorResult, okResult, validationErrorResult } from '@main/bridge/envelope';
import { fetchProductImage } from '@main/services/image-download/fetch-product-image';
import type { RequestHandlers } from '@main/shell/handle';

const IMAGE_LINK_MAX = 2048;
const IMAGE_DOWNLOAD_FAILED = 'IMAGE_DOWNLOAD_FAILED';

export function registerProductImageDownloadHandler(requests: RequestHandlers, download = fetchProductImage): void {
  requests.handle('inventory:product-image:download', async (_event, link: unknown) => {
    // The window's argument is typed `unknown` and checked here before a download starts: a link
    // of 2048 characters passes, one of 2049 is refused.
    if (typeof link !== 'string' || link === '' || link.length > IMAGE_LINK_MAX)
      return validationErrorResult('El link de la imagen no es válido');
    try {
      const result = await download(link);
      // An expected failure comes back as a value, and its `motivo` goes to the window as the
      // message; an exception is logged in detail, and the window reads a general text.
      if (!result.ok) return errorResult(IMAGE_DOWNLOAD_FAILED, result.motivo);
      return okResult({ bytes: result.bytes, mimeType: result.mimeType });
    } catch (error) {
      console.error('[Inventory] Descarga de imagen:', error);
      return errorResult(IMAGE_DOWNLOAD_FAILED, 'No se pudo descargar la imagen');
    }
  });
}
