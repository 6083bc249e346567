/** A drop zone that also opens the system's file chooser, and hands on only files that pass its rules. */
import { Upload } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { mergeClassNames } from '../ui/class-names';
import { LoadingSpinner } from '../ui/feedback/loading-spinner';
import { ErrorLine } from '../ui/fields/error-line';
import { DropArea } from './drop-area';
import { fileRefusal, type FileRules } from './file-checks';
import { useFileChooser } from './use-file-chooser';
import { useFileDrop } from './use-file-drop';

export interface FilePickerProps {
  rules: FileRules;
  onFile: (file: File) => void;
  /** Calls `onFile` for each file; otherwise only the first counts. */
  multiple?: boolean;
  /** Takes the refusal, for a toast; otherwise it shows under the zone. */
  onRefused?: (message: string) => void;
  text?: ReactNode;
  draggingText?: string;
  /** Which files are taken: "PDF o imágenes (máx. 10 MB)". */
  hint?: ReactNode;
  /** Shown while the last file is being handled; no other is taken meanwhile. */
  busyText?: ReactNode;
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
  const errorId = useId();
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

  const chooser = useFileChooser({ accept: rules.accept.join(), multiple, onFiles: take });
  const { isDragging, dropProps } = useFileDrop({ isClosed, onFiles: take });

  return (
    <div className={mergeClassNames('flex flex-col gap-1', className)}>
      <DropArea
        {...dropProps}
        isDragging={isDragging}
        isClosed={isClosed}
        aria-describedby={shownError ? errorId : undefined}
        className={mergeClassNames(disabled && 'opacity-60', shownError && 'border-danger')}
        onClick={chooser.open}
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
      </DropArea>
      {chooser.input}
      {shownError && <ErrorLine id={errorId}>{shownError}</ErrorLine>}
    </div>
  );
}
