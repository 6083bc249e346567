/** Finds the terminals on the cable of one adapter, whatever their addresses. */
import type { SadpProbeResult } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import { DEFAULT_TERMINAL_PORT } from '../terminals/terminal-registry';
import { localIPv4Addresses } from './local-addresses';
import { DEFAULT_MASK, sameSubnet } from './nic-rules';
import { runSadpProbe, sourceAddressOf } from './sadp';
import type { TerminalClients } from './terminal-clients';

const PROBE_TIMEOUT_MS = 800;

export type CableSearch = (from: string, windowMs?: number) => Promise<SadpProbeResult>;

/** `from` is the adapter's own address. Never rejects. */
export const createCableSearch =
  (context: AccessContext, { probe }: TerminalClients): CableSearch =>
  async (from, windowMs) => {
    const result = await runSadpProbe(context, { windowMs, from });
    const { netmask = DEFAULT_MASK } = localIPv4Addresses(context.host).find(({ address }) => address === from) ?? {};
    // The answers to another search, on all adapters, arrive here too. A terminal of another network that can be reached
    // is reached through another adapter.
    const isOnCable = await Promise.all(
      result.devices.map(async (device) => {
        const address = sourceAddressOf(device);
        if (!address || sameSubnet(address, from, netmask)) return true;
        const port = device.httpPort || DEFAULT_TERMINAL_PORT;
        return !(await probe(address, { port, timeoutMs: PROBE_TIMEOUT_MS })).isIsapiDevice;
      }),
    );
    return { ...result, devices: result.devices.filter((_, at) => isOnCable[at]) };
  };
