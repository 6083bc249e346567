/** The last step: what is set up, what is left for later, and whether the computer can work. */
import { CircleCheck, CircleDashed } from 'lucide-react';
import { useState } from 'react';
import { useGymIdentity } from '@/common/gym-identity';
import { ROUTES } from '@/common/routing/routes';
import { useGoBackTo } from '@/common/routing/use-leave-page';
import { SystemStatusPanel } from '@/features/system/health/public/system-status-panel';
import { useOnboardingStore } from './onboarding-store';
import { useStationBranches } from './use-station-branches';
import { StepAction, WizardStepCard } from './wizard-step-card';
import { ONBOARDING_STEP_LABELS } from './wizard-steps';

/**
 * Sums up the setup from the onboarding store and closes it through complete. The rows come from
 * the saved result of each step listed here, which leaves out "finish" because that is this
 * screen. The status panel below makes its own read, once, as it gets no interval. Finishing
 * writes first and leaves afterwards: a first run ends because the stored state changes, a rerun
 * by going back to the settings.
 */
const SUMMED_UP = ['account', 'station', 'terminal', 'fingerprint'] as const;

const Done = () => <CircleCheck aria-hidden className="size-4 shrink-0 text-success" />;

export function FinishStep() {
  const { gymName } = useGymIdentity();
  const { own: branch } = useStationBranches();
  const { state, mode, complete, goToStep } = useOnboardingStore();
  const goBackTo = useGoBackTo();
  const [isFinishing, setFinishing] = useState(false);

  // complete answers false for a refused write and does not reject, so the line that frees the
  // button is reached either way and the user can try again from this screen.
  const finish = async () => {
    setFinishing(true);
    const isWritten = await complete();
    setFinishing(false);
    // In "gate" mode there is nowhere to go: complete has already put the new state into the
    // store, and FirstRunGate shows the program once its status is "completed".
    if (isWritten && mode === 'rerun') goBackTo(ROUTES.ADMIN.SETTINGS);
  };

  return (
    <WizardStepCard
      title="¡Todo listo!"
      description={`${gymName ?? 'Tu gimnasio'} queda configurado en esta computadora.`}
      onBack={() => goToStep('fingerprint')}
      actions={
        <StepAction isLoading={isFinishing} onClick={finish}>
          Comenzar a usar Nubo Desk
        </StepAction>
      }
    >
      <ul className="flex flex-col gap-2">
        <li className="flex items-center gap-2 font-medium">
          <Done />
          {gymName ?? 'Gimnasio'} — {branch?.name ?? 'Sucursal'}
        </li>
        {SUMMED_UP.map((step) => {
          // Only "done" earns the check mark. A skipped step, one with no result and a state that
          // is still null are all listed as pending.
          const isDone = state?.steps[step] === 'done';
          return (
            <li key={step} className="flex items-center gap-2">
              {isDone ? <Done /> : <CircleDashed aria-hidden className="size-4 shrink-0 text-warning" />}
              {ONBOARDING_STEP_LABELS[step].label}
              {!isDone && <span className="text-secondary">— pendiente, disponible en Ajustes</span>}
            </li>
          );
        })}
      </ul>
      <section aria-labelledby="estado-del-sistema">
        <h2 id="estado-del-sistema" className="mb-2 text-base font-semibold">
          Estado del sistema
        </h2>
        <SystemStatusPanel showRefresh={false} />
      </section>
    </WizardStepCard>
  );
}
