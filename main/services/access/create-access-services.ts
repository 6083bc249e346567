/** Creates the terminal, door and fingerprint services, once for the process, and connects them to each other. */
import type { BackgroundService } from '@main/shell/background-services';
import type { RequestHandlers } from '@main/shell/handle';
import { createElevationService, tempIpRecovery } from '../elevation/elevation.service';
import type { AccessContext } from './access-context';

export function createAccessServices(context: AccessContext) {
  // Registry and clients

  // This computer's network
  const elevation = createElevationService(context);

  // Members on the terminals

  // Door events

  // Supervisor

  // Fingerprints

  return {
    elevation,
    registerHandlers(_requests: RequestHandlers): void {},
    startOrder: [tempIpRecovery(elevation)] as BackgroundService[],
    stopOrder: [] as BackgroundService[],
  };
}

export type AccessServices = ReturnType<typeof createAccessServices>;
