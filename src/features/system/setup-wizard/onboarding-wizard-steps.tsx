/** The wizard with the screen of its current step. */
import type { ComponentType } from 'react';
import { useGymIdentity } from '@/common/gym-identity';
import { ROUTES } from '@/common/routing/routes';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import type { OnboardingStep } from '@main/bridge/types/onboarding.types';
import { AccountStep } from './account-step';
import { FingerprintStep } from './fingerprint-step';
import { FinishStep } from './finish-step';
import { useOnboardingStore } from './onboarding-store';
import { OnboardingWizard } from './onboarding-wizard';
import { StationStep } from './station-step';
import { TerminalStep } from './terminal/terminal-step';

/**
 * Renders the screen that belongs to the store's current step inside the wizard's frame. The
 * screens change the step through the store, and this component answers by mounting another one,
 * so what a screen held in local state is lost on the way. The Record type demands a screen for
 * each OnboardingStep.
 */
const SCREENS: Record<OnboardingStep, ComponentType> = {
  account: AccountStep,
  station: StationStep,
  terminal: TerminalStep,
  fingerprint: FingerprintStep,
  finish: FinishStep,
};

export function OnboardingWizardSteps() {
  const { state, currentStep, mode } = useOnboardingStore();
  // The sign-in flag goes along as an argument, so the hook gets a new value as soon as the
  // account step has signed somebody in.
  const { gymName } = useGymIdentity(useAuthStore(({ isAuthenticated }) => isAuthenticated));
  const Screen = SCREENS[currentStep];
  // In "gate" mode this is false, which React draws as nothing: there is no open program to go
  // back to yet.
  const exit = mode === 'rerun' && (
    <Button variant="neutral" text size="small" linkTo={ROUTES.ADMIN.SETTINGS}>
      Salir del asistente
    </Button>
  );
  return (
    <OnboardingWizard state={state} currentStep={currentStep} gymName={gymName} exit={exit}>
      <Screen />
    </OnboardingWizard>
  );
}
