/** This window's step in the setup wizard. What is done is the computer's own state, kept by the main process. */
import { create } from 'zustand';
import { toast } from '@/common/ui/feedback/toast';
import { errorMessageOr, type ResultEnvelope } from '@main/bridge/envelope';
import { ONBOARDING_STEPS, type OnboardingState, type OnboardingStep } from '@main/bridge/types/onboarding.types';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';

export type StationSettings = Pick<WorkstationConfig, 'workstationName' | 'printerName' | 'autoPrintTicket'>;

interface OnboardingStore {
  /** Null until it was read. */
  state: OnboardingState | null;
  hydrating: boolean;
  hydrateError: string | null;
  currentStep: OnboardingStep;
  /** "gate": before the program opens for the first time; "rerun": over the running program. */
  mode: 'gate' | 'rerun';
  /** What was typed in the station's step before going back. It lasts as long as the wizard is open. */
  stationDraft: StationSettings | null;
  setMode: (mode: OnboardingStore['mode']) => void;
  hydrate: () => Promise<void>;
  /** Only shows the step: nothing is written. */
  goToStep: (step: OnboardingStep) => void;
  /** Notes how the step ended and shows the next one. A refusal is told to the user and changes nothing. */
  advance: (step: OnboardingStep, result: 'done' | 'skipped') => Promise<void>;
  /** False when it was refused, which the user has been told. */
  complete: () => Promise<boolean>;
  /** The computer's next start is its first again. False as above. */
  reset: () => Promise<boolean>;
}

/** A refused write is told to the user, and what it was to change stays as it is. */
async function write(
  call: () => Promise<ResultEnvelope<OnboardingState>>,
  failureText: string,
): Promise<OnboardingState | null> {
  let description = 'Revisa que haya espacio en el disco de esta computadora e inténtalo de nuevo.';
  try {
    const answer = await call();
    if (answer.success) return answer.data;
    // Any other refusal is a sentence for the user; this one is the file system's.
    if (answer.error.code !== 'ONBOARDING_ERROR') description = answer.error.message;
    console.error('[Onboarding] write refused:', answer.error.message);
  } catch (error) {
    console.error('[Onboarding] write failed:', error);
  }
  toast.error(failureText, { description });
  return null;
}

const NOT_SAVED = 'No se pudo guardar el avance.';

export const useOnboardingStore = create<OnboardingStore>()((set) => ({
  state: null,
  hydrating: true,
  hydrateError: null,
  currentStep: 'account',
  mode: 'gate',
  stationDraft: null,
  setMode: (mode) => set({ mode, stationDraft: null }),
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
    const state = await write(
      () => window.api!.onboarding.updateState({ lastStep: next, steps: { [step]: result } }),
      NOT_SAVED,
    );
    if (state) set({ state, currentStep: next, stationDraft: null });
  },
  async complete() {
    const state = await write(() => window.api!.onboarding.complete(), NOT_SAVED);
    if (state) set({ state });
    return state !== null;
  },
  async reset() {
    const failureText = 'No se pudo reiniciar la configuración inicial.';
    return (await write(() => window.api!.onboarding.reset(), failureText)) !== null;
  },
}));
