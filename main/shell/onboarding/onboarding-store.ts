/** Whether the first-run wizard was finished on this computer, and how far it got; kept in "onboarding.json". */
import fs from 'node:fs/promises';
import path from 'node:path';
import process from 'node:process';
import {
  ONBOARDING_STEPS,
  type OnboardingPatch,
  type OnboardingState,
  type OnboardingStepOutcome,
} from '@main/bridge/types/onboarding.types';
import type { ShellApp } from '../../../platform/port';
import { errorCode, writeFileAtomic } from '../files/durable-file';
import { createSettingsStore } from '../files/settings-store';

const LABEL = '[Onboarding]';

export interface OnboardingStore {
  getState(): Promise<OnboardingState>;
  updateState(patch: OnboardingPatch): Promise<OnboardingState>;
  complete(): Promise<OnboardingState>;
  reset(): Promise<OnboardingState>;
}

const stepsWith = (outcomeOf: (step: string) => OnboardingStepOutcome) =>
  Object.fromEntries(ONBOARDING_STEPS.map((step) => [step, outcomeOf(step)])) as OnboardingState['steps'];

function createDefaultState(): OnboardingState {
  const now = new Date().toISOString();
  return {
    version: 1,
    status: 'pending',
    lastStep: 'account',
    steps: stepsWith(() => 'pending'),
    completedAt: null,
    createdAt: now,
    updatedAt: now,
  };
}

/** Null for a text that holds no state of this version; unknown steps are dropped and missing ones are pending. */
function parseState(text: string): OnboardingState | null {
  let state: OnboardingState | null;
  try {
    state = JSON.parse(text) as OnboardingState | null;
  } catch {
    return null;
  }
  if (state?.version !== 1 || !state.status || !Object.keys(state.steps ?? {}).length) return null;
  const stored: Record<string, OnboardingStepOutcome | undefined> = state.steps;
  return {
    ...state,
    lastStep: ONBOARDING_STEPS.includes(state.lastStep) ? state.lastStep : 'account',
    steps: stepsWith((step) => stored[step] ?? 'pending'),
  };
}

/** Tests and machines that are already set up never see the wizard, unless a test is about it. */
const countsAsCompleted = () =>
  process.env.KORVANE_SKIP_ONBOARDING === '1' ||
  (process.env.KORVANE_E2E === '1' && process.env.KORVANE_ONBOARDING_E2E !== '1');

function completedState(): OnboardingState {
  const state = createDefaultState();
  return { ...state, status: 'completed', completedAt: state.createdAt };
}

export function createOnboardingStore(app: Pick<ShellApp, 'userDataPath'>): OnboardingStore {
  const store = createSettingsStore<OnboardingState>({
    label: LABEL,
    path: () => path.join(app.userDataPath, 'onboarding.json'),
    // A damaged state sends the computer back into the wizard; one that can't be read for a moment must not.
    async read(file) {
      try {
        return parseState(await fs.readFile(file, 'utf8'));
      } catch (error) {
        if (errorCode(error) === 'ENOENT') return null;
        throw error;
      }
    },
    write: (file, state) => writeFileAtomic(file, JSON.stringify(state, null, 2), { backup: false, label: LABEL }),
    initial: createDefaultState,
  });
  const change = (next: (current: OnboardingState, now: string) => OnboardingState) =>
    store.update((stored) => next(countsAsCompleted() ? completedState() : stored, new Date().toISOString()));

  return {
    getState: async () => (countsAsCompleted() ? completedState() : store.get()),
    updateState: ({ status, lastStep, steps }) =>
      change((current, now) => {
        const next = status || current.status;
        return {
          ...current,
          status: next === 'pending' && (lastStep || steps) ? 'in_progress' : next,
          lastStep: lastStep || current.lastStep,
          steps: { ...current.steps, ...steps },
          updatedAt: now,
        };
      }),
    complete: () =>
      change((current, now) => ({
        ...current,
        status: 'completed',
        lastStep: 'finish',
        steps: { ...current.steps, finish: 'done' },
        completedAt: now,
        updatedAt: now,
      })),
    // Also the way out when the file can't be read.
    reset: () => store.replace(createDefaultState()),
  };
}
