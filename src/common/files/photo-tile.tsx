/** A place for one photo: shows it with buttons over it, or takes one by click or drop. */
import { ImagePlus, Pencil, Trash2 } from 'lucide-react';
import { Button } from '../ui/controls/button';
import { LoadingSpinner } from '../ui/feedback/loading-spinner';
import { DropArea } from './drop-area';
import { useFileChooser } from './use-file-chooser';
import { useFileDrop } from './use-file-drop';

interface PhotoTileProps {
  label: string;
  /** The address of the photo; null for none. */
  shown: string | null;
  accept: readonly string[];
  /** What it takes, under the pointer. */
  title: string;
  onFile: (file: File) => void;
  onRemove: () => void;
  isBusy?: boolean;
  /** Takes no file now. */
  isClosed?: boolean;
  /** While closed: why, as the buttons' tooltip. */
  closedReason?: string | undefined;
  /** While closed and empty, in place of the invitation. */
  closedTexts?: readonly [string, string];
  /** The photo can be removed also while it takes no file. */
  mayAlwaysRemove?: boolean;
}

export function PhotoTile(props: PhotoTileProps) {
  const { label, shown, accept, title, onFile, onRemove, isBusy = false, closedReason } = props;
  const isClosed = isBusy || Boolean(props.isClosed);
  const onFiles = ([file]: File[]) => {
    if (file && !isClosed) onFile(file);
  };
  const chooser = useFileChooser({ accept: accept.join(','), onFiles });
  const { isDragging, dropProps } = useFileDrop({ isClosed, onFiles });
  const [invitation, note] = (isClosed && props.closedTexts) || ['Agregar foto', 'Opcional'];
  return (
    <div {...dropProps} role="group" aria-label={label} className="size-32">
      {chooser.input}
      {shown ? (
        <div className="group/photo relative size-full overflow-hidden rounded-control border border-line">
          <img src={shown} alt={label} className="size-full object-cover" />
          {isBusy ? (
            <LoadingSpinner text="Procesando…" className="absolute inset-0 bg-card/85" />
          ) : (
            <div className="absolute inset-x-0 bottom-0 flex justify-center gap-1 bg-card/85 p-1 opacity-0 transition-opacity group-focus-within/photo:opacity-100 group-hover/photo:opacity-100">
              <Button
                size="small"
                variant="neutral"
                aria-label="Cambiar foto"
                title={(isClosed && closedReason) || 'Cambiar foto'}
                icon={<Pencil aria-hidden />}
                disabled={isClosed}
                onClick={chooser.open}
              />
              <Button
                size="small"
                variant="neutral"
                aria-label="Quitar foto"
                title="Quitar foto"
                icon={<Trash2 aria-hidden />}
                disabled={isClosed && !props.mayAlwaysRemove}
                onClick={onRemove}
              />
            </div>
          )}
          {isDragging && (
            <p className="pointer-events-none absolute inset-0 flex items-center justify-center bg-accent-soft text-sm font-medium">
              Suelta la foto
            </p>
          )}
        </div>
      ) : (
        <DropArea
          isDragging={isDragging}
          isClosed={isClosed}
          onClick={chooser.open}
          title={(isClosed && closedReason) || title}
          className="size-full min-h-0 p-2"
        >
          <ImagePlus aria-hidden className="size-5 text-secondary" />
          <span className="text-sm font-medium">{isDragging ? 'Suelta la foto' : invitation}</span>
          <span className="text-xs text-secondary">{note}</span>
        </DropArea>
      )}
    </div>
  );
}
