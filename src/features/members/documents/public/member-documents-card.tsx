/** Which of the gym's documents a member has signed, and the way to the missing signatures. */
import { Download, FileText, PenLine } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useAction } from '@/common/async/use-action';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay, parseDateTime } from '@/common/days/date-texts';
import { openExternal } from '@/common/links/outside-links';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Status } from '@/common/ui/display/status';
import { EmptyNotice, FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { toast } from '@/common/ui/feedback/toast';
import type { GymDocumentType } from '@main/powersync/tables/enums';
import { memberDocumentsClient } from '../member-documents-client';
import type { SocioQueFirma } from '../signing-request';
import { FirmaDeDocumentosDialog } from './document-signing-dialog';
import { type DocumentSignature, type FirmasDelSocio, GYM_DOCUMENT_TYPE_LABELS } from './member-document-states';

/**
 * Keyed by plain strings, since the channel comes from a row; one that is not listed is shown by
 * its raw value. `NUBO` is not among the channels that this computer can ask for in
 * `SigningChannel`.
 */
const SIGNATURE_CHANNEL_LABELS: Readonly<Record<string, string>> = {
  DESK_QR: 'QR en recepción',
  DESK_SCREEN: 'En la pantalla de recepción',
  LINK: 'Link enviado al socio',
  NUBO: 'App Nubo',
};

/**
 * The button and the lists draw on the one reading that the caller passes in. The dialog stands
 * outside the condition on `pendientes`: when the last signature arrives the button goes away, but
 * the dialog stays mounted and can still show that the member has signed.
 */
export function MemberDocumentsCard({ socio, documents }: { socio: SocioQueFirma; documents: FirmasDelSocio }) {
  // Goes back to false only through the dialog's `onOpenChange`; a signature that arrives does not
  // close it.
  const [isSigning, setSigning] = useState(false);
  return (
    <Card>
      <CardHeader className="min-h-12 items-center justify-between">
        <CardTitle>Documentos</CardTitle>
        {documents.pendientes.length > 0 && (
          <PermissionGuard access="members.detail.documents.request">
            <Button variant="neutral" size="small" icon={<PenLine aria-hidden />} onClick={() => setSigning(true)}>
              Pedir firma
            </Button>
          </PermissionGuard>
        )}
      </CardHeader>
      <CardContent className="py-2">
        <DocumentLists {...documents} />
      </CardContent>
      <FirmaDeDocumentosDialog open={isSigning} onOpenChange={setSigning} socio={socio} />
    </Card>
  );
}

/**
 * Loading and failure return first, because both can come with empty lists that would read as a
 * gym without documents. An old signature can appear twice: as the date on the pending row of its
 * type, and as a row of its own in the history.
 */
function DocumentLists({ estados, historia, isLoading, hasFailed, refetch }: FirmasDelSocio) {
  // Must stay above the early returns, as React needs the same hooks in the same order at each
  // render.
  const zone = useGymTimeZone();
  if (isLoading) return <SkeletonLines className="py-2" />;
  if (hasFailed) return <FailedNotice what="los documentos" retry={refetch} />;
  // The day is that of the gym's zone: 01:00 UTC on 10 March reads as the 9th in a zone six hours
  // behind. A time that cannot be parsed gives an empty text.
  const dayOf = ({ signedAt }: DocumentSignature) => {
    const date = parseDateTime(signedAt);
    return date ? formatDay(date, zone) : '';
  };
  // The notice tells a gym with nothing to show from one where only earlier signatures remain. The
  // first list is drawn even without rows, and `empty:hidden` then takes it out of the layout.
  return (
    <>
      {estados.length === 0 && (
        <EmptyNotice
          icon={<FileText aria-hidden />}
          title={
            historia.length === 0
              ? 'El gimnasio no tiene documentos para firmar.'
              : 'El gimnasio no tiene documentos vigentes por firmar.'
          }
        />
      )}
      <ul className="divide-y divide-line empty:hidden">
        {estados.map(({ documento, firma, firmaAnterior }) => (
          <DocumentRow
            key={documento.id}
            type={documento.documentType}
            signature={firma ?? firmaAnterior}
            badge={firma ? <Status>Firmado</Status> : <Status tone="warning">Pendiente</Status>}
          >
            {firma
              ? `Firmado el ${dayOf(firma)}`
              : firmaAnterior
                ? `Firmó otra versión el ${dayOf(firmaAnterior)}`
                : 'Aún no lo firma'}
          </DocumentRow>
        ))}
      </ul>
      {historia.length > 0 && (
        <>
          <h3 className="border-t border-line pt-3 text-sm font-medium text-secondary">Firmados anteriormente</h3>
          <ul className="divide-y divide-line">
            {historia.map((firma) => (
              <DocumentRow key={firma.id} type={firma.documentType} signature={firma}>
                Firmado el {dayOf(firma)} · {SIGNATURE_CHANNEL_LABELS[firma.channel] ?? firma.channel} · versión que ya
                no está vigente
              </DocumentRow>
            ))}
          </ul>
        </>
      )}
    </>
  );
}

interface DocumentRowProps {
  type: GymDocumentType;
  /** The one to download. */
  signature: DocumentSignature | null;
  /**
   * Left out by the rows of the history, whose text already says that the version is no longer
   * current.
   */
  badge?: ReactNode;
  children: ReactNode;
}

/**
 * The download follows `signature` and not the badge: a pending row with an earlier signature
 * offers the PDF of that earlier version.
 */
const DocumentRow = ({ type, signature, badge, children }: DocumentRowProps) => (
  <li className="flex items-center gap-3 py-2">
    <FileText aria-hidden className="size-4 shrink-0 text-secondary" />
    <p className="min-w-0 flex-1">
      <span className="block font-medium">{GYM_DOCUMENT_TYPE_LABELS[type] ?? type}</span>
      <span className="text-sm text-secondary">{children}</span>
    </p>
    {signature && (
      <PermissionGuard access="members.detail.documents.download">
        <SignedDocumentDownloadButton firma={signature} />
      </PermissionGuard>
    )}
    {badge}
  </li>
);

/**
 * Each row has its own action, so only the pressed button shows as loading. The address is asked
 * for at each press and not kept.
 */
function SignedDocumentDownloadButton({ firma }: { firma: DocumentSignature }) {
  // A refusal arrives as an envelope with `success: false`, so it is handled in `onSuccess`. The
  // fixed text covers a refusal without a message and a success without a `url`.
  const download = useAction(memberDocumentsClient.getSignedDocumentUrl, {
    onSuccess(answer) {
      if (answer.success && answer.data?.url) openExternal(answer.data.url, 'Descargar PDF');
      else toast.error((!answer.success && answer.error.message) || 'No se pudo abrir el documento firmado');
    },
  });
  return (
    <Button
      variant="neutral"
      text
      size="small"
      icon={<Download aria-hidden />}
      isLoading={download.isPending}
      onClick={() => download.mutate(firma.id)}
    >
      Descargar PDF
    </Button>
  );
}
