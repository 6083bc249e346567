/** Creates the terminal, door and fingerprint services, once for the process, and connects them to each other. */
import { registerDoorHandlers } from '@main/api/access-control/register-door-handlers';
import { registerMemberAccessHandlers } from '@main/api/access-control/register-member-access-handlers';
import { registerProvisioningHandlers } from '@main/api/access-control/register-provisioning-handlers';
import { registerTerminalHandlers } from '@main/api/access-control/register-terminal-handlers';
import { registerTerminalStatusHandlers } from '@main/api/access-control/register-terminal-status-handlers';
import { registerFingerprintHandlers } from '@main/api/fingerprint/register-fingerprint-handlers';
import type { BackgroundService } from '@main/shell/background-services';
import type { RequestHandlers } from '@main/shell/handle';
import { createDoorServices } from '../door/create-door-services';
import { createTerminalSignals } from '../door/terminal-signals';
import { createElevationService, tempIpRecovery } from '../elevation/elevation.service';
import { createFingerprintService, fingerprintInBackground } from '../fingerprint/fingerprint-service';
import { createFingerprintUpload } from '../fingerprint/fingerprint-upload';
import { createIsapiClients } from '../isapi/isapi-client';
import { createMemberAccess } from '../member-access/create-member-access';
import { createAdapterWatch } from '../terminal-network/adapter-watch';
import { createTerminalNetwork } from '../terminal-network/create-terminal-network';
import { createLinkRestart } from '../terminal-network/link-restart';
import { createTerminalSupervisor } from '../terminal-supervisor/create-terminal-supervisor';
import { readTerminalFacts } from '../terminal-supervisor/terminal-facts';
import { createTerminalTopology } from '../terminal-supervisor/usb/terminal-topology';
import { createUsbBaselinesStore } from '../terminal-supervisor/usb/usb-baselines-store';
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

  const adapterWatch = createAdapterWatch(context, network);

  // Members on the terminals
  const memberAccess = createMemberAccess(context, { registry, clients });

  // Door events
  const signals = createTerminalSignals(context, { registry });
  const door = createDoorServices(context, { registry, clients, memberAccess, signals });

  // Supervisor
  const baselines = createUsbBaselinesStore(context);
  const supervisor = createTerminalSupervisor(context, { registry, clients, network, signals, baselines });
  const supervision: BackgroundService = {
    name: 'terminal supervisor',
    start: () => supervisor.start(),
    stop: () => supervisor.stop(),
  };
  const restartTerminalLink = createLinkRestart(context, {
    registry,
    profile: network,
    elevation,
    signals,
    supervisor,
  });

  // Fingerprints
  const fingerprint = createFingerprintService(context);
  const uploadFingerprint = createFingerprintUpload(context, { registry, clients, signals, memberAccess });
  const reader = fingerprintInBackground(context, fingerprint);

  return {
    registry,
    elevation,
    terminalFacts: () => readTerminalFacts(registry, door.eventServer, supervisor),
    fingerprint,
    registerHandlers(requests: RequestHandlers): void {
      console.log('Initializing access control IPC handlers...');
      registerTerminalHandlers(requests, context, { registry, cipher, clients });
      registerMemberAccessHandlers(requests, memberAccess);
      registerDoorHandlers(requests, context, door);
      console.log('Access control IPC handlers initialized successfully');
      registerProvisioningHandlers(requests, network, restartTerminalLink);
      registerTerminalStatusHandlers(requests, supervisor, createTerminalTopology(context));
      registerFingerprintHandlers(requests, fingerprint, uploadFingerprint);
    },
    startOrder: [
      tempIpRecovery(elevation),
      adapterWatch,
      door.backgroundService,
      supervision,
      memberAccess.reconciler,
      reader,
    ] as BackgroundService[],
    stopOrder: [
      supervision,
      memberAccess.reconciler,
      door.backgroundService,
      reader,
      adapterWatch,
    ] as BackgroundService[],
  };
}
