/** The charge lock for components: who may charge now, and whether somebody does. */
import { useSyncExternalStore } from 'react';
import { beginCharge, endCharge, isChargeInProgress, onChargeLockChange } from './charge-lock';

export const useChargeInProgress = (): boolean => useSyncExternalStore(onChargeLockChange, isChargeInProgress);

/** Runs the task under the lock; does nothing while another charge runs. */
async function correr(task: () => Promise<unknown>): Promise<void> {
  if (!beginCharge()) return;
  try {
    await task();
  } finally {
    endCharge();
  }
}

export const useChargeRunner = () => ({ enCurso: useChargeInProgress(), correr });
