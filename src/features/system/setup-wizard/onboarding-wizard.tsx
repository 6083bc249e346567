/** The wizard's frame: the steps at the left and the current one in the middle. It fills the place that it is given. */
import type { ReactNode } from 'react';
import { BrandMark } from '@/common/brand-mark';
import { Stepper } from '@/common/ui/controls/stepper';
import { ONBOARDING_STEPS, type OnboardingState, type OnboardingStep } from '@main/bridge/types/onboarding.types';
import { ONBOARDING_STEP_LABELS, onboardingStepState } from './wizard-steps';

/**
 * Lays out a sidebar with the brand, the steps and the position beside a scrolling column for the
 * current screen. It keeps no state of its own: onboardingStepState works out each step's mark
 * from the saved state and the current step. Below the lg breakpoint the sidebar is hidden and a
 * line above the screen takes over. Position and exit therefore stand twice in the markup, with
 * one copy visible at a time.
 */
interface OnboardingWizardProps {
  /**
   * Null until the store has read it, and handed on like that to onboardingStepState.
   */
  state: OnboardingState | null;
  currentStep: OnboardingStep;
  /**
   * Null leaves out the line under the program's name.
   */
  gymName: string | null;
  /** The way out, where there is a program to go back to. */
  exit?: ReactNode;
  children: ReactNode;
}

export function OnboardingWizard({ state, currentStep, gymName, exit, children }: OnboardingWizardProps) {
  // indexOf counts from 0, hence the + 1: the step at index 2 of 5 reads "Paso 3 de 5".
  const position = `Paso ${ONBOARDING_STEPS.indexOf(currentStep) + 1} de ${ONBOARDING_STEPS.length}`;
  // The inner column is centred with m-auto and not by the flex container, so a screen taller than
  // the window starts at its top and can be scrolled in full.
  return (
    <div id="onboarding-wizard" data-step={currentStep} className="h-full">
      <div className="glass-canvas flex h-full">
        <aside className="glass-sidebar my-2 ml-2 flex w-70 shrink-0 flex-col gap-6 p-5 max-lg:hidden">
          <header className="flex items-center gap-2.5">
            <BrandMark />
            <div className="min-w-0">
              <p className="font-display text-base leading-4 font-semibold">Nubo Desk</p>
              {gymName && (
                <p className="truncate text-xs leading-5 text-secondary" title={gymName}>
                  {gymName}
                </p>
              )}
            </div>
          </header>
          <Stepper
            className="flex-1"
            items={ONBOARDING_STEPS.map((step) => ({
              id: step,
              ...ONBOARDING_STEP_LABELS[step],
              status: onboardingStepState(step, state, currentStep),
            }))}
          />
          <footer className="flex min-h-8 items-center justify-between gap-3 text-sm text-secondary">
            {position}
            {exit}
          </footer>
        </aside>
        <main className="relative flex min-w-0 flex-1 flex-col overflow-y-auto p-4">
          <div className="m-auto flex w-full max-w-xl flex-col gap-3">
            <div className="flex min-h-8 items-center justify-between gap-3 text-sm text-secondary lg:hidden">
              {position} — {ONBOARDING_STEP_LABELS[currentStep].label}
              {exit}
            </div>
            {children}
          </div>
        </main>
      </div>
    </div>
  );
}
