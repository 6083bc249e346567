/**
 * Downloads a picture whose link somebody pasted into a spreadsheet. Such a link could lead to the terminals, the router
 * or this computer, so only public sites are asked, and every redirect is checked like the link itself.
 */
import { lookup } from 'node:dns/promises';
import { IMAGE_MAX_BYTES, notAnImageText, sniffImageMimeType } from '@/common/rules/net/image-files';
import { isIpAddress, isLocalName, isReservedAddress } from '@/common/rules/net/reserved-hosts';
import type { DownloadedImage } from '@main/bridge/types/inventory.types';
import { type ImageAnswer, imageRequest, readBodyCapped, RESERVED_ADDRESS_CODE } from './image-request';

/** For the whole download, redirects included. */
const IMAGE_DOWNLOAD_TIMEOUT_MS = 15_000;
const IMAGE_MAX_REDIRECTS = 3;

export type ImageDownload = ({ ok: true } & DownloadedImage) | { ok: false; motivo: string };

export interface ImageDownloadOptions {
  peticion?: typeof imageRequest;
  resolver?: (host: string) => Promise<string[]>;
  tiempoMaximoMs?: number;
}

const downloadFailure = (motivo: string): ImageDownload => ({ ok: false, motivo });

/** Its message is for the user. */
class Refusal extends Error {}

const TOO_SLOW = 'El sitio tardó demasiado en responder';
const TOO_LARGE = 'La imagen pesa más de 5 MB';
const PRIVATE_NETWORK = 'El link apunta a una red privada';

const resolveAllAddresses = async (host: string): Promise<string[]> =>
  (await lookup(host, { all: true })).map(({ address }) => address);

function requirePublicLink({ protocol, username, password, hostname }: URL): void {
  if (protocol !== 'http:' && protocol !== 'https:') throw new Refusal('El link debe empezar con https://');
  if (username || password) throw new Refusal('El link no puede llevar usuario ni contraseña');
  if (isLocalName(hostname)) throw new Refusal('El link apunta a esta computadora o a la red local');
}

const REFUSED_BY_SITE: Record<number, string> = {
  401: 'El sitio no deja descargar esa imagen',
  403: 'El sitio no deja descargar esa imagen',
  404: 'La imagen ya no existe en ese link',
};

/** The address that a redirect leads to; null for an answer that is none. */
function redirectOf({ status, encabezado }: ImageAnswer, from: URL): URL | null {
  if (status < 300 || status > 399) return null;
  const location = encabezado('location');
  if (!location) throw new Refusal(`El sitio respondió ${status} sin decir a dónde`);
  if (!URL.canParse(location, from.href)) throw new Refusal('El sitio redirigió a un link inválido');
  return new URL(location, from);
}

/** A refused or failed download is a result, never an exception. */
export async function fetchProductImage(link: string, options: ImageDownloadOptions = {}): Promise<ImageDownload> {
  const { peticion = imageRequest, resolver = resolveAllAddresses } = options;
  if (!URL.canParse(link)) return downloadFailure('El link no es válido');

  const download = new AbortController();
  const timeUp = new Promise<never>((_resolve, reject) => {
    download.signal.addEventListener('abort', () => reject(new Refusal(TOO_SLOW)));
  });
  timeUp.catch(() => {});
  const timer = setTimeout(() => download.abort(), options.tiempoMaximoMs ?? IMAGE_DOWNLOAD_TIMEOUT_MS);

  /** Waits no longer than the time limit, and words a failure. */
  const inTime = <T>(step: Promise<T>, reasonOf: (error: { code?: unknown }) => string): Promise<T> =>
    Promise.race([step, timeUp]).catch((error: { code?: unknown }) => {
      throw new Refusal(download.signal.aborted ? TOO_SLOW : reasonOf(error));
    });

  async function requirePublicAddresses({ hostname }: URL): Promise<void> {
    const addresses = isIpAddress(hostname)
      ? [hostname]
      : await inTime(resolver(hostname), () => 'No se encontró el sitio del link');
    if (addresses.length === 0 || addresses.some(isReservedAddress)) throw new Refusal(PRIVATE_NETWORK);
  }

  async function readImage(answer: ImageAnswer): Promise<ImageDownload> {
    const { status, encabezado } = answer;
    if (status < 200 || status > 299) throw new Refusal(REFUSED_BY_SITE[status] ?? `El sitio respondió ${status}`);
    if (Number(encabezado('content-length')) > IMAGE_MAX_BYTES) throw new Refusal(TOO_LARGE);
    const bytes = await inTime(readBodyCapped(answer, IMAGE_MAX_BYTES), () => 'Se cortó la descarga de la imagen');
    if (!bytes) throw new Refusal(TOO_LARGE);
    const mimeType = sniffImageMimeType(bytes);
    if (!mimeType) throw new Refusal(notAnImageText(encabezado('content-type')));
    return { ok: true, bytes, mimeType };
  }

  try {
    let url = new URL(link);
    for (let redirects = 0; redirects <= IMAGE_MAX_REDIRECTS; redirects++) {
      requirePublicLink(url);
      await requirePublicAddresses(url);
      const answer = await inTime(peticion(url, download.signal), ({ code }) =>
        code === RESERVED_ADDRESS_CODE ? PRIVATE_NETWORK : 'No se pudo conectar con el sitio del link',
      );
      try {
        const next = redirectOf(answer, url);
        if (!next) return await readImage(answer);
        url = next;
      } finally {
        answer.cerrar();
      }
    }
    return downloadFailure('El link redirige demasiadas veces');
  } catch (error) {
    if (error instanceof Refusal) return downloadFailure(error.message);
    throw error;
  } finally {
    clearTimeout(timer);
  }
}
