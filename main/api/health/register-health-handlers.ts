/** Answers the `health` namespace. */
import type { HealthService } from '@main/services/health/health-service';
import type { RequestHandlers } from '@main/shell/handle';

export function registerHealthHandlers(requests: RequestHandlers, health: HealthService): void {
  console.log('[Health] Initializing health IPC handlers...');
  // `handleSafely` wraps the returned snapshot in a success envelope; when building it throws, the
  // window gets a failure under `HEALTH_ERROR` instead.
  requests.handleSafely('health:get-snapshot', 'HEALTH_ERROR', 'Failed to build health snapshot', () =>
    health.getSnapshot(),
  );
  console.log('[Health] Health IPC handlers initialized');
}
