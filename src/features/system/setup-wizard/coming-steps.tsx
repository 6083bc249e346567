/** Steps for devices that this version can't set up yet: they say so and let the installation go on. */
import { Alert } from '@/common/ui/feedback/alert';
import type { OnboardingStep } from '@main/bridge/types/onboarding.types';
import { useOnboardingStore } from './onboarding-store';
import { StepAction, WizardStepCard } from './wizard-step-card';

interface ComingStepProps {
  step: OnboardingStep;
  back: OnboardingStep;
  title: string;
  description: string;
  /** As in "el resto no depende del terminal". */
  device: string;
}

function ComingStep({ step, back, title, description, device }: ComingStepProps) {
  const { goToStep, advance } = useOnboardingStore.getState();
  return (
    <WizardStepCard
      title={title}
      description={description}
      onBack={() => goToStep(back)}
      actions={<StepAction onClick={() => advance(step, 'skipped')}>Configurar después</StepAction>}
    >
      <Alert title="Se configura más adelante">
        Esta parte llega en una próxima versión. Continúa con la instalación: el resto no depende {device}.
      </Alert>
    </WizardStepCard>
  );
}

export const TerminalStep = () => (
  <ComingStep
    step="terminal"
    back="station"
    title="Terminal de control de acceso"
    description="El torniquete Hikvision valida membresías con rostro o huella y abre la puerta."
    device="del terminal"
  />
);
