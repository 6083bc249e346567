/** Gives one of this computer's adapters a fixed address, or puts it back on DHCP. */
import { prefixToMask } from '@/common/text/ipv4';
import { errorText } from '@main/bridge/envelope';
import type {
  AdapterAddress,
  RestoreNicDhcpResult,
  SetNicStaticIpResult,
} from '@main/bridge/types/terminal-network.types';
import type { ElevationService } from '../elevation/elevation.service';
import type { HostProfile } from './host-profile';
import { nicCandidates } from './nic-rules';

export function createAdapterChanges(
  elevation: Pick<ElevationService, 'run' | 'getPendingTempIp' | 'clearPendingTempIp'>,
  { hostNetworkProfile, clearHostProfileCache }: HostProfile,
) {
  /** The marker of another adapter is still needed to put that one back, unless that adapter is gone. */
  async function clearMarkerAfterRestoring(interfaceAlias: string): Promise<void> {
    const marked = (await elevation.getPendingTempIp())?.interfaceAlias;
    const isStillNeeded =
      marked !== undefined &&
      marked !== interfaceAlias &&
      nicCandidates(await hostNetworkProfile()).some((nic) => nic.interfaceAlias === marked);
    if (!isStillNeeded) await elevation.clearPendingTempIp();
  }

  return {
    async setNicStaticIp(interfaceAlias: string, address: AdapterAddress): Promise<SetNicStaticIpResult> {
      const params = { interfaceAlias, ip: address.ipAddress.trim(), mask: address.subnetMask.trim() };
      const { ok, message, cancelled = false } = await elevation.run('set-static-ip', params);
      clearHostProfileCache();
      if (!ok) return { ok, message, cancelled };
      // An adapter that Windows switches off to save power takes the terminal's link with it.
      const power = await elevation
        .run('set-nic-power', { interfaceAlias, mode: 'disable-power-saving' })
        .catch((error) => ({ ok: false, message: errorText(error) }));
      return { ok, message, cancelled, powerSaving: { ok: power.ok, message: power.message } };
    },

    async restoreNicDhcp(interfaceAlias: string): Promise<RestoreNicDhcpResult> {
      const { ok, message, cancelled = false, removed } = await elevation.run('restore-dhcp', { interfaceAlias });
      if (ok) await clearMarkerAfterRestoring(interfaceAlias);
      clearHostProfileCache();
      const addresses = removed.map(({ ip, prefixLength }) => ({
        ipAddress: ip,
        subnetMask: prefixToMask(prefixLength),
      }));
      return { ok, message, cancelled, removed: addresses };
    },
  };
}
