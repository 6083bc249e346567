/** The first two steps of storing a file. The third, saving its record, is the caller's. */
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { uploadToR2 } from './upload-to-r2';

/** Types that some systems report and the server doesn't know. */
const ATTACHMENT_MIME_ALIASES: Readonly<Record<string, string>> = { 'image/jpg': 'image/jpeg' };

interface FileToUpload<Signed> {
  file: Blob;
  /** Asks the REST API of the file's own resource for an upload address. */
  sign: (mimeType: string) => Promise<ResultEnvelope<Signed | null>>;
  /** Shown when the storage doesn't take the file. */
  failure?: string;
  signal?: AbortSignal;
}

/**
 * Answers what `sign` gave (such as the object's key) and the type that was stored. A failure is certain and safe to
 * repeat: without its record, an uploaded object is never shown.
 */
export async function signAndUpload<Signed extends { uploadUrl: string }>({
  file,
  sign,
  failure = 'No se pudo subir el archivo. Revisa tu conexión.',
  signal,
}: FileToUpload<Signed>): Promise<ResultEnvelope<Signed & { mimeType: string }>> {
  const mimeType = ATTACHMENT_MIME_ALIASES[file.type] ?? file.type;
  const signed = await sign(mimeType);
  if (!signed.success) return signed;
  if (!signed.data?.uploadUrl) return errorResult('INTERNAL_ERROR', failure);
  const stored = await uploadToR2({ uploadUrl: signed.data.uploadUrl, blob: file, mimeType, signal });
  if (stored.success) return okResult({ ...signed.data, mimeType });
  if (stored.error.code === 'PREVIEW_WRITE_BLOCKED') return stored;
  console.warn('[Archivos]', stored.error.message);
  return errorResult(stored.error.code, failure);
}

/** 64 lower-case hexadecimal characters, for the file's record. */
export async function sha256Of(file: Blob): Promise<string> {
  const digest = await crypto.subtle.digest('SHA-256', await file.arrayBuffer());
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
