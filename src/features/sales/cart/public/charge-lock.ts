/** One charge at a time in this window; while it runs the cart stands still. */
import { toast } from '@/common/ui/feedback/toast';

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

/** Asked before every change of the cart; says why when it refuses. */
export function isCartLockedDuringCharge(): boolean {
  if (isHeld)
    toast.info('Espera a que termine el cobro: el carrito no cambia mientras se cobra.', {
      id: 'carrito-quieto-mientras-se-cobra',
    });
  return isHeld;
}
