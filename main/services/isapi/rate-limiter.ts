/** Keeps one client's long run of requests, such as a full listing, from overloading its terminal. */
import { MINUTE_MS } from '@/common/days/time-zones';
import type { AccessContext } from '../access/access-context';

const MAX_REQUESTS_PER_MINUTE = 30;

export function createRateLimiter({ clock, auditLog }: Pick<AccessContext, 'clock' | 'auditLog'>) {
  let requests: number[] = [];
  return {
    async checkLimit(): Promise<void> {
      const now = clock.now();
      // A time in the future means that the computer's clock was set back; waiting for it could take hours.
      requests = requests.filter((time) => time <= now && now - time < MINUTE_MS);
      if (requests.length >= MAX_REQUESTS_PER_MINUTE) {
        const waitTimeMs = MINUTE_MS - (now - requests[0]!);
        auditLog('RATE_LIMIT_WAIT', { waitTimeMs, requestsInLastMinute: requests.length });
        await clock.sleep(waitTimeMs);
      }
      requests.push(now);
    },
  };
}
