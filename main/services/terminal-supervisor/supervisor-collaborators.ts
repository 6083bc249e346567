/** What the supervisor's parts share: the services that they call, and how they call them. */
import type { TerminalSignals } from '../door/terminal-signals';
import type { IsapiClients } from '../isapi/isapi-client';
import type { TerminalNetwork } from '../terminal-network/terminal-network';
import type { TerminalRegistry } from '../terminals/terminal-registry';
import type { UsbBaselinesStore } from './usb/usb-baselines-store';

export interface SupervisorCollaborators {
  registry: Pick<TerminalRegistry, 'list' | 'getById' | 'update'>;
  clients: Pick<IsapiClients, 'clientFor' | 'probe'>;
  network: Omit<TerminalNetwork, 'resolveEventHostIp'>;
  signals: Pick<TerminalSignals, 'consultar'>;
  baselines: UsbBaselinesStore;
}

/** Short and without retries: a probe holds the terminal's turn, and a cashier may be waiting for it. */
export const SUPERVISOR_ISAPI_TIMEOUT_MS = 3000;
