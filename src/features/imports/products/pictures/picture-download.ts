/** Downloads a picture from the link that somebody wrote into a spreadsheet. */
import { IMAGE_MAX_BYTES, notAnImageText, sniffImageMimeType } from '@/common/rules/net/image-files';
import { apuntaALaRedLocal } from '@/common/rules/net/reserved-hosts';

export class ImagenNoDescargada extends Error {
  override readonly name = 'ImagenNoDescargada';
  /** The site lets no page of another site read its pictures; the desktop program may still get it. */
  readonly porElNavegador: boolean;

  constructor(message: string, porElNavegador = false) {
    super(message);
    this.porElNavegador = porElNavegador;
  }
}

const LIMIT_MS = 15_000;
const TOO_SLOW = 'El sitio tardó demasiado en responder';
const TOO_LARGE = 'La imagen pesa más de 5 MB';

async function descargarImagenEnElNavegador(link: string): Promise<Blob> {
  if (apuntaALaRedLocal(link)) throw new ImagenNoDescargada('El link apunta a una red privada');
  // Covers the body too.
  const signal = AbortSignal.timeout(LIMIT_MS);
  const request = { mode: 'cors', credentials: 'omit', referrerPolicy: 'no-referrer', signal } as const;
  const answer = await fetch(link, request).catch(() => {
    throw signal.aborted
      ? new ImagenNoDescargada(TOO_SLOW)
      : new ImagenNoDescargada(
          'El sitio no deja descargar la imagen desde el navegador: súbela desde el producto o usa la app de escritorio',
          true,
        );
  });
  if (!answer.ok)
    throw new ImagenNoDescargada(
      answer.status === 404 ? 'La imagen ya no existe en ese link' : `El sitio respondió ${answer.status}`,
    );
  if (Number(answer.headers.get('Content-Length')) > IMAGE_MAX_BYTES) throw new ImagenNoDescargada(TOO_LARGE);
  const body = await answer.arrayBuffer().catch(() => {
    throw new ImagenNoDescargada(signal.aborted ? TOO_SLOW : 'Se cortó la descarga de la imagen');
  });
  const bytes = new Uint8Array(body);
  if (bytes.length > IMAGE_MAX_BYTES) throw new ImagenNoDescargada(TOO_LARGE);
  const type = sniffImageMimeType(bytes);
  if (!type) throw new ImagenNoDescargada(notAnImageText(answer.headers.get('Content-Type')));
  return new Blob([bytes], { type });
}

/** The main process reaches sites that refuse a browser, and checks that the link leads to a public one. */
export async function descargarImagen(link: string): Promise<Blob> {
  const download = window.api?.inventory?.downloadProductImage;
  if (!download) return descargarImagenEnElNavegador(link);
  const answer = await download(link);
  if (!answer.success || !answer.data)
    throw new ImagenNoDescargada((!answer.success && answer.error.message) || 'No se pudo descargar la imagen');
  return new Blob([answer.data.bytes], { type: answer.data.mimeType });
}
