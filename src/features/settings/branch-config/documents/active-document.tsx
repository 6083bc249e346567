/** The version of a document that members sign now, to open or to delete. */
import { Download, Eye, FileText, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDayTime } from '@/common/days/date-texts';
import { Button, type ButtonProps } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { Inset } from '@/features/settings/layout/public/settings-cards';
import type { GymDocument } from '@main/powersync/tables/row-types';
import { formatDocumentSize, PDF } from './document-texts';
import { type DocumentActions, useOpenGymDocument } from './use-gym-documents';

interface ActiveDocumentProps extends Pick<DocumentActions, 'deletion'> {
  document: GymDocument;
  mayEdit: boolean;
  /**
   * Null clears the message of an earlier failure.
   */
  onError: (message: string | null) => void;
}

/**
 * The remaining props are spread last, so a caller can override the defaults, as the delete button
 * does with its danger variant. The name doubles as tooltip and accessible label because the
 * button shows only an icon.
 */
const IconButton = ({ name, ...rest }: ButtonProps) => (
  <Button variant="neutral" text size="small" aria-label={name} title={name} {...rest} />
);

/**
 * Deletion comes from the parent, while opening the file is a mutation of this component. Outcomes
 * of both go to the parent's single error message.
 */
export function ActiveDocument({ document, mayEdit, deletion, onError }: ActiveDocumentProps) {
  const { id, fileName, fileSize, uploadedAt, description, mimeType, r2Key } = document;
  const zone = useGymTimeZone();
  const opening = useOpenGymDocument();
  const [isAsking, setAsking] = useState(false);

  // The promise returned here fulfils even when the work fails, because the failure is turned into
  // a message. Callers can therefore await it without a catch, and event handlers leave no
  // unhandled rejection.
  const report = (work: Promise<unknown>) =>
    work.then(
      () => onError(null),
      ({ message }: Error) => onError(message),
    );
  // The file is found by its storage key, not by the document's id, which is what deletion uses.
  // Both the view and the download button run this, so both are held while it is pending.
  const open = () => report(opening.mutateAsync(r2Key));

  // While a deletion is running, the dialog ignores requests to open or close, so it can't be
  // dismissed before the outcome is known.
  return (
    <>
      <Inset className="flex flex-1 items-center gap-1">
        <FileText aria-hidden className="mr-2 size-5 shrink-0 text-secondary" />
        <div className="min-w-0 flex-1">
          <p title={fileName} className="truncate font-medium">
            {fileName}
          </p>
          <p className="text-sm text-secondary">
            {formatDocumentSize(fileSize)} · {formatDayTime(uploadedAt, zone)}
          </p>
          {description && <p className="text-sm text-secondary">{description}</p>}
        </div>
        <IconButton name="Ver documento" icon={<Eye aria-hidden />} isLoading={opening.isPending} onClick={open} />
        <IconButton name="Descargar" icon={<Download aria-hidden />} disabled={opening.isPending} onClick={open} />
        {mayEdit && (
          <IconButton
            name="Eliminar"
            variant="danger"
            icon={<Trash2 aria-hidden />}
            isLoading={deletion.isPending}
            onClick={() => setAsking(true)}
          />
        )}
      </Inset>
      {mimeType !== PDF && (
        <Alert kind="warning">Este documento está en Word: súbelo en PDF para que los socios lo firmen.</Alert>
      )}
      <ConfirmDialog
        open={isAsking}
        onOpenChange={(next) => deletion.isPending || setAsking(next)}
        title="Eliminar documento"
        description={`¿Estás seguro de eliminar “${fileName}”? Esta acción no se puede deshacer.`}
        actionLabel={deletion.isPending ? 'Eliminando…' : 'Eliminar'}
        variant="danger"
        isLoading={deletion.isPending}
        onConfirm={async (event) => {
          // Stops the click's default action, so that closing is left to the last step of this
          // handler and the dialog can show the deletion in progress.
          event.preventDefault();
          await report(deletion.mutateAsync(id));
          // Reached after a failure too, since the reported promise doesn't reject; the dialog
          // closes and the parent shows the error.
          setAsking(false);
        }}
      />
    </>
  );
}
