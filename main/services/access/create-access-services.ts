/** Creates the terminal, door and fingerprint services, once for the process, and connects them to each other. */
import { registerProvisioningHandlers } from '@main/api/access-control/register-provisioning-handlers';
import { registerTerminalHandlers } from '@main/api/access-control/register-terminal-handlers';
import type { BackgroundService } from '@main/shell/background-services';
import type { RequestHandlers } from '@main/shell/handle';
import { createElevationService, tempIpRecovery } from '../elevation/elevation.service';
import { createIsapiClients } from '../isapi/isapi-client';
import { createTerminalNetwork } from '../terminal-network/create-terminal-network';
import { createAppSecrets } from '../terminals/app-secrets';
import { createPasswordCipher } from '../terminals/password-cipher';
import { createTerminalRegistry } from '../terminals/terminal-registry';
import type { AccessContext } from './access-context';

export function createAccessServices(context: AccessContext) {
  // Registry and clients
  const registry = createTerminalRegistry(context);
  const cipher = createPasswordCipher(context, createAppSecrets(context));
  const clients = createIsapiClients(context, cipher);

  // This computer's network
  const elevation = createElevationService(context);
  const network = createTerminalNetwork(context, { registry, cipher, clients, elevation });

  // Members on the terminals

  // Door events

  // Supervisor

  // Fingerprints

  return {
    registry,
    elevation,
    registerHandlers(requests: RequestHandlers): void {
      console.log('Initializing access control IPC handlers...');
      registerTerminalHandlers(requests, context, { registry, cipher, clients });
      console.log('Access control IPC handlers initialized successfully');
      registerProvisioningHandlers(requests, network);
    },
    startOrder: [tempIpRecovery(elevation)] as BackgroundService[],
    stopOrder: [] as BackgroundService[],
  };
}

export type AccessServices = ReturnType<typeof createAccessServices>;
