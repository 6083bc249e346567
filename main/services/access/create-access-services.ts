/** Creates the terminal, door and fingerprint services, once for the process, and connects them to each other. */
import type { BackgroundService } from '@main/shell/background-services';
import type { RequestHandlers } from '@main/shell/handle';
import type { AccessContext } from './access-context';

export function createAccessServices(_context: AccessContext) {
  // Registry and clients

  // This computer's network

  // Members on the terminals

  // Door events

  // Supervisor

  // Fingerprints

  return {
    registerHandlers(_requests: RequestHandlers): void {},
    startOrder: [] as BackgroundService[],
    stopOrder: [] as BackgroundService[],
  };
}

export type AccessServices = ReturnType<typeof createAccessServices>;
