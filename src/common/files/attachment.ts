/** A stored file as the attachment list and the viewer need it, whichever table holds its row. */

export interface Attachment {
  id: string;
  fileName: string;
  fileType?: string | null;
  /** In bytes. */
  fileSize?: number | null;
  uploadedAt?: string | null;
}

export interface AttachmentPreview extends Pick<Attachment, 'fileName' | 'fileType' | 'fileSize'> {
  type: 'image' | 'pdf';
  /** The whole file as a base64 data URL. */
  data: string;
}

/** Null for a file that can only be downloaded. */
export function previewTypeOf({ fileType }: Pick<Attachment, 'fileType'>): AttachmentPreview['type'] | null {
  const type = fileType?.toLowerCase() ?? '';
  if (type.startsWith('image/')) return 'image';
  return type === 'application/pdf' ? 'pdf' : null;
}
