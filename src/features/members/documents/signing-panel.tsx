/** What the signing dialog shows in each phase. It follows the member's signatures, and turns once they arrive. */
import { CircleCheck, Copy, MessageCircle, Monitor } from 'lucide-react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { Button } from '@/common/ui/controls/button';
import { QrCode } from '@/common/ui/display/qr-code';
import { Alert } from '@/common/ui/feedback/alert';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import { Notice } from '@/common/ui/feedback/notice';
import type { GymDocumentType } from '@main/powersync/tables/enums';
import type { SigningRequest } from './member-documents-client';
import { GYM_DOCUMENT_TYPE_LABELS, todosFirmados, useFirmasDelSocio } from './public/member-document-states';
import { EnviarASuAppButton } from './send-to-app-button';
import type { SocioQueFirma } from './signing-request';
import { useSigningChannels } from './use-signing-channels';
import { useCodigoVencido, useSigningRequest } from './use-signing-request';

/**
 * One text for each failure of `faseDeFalla` except `error`, which brings its own message: no
 * connection gives `pendiente`, a 404 `sinAlta` and a 409 `nada`. Another such phase needs its
 * text here, as the lookup below has no fallback.
 */
const NOT_NOW_TEXTS = {
  pendiente: 'Sin conexión: queda con firma pendiente. Puede firmar después desde su ficha.',
  sinAlta:
    'El alta aún no llega al servidor, así que todavía no se puede pedir la firma: queda pendiente. Cuando se sincronice, pídela desde su ficha; si el socio no aparece, revisa «Errores de sincronización» o avisa a quien administra el sistema.',
  nada: 'No tiene documentos pendientes de firma.',
};

/**
 * The request brings the type as a plain string. The cast only permits the lookup, and a type
 * without a label is named by the document's title.
 */
const etiquetaDeDocumento = ({ documentType, title }: { documentType: string; title: string }) =>
  GYM_DOCUMENT_TYPE_LABELS[documentType as GymDocumentType] ?? title;

/**
 * Early returns take the phases in turn: preparing, failed, nothing to do now, and ready. Once
 * ready, the member's rows in the replica decide when the signing is done, not another answer of
 * the server. The dialog gives the panel a new key at each opening, so a link kept by
 * `useSigningChannels` lasts for one opening.
 */
export function PanelDeFirma({ socio, open }: { socio: SocioQueFirma; open: boolean }) {
  const { state, renew } = useSigningRequest(socio.memberId, open);
  const { handOver, isBusy } = useSigningChannels(socio);
  const { firmas, hasFailed } = useFirmasDelSocio(socio.memberId);

  if (state.fase === 'preparando') return <LoadingSpinner text="Preparando…" className="h-72" />;
  // Without a signing link the app is still another way to sign; the button draws nothing for a
  // member who has not linked it.
  if (state.fase === 'error')
    return (
      <>
        <Alert kind="danger">{state.mensaje || 'No se pudo preparar la firma.'}</Alert>
        <EnviarASuAppButton memberId={socio.memberId} />
      </>
    );
  // Nothing left to sign is shown as a success; the two phases that leave a signature pending are
  // warnings.
  if (state.fase !== 'listo')
    return <Alert kind={state.fase === 'nada' ? 'success' : 'warning'}>{NOT_NOW_TEXTS[state.fase]}</Alert>;

  const { documents = [] } = state.solicitud;
  const documentIds = documents.map(({ id }) => id);
  if (todosFirmados(documentIds, firmas))
    return (
      <div role="status" className="flex">
        <Notice
          icon={<CircleCheck aria-hidden className="size-8! text-success!" />}
          title="Firmado ✓"
          description={documents.map(etiquetaDeDocumento).join(' · ')}
        />
      </div>
    );

  // Shared by the three ways to hand over the link, so while one of them runs none can be started
  // again. `as const` keeps `variant` a literal type that the button accepts.
  const channel = { variant: 'neutral', disabled: isBusy } as const;
  // The code and the buttons stay when the signatures cannot be read, since the link works without
  // that reading; what is lost is the change to the signed notice.
  return (
    <>
      <ul className="divide-y divide-line rounded-control border border-line">
        {documents.map((document) => (
          <li key={document.id} className="flex items-baseline justify-between gap-4 px-3 py-1.5">
            <span className="shrink-0 font-medium">{etiquetaDeDocumento(document)}</span>
            <span className="truncate text-sm text-secondary">{document.title}</span>
          </li>
        ))}
      </ul>
      {hasFailed && (
        <Alert kind="danger">No se pudieron leer las firmas: esta ventana no mostrará cuando haya firmado.</Alert>
      )}
      <div className="flex items-center gap-6">
        <SigningCode request={state.solicitud} isBusy={isBusy} onRenew={renew} />
        <div className="flex flex-1 flex-col gap-2">
          <Button {...channel} icon={<Copy aria-hidden />} onClick={() => handOver('copy')}>
            Copiar link
          </Button>
          <Button
            {...channel}
            icon={<MessageCircle aria-hidden />}
            disabledReason={!socio.telefono && 'El socio no tiene teléfono'}
            onClick={() => handOver('whatsapp')}
          >
            WhatsApp
          </Button>
          <Button {...channel} icon={<Monitor aria-hidden />} onClick={() => handOver('screen')}>
            Abrir en esta pantalla
          </Button>
          <EnviarASuAppButton memberId={socio.memberId} />
        </div>
      </div>
    </>
  );
}

/**
 * The box keeps one size for the code and for the expired text, so the buttons beside it do not
 * move when the code runs out.
 */
function SigningCode({ request, isBusy, onRenew }: { request: SigningRequest; isBusy: boolean; onRenew: () => void }) {
  const zone = useGymTimeZone();
  const hasExpired = useCodigoVencido(request.venceLocal);
  // `venceLocal` is NaN when the server gave no usable expiry. `time` is then null, and the line
  // under the code leaves out the hour.
  const time = Number.isFinite(request.venceLocal) ? timeOfDayInZone(request.venceLocal, zone) : null;
  return (
    <div className="flex h-60 w-52 flex-col items-center justify-center gap-2 text-center text-sm text-secondary">
      {hasExpired ? (
        <>
          <p role="status">Este código venció a las {time}.</p>
          <Button disabled={isBusy} onClick={onRenew}>
            Generar otro código
          </Button>
        </>
      ) : (
        <>
          <QrCode text={request.url} label="Código QR para firmar" />
          <p>Escanéalo con la cámara del celular{time && ` · vence a las ${time}`}</p>
        </>
      )}
    </div>
  );
}
