/** Where this window stands in the setup wizard. What is done is the computer's own state, kept by the main process. */
import { errorMessageOr, type ResultEnvelope } from '@main/bridge/envelope';
import { ONBOARDING_STEPS, type OnboardingState, type OnboardingStep } from '@main/bridge/types/onboarding.types';
import { create } from 'zustand';
import { toast } from '@/common/ui/toast';

interface OnboardingStore {
  /** Null until it was read. */
  state: OnboardingState | null;
  hydrating: boolean;
  hydrateError: string | null;
  currentStep: OnboardingStep;
  /** "gate": before the program opens for the first time; "rerun": over the running program. */
  mode: 'gate' | 'rerun';
  setMode: (mode: OnboardingStore['mode']) => void;
  hydrate: () => Promise<void>;
  /** Only shows the step: nothing is written. */
  goToStep: (step: OnboardingStep) => void;
  /** Notes how the step ended and shows the next one. A refusal is told to the user and changes nothing. */
  advance: (step: OnboardingStep, result: 'done' | 'skipped') => Promise<void>;
  /** False when it was refused, which the user has been told. */
  complete: () => Promise<boolean>;
}

async function write(call: () => Promise<ResultEnvelope<OnboardingState>>): Promise<OnboardingState | null> {
  let reason: string;
  try {
    const answer = await call();
    if (answer.success) return answer.data;
    reason = answer.error.message;
  } catch (error) {
    reason = errorMessageOr(error, '');
  }
  toast.error('No se pudo guardar el avance. Inténtalo de nuevo.', { description: reason });
  return null;
}

export const useOnboardingStore = create<OnboardingStore>()((set) => ({
  state: null,
  hydrating: true,
  hydrateError: null,
  currentStep: 'account',
  mode: 'gate',
  setMode: (mode) => set({ mode }),
  async hydrate() {
    set({ hydrating: true, hydrateError: null });
    try {
      const answer = await window.api!.onboarding.getState();
      if (answer.success) set({ state: answer.data, currentStep: answer.data.lastStep });
      else set({ hydrateError: answer.error.message || 'No se pudo leer el estado de configuración.' });
    } catch (error) {
      console.error('[Onboarding] hydrate failed:', error);
      set({ hydrateError: errorMessageOr(error, '') || 'Error leyendo el estado de configuración.' });
    } finally {
      set({ hydrating: false });
    }
  },
  goToStep: (currentStep) => set({ currentStep }),
  async advance(step, result) {
    const next = ONBOARDING_STEPS[ONBOARDING_STEPS.indexOf(step) + 1] ?? step;
    const state = await write(() => window.api!.onboarding.updateState({ lastStep: next, steps: { [step]: result } }));
    if (state) set({ state, currentStep: next });
  },
  async complete() {
    const state = await write(() => window.api!.onboarding.complete());
    if (state) set({ state });
    return state !== null;
  },
}));
