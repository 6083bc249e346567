/** The terminals that members are written on, and clients with the patience that each kind of work can afford. */
import type { AccessControlDevice } from '@main/bridge/types/terminals.types';
import type { AccessContext } from '../access/access-context';
import type { IsapiClients } from '../isapi/isapi-client';
import type { TerminalRegistry } from '../terminals/terminal-registry';

/** A busy terminal answers late, so a second and longer try keeps it from reading as off. */
const PROBE_TIMEOUTS_MS = [1000, 3000];
const PROBE_PAUSE_MS = 300;
const QUICK_TIMEOUT_MS = 5000;

export interface TerminalServices {
  registry: Pick<TerminalRegistry, 'list' | 'getById' | 'update'>;
  clients: Pick<IsapiClients, 'clientFor' | 'probe'>;
}

export function createBranchTerminals({ clock }: AccessContext, { registry, clients }: TerminalServices) {
  const ofBranch = (branchId: string) => registry.list({ onlyActive: true, branchId });

  return {
    active: () => registry.list({ onlyActive: true }),
    ofBranch,

    async require(deviceId: string): Promise<AccessControlDevice> {
      const terminal = await registry.getById(deviceId);
      if (!terminal) throw new Error(`Device with ID '${deviceId}' not found`);
      return terminal;
    },

    clientFor: (terminal: AccessControlDevice) => clients.clientFor(terminal),

    /** For work that a cashier waits on. */
    quickClientFor: (terminal: AccessControlDevice) =>
      clients.clientFor(terminal, { timeoutMs: QUICK_TIMEOUT_MS, retries: 1 }),

    /** The other doors of the terminal's branch. One that can't be asked fails only when it is asked. */
    async terminalesHermanos({ id, branchId }: AccessControlDevice) {
      const siblings = branchId ? (await ofBranch(branchId)).filter((door) => door.id !== id) : [];
      return siblings.map((door) => ({
        async findExistingEmployeeNos(candidates: string[]) {
          const client = await clients.clientFor(door, { timeoutMs: QUICK_TIMEOUT_MS, retries: 0 });
          return client.findExistingEmployeeNos(candidates);
        },
      }));
    },

    /** A dead terminal costs about 4 s here, in place of the 30 to 45 s of a request and its retries. */
    async isDeviceReachable({ ipAddress, port }: AccessControlDevice, timeouts = PROBE_TIMEOUTS_MS): Promise<boolean> {
      for (const [attempt, timeoutMs] of timeouts.entries()) {
        if (attempt > 0) await clock.sleep(PROBE_PAUSE_MS);
        if ((await clients.probe(ipAddress, { port, timeoutMs })).isIsapiDevice) return true;
      }
      return false;
    },
  };
}

export type BranchTerminals = ReturnType<typeof createBranchTerminals>;
