/** Finds a terminal again at the address that it was given, when nobody saw it arrive there. */
import type { SentAddress } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import type { AccessControlDevice } from '../terminals/terminal-registry';
import type { TerminalClients, TerminalEndpoint } from './terminal-clients';

const SENT_PROBE_TIMEOUT_MS = 1500;

export function createSentAddresses(
  { clock, auditLog }: Pick<AccessContext, 'clock' | 'auditLog'>,
  { registry, endpointOf, probe }: TerminalClients,
) {
  /** By its serial number, where that is known: another terminal may answer there, with the same password. */
  async function isTerminalAt(ip: string, { port, credentials }: TerminalEndpoint, serialNumber?: string) {
    const answer = await probe(ip, { port, credentials, timeoutMs: SENT_PROBE_TIMEOUT_MS });
    return serialNumber ? answer.deviceInfo?.serialNumber === serialNumber : answer.isIsapiDevice;
  }

  return {
    isTerminalAt,

    /** Before the terminal is told: the answer may be lost, or the program end, before its record follows. */
    async noteSentAddress(deviceId: string, sentTo: SentAddress): Promise<void> {
      await registry.update(deviceId, { sentTo }).catch((error) => console.error('[SentAddress]', error));
    },

    /** Whether the record now has the new address. */
    async followTerminal(device: AccessControlDevice): Promise<boolean> {
      const { id: deviceId, sentTo } = device;
      if (!sentTo || sentTo.ipAddress === device.ipAddress) return false;
      if (!(await isTerminalAt(sentTo.ipAddress, await endpointOf(device), sentTo.serialNumber))) return false;
      const { ipAddress, connectionMode } = sentTo;
      // It may have been registered there anew meanwhile.
      if ((await registry.list()).some((other) => other.id !== deviceId && other.ipAddress === ipAddress)) return false;
      const now = new Date(clock.now()).toISOString();
      await registry.update(deviceId, { ipAddress, connectionMode, lastConnectedAt: now, updatedAt: now });
      auditLog('TERMINAL_FOLLOWED_TO_SENT_ADDRESS', { deviceId, from: device.ipAddress, ipAddress });
      return true;
    },
  };
}

export type SentAddresses = ReturnType<typeof createSentAddresses>;
