/** Points a terminal's events at this computer when they go elsewhere. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AuditLog } from '../../audit/audit-log';
import { EVENT_PATH, EVENT_SERVER_PORT } from '../../door/terminal-event';
import type { IsapiClient } from '../../isapi/isapi-client';
import type { TerminalNetwork } from '../../terminal-network/terminal-network';
import { DEFAULT_TERMINAL_PORT } from '../../terminals/terminal-registry';
import { SUPERVISOR_ISAPI_TIMEOUT_MS } from '../supervisor-collaborators';

/** Rejects when the terminal's event host can't be read or written. */
export async function verifyEventHost(
  auditLog: AuditLog,
  network: Pick<TerminalNetwork, 'probeLocalAddress' | 'isLocalAddress'>,
  device: AccessControlDevice,
  client: Pick<IsapiClient, 'getEventHostConfig' | 'setEventHostConfig'>,
): Promise<void> {
  const { id: deviceId, name: deviceName } = device;
  // From a real connection: with the terminal's own adapter down, the routing table names the internet adapter.
  const { localAddress } = await network.probeLocalAddress(
    device.ipAddress,
    device.port || DEFAULT_TERMINAL_PORT,
    SUPERVISOR_ISAPI_TIMEOUT_MS,
  );
  if (!localAddress) return;
  if (!network.isLocalAddress(localAddress))
    return auditLog('TERMINAL_SUPERVISOR_HOST_IP_UNVERIFIED', { deviceId, groundTruthIp: localAddress });

  const previous = await client.getEventHostConfig();
  const pointsHere = (host: typeof previous) => host?.ipAddress === localAddress && host.portNo === EVENT_SERVER_PORT;
  if (pointsHere(previous) && previous?.url === EVENT_PATH && previous.parameterFormatType.toUpperCase() === 'JSON')
    return;

  const repairedTo = { ipAddress: localAddress, portNo: EVENT_SERVER_PORT, url: EVENT_PATH };
  await client.setEventHostConfig(repairedTo);
  const verified = pointsHere(await client.getEventHostConfig());
  auditLog('TERMINAL_SUPERVISOR_EVENT_HOST_REPAIRED', { deviceId, deviceName, previous, repairedTo, verified });
}
