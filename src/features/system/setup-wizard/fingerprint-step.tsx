/** Makes sure that the fingerprint reader works, with one capture that is stored nowhere. */
import { Fingerprint, RefreshCw } from 'lucide-react';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import {
  FingerprintStatusIcon,
  readerSituation,
  TouchProgress,
} from '@/features/access-control/public/fingerprint-progress';
import {
  type FingerprintCapture,
  useFingerprintCapture,
} from '@/features/access-control/public/use-fingerprint-capture';
import { useOnboardingStore } from './onboarding-store';
import { StepAction, WizardStepCard } from './wizard-step-card';

/**
 * Runs a trial capture and lets the step end as "done" only once a fingerprint has been captured.
 * The reader hook is called once here and passed whole to TestArea, so the button that continues
 * and the test itself follow the same capture. The reader's status is reduced to a situation,
 * which picks the alert and decides whether the test area appears. Skipping is offered in each
 * situation until there is a capture, so a missing reader does not hold up the installation.
 */
export function FingerprintStep() {
  // Read without subscribing, which is enough because only functions are taken and the store never
  // replaces them.
  const { goToStep, advance } = useOnboardingStore.getState();
  const reader = useFingerprintCapture();
  const situation = readerSituation(reader.status);
  // When "Repetir prueba" clears the capture this turns false again: the skip button comes back
  // and "Continuar" is blocked until the next capture.
  const isCaptured = reader.capturedFingerprint !== null;
  // Both alerts share this button and differ only in its label: "Buscar lector ahora" restarts the
  // service just as "Reiniciar servicio" does.
  const restart = (label: string) => (
    <Button
      size="small"
      variant="neutral"
      outline
      icon={<RefreshCw aria-hidden />}
      isLoading={reader.isRestarting}
      onClick={() => void reader.restartService()}
    >
      {label}
    </Button>
  );
  // The alerts for a stopped service and a missing reader stand above the test area, which stays
  // in place with isReady false. Only "unsupported" takes its place, since no test can be made
  // there.
  return (
    <WizardStepCard
      title="Lector de huellas USB"
      description="Registra las huellas de tus socios desde recepción. Solo conéctalo — no requiere instalar nada. Haz una captura de prueba para confirmar que funciona."
      onBack={() => goToStep('terminal')}
      actions={
        <>
          {!isCaptured && (
            <Button variant="neutral" outline onClick={() => advance('fingerprint', 'skipped')}>
              Configurar después
            </Button>
          )}
          <StepAction
            disabledReason={!isCaptured && 'Haz una captura de prueba.'}
            onClick={() => advance('fingerprint', 'done')}
          >
            Continuar
          </StepAction>
        </>
      }
    >
      {situation === 'service-down' && (
        <Alert kind="danger" title="El servicio de huellas no responde" action={restart('Reiniciar servicio')}>
          Intenta reiniciarlo. Si persiste, continúa y revísalo en Diagnóstico.
        </Alert>
      )}
      {situation === 'no-reader' && (
        <Alert kind="warning" title="No se detecta el lector" action={restart('Buscar lector ahora')}>
          Conecta el DS-K1F820F a un puerto USB y espera unos segundos — se detecta automáticamente.
        </Alert>
      )}
      {situation === 'unsupported' ? (
        <Alert title="El lector de huellas solo funciona en Windows">
          El SDK del dispositivo Hikvision no tiene versión para este sistema operativo. Continúa con la instalación: el
          resto no depende del lector.
        </Alert>
      ) : (
        <TestArea reader={reader} isReady={situation === 'ready'} />
      )}
    </WizardStepCard>
  );
}

function TestArea({ reader, isReady }: { reader: FingerprintCapture; isReady: boolean }) {
  const { isEnrolling, enrollmentState, enrollmentMessage, captureQuality } = reader;
  const isCaptured = reader.capturedFingerprint !== null;
  // Picks the caption and the button's props together, so the two can't disagree. A capture is
  // tested before a running enrollment and wins if both hold. With neither, and isReady false, the
  // caption asks to connect the reader and the button is disabled. No other branch sets disabled,
  // so "Cancelar" still works if the reader stops being ready halfway. The caption is split off
  // because the rest is spread onto the button.
  const { text, ...button } = isCaptured
    ? {
        text: '¡Captura de prueba exitosa! El lector funciona correctamente.',
        children: 'Repetir prueba',
        icon: <RefreshCw aria-hidden />,
        onClick: reader.clearCapture,
      }
    : isEnrolling
      ? {
          text: enrollmentMessage || 'Sigue las indicaciones…',
          children: 'Cancelar',
          onClick: () => void reader.cancelEnrollment(),
        }
      : {
          text: isReady ? 'Listo para la captura de prueba.' : 'Conecta el lector para hacer la prueba.',
          children: 'Captura de prueba',
          icon: <Fingerprint aria-hidden />,
          disabled: !isReady,
          // The promise is dropped on purpose: progress and outcome are read from the reader's
          // fields in later renders.
          onClick: () => void reader.startEnrollment(),
        };
  // The quality is compared with null and not tested for truth, so a value of 0 would still be
  // shown as 0%.
  return (
    <div className="flex min-h-56 flex-col items-center justify-center gap-3 rounded-control border border-dashed border-line-strong p-4 text-center">
      <FingerprintStatusIcon captureOk={isCaptured} enrollmentState={enrollmentState} isEnrolling={isEnrolling} />
      <p role="status" className="font-medium">
        {text}
      </p>
      <TouchProgress {...reader} />
      {isCaptured && captureQuality !== null && <p className="text-sm text-secondary">Calidad: {captureQuality}%</p>}
      {/* Enter starts the test; once it has passed, the focus goes to "Continuar". */}
      {isCaptured ? (
        <Button variant="neutral" {...button} />
      ) : (
        <StepAction variant={isEnrolling ? 'neutral' : 'primary'} {...button} />
      )}
    </div>
  );
}
