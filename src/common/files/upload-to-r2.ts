/** Stores a file under the presigned address that the REST API gave for it. */
import { errorMessageOr, errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { isForeignAnswer } from '../async/foreign-answer';
import { blockWriteInPreview } from '../preview/preview-writes';

interface Upload {
  uploadUrl: string;
  blob: Blob;
  mimeType: string;
  signal?: AbortSignal;
}

export async function uploadToR2({ uploadUrl, blob, mimeType, signal }: Upload): Promise<ResultEnvelope<undefined>> {
  const refusal = blockWriteInPreview('upload', 'PUT a R2');
  if (refusal) return errorResult(refusal.code, refusal.message);
  try {
    // The address carries the permission: any further header would break its signature.
    const answer = await fetch(uploadUrl, {
      method: 'PUT',
      body: blob,
      headers: { 'Content-Type': mimeType },
      signal,
    });
    return answer.ok && !isForeignAnswer(answer, await answer.text())
      ? okResult(undefined)
      : errorResult('NETWORK_ERROR', `R2 upload failed with status ${answer.status}`);
  } catch (error) {
    return errorResult('NETWORK_ERROR', errorMessageOr(error, '') || 'R2 upload failed');
  }
}
