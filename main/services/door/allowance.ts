import { MINUTE_MS } from '@/common/days/time-zones';
import type { Clock } from '../access/clock';

export interface AllowanceLimits {
  /** How often at once. */
  burst: number;
  /** How often in the long run. */
  perMinute: number;
}

/** Bounds what anybody on the network can cause by posting. Each call asks for one time more. */
export function createAllowance(clock: Pick<Clock, 'now'>, { burst, perMinute }: AllowanceLimits): () => boolean {
  let left = burst;
  let countedAt = clock.now();
  return () => {
    const now = clock.now();
    // The computer's clock may have been set back.
    left = Math.min(burst, left + (Math.max(0, now - countedAt) / MINUTE_MS) * perMinute);
    countedAt = now;
    if (left < 1) return false;
    left -= 1;
    return true;
  };
}
