/** The account step once somebody is signed in: how the first download of the gym's data goes. */
import { CircleCheck, CircleX, CloudDownload } from 'lucide-react';
import { downloadPage } from '@/common/download-page';
import { nativeExtensionFailureText } from '@/common/powersync/native-extension-failure-text';
import { Alert } from '@/common/ui/feedback/alert';
import { ProgressBar } from '@/common/ui/feedback/progress-bar';
import { useOnboardingStore } from './onboarding-store';
import { useFirstSyncProgress, type FirstSyncProgress } from './use-first-sync-progress';
import { StepAction, WizardStepCard } from './wizard-step-card';
import { ACCOUNT_TITLE } from './wizard-steps';

/**
 * Shows how far the download has come and holds the account step until the phase is "synced". A
 * timeout only adds suggestions and keeps the bar, since the download can still end well. A
 * failure replaces the bar with repair steps, because waiting would not help. "Continuar" then
 * notes the account as done through the store, which moves the wizard on. The repair text is
 * worked out once, when the module loads, and serves both the failed phase and the list of steps.
 */
const repair = nativeExtensionFailureText(downloadPage()?.url);

/**
 * The Record type makes the compiler ask for a sentence when the hook gains a phase. The failed
 * one is taken from the repair text, so that it fits the steps shown under it.
 */
const PHASES: Record<FirstSyncProgress['phase'], string> = {
  connecting: 'Conectando con la nube…',
  syncing: 'Sincronizando datos del gimnasio…',
  synced: 'Datos sincronizados. Todo listo.',
  timeout: 'La sincronización tarda más de lo normal.',
  failed: repair.titulo,
};

export function FirstSync() {
  const { phase, percent, elapsedSeconds } = useFirstSyncProgress();
  // Selects only the function, so other changes in the store, such as a new draft, don't render
  // this screen again.
  const advance = useOnboardingStore((store) => store.advance);
  const hasFailed = phase === 'failed';
  // The button is blocked in each phase but "synced", a timeout included, and opens without a
  // click when the phase changes. The phase text sits in the role="status" paragraph so that
  // screen readers announce it, while the seconds stay outside, or each tick could be read aloud.
  return (
    <WizardStepCard
      title={ACCOUNT_TITLE}
      description={
        hasFailed
          ? 'Tu cuenta es correcta, pero esta computadora necesita un arreglo antes de continuar.'
          : 'Descargando los datos de tu gimnasio a esta computadora…'
      }
      actions={
        <StepAction
          disabledReason={phase !== 'synced' && 'Falta terminar de descargar los datos'}
          onClick={() => advance('account', 'done')}
        >
          Continuar
        </StepAction>
      }
    >
      <div className="flex flex-col gap-2">
        <p role="status" className="flex items-center gap-2 font-medium [&_svg]:size-4.5 [&_svg]:shrink-0">
          {phase === 'synced' ? (
            <CircleCheck aria-hidden className="text-success" />
          ) : hasFailed ? (
            <CircleX aria-hidden className="text-danger" />
          ) : (
            <CloudDownload aria-hidden className="text-secondary" />
          )}
          {PHASES[phase]}
        </p>
        {!hasFailed && (
          <>
            <ProgressBar value={percent} aria-label="Avance de la sincronización" />
            <p className="text-sm text-secondary tabular-nums">{elapsedSeconds}s transcurridos</p>
          </>
        )}
      </div>
      {phase === 'timeout' && (
        <Alert kind="warning" title="Sugerencias:">
          <ul className="list-disc pl-4">
            <li>Verifica el internet de esta computadora.</li>
            <li>Si la red usa firewall corporativo, permite el acceso a Nubo Desk.</li>
            <li>La sincronización sigue en segundo plano: en cuanto termine, se activa «Continuar».</li>
          </ul>
        </Alert>
      )}
      {hasFailed && (
        <div id="primera-sync-componente-nativo">
          <Alert kind="danger" title="Qué hacer:">
            <ol className="list-decimal pl-4">
              {repair.pasos.map((step) => (
                <li key={step}>{step}</li>
              ))}
            </ol>
          </Alert>
        </div>
      )}
    </WizardStepCard>
  );
}
