/** The last phase: a real finger or face at the terminal proves that its events arrive. */
import { FingerprintPattern, RefreshCw } from 'lucide-react';
import { useAction } from '@/common/async/use-action';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { answerOf } from '@/features/access-control/public/bridge-answer';
import { useOnboardingStore } from '../onboarding-store';
import { StepAction } from '../wizard-step-card';
import { wholeSeconds } from './judge-test-event';
import { LinkFlapReport, NoEventDiagnosis } from './live-test-findings';
import { TerminalPhaseCard } from './terminal-phase-card';
import { useLiveTest } from './use-live-test';
import type { RegisteredTerminal } from './use-terminal-setup';

/**
 * The hook runs the test and this component turns its state into one of four views: waiting,
 * success, stale or timeout. Only success enables "Finalizar terminal"; the other two outcomes
 * offer a new attempt through retry, which belongs to the hook.
 */
export function TerminalLiveTest({ terminal, onBack }: { terminal: RegisteredTerminal; onBack: () => void }) {
  // The test is tied to the terminal's address, while the reboot below names it by its device id.
  const { state, linkReport, retry } = useLiveTest(terminal.ip);
  const advance = useOnboardingStore((store) => store.advance);
  // A late event proves that the terminal can reach this computer, but 'stale' still doesn't pass:
  // entries would show up too late at the desk.
  const hasPassed = state.result === 'success';

  // The answer of the recording is not looked at, so a reported failure doesn't hold the person
  // here. The link report goes in as it stands when the button is pressed, and may be null.
  const finishing = useAction<void, void>(async () => {
    // The record only helps a later diagnosis: the step is done without it too.
    await answerOf(() => window.api!.accessControl.recordTerminalTopology({ ip: terminal.ip, link: linkReport }), {
      log: '[TerminalSetup] recordTerminalTopology:',
    });
    // Comes last because it closes the step; the pending state covers both calls, so the button
    // stays busy until the wizard has advanced.
    await advance('terminal', 'done');
  });

  // Offered only after a timeout. With 'stale' an event did arrive, and the advice there is about
  // the cable instead.
  const rebooting = useAction<void, unknown>(() =>
    answerOf(() => window.api!.accessControl.rebootDevice(terminal.deviceId), { log: '[TerminalSetup] rebootDevice:' }),
  );

  // Each check on the result narrows the state, which is why secondsLeft, backlogMs and diagnosis
  // are read only inside their own branch. The link report sits outside those checks: a link that
  // kept dropping is worth a warning even when the finger arrived on time. The delay of a stale
  // event is given in whole seconds, so 6,400 ms reads "6 s".
  return (
    <TerminalPhaseCard
      title="Prueba en vivo"
      description="Pon tu dedo en el lector del terminal (o acerca tu rostro). Confirmamos que los eventos llegan a esta computadora."
      isDone={hasPassed}
      isBusy={finishing.isPending}
      onBack={onBack}
      actions={
        <StepAction
          isLoading={finishing.isPending}
          disabledReason={!hasPassed && 'Falta que llegue un acceso del terminal'}
          onClick={() => finishing.mutate()}
        >
          Finalizar terminal
        </StepAction>
      }
    >
      {state.result === 'waiting' ? (
        <Countdown secondsLeft={state.secondsLeft} />
      ) : (
        <div className="flex flex-col gap-3">
          {state.result === 'success' && (
            <Alert kind="success" title="¡Evento recibido al instante!">
              El terminal está enviando accesos a esta computadora sin retraso.
            </Alert>
          )}
          {state.result === 'success' && (
            <Alert title="Un terminal nuevo todavía no deja pasar a nadie">
              Las huellas se registran de nuevo en él, porque el programa no las guarda: usa «Registrar Huella» en la
              lista de socios y en la página de cada empleado.
            </Alert>
          )}
          {state.result === 'stale' && (
            <Alert kind="warning" title={`El acceso llegó con ${wholeSeconds(state.backlogMs)} s de retraso`}>
              El terminal sí habla con esta computadora, pero los accesos se le acumulan y llegan tarde. En operación
              normal la recepcionista vería cada entrada varios segundos —o minutos— después de que ocurrió. Casi
              siempre es el enlace de red del terminal: revisa el cable y, si usa un adaptador USB, pásalo a un puerto
              directo de la computadora.
            </Alert>
          )}
          {state.result === 'timeout' && <NoEventDiagnosis diagnosis={state.diagnosis} />}
          <LinkFlapReport report={linkReport} />
          {!hasPassed && (
            <div className="flex gap-2">
              <StepAction variant="neutral" outline onClick={retry}>
                {state.result === 'stale' ? 'Volver a probar' : 'Reintentar prueba'}
              </StepAction>
              {state.result === 'timeout' && (
                <Button
                  variant="neutral"
                  outline
                  icon={<RefreshCw aria-hidden />}
                  isLoading={rebooting.isPending}
                  onClick={() => rebooting.mutate()}
                >
                  Reiniciar terminal
                </Button>
              )}
            </div>
          )}
        </div>
      )}
    </TerminalPhaseCard>
  );
}

/**
 * Declared after its use, which works because it is read only when the component above renders,
 * once the module has loaded. The two roles differ on purpose for screen readers: a status is
 * announced politely, while a timer is silent by default, so the seconds aren't read out one by
 * one. Digits of equal width keep the number from shifting as it counts down.
 */
const Countdown = ({ secondsLeft }: { secondsLeft: number }) => (
  <div className="flex flex-col items-center gap-1.5 py-4 text-center">
    <FingerprintPattern aria-hidden className="mb-2 size-14 animate-pulse text-accent-tone" />
    <p role="status" className="text-lg font-medium">
      Esperando un acceso en el terminal…
    </p>
    <p role="timer" className="font-display text-3xl font-semibold tabular-nums">
      {secondsLeft}s
    </p>
    <p className="text-sm text-secondary">Pon tu dedo o acerca tu rostro al terminal</p>
  </div>
);
