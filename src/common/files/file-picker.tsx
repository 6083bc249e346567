/** A drop zone that also opens the system's file chooser, and hands on only files that pass its rules. */
import { Upload } from 'lucide-react';
import { type DragEvent, type ReactNode, useId, useRef, useState } from 'react';
import { mergeClassNames } from '../ui/class-names';
import { LoadingSpinner } from '../ui/feedback/loading-spinner';
import { ErrorLine } from '../ui/fields/error-line';
import { fileRefusal, type FileRules } from './file-checks';

export interface FilePickerProps {
  rules: FileRules;
  onFile: (file: File) => void;
  /** Calls `onFile` for each file; otherwise only the first counts. */
  multiple?: boolean;
  /** Takes the refusal, for a toast; otherwise it shows under the zone. */
  onRefused?: (message: string) => void;
  text?: string;
  draggingText?: string;
  /** Which files are taken: "PDF o imágenes (máx. 10 MB)". */
  hint?: string;
  /** Shown while the last file is being handled; no other is taken meanwhile. */
  busyText?: string | false;
  disabled?: boolean;
  /** Why the last file could not be handled. */
  error?: string | null;
  /** Replaces the icon: a preview of the current image. */
  children?: ReactNode;
  className?: string;
}

export function FilePicker({
  rules,
  onFile,
  multiple,
  onRefused,
  text = 'Arrastra archivos aquí o haz clic para seleccionar',
  draggingText = 'Suelta el archivo aquí',
  hint,
  busyText,
  disabled,
  error,
  children = <Upload aria-hidden className="size-5 text-secondary" />,
  className,
}: FilePickerProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const errorId = useId();
  const [isDragging, setDragging] = useState(false);
  const [refusal, setRefusal] = useState<string | null>(null);
  const isClosed = Boolean(disabled || busyText);
  const shownError = refusal ?? error;

  const take = (files: readonly File[]) => {
    if (isClosed || files.length === 0) return;
    setRefusal(null);
    for (const file of multiple ? files : files.slice(0, 1)) {
      const why = fileRefusal(file, rules);
      if (why === null) onFile(file);
      else (onRefused ?? setRefusal)(why);
    }
  };

  const dragOver = (event: DragEvent) => {
    if (isClosed || !event.dataTransfer.types.includes('Files')) return;
    event.preventDefault();
    setDragging(true);
  };

  return (
    <div className={mergeClassNames('flex flex-col gap-1', className)}>
      {/* Not `disabled`: the button keeps the focus while its file is being handled. */}
      <button
        type="button"
        aria-disabled={isClosed || undefined}
        aria-describedby={shownError ? errorId : undefined}
        className={mergeClassNames(
          'flex min-h-28 flex-1 flex-col items-center justify-center gap-1 rounded-control border border-dashed border-line-strong p-4 text-center *:pointer-events-none',
          isClosed ? 'cursor-not-allowed' : 'hover:bg-hovered',
          disabled && 'opacity-60',
          shownError && 'border-danger',
          isDragging && 'border-accent bg-accent-soft',
        )}
        onClick={() => !isClosed && chooser.current!.click()}
        onDragEnter={dragOver}
        onDragOver={dragOver}
        onDragLeave={() => setDragging(false)}
        onDrop={(event) => {
          event.preventDefault();
          setDragging(false);
          take([...event.dataTransfer.files]);
        }}
      >
        {busyText ? (
          <LoadingSpinner text={busyText} />
        ) : (
          <>
            {children}
            <span className="font-medium">{isDragging ? draggingText : text}</span>
            {hint && <span className="text-sm text-secondary">{hint}</span>}
          </>
        )}
      </button>
      <input
        ref={chooser}
        hidden
        type="file"
        accept={rules.accept.join()}
        multiple={multiple}
        onChange={({ currentTarget }) => {
          take([...(currentTarget.files ?? [])]);
          // So that choosing the same file again counts as a change.
          currentTarget.value = '';
        }}
      />
      {shownError && <ErrorLine id={errorId}>{shownError}</ErrorLine>}
    </div>
  );
}
