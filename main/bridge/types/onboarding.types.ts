/** What the window asks of the `onboarding` namespace and what comes back, channel by channel. */

/** The first-run wizard's steps, in order. */
export const ONBOARDING_STEPS = ['account', 'station', 'terminal', 'fingerprint', 'finish'] as const;

export type OnboardingStep = (typeof ONBOARDING_STEPS)[number];
export type OnboardingStepOutcome = 'pending' | 'done' | 'skipped';

export interface OnboardingState {
  version: 1;
  status: 'pending' | 'in_progress' | 'completed';
  /** The step that the wizard shows when it opens. */
  lastStep: OnboardingStep;
  steps: Record<OnboardingStep, OnboardingStepOutcome>;
  completedAt: string | null;
  createdAt: string;
  updatedAt: string;
}

export interface OnboardingPatch {
  status?: OnboardingState['status'];
  lastStep?: OnboardingStep;
  /** Steps that are left out keep their outcome. */
  steps?: Partial<OnboardingState['steps']>;
}

export interface OnboardingRequests {
  'onboarding:get-state': () => OnboardingState;
  'onboarding:update-state': (updates: OnboardingPatch) => OnboardingState;
  'onboarding:complete': () => OnboardingState;
  'onboarding:reset': () => OnboardingState;
}
