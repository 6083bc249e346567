/** Keeps one snapshot of how the last terminal that was set up is connected to this computer. */
import path from 'node:path';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { errorText } from '@main/bridge/envelope';
import type { TopologySnapshot } from '@main/bridge/types/terminal-status.types';
import { readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import type { AccessContext } from '../../access/access-context';
import { localIPv4Addresses } from '../../terminal-network/local-addresses';
import { sameSubnet } from '../../terminal-network/nic-rules';
import { readDriver, readUsbPath } from './adapter-queries';

export const TOPOLOGY_FILE = 'terminal-topology.json';
const LABEL = '[TerminalTopology]';

/** Neither call rejects. */
export interface TerminalTopology {
  record(terminalIp: string, link: object | null): Promise<TopologySnapshot>;
  read(): Promise<TopologySnapshot | null>;
}

/**
 * Throws on text that isn't JSON and answers null when either of the two checked fields isn't
 * text. The other fields are taken as they are.
 */
function parseSnapshot(text: string): TopologySnapshot | null {
  const snapshot = JSON.parse(text) as TopologySnapshot;
  return typeof snapshot.recordedAt === 'string' && typeof snapshot.terminalIp === 'string' ? snapshot : null;
}

export function createTerminalTopology({ app, host, clock, auditLog }: AccessContext): TerminalTopology {
  // Reads and writes share this queue, so a read never overlaps a write made through the same
  // instance.
  const enqueue = oneAtATime();
  const filePath = () => path.join(app.userDataPath, TOPOLOGY_FILE);

  async function takeSnapshot(terminalIp: string, link: object | null): Promise<TopologySnapshot> {
    const nic = localIPv4Addresses(host).find(({ address, netmask }) => sameSubnet(address, terminalIp, netmask));
    const nicAlias = nic?.alias ?? null;
    // Without a matching adapter no PowerShell starts, and the empty list leaves both results
    // undefined, which become nulls below.
    const [reading, driver] = nicAlias
      ? await Promise.all([readUsbPath(host, { nicAlias }), readDriver(host, nicAlias)])
      : [];
    // An unreadable path becomes an empty one, so the snapshot still keeps the addresses and the
    // driver. The last hop counts as the controller only when there are at least two.
    const hops = reading?.estado === 'ok' ? reading.hops : [];
    return {
      recordedAt: new Date(clock.now()).toISOString(),
      terminalIp,
      nicAlias,
      hostIp: nic?.address ?? null,
      driverVersion: driver?.driverVersion ?? null,
      driverDate: driver?.driverDate ?? null,
      usbChain: hops.map(({ name, id }) => name ?? id),
      usbController: hops.length > 1 ? hops.at(-1)!.name : null,
      usbPath: hops,
      link,
    };
  }

  return {
    async record(terminalIp, link) {
      // Done outside the queue, so slow PowerShell queries don't hold up a `read`.
      const snapshot = await takeSnapshot(terminalIp, link);
      const text = JSON.stringify(snapshot, null, 2);
      // A failed write is only audited: the caller still gets the snapshot, though a later `read`
      // won't find it.
      await enqueue(() => writeFileAtomic(filePath(), text, { backup: true, label: LABEL })).catch((error: unknown) =>
        auditLog('TERMINAL_TOPOLOGY_WRITE_ERROR', { error: errorText(error) }),
      );
      auditLog('TERMINAL_TOPOLOGY_RECORDED', { ...snapshot });
      return snapshot;
    },
    async read() {
      try {
        return (await enqueue(() => readJsonWithBackup(filePath(), parseSnapshot, { label: LABEL }))).value;
      } catch (error) {
        console.error(`${LABEL} no se pudo leer ${filePath()}:`, error);
        return null;
      }
    },
  };
}
