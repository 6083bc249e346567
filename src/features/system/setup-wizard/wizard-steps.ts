/** How the wizard names its steps and marks how each one ended. */
import type { StepStatus } from '@/common/ui/controls/stepper';
import type { OnboardingState, OnboardingStep } from '@main/bridge/types/onboarding.types';

/**
 * Keyed by the step type, so a step added there doesn't compile until it has its texts here.
 */
export const ONBOARDING_STEP_LABELS: Record<OnboardingStep, { label: string; description: string }> = {
  account: { label: 'Cuenta', description: 'Inicia sesión y sincroniza' },
  station: { label: 'Estación', description: 'Nombre e impresora' },
  terminal: { label: 'Terminal de acceso', description: 'Torniquete Hikvision' },
  fingerprint: { label: 'Lector de huellas', description: 'Lector USB' },
  finish: { label: 'Listo', description: 'Salud del sistema' },
};

/**
 * The current step shows as active whatever its recorded status, even if it was completed before.
 * One without a record, or any other step while the state is null, is pending.
 */
export const onboardingStepState = (
  step: OnboardingStep,
  state: OnboardingState | null,
  currentStep: OnboardingStep,
): StepStatus => (step === currentStep ? 'active' : (state?.steps[step] ?? 'pending'));

/** Before and after the sign-in. */
export const ACCOUNT_TITLE = 'Bienvenido a Nubo Desk';
