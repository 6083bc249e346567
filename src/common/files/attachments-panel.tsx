/** A card with a record's files: upload, preview, open and remove. The feature supplies the list and the server actions. */
import { File as FileIcon } from 'lucide-react';
import { useState } from 'react';
import type { Read } from '../async/read';
import type { Action } from '../async/use-action';
import { countOf } from '../text/counts';
import { Badge } from '../ui/display/badge';
import { Card, CardContent, CardHeader, CardTitle } from '../ui/display/card';
import { DataView } from '../ui/feedback/data-view';
import { LoadingSpinner } from '../ui/feedback/loading-spinner';
import { toast } from '../ui/feedback/toast';
import { withCloseWarning } from '../ui/hooks/use-close-warning';
import { ConfirmDialog } from '../ui/overlays/confirm-dialog';
import type { Attachment } from './attachment';
import { AttachmentList } from './attachment-list';
import { AttachmentPreviewDialog } from './attachment-preview-dialog';
import { formatFileSize, MEGABYTE } from './file-checks';
import { FilePicker } from './file-picker';
import { useAttachmentPreview } from './use-attachment-preview';

/**
 * The texts and limits used where a feature sets nothing else. Preview is off by default, so the
 * list gets no preview handler until a feature enables it.
 */
const DEFAULT_CONFIG = {
  title: 'Archivos Adjuntos',
  maxFileSize: 10 * MEGABYTE,
  allowedFileTypes: [
    'application/pdf',
    'image/jpeg',
    'image/jpg',
    'image/png',
    'image/webp',
    'application/msword',
    'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    'application/vnd.ms-excel',
    'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ],
  showFileCount: true,
  enablePreview: false,
  uploadAreaText: 'Arrastra archivos aquí o haz clic para seleccionar',
  uploadDescriptionText: 'PDF, imágenes, documentos de Office',
  emptyStateText: 'No hay archivos adjuntos',
  emptyStateDescription: 'Arrastra archivos o haz clic arriba para subir',
  deleteConfirmTitle: 'Confirmar Eliminación',
  deleteConfirmDescription: '¿Estás seguro de que deseas eliminar el archivo',
  cancelButtonText: 'Cancelar',
  deleteButtonText: 'Eliminar',
  deletingButtonText: 'Eliminando...',
};

/**
 * Derived from the defaults, so a new setting needs a default value, and its type follows from
 * that value.
 */
type AttachmentsPanelConfig = typeof DEFAULT_CONFIG;

interface AttachmentsPanelProps {
  /**
   * Goes along with uploads only; removing and opening identify the file by its own id.
   */
  entityId: string;
  attachments: Read<Attachment[]>;
  upload: Action<{ entityId: string; file: File }, unknown>;
  /** These two take the attachment's id. */
  remove: Action<string, unknown>;
  download: Action<string, unknown>;
  /** A signed address for the preview; null when the server gives none. */
  signDownload: (attachment: Attachment) => Promise<string | null>;
  /**
   * Merged one level deep: a given allowedFileTypes replaces the whole default list and doesn't
   * extend it.
   */
  config?: Partial<AttachmentsPanelConfig>;
  /**
   * When false, the picker disappears, and so does the empty state's hint to upload something.
   */
  canUpload?: boolean;
  /**
   * When false, the list gets no removal handler and therefore draws no button for it.
   */
  canDelete?: boolean;
}

/**
 * Builds a rejection handler that shows the error's own message. The fallback appears when the
 * message is empty or the thrown value isn't an Error.
 */
const showFailure = (fallback: string) => (error: unknown) =>
  void toast.error((error instanceof Error && error.message) || fallback);

export function AttachmentsPanel(props: AttachmentsPanelProps) {
  const { entityId, attachments, upload, remove, download, canUpload = true, canDelete = true } = props;
  const config = { ...DEFAULT_CONFIG, ...props.config };
  // Supplies the list's preview handler and the dialog's props. The download button is added by
  // the panel, which may assume an attachment there because the dialog renders nothing without
  // one.
  const viewer = useAttachmentPreview(props.signDownload);
  // The file outlasts the question, so that its name stays while the dialog fades out.
  const [removal, setRemoval] = useState<{ attachment: Attachment; isAsking: boolean }>();
  // Changes only the flag and works from the current state, so the attachment survives; with no
  // removal yet, it stays undefined.
  const stopAsking = () => setRemoval((current) => current && { ...current, isAsking: false });
  // Undefined until the list has data, which keeps the badge away. An empty list counts as 0 and
  // does show it.
  const count = attachments.data?.length;

  // The close warning wraps the upload itself, not the notices after it. The rejection is handled
  // here, so the picker's callback can drop the promise.
  const send = (file: File) =>
    withCloseWarning(upload.mutateAsync({ entityId, file })).then(
      () => toast.success(`Archivo "${file.name}" subido exitosamente`),
      showFailure('Error al subir el archivo'),
    );

  // Serves both the list and the preview dialog. A failure ends in a notice, so no caller has to
  // handle it.
  const open = ({ id }: Attachment) => void download.mutateAsync(id).catch(showFailure('Error al abrir el archivo'));

  // The question closes only in the success branch. After a failure it stays open with the same
  // file, and the user can try again or cancel.
  const confirmRemoval = ({ id, fileName }: Attachment) =>
    remove.mutateAsync(id).then(() => {
      // The two presses of a double click share one removal, and with this id one notice.
      toast.success(`Archivo "${fileName}" eliminado`, { id: `attachment-removed-${id}` });
      stopAsking();
    }, showFailure('Error al eliminar el archivo'));

  // The confirmation is mounted from the first removal request on and is then opened and closed
  // through isAsking. While a removal is pending, requests to close it are ignored, so it can't
  // vanish before the outcome is known.
  return (
    <Card>
      <CardHeader>
        <CardTitle>{config.title}</CardTitle>
        {config.showFileCount && count !== undefined && <Badge>{countOf(count, 'archivo', 'archivos')}</Badge>}
      </CardHeader>
      <CardContent className="gap-2">
        {canUpload && (
          <FilePicker
            rules={{ accept: config.allowedFileTypes, maxBytes: config.maxFileSize }}
            text={config.uploadAreaText}
            hint={`${config.uploadDescriptionText} (máx. ${formatFileSize(config.maxFileSize)})`}
            busyText={upload.isPending && 'Subiendo archivo...'}
            onFile={(file) => void send(file)}
            onRefused={(why) => toast.error(why)}
          />
        )}
        <DataView
          read={attachments}
          what="los archivos adjuntos"
          loading={<LoadingSpinner text="Cargando archivos..." />}
          empty={{
            icon: <FileIcon aria-hidden />,
            title: config.emptyStateText,
            description: canUpload ? config.emptyStateDescription : undefined,
          }}
        >
          {(list) => (
            <AttachmentList
              attachments={list}
              onPreview={config.enablePreview ? viewer.preview : undefined}
              onDownload={open}
              onRemove={canDelete ? (attachment) => setRemoval({ attachment, isAsking: true }) : undefined}
              busy={download.isPending && 'download'}
            />
          )}
        </DataView>
      </CardContent>
      <AttachmentPreviewDialog {...viewer.dialog} onDownload={() => open(viewer.dialog.attachment!)} />
      {removal && (
        <ConfirmDialog
          open={removal.isAsking}
          onOpenChange={() => remove.isPending || stopAsking()}
          title={config.deleteConfirmTitle}
          description={
            <>
              {config.deleteConfirmDescription}{' '}
              <strong className="font-medium wrap-anywhere text-main">{removal.attachment.fileName}</strong>? Esta
              acción no se puede deshacer.
            </>
          }
          variant="danger"
          cancelLabel={config.cancelButtonText}
          actionLabel={remove.isPending ? config.deletingButtonText : config.deleteButtonText}
          isLoading={remove.isPending}
          onConfirm={(event) => {
            // The press's default action is stopped because closing is left to confirmRemoval,
            // which does it after the removal has succeeded.
            event.preventDefault();
            void confirmRemoval(removal.attachment);
          }}
        />
      )}
    </Card>
  );
}
