/** Pictures from the web: what the desk accepts, whether the main process or the window downloads them. */

/** Exactly this size is accepted. */
export const IMAGE_MAX_BYTES = 5 * 1024 * 1024;

export type ImageMimeType = 'image/jpeg' | 'image/png' | 'image/gif' | 'image/webp';

/** From the first 12 bytes: what a site or a file name declares is often wrong. */
export function sniffImageMimeType(bytes: Uint8Array): ImageMimeType | null {
  const text = String.fromCharCode(...bytes.subarray(0, 12));
  if (text.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (text.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  if (/^GIF8[79]a/.test(text)) return 'image/gif';
  return /^RIFF[^]{4}WEBP/.test(text) ? 'image/webp' : null;
}

/** Why a downloaded file is no picture; `contentType` is what the site declared. */
export const notAnImageText = (contentType: string | null | undefined): string =>
  contentType?.toLowerCase().includes('text/html')
    ? 'El link abre una página, no una imagen: usa «Copiar dirección de imagen»'
    : 'El archivo no es una imagen JPG, PNG, WEBP o GIF';
