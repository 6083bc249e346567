/** Loads an attachment for `AttachmentPreviewDialog`. Nothing is kept between two previews. */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { type Attachment, type AttachmentPreview, previewTypeOf } from './attachment';

const NOT_LOADED = 'No se pudo cargar el adjunto. Intenta de nuevo.';

/** Null when the server gives no address. */
type SignDownload<File> = (attachment: File) => Promise<string | null>;

/**
 * The load handler's cast holds because `readAsDataURL` leaves a string in `result`. Both
 * listeners are attached before reading starts, and a failed read rejects with the sentence the
 * dialog shows.
 */
const dataUrlOf = (content: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(reader.result as string));
    reader.addEventListener('error', () => reject(new Error(NOT_LOADED)));
    reader.readAsDataURL(content);
  });

/**
 * Returning `never` lets `.catch(notLoaded)` keep the type of the promise it guards. The technical
 * error stays reachable as `cause`.
 */
function notLoaded(cause: unknown): never {
  throw new Error(NOT_LOADED, { cause });
}

async function loadPreview<File extends Attachment>(
  attachment: File,
  sign: SignDownload<File>,
  signal: AbortSignal,
): Promise<AttachmentPreview> {
  const { fileName, fileType, fileSize } = attachment;
  // Decided before signing, so an attachment without a preview type requests no address.
  const type = previewTypeOf(attachment);
  if (!type) throw new Error('Solo imágenes y PDFs se pueden previsualizar');
  const address = await sign(attachment);
  if (!address) throw new Error(NOT_LOADED);
  // `fetch` rejects on a network failure or an abort, but not on an HTTP error status, which is
  // why `ok` is tested separately.
  const answer = await fetch(address, { signal }).catch(notLoaded);
  if (!answer.ok) throw new Error(`No se pudo cargar el archivo (HTTP ${answer.status})`);
  return { type, data: await dataUrlOf(await answer.blob().catch(notLoaded)), fileName, fileType, fileSize };
}

/** Spread `dialog` into `AttachmentPreviewDialog`. */
export function useAttachmentPreview<File extends Attachment>(signDownload: SignDownload<File>) {
  const [attachment, setAttachment] = useState<File | null>(null);
  const { data, error, isFetching } = useQuery({
    queryKey: ['attachment-preview', attachment?.id],
    // The assertion holds because `enabled` keeps the query from running while nothing is chosen.
    queryFn: ({ signal }) => loadPreview(attachment!, signDownload, signal),
    enabled: attachment !== null,
    gcTime: 0,
    staleTime: Infinity,
    retry: false,
    networkMode: 'always',
  });
  return {
    preview: (chosen: File) => setAttachment(chosen),
    dialog: {
      attachment,
      isOpen: attachment !== null,
      // Clearing the choice closes the dialog, disables the query and changes its key, so the
      // closed attachment's data is no longer returned.
      onClose: () => setAttachment(null),
      previewData: data,
      isLoading: isFetching,
      error: error?.message,
    },
  };
}
