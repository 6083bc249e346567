/** One type of legal document: its active version, and the way to a new one. The whole card takes a dropped file. */
import { Upload } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { DropArea } from '@/common/files/drop-area';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { useFileDrop } from '@/common/files/use-file-drop';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { DataView } from '@/common/ui/feedback/data-view';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { ErrorLine } from '@/common/ui/fields/error-line';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import type { GymDocumentType } from '@main/powersync/tables/enums';
import { ActiveDocument } from './active-document';
import { documentRefusal, GYM_DOCUMENT_MAX_MB, GYM_DOCUMENT_TYPE_SETTINGS, PDF } from './document-texts';
import { type DocumentActions, useActiveGymDocumentQuery } from './use-gym-documents';

interface GymDocumentCardProps extends DocumentActions {
  gymId: string;
  documentType: GymDocumentType;
}

/**
 * A file takes the same path whether dropped or picked: choose checks it and opens the dialog, and
 * activate uploads it once confirmed. The card does not put the result on screen itself; the live
 * query brings the new version when its row arrives.
 */
export function GymDocumentCard({ gymId, documentType, upload, deletion }: GymDocumentCardProps) {
  const { title, description, uploadText, emptyText } = GYM_DOCUMENT_TYPE_SETTINGS[documentType];
  const active = useActiveGymDocumentQuery(gymId, documentType);
  // Without this right the card still shows and opens its document, but drops are closed, the
  // replace button is not rendered and activate returns early.
  const mayEdit = usePermissionGuard({ access: 'settings.branch_config.documents' }).hasAccess;
  // One line for three sources: a refused file, a failed upload, and what ActiveDocument reports
  // through onError.
  const [error, setError] = useState<string | null>(null);
  /** The file stays while its dialog fades out. */
  const [chosen, setChosen] = useState<{ file: File; isAsking: boolean } | null>(null);

  // Takes the first file and ignores the others; an empty list changes nothing. A file that passes
  // also clears the previous message, as its refusal is null.
  function choose([file]: File[]) {
    if (!file) return;
    const refusal = documentRefusal(file);
    setError(refusal);
    if (!refusal) setChosen({ file, isAsking: true });
  }

  function activate() {
    // isAsking turns false when the dialog closes, while the file stays for its fading text.
    // Without this test a further click on the fading button could upload the file again.
    if (!mayEdit || !chosen?.isAsking) return;
    // Caught for this call, so the message lands in the card that started it. The upload object is
    // shared, and an error read from it would show up in all the cards.
    upload.mutateAsync({ gymId, documentType, file: chosen.file }).catch(({ message }: Error) => setError(message));
  }

  // True also while another card is uploading, because isPending belongs to the shared upload.
  const isClosed = !mayEdit || upload.isPending;
  const { isDragging, dropProps } = useFileDrop({ isClosed, onFiles: choose });
  const chooser = useFileChooser({ accept: PDF, onFiles: choose });

  // Clears the old message before the chooser opens, so it does not linger if the user picks
  // nothing.
  function openChooser() {
    setError(null);
    chooser.open();
  }

  // Given to DataView as its empty state, so it appears when the read found no document and not
  // when the read failed.
  const dropArea = (
    <DropArea isDragging={isDragging} isClosed={isClosed} onClick={openChooser}>
      {upload.isPending ? (
        <LoadingSpinner text="Subiendo…" />
      ) : (
        <>
          <Upload aria-hidden className="size-5 text-secondary" />
          <span className="font-medium">{isDragging ? 'Suelta el PDF aquí' : emptyText}</span>
          <span className="text-sm text-secondary">{uploadText}</span>
          <span className="text-xs text-secondary">Solo PDF · máx. {GYM_DOCUMENT_MAX_MB} MB</span>
        </>
      )}
    </DropArea>
  );
  // With a document present there is no drop area, so the button's text is what tells the user
  // that the card accepts the drop.
  const replaceText = isDragging ? 'Suelta el PDF para reemplazar' : 'Reemplazar documento';

  // The drop handlers sit on the outermost element, so a file can be dropped anywhere on the card,
  // with or without a document in it.
  return (
    <div {...dropProps} className={mergeClassNames('grid min-w-0 rounded-card', isDragging && 'ring-2 ring-accent')}>
      <SettingsCard title={title} description={description}>
        <DataView read={active} what="los documentos" empty={dropArea}>
          {(document) => (
            <>
              <ActiveDocument document={document} mayEdit={mayEdit} deletion={deletion} onError={setError} />
              {mayEdit && (
                <Button
                  variant="neutral"
                  icon={<Upload aria-hidden />}
                  isLoading={upload.isPending}
                  onClick={openChooser}
                >
                  {upload.isPending ? 'Subiendo…' : replaceText}
                </Button>
              )}
            </>
          )}
        </DataView>
        {chooser.input}
        <ErrorLine>{error}</ErrorLine>
      </SettingsCard>
      <ConfirmDialog
        open={chosen?.isAsking ?? false}
        onOpenChange={() => setChosen(chosen && { ...chosen, isAsking: false })}
        title="Activar nueva versión"
        description={`«${chosen?.file.name}» quedará como la versión vigente de «${title}». Todos los socios quedarán con firma pendiente de este documento.`}
        actionLabel="Activar"
        onConfirm={activate}
      />
    </div>
  );
}
