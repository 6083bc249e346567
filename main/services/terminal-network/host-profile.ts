/** This computer's adapters, as every decision about a terminal's network sees them. */
import { isLinkLocalIpv4, isPrivateIpv4, isValidIpv4, maskToPrefix } from '@/common/text/ipv4';
import type { HostNetworkProfile, HostNic } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import type { ElevationService } from '../elevation/elevation.service';
import { readWindowsNicExtras, type NicExtras } from './adapter-query';
import { createGatewayHistory } from './gateway-history';
import { localIPv4Addresses } from './local-addresses';
import { isVirtualAdapter, isWirelessAdapter } from './nic-rules';
import type { TerminalNetwork } from './terminal-network';

const HOST_PROFILE_CACHE_MS = 30_000;

export type HostProfile = Pick<TerminalNetwork, 'hostNetworkProfile' | 'clearHostProfileCache'>;

/**
 * Joins the system's addresses with the query's details by alias. An invalid address, or a mask
 * that gives no prefix, drops the entry. An alias without details stays in the list with gateway
 * and dhcpEnabled null, so a failed query costs details but no adapters.
 */
function liveNics(host: AccessContext['host'], extras: NicExtras['extras']): Omit<HostNic, 'hadGateway'>[] {
  return localIPv4Addresses(host).flatMap(({ alias, address, netmask }) => {
    const prefixLength = maskToPrefix(netmask);
    if (!isValidIpv4(address) || prefixLength === null) return [];
    const { gateway = null, dhcpEnabled = null, description = '' } = extras.get(alias) ?? {};
    return {
      interfaceAlias: alias,
      description,
      ipAddress: address,
      subnetMask: netmask,
      prefixLength,
      gateway,
      isPrivate: isPrivateIpv4(address),
      dhcpEnabled,
      isVirtual: isVirtualAdapter(alias, description),
      isWireless: isWirelessAdapter(alias, description),
      hasDefaultGateway: gateway !== null,
    };
  });
}

/**
 * Takes the first rule that some adapter meets, and within a rule the earliest adapter in the
 * list. The comparison with false matters: null means that DHCP is unknown, and must not pass for
 * a fixed address. The last choice is reached only when all adapters are virtual, and gives null
 * for an empty list.
 */
function suggestedAliasOf(nics: readonly HostNic[]): string | null {
  const physical = nics.filter((nic) => !nic.isVirtual);
  const suggested =
    physical.find((nic) => nic.hasDefaultGateway && nic.dhcpEnabled === false) ??
    physical.find((nic) => nic.hasDefaultGateway) ??
    physical.find((nic) => nic.isPrivate) ??
    physical[0] ??
    nics[0];
  return suggested?.interfaceAlias ?? null;
}

export function createHostProfile(
  { host, clock, app }: AccessContext,
  elevation: Pick<ElevationService, 'getPendingTempIp'>,
): HostProfile {
  const noteGateways = createGatewayHistory({ app });
  // Belongs to this one instance, so clearing it does nothing for a profile created elsewhere.
  let cached: { profile: HostNetworkProfile; at: number } | undefined;

  async function read(): Promise<HostNetworkProfile> {
    const { extras, disconnected } = await readWindowsNicExtras(host);
    const marker = await elevation.getPendingTempIp();
    const addresses = liveNics(host, extras);
    // Noted before hadGateway is filled in below, so an adapter seen with its first gateway in
    // this very read already counts as having had one.
    const history = await noteGateways(
      addresses.filter((nic) => nic.hasDefaultGateway).map(({ interfaceAlias }) => interfaceAlias),
    );
    const live = addresses.map((nic) => ({ ...nic, hadGateway: history.has(nic.interfaceAlias) }));
    // Link-local addresses go to brokenNics instead, and so can't be suggested.
    const nics = live.filter((nic) => !isLinkLocalIpv4(nic.ipAddress));
    return {
      nics,
      suggestedAlias: suggestedAliasOf(nics),
      disconnectedNics: disconnected
        .filter((nic) => !nic.isVirtual && nic.ipAddress !== null)
        .map((nic) => ({ ...nic, hadGateway: history.has(nic.interfaceAlias) })),
      brokenNics: live.filter((nic) => isLinkLocalIpv4(nic.ipAddress)),
      hasPendingTempIp: marker !== null,
      pendingTempIpAlias: marker?.interfaceAlias ?? null,
    };
  }

  return {
    async hostNetworkProfile(force = false) {
      // The age is negative after the computer's clock was set back.
      const age = clock.now() - (cached?.at ?? 0);
      if (!force && cached && age >= 0 && age < HOST_PROFILE_CACHE_MS) return cached.profile;
      const profile = await read();
      // Stamped after the read, so a slow query doesn't use up part of the 30 s. If the read
      // throws, the earlier profile stays.
      cached = { profile, at: clock.now() };
      return profile;
    },
    clearHostProfileCache() {
      cached = undefined;
    },
  };
}
