/** What the main process is asked before a move can be proposed. */
import type { HostNic } from '@main/bridge/types/terminal-network.types';
import { answerOf } from '../public/bridge-answer';
import { proposeMigration } from './migration-proposal';

export interface MigrationContext {
  currentIp: string;
  port?: number;
  /** The addresses of the other registered terminals. */
  deviceIps?: readonly string[];
}

/** Null when none was found or the search failed: the proposal then keeps a candidate of its own. */
export async function findFreeIp(hostIp: string, subnetMask: string, exclude: string[]): Promise<string | null> {
  const answer = await answerOf(() => window.api!.accessControl.suggestFreeIp({ hostIp, subnetMask, exclude }), {
    log: '[useDeviceIpMigration] suggestFreeIp:',
  });
  return answer.success ? answer.data.ip : null;
}

export async function prepareMigration({ currentIp, port = 80, deviceIps = [] }: MigrationContext) {
  const bridge = window.api!.accessControl;
  const profile = await bridge.getHostNetworkProfile(false);
  const { nics, suggestedAlias } = profile.success ? profile.data : { nics: [] as HostNic[], suggestedAlias: null };
  const searched =
    nics.find((nic) => nic.interfaceAlias === suggestedAlias) ?? nics.find((nic) => nic.isPrivate) ?? nics[0];
  const [freeIp, probe] = await Promise.all([
    searched ? findFreeIp(searched.ipAddress, searched.subnetMask, [currentIp, ...deviceIps]) : null,
    bridge.probeDevice({ ip: currentIp, port }),
  ]);
  const reachable = probe.success && probe.data.isIsapiDevice;
  return { nics, proposal: proposeMigration({ nics, suggestedAlias, currentIp, freeIp, reachable }) };
}
