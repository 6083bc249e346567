/** Shows a logo and lets it be replaced or deleted; without one, a drop area. */
import { ImageIcon, Trash2, Upload } from 'lucide-react';
import { useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { DropArea } from '@/common/files/drop-area';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { useFileDrop } from '@/common/files/use-file-drop';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';

/**
 * What differs between one logo and another: its texts, the file types offered and its own check
 * of the image.
 */
export interface LogoKind {
  /** "Logo del ticket". */
  name: string;
  accept: string;
  hint: string;
  /** Why an image is not taken; null when it is. */
  refusalOf: (image: File) => string | null;
  saved: string;
  deleted: string;
}

/**
 * Both callbacks must reject when they fail, since a resolved promise is announced as a success
 * whatever its value.
 */
interface LogoPickerProps {
  kind: LogoKind;
  /** The branding row, if there is one. Offline its logo has no address. */
  stored: { id: string; hasLogo: boolean; displayUrl: string | null } | null | undefined;
  mayEdit: boolean;
  onUpload: (file: File) => Promise<unknown>;
  onDelete: (brandingId: string) => Promise<unknown>;
}

/**
 * Choosing and dropping both lead to `upload`, which shows the local image until `onUpload`
 * settles. After that the picture comes from `stored` alone, so the parent has to pass the new row
 * for the logo to stay on screen.
 */
export function LogoPicker({ kind, stored, mayEdit, onUpload, onDelete }: LogoPickerProps) {
  /** The image that is being uploaded. */
  const [preview, setPreview] = useState<string | null>(null);
  const [isDeleting, setDeleting] = useState(false);
  // A preview exists exactly while an upload runs, so it doubles as the uploading flag.
  const isBusy = preview !== null || isDeleting;

  async function upload([file]: File[]) {
    // Only the first file is taken; with an empty list there is nothing to do.
    if (!file) return;
    // The drop hook isn't given `accept`, so the type is checked here for both ways in. A file
    // that isn't an image never reaches `refusalOf`.
    const refusal = file.type.startsWith('image/')
      ? kind.refusalOf(file)
      : 'Por favor, selecciona un archivo de imagen válido';
    if (refusal) return void toast.error(refusal, { duration: 5000 });
    const address = URL.createObjectURL(file);
    setPreview(address);
    // The second handler absorbs the rejection, so the two lines after it run on failure too;
    // otherwise the picker would stay busy.
    await onUpload(file).then(
      () => toast.success(kind.saved),
      (error: unknown) => toast.error(messageForUser(error, 'Error al guardar el logo')),
    );
    setPreview(null);
    // An object URL keeps the file in memory until it is revoked. It is released only now because
    // the image on screen used it during the upload.
    URL.revokeObjectURL(address);
  }

  // Needs the id of the stored row, so without one it tells the user and sends nothing.
  async function remove() {
    if (!stored) return void toast.error('No hay logo guardado para eliminar');
    setDeleting(true);
    await onDelete(stored.id).then(
      () => toast.success(kind.deleted),
      (error: unknown) => toast.error(messageForUser(error, 'Error al eliminar el logo')),
    );
    setDeleting(false);
  }

  const chooser = useFileChooser({ accept: kind.accept, onFiles: upload });
  // Dropping is closed to those who may not edit and while work is running; the buttons get the
  // same effect from `mayEdit` and `disabled`.
  const { isDragging, dropProps } = useFileDrop({ isClosed: !mayEdit || isBusy, onFiles: upload });
  // The local image wins over the stored one, so a replacement is visible from the start of its
  // upload.
  const image = preview ?? stored?.displayUrl;
  // True also when a logo is stored but has no address, as happens offline: the placeholder icon
  // and its caption appear then, not the drop area, and the logo can still be replaced or deleted.
  const hasLogo = Boolean(image || stored?.hasLogo);
  const invitation = isDragging ? 'Suelta la imagen aquí' : 'Arrastra una imagen o haz clic para seleccionar';

  return (
    <div {...dropProps} className="flex flex-col gap-3">
      {chooser.input}
      {hasLogo ? (
        <figure className="flex flex-col items-center gap-2 rounded-control bg-recessed p-4">
          {image ? (
            // White in both themes, as the paper and the e-mail that carry it.
            <img
              src={image}
              alt={kind.name}
              onError={() => console.warn(`Failed to load logo preview: ${kind.name}`)}
              className="h-28 max-w-full rounded-control bg-white object-contain p-3"
            />
          ) : (
            <ImageIcon aria-hidden className="my-11 size-6 text-secondary" />
          )}
          <figcaption className="text-xs text-secondary">
            {image ? 'Vista previa del logo' : 'Hay un logo guardado. Se mostrará en cuanto responda el servidor.'}
          </figcaption>
        </figure>
      ) : (
        <DropArea isDragging={isDragging} isClosed={!mayEdit} onClick={chooser.open} className="min-h-42">
          <ImageIcon aria-hidden className="size-5 text-secondary" />
          <span className="font-medium">{mayEdit ? invitation : 'Sin logo'}</span>
          <span className="text-sm text-secondary">{kind.hint}</span>
        </DropArea>
      )}
      {hasLogo && mayEdit && (
        <div className="flex gap-2">
          <Button
            variant="neutral"
            icon={<Upload aria-hidden />}
            isLoading={preview !== null}
            disabled={isBusy}
            onClick={chooser.open}
          >
            Cambiar logo
          </Button>
          <Button
            variant="danger"
            outline
            aria-label="Eliminar logo"
            title="Eliminar logo"
            icon={<Trash2 aria-hidden />}
            isLoading={isDeleting}
            disabled={isBusy}
            onClick={remove}
          />
        </div>
      )}
    </div>
  );
}
