/** Finds the terminals that this computer can reach: by multicast first, then by trying every nearby address. */
import { FACTORY_TERMINAL_ADDRESS } from '@/common/rules/access/factory-address';
import { addressesOfSlash24, isValidIpv4 } from '@/common/text/ipv4';
import type {
  DiscoverDevicesResult,
  DiscoveredTerminal,
  SadpProbeResult,
} from '@main/bridge/types/terminal-network.types';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { AccessContext } from '../access/access-context';
import { DEFAULT_TERMINAL_PORT } from '../terminals/terminal-registry';
import { inBatches } from './batches';
import { localIPv4Addresses } from './local-addresses';
import { runSadpProbe, sourceAddressOf } from './sadp';
import type { TerminalClients } from './terminal-clients';

const SINGLE_PROBE_TIMEOUT_MS = 800;
const SWEEP_TIMEOUT_MS = 400;
const PROBES_AT_ONCE = 32;
const NO_ANSWER: SadpProbeResult = { devices: [], interfacesProbed: [], warnings: [] };

export function createDiscovery(context: AccessContext, { registry, probe }: TerminalClients) {
  async function discoveryCandidates(): Promise<string[]> {
    const registered = await registry.list().catch(() => []);
    const known = [
      ...localIPv4Addresses(context.host).map(({ address }) => address),
      ...registered.map(({ ipAddress }) => ipAddress).filter(isValidIpv4),
    ];
    return [...new Set([FACTORY_TERMINAL_ADDRESS, ...known.flatMap((address) => addressesOfSlash24(address))])];
  }

  return async function discoverDevices(credentials?: TerminalCredentials): Promise<DiscoverDevicesResult> {
    async function terminalAt(ipAddress: string, port: number, timeoutMs: number): Promise<DiscoveredTerminal[]> {
      const result = await probe(ipAddress, { port, timeoutMs, credentials });
      return result.isIsapiDevice ? [{ ...result, ipAddress }] : [];
    }
    const report = (scanned: number, total: number, found: number) =>
      context.broadcastToWindows('db:access-control:discover-progress', { scanned, total, found });

    const sadp = await runSadpProbe(context).catch(() => NO_ANSWER);
    const confirmed: DiscoveredTerminal[] = [];
    for (const device of sadp.devices) {
      const address = sourceAddressOf(device);
      if (address)
        confirmed.push(
          ...(await terminalAt(address, device.httpPort || DEFAULT_TERMINAL_PORT, SINGLE_PROBE_TIMEOUT_MS)),
        );
    }

    const candidates = await discoveryCandidates();
    report(0, candidates.length, confirmed.length);
    const swept: DiscoveredTerminal[] = [];
    let scanned = 0;
    for (const batch of inBatches(candidates, PROBES_AT_ONCE)) {
      swept.push(
        ...(
          await Promise.all(batch.map((address) => terminalAt(address, DEFAULT_TERMINAL_PORT, SWEEP_TIMEOUT_MS)))
        ).flat(),
      );
      scanned += batch.length;
      report(scanned, candidates.length, swept.length);
    }

    return {
      devices: [...confirmed, ...swept].filter(
        ({ ipAddress }, at, all) => all.findIndex((other) => other.ipAddress === ipAddress) === at,
      ),
      scanned,
      sadpDevices: sadp.devices,
      terminalsWithoutIp: sadp.devices.filter((device) => !sourceAddressOf(device)),
      sadpWarnings: sadp.warnings,
    };
  };
}
