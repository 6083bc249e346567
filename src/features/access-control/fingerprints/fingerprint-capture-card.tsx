/** The content of the capture dialog: the reader's state, the guided capture, and the upload with its remedies. */
import { Fingerprint } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { CancelButton } from '@/common/ui/controls/cancel-button';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import {
  FingerprintStatusIcon,
  readerSituation,
  type ReaderSituation,
  TouchProgress,
} from '../public/fingerprint-progress';
import { type FingerprintCapture, useFingerprintCapture } from '../public/use-fingerprint-capture';
import { TerminalHelpDialog } from '../status/terminal-help-dialog';

/**
 * The badge's text and tone for each situation of the reader; a new situation won't compile
 * without its pair.
 */
const STATES: Record<ReaderSituation, [string, StatusTone]> = {
  ready: ['Servicio Activo', 'ok'],
  'no-reader': ['Sin Lector', 'warning'],
  'service-down': ['Servicio Inactivo', 'danger'],
  unsupported: ['No disponible', 'off'],
  checking: ['Verificando...', 'off'],
};

/**
 * Each line is also its own React key, so no two may be equal.
 */
const INSTRUCTIONS = [
  'Conecte el lector de huellas USB',
  'Presione "Capturar Huella"',
  'Coloque el dedo cuando se indique',
  'Levante y vuelva a colocar cuando se solicite',
  'Verifique la calidad y presione "Registrar"',
];

/**
 * From 70 up the quality bar is green, from 50 to 69 it warns, and below 50 it turns to danger
 * with the advice to capture again. That is advice only: a capture of 49 can still be uploaded, as
 * `canGoOn` doesn't look at the quality.
 */
const GOOD_QUALITY = 70;
const LOW_QUALITY = 50;

interface FingerprintCaptureCardProps {
  memberId: string;
  memberName: string;
  onSuccess: () => void;
  onCancel: () => void;
}

/**
 * The card has two steps, told apart by whether a capture is held. Without one, the main button
 * starts the enrollment; with one, it uploads. A failed upload keeps the capture, so that it can
 * be sent again, until "Recapturar" clears it and leads back to the first step.
 */
export function FingerprintCaptureCard({ memberId, memberName, onSuccess, onCancel }: FingerprintCaptureCardProps) {
  const reader = useFingerprintCapture();
  const { isEnrolling, isUploading, huellaDuplicada } = reader;
  const situation = readerSituation(reader.status);
  const [state, tone] = STATES[situation];
  const isHeld = reader.capturedFingerprint !== null;
  // Uploading and registering the person again both end in sending the same capture, so either one
  // blocks the buttons that would send or discard it.
  const isBusy = isUploading || reader.isResyncing;

  // One button stays in place for both steps and takes the focus when its turn comes, so that Enter goes through them.
  const mainAction = useRef<HTMLButtonElement>(null);
  // Only capturing needs a ready reader. A held finger can be uploaded with the reader unplugged,
  // unless the terminal has said that it is a duplicate: sending that one again would be
  // pointless.
  const canGoOn = !isEnrolling && !isBusy && (isHeld ? !huellaDuplicada : situation === 'ready');
  // `isHeld` is a dependency for "Recapturar": with a ready reader `canGoOn` is true before and
  // after the click, and only the change of step moves the focus back to the main button.
  useEffect(() => {
    // Beside a field that is being typed in, it waits.
    if (canGoOn && !mainAction.current?.closest('[data-beside]')) mainAction.current?.focus();
  }, [canGoOn, isHeld]);

  // A result of false leaves the dialog open, with the reason in UploadProblems. React empties the
  // ref when the card unmounts, and the dialog gives each member a card of their own through its
  // key, so a late answer for one person finds null and can't close the card of the next.
  async function finish(upload: Promise<boolean>) {
    // The dialog may have been closed meanwhile, and be open again for somebody else.
    if ((await upload) && mainAction.current) onSuccess();
  }

  // "Cancelar" during a capture first waits for cancelEnrollment and then closes; with no capture
  // running it closes at once. UploadProblems is mounted only while a capture is held, since its
  // remedies send that capture.
  return (
    <>
      <DialogHeader>
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
          <DialogTitle>
            Captura de Huella<span className="sr-only"> - {memberName}</span>
          </DialogTitle>
          <Status tone={tone}>{state}</Status>
        </div>
        <DialogDescription>
          Registrar huella dactilar para: <strong className="font-semibold text-main">{memberName}</strong>
        </DialogDescription>
      </DialogHeader>
      <div className="-m-1 flex min-h-0 flex-col gap-3 overflow-y-auto p-1">
        <ReaderNotice reader={reader} situation={situation} />
        <CaptureArea reader={reader} />
        {isHeld && (
          <UploadProblems
            reader={reader}
            memberName={memberName}
            isBusy={isBusy}
            onResync={() => finish(reader.resyncAndUpload(memberId))}
          />
        )}
        {situation !== 'unsupported' && (
          <section className="text-sm text-secondary">
            <h3 className="mb-1 font-medium text-main">Instrucciones:</h3>
            <ol className="list-decimal pl-5">
              {INSTRUCTIONS.map((line) => (
                <li key={line}>{line}</li>
              ))}
            </ol>
          </section>
        )}
      </div>
      <DialogFooter>
        {isHeld ? (
          <Button variant="neutral" disabled={isBusy} onClick={reader.clearCapture}>
            Recapturar
          </Button>
        ) : (
          <CancelButton onClick={() => (isEnrolling ? void reader.cancelEnrollment().then(onCancel) : onCancel())} />
        )}
        <Button
          ref={mainAction}
          icon={!isHeld && <Fingerprint aria-hidden />}
          isLoading={isUploading || isEnrolling}
          disabled={!canGoOn}
          onClick={() => void (isHeld ? finish(reader.uploadToDevice(memberId)) : reader.startEnrollment())}
        >
          {isUploading ? 'Registrando...' : isHeld ? 'Registrar en Dispositivo' : 'Capturar Huella'}
        </Button>
      </DialogFooter>
    </>
  );
}

/**
 * Shows one notice at most. A ready reader, or one still being checked, gets none.
 */
function ReaderNotice({ reader, situation }: { reader: FingerprintCapture; situation: ReaderSituation }) {
  // Both remedies call the same restartService; just their wording differs. `isRestarting` comes
  // from the reader, so the button stays busy even if the situation changes during the restart.
  const restart = (label: string, busyLabel: string) => (
    <Button size="small" variant="neutral" isLoading={reader.isRestarting} onClick={() => void reader.restartService()}>
      {reader.isRestarting ? busyLabel : label}
    </Button>
  );
  // No restart button here: no restart can make the platform a supported one.
  if (situation === 'unsupported')
    return (
      <Alert title="El lector de huellas solo funciona en Windows.">
        El SDK del dispositivo Hikvision no tiene versión para este sistema operativo.
      </Alert>
    );
  if (situation === 'service-down')
    return (
      <Alert kind="danger" action={restart('Reintentar servicio', 'Reintentando...')}>
        El servicio de huellas no está disponible. Puedes reintentar sin reiniciar la aplicación.
      </Alert>
    );
  // Past this guard only 'no-reader' is left. The notice adds the reader's last error when there
  // is one.
  if (situation !== 'no-reader') return null;
  return (
    <Alert kind="warning" action={restart('Buscar lector ahora', 'Buscando lector...')}>
      <p>Lector de huellas no detectado. Conéctalo por USB — se detectará automáticamente en unos segundos.</p>
      {reader.status?.lastDeviceError && <p className="text-secondary">Detalle: {reader.status.lastDeviceError}</p>}
    </Alert>
  );
}

function CaptureArea({ reader }: { reader: FingerprintCapture }) {
  const { enrollmentState, enrollmentMessage, isEnrolling, captureQuality: quality } = reader;
  const isHeld = reader.capturedFingerprint !== null;
  // The order decides what is read. A held capture counts as success whatever the enrollment state
  // says; then comes an error, then the message of the running enrollment. An enrollment without a
  // message yet gives an empty text, and the paragraph's minimum height keeps the area from
  // jumping.
  const [text, tone] =
    isHeld || enrollmentState === 'COMPLETE'
      ? ['Huella capturada exitosamente', 'text-success']
      : enrollmentState === 'ERROR'
        ? [enrollmentMessage || 'Error en el enrollment', 'text-danger']
        : [enrollmentMessage || (isEnrolling ? '' : 'Presione "Capturar" para iniciar'), ''];
  // The text is a live region, so screen readers announce each change of it during the capture.
  // The quality is compared with null because 0 is a valid value: it must show its bar and the
  // advice, not disappear.
  return (
    <div className="flex min-h-44 shrink-0 flex-col items-center justify-center gap-2 rounded-control border border-dashed border-line-strong p-4 text-center">
      <FingerprintStatusIcon captureOk={isHeld} enrollmentState={enrollmentState} isEnrolling={isEnrolling} />
      <p role="status" className={mergeClassNames('min-h-5 font-medium', tone)}>
        {text}
      </p>
      <TouchProgress {...reader} />
      {isHeld && quality !== null && (
        <div className="flex w-64 flex-col gap-1.5 text-sm text-secondary">
          <p>Calidad: {quality}%</p>
          <ProgressBar
            aria-label="Calidad"
            value={quality}
            tone={quality >= GOOD_QUALITY ? 'success' : quality >= LOW_QUALITY ? 'warning' : 'danger'}
          />
          {quality < LOW_QUALITY && <p className="text-danger">Calidad baja. Se recomienda recapturar.</p>}
        </div>
      )}
    </div>
  );
}

/**
 * `onResync` may return anything, so the card can pass a function that returns a promise; nothing
 * here waits for it.
 */
interface UploadProblemsProps {
  reader: FingerprintCapture;
  memberName: string;
  isBusy: boolean;
  onResync: () => unknown;
}

/**
 * Each alert depends on its own field of the reader, so they don't exclude one another. A
 * duplicate finger and a general failure have no button of their own: the first is solved with
 * "Recapturar", the second by pressing the card's main button again.
 */
function UploadProblems({ reader, memberName, isBusy, onResync }: UploadProblemsProps) {
  // This state lives only as long as a capture is held: clearing the capture unmounts the
  // component and the help with it.
  const [isHelpOpen, setHelpOpen] = useState(false);
  const { personaFaltante, huellaDuplicada, terminalSinRespuesta, fallaDeRegistro, isResyncing } = reader;
  // Shared by the buttons below. `as const` keeps 'small' and 'neutral' as literal types; as plain
  // strings they would not fit a prop that takes a fixed set of names.
  const remedy = { size: 'small', variant: 'neutral', className: 'mt-2', disabled: isBusy } as const;
  return (
    <>
      {personaFaltante && (
        <Alert kind="warning" title={`${memberName} no está registrado en el terminal`}>
          <p>{personaFaltante}</p>
          <p>
            La huella capturada se conserva. Puedes volver a darlo de alta en el terminal y registrarla sin capturar de
            nuevo.
          </p>
          <Button {...remedy} isLoading={isResyncing} onClick={onResync}>
            {isResyncing ? 'Sincronizando...' : 'Volver a sincronizar y registrar'}
          </Button>
        </Alert>
      )}
      {huellaDuplicada && (
        <Alert kind="warning" title="Esta huella ya está registrada en el terminal">
          <p>{huellaDuplicada}</p>
          <p>Pulsa «Recapturar» y usa otro dedo.</p>
        </Alert>
      )}
      {terminalSinRespuesta && (
        <Alert kind="danger" title="El terminal no responde">
          <p>{terminalSinRespuesta}</p>
          <Button {...remedy} onClick={() => setHelpOpen(true)}>
            ¿Cómo lo soluciono?
          </Button>
        </Alert>
      )}
      {fallaDeRegistro && (
        <Alert kind="danger" title="La huella todavía no está registrada">
          <p>{fallaDeRegistro.text}</p>
          {fallaDeRegistro.description && <p>{fallaDeRegistro.description}</p>}
        </Alert>
      )}
      <TerminalHelpDialog open={isHelpOpen} onOpenChange={setHelpOpen} />
    </>
  );
}
