/** One charge at a time in this window; while it runs the cart stands still (`change-cart.ts`). */
let isHeld = false;
const listeners = new Set<() => void>();

function tellListeners(): void {
  for (const listener of listeners) {
    try {
      listener();
    } catch (error) {
      console.error('[cobroEnCurso] un oyente del candado falló', error);
    }
  }
}

export const isChargeInProgress = (): boolean => isHeld;

/** Returns what ends the subscription. */
export function onChargeLockChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** False when a charge already runs: then this one must not begin. */
export function beginCharge(): boolean {
  if (isHeld) return false;
  isHeld = true;
  tellListeners();
  return true;
}

export function endCharge(): void {
  if (!isHeld) return;
  isHeld = false;
  tellListeners();
}
