/** Puts together everything about this computer's network and the terminals' addresses. */
import { freeIpCandidates } from '@/common/text/ipv4';
import type { SuggestFreeIpRequest } from '@main/bridge/types/terminal-network.types';
import type { AccessContext } from '../access/access-context';
import type { ElevationService } from '../elevation/elevation.service';
import { createAdapterChanges } from './adapter-changes';
import { createCableSearch } from './cable-search';
import { createDeviceProbe } from './device-probe';
import { createDiscovery } from './discovery';
import { firstSilentAddress } from './free-address';
import { createHostProfile } from './host-profile';
import { createLinkStabilityMeter } from './link-stability-meter';
import { isLocalAddress, probeLocalAddress, resolveEventHostIp } from './local-addresses';
import { createProvisioning } from './provisioning';
import { runSadpProbe } from './sadp';
import { createSentAddresses } from './sent-address';
import { createTerminalClients, type TerminalCollaborators } from './terminal-clients';
import { createTerminalMove } from './terminal-move';
import type { TerminalNetwork } from './terminal-network';

export function createTerminalNetwork(
  context: AccessContext,
  { elevation, ...terminals }: TerminalCollaborators & { elevation: ElevationService },
) {
  const clients = createTerminalClients(terminals);
  const profile = createHostProfile(context, elevation);
  const sentAddresses = createSentAddresses(context, clients);

  const searchCable = createCableSearch(context, clients);

  const forOtherServices: TerminalNetwork = {
    ...profile,
    isLocalAddress: (ip) => isLocalAddress(context.host, ip),
    probeLocalAddress: (ip, port, timeoutMs) => probeLocalAddress(context, ip, port, timeoutMs),
    resolveEventHostIp: (ip, port) => resolveEventHostIp(context, ip, port),
    runSadpProbe: (options) => runSadpProbe(context, options),
    provisionTerminalAddress: createProvisioning(context, clients, sentAddresses, profile, searchCable),
    followTerminal: sentAddresses.followTerminal,
  };

  /** A terminal that is switched off answers no ping, so the registered ones are left out beforehand. */
  async function suggestFreeIp(request: SuggestFreeIpRequest) {
    const { nics } = await profile.hostNetworkProfile();
    const exclude = [
      ...(request.exclude ?? []),
      ...nics.flatMap(({ ipAddress, gateway }) => (gateway ? [ipAddress, gateway] : [ipAddress])),
      ...(await clients.registry.list()).map(({ ipAddress }) => ipAddress),
    ];
    return firstSilentAddress(context.host, freeIpCandidates({ ...request, exclude }));
  }

  return {
    ...forOtherServices,
    ...createAdapterChanges(elevation, profile),
    clients,
    searchCable,
    probeDevice: createDeviceProbe(context, clients),
    suggestFreeIp,
    discoverDevices: createDiscovery(context, clients),
    moveDeviceNetwork: createTerminalMove(context, clients, sentAddresses, profile, elevation),
    linkStabilityMeter: createLinkStabilityMeter(context),
  };
}

export type TerminalNetworkServices = ReturnType<typeof createTerminalNetwork>;
