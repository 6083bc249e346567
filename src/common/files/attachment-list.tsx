/** The rows of a record's attachments. Put it in a `DataView`, which shows the loading, empty and failed states. */
import { Download, Eye, File as PlainFile, FileText, Image, Trash2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useGymTimeZone } from '../clock/use-gym-time-zone';
import { formatMoment, parseDateTime } from '../days/date-texts';
import { IconButton } from '../ui/controls/icon-button';
import { type Attachment, previewTypeOf } from './attachment';
import { formatFileSize } from './file-checks';

/** An action that isn't given has no button. */
interface AttachmentListProps<File> {
  attachments: readonly File[];
  /**
   * Giving this is not enough for a button: a row whose type has no preview still goes without
   * one.
   */
  onPreview?: (attachment: File) => void;
  onDownload?: (attachment: File) => void;
  onRemove?: (attachment: File) => void;
  /** The action under way, which no row offers meanwhile. */
  busy?: 'preview' | 'download' | 'remove' | false;
}

/**
 * Any image type gets the picture icon, any other known type the text icon, and a missing or empty
 * type the plain one. A PDF and a spreadsheet therefore look alike.
 */
function iconOf(attachment: Attachment) {
  const Icon = previewTypeOf(attachment) === 'image' ? Image : attachment.fileType ? FileText : PlainFile;
  return <Icon aria-hidden className="size-5 shrink-0 text-secondary" />;
}

/**
 * The type parameter hides the browser's own File here. It lets a feature pass its own richer rows
 * and get the same row type back in the callbacks.
 */
export function AttachmentList<File extends Attachment>({
  attachments,
  onPreview,
  onDownload,
  onRemove,
  busy,
}: AttachmentListProps<File>) {
  const zone = useGymTimeZone();
  return (
    <ul className="divide-y divide-line">
      {attachments.map((attachment) => {
        const { id, fileName, fileSize } = attachment;
        const uploadedAt = parseDateTime(attachment.uploadedAt);
        // A missing size or date leaves a falsy entry, which is filtered out before joining, so no
        // stray separator appears. A size of 0 is left out in the same way.
        const facts = [fileSize && formatFileSize(fileSize), uploadedAt && formatMoment(uploadedAt, zone)];
        // The label carries the file name, so the same action can be told apart from row to row.
        // The busy flag belongs to the list, not to a row, so every row's button for that action
        // shows as loading together.
        const action = (label: string, icon: ReactNode, onClick: (attachment: File) => void, isBusy: boolean) => (
          <IconButton
            icon={icon}
            label={`${label} ${fileName}`}
            title={label}
            isLoading={isBusy}
            onClick={() => onClick(attachment)}
          />
        );
        return (
          <li key={id} className="flex items-center gap-3 py-2">
            {iconOf(attachment)}
            <div className="min-w-0 flex-1">
              <p className="truncate font-medium" title={fileName}>
                {fileName}
              </p>
              <p className="text-sm text-secondary">{facts.filter(Boolean).join(' • ')}</p>
            </div>
            <div className="flex gap-1">
              {onPreview &&
                previewTypeOf(attachment) &&
                action('Ver', <Eye aria-hidden />, onPreview, busy === 'preview')}
              {onDownload && action('Descargar', <Download aria-hidden />, onDownload, busy === 'download')}
              {onRemove && action('Eliminar', <Trash2 aria-hidden />, onRemove, busy === 'remove')}
            </div>
          </li>
        );
      })}
    </ul>
  );
}
