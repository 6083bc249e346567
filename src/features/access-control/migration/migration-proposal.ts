/** The adapter, address, mask and gateway proposed for a terminal that moves to this computer's network. */
import {
  broadcastAddressOf,
  freeIpCandidates,
  inSameSubnet,
  isUsableMask,
  isValidIpv4,
  networkAddressOf,
} from '@/common/text/ipv4';
import type { HostNic } from '@main/bridge/types/terminal-network.types';
import { DEFAULT_SUBNET_MASK, pickTempIpInSubnet } from '../network/address-candidates';

export interface MigrationProposal {
  /** The adapter through which the terminal will be reached. */
  nic: HostNic | null;
  ipAddress: string;
  subnetMask: string;
  gateway: string | null;
  /** The terminal doesn't answer where it is now, so this computer must borrow `tempIp` on that network. */
  needsTempAccess: boolean;
  tempIp: string | null;
  /** The borrowed address goes onto an adapter on DHCP, which loses its own for a few seconds. */
  interruptsInternet: boolean;
}

export type ProposalPatch = Partial<Pick<MigrationProposal, 'ipAddress' | 'subnetMask' | 'gateway'>> & {
  interfaceAlias?: string;
};

interface MigrationFacts {
  nics: readonly HostNic[];
  suggestedAlias?: string | null;
  preferredAlias?: string;
  currentIp: string;
  /** An address that the main process found silent. */
  freeIp: string | null;
  reachable: boolean;
}

function pickNic({ nics, preferredAlias, suggestedAlias }: MigrationFacts): HostNic | null {
  const physical = nics.filter((nic) => !nic.isVirtual);
  return (
    nics.find((nic) => nic.interfaceAlias === preferredAlias) ??
    nics.find((nic) => nic.interfaceAlias === suggestedAlias) ??
    physical.find((nic) => nic.hasDefaultGateway && nic.dhcpEnabled === false) ??
    physical.find((nic) => nic.hasDefaultGateway) ??
    physical.find((nic) => nic.isPrivate) ??
    physical[0] ??
    nics[0] ??
    null
  );
}

export function proposeMigration(facts: MigrationFacts): MigrationProposal {
  const { currentIp, freeIp, reachable } = facts;
  const nic = pickNic(facts);
  const [candidate = ''] = nic
    ? freeIpCandidates({ hostIp: nic.ipAddress, subnetMask: nic.subnetMask, exclude: [currentIp] })
    : [];
  return {
    nic,
    ipAddress: freeIp && isValidIpv4(freeIp) ? freeIp : candidate,
    subnetMask: nic?.subnetMask ?? DEFAULT_SUBNET_MASK,
    gateway: nic?.gateway ?? null,
    needsTempAccess: !reachable,
    tempIp: reachable ? null : pickTempIpInSubnet(currentIp),
    interruptsInternet: !reachable && nic?.dhcpEnabled !== false,
  };
}

/** Nothing answers at these two, so they would pass for free. */
const isReserved = (address: string, mask: string) =>
  address === networkAddressOf(address, mask) || address === broadcastAddressOf(address, mask);

/** What is wrong with the proposal, or null. */
export function validateMigrationProposal(
  proposal: MigrationProposal,
  deviceIps: readonly string[] = [],
  currentIp?: string,
): string | null {
  const { nic, subnetMask, gateway, needsTempAccess, tempIp } = proposal;
  const ipAddress = proposal.ipAddress.trim();
  if (!nic) return 'No se detectó una tarjeta de red utilizable en esta computadora.';
  if (!isValidIpv4(ipAddress)) return 'La IP de destino no es válida.';
  if (!isUsableMask(subnetMask)) return 'La máscara de subred no es válida.';
  if (gateway && !isValidIpv4(gateway)) return 'El gateway no es válido.';
  if (ipAddress === nic.ipAddress) return 'Esa es la IP de esta computadora. Elige otra.';
  if (ipAddress !== currentIp && deviceIps.includes(ipAddress))
    return 'Esa IP ya está asignada a otro terminal registrado.';
  // By this computer's mask too: a wider one typed for the terminal doesn't bring it within reach.
  if (![subnetMask, nic.subnetMask].every((mask) => inSameSubnet(ipAddress, nic.ipAddress, mask)))
    return `La IP debe estar en la misma red que esta computadora (${nic.ipAddress}).`;
  if (isReserved(ipAddress, subnetMask) || isReserved(ipAddress, nic.subnetMask))
    return 'Esa IP está reservada para la red: el terminal quedaría inalcanzable. Elige otra.';
  if (ipAddress === gateway || ipAddress === nic.gateway) return 'Esa es la IP del router. Elige otra.';
  if (!needsTempAccess) return null;
  if (!tempIp || !isValidIpv4(tempIp)) return 'No se pudo calcular la IP temporal para alcanzar al terminal.';
  if (currentIp && !inSameSubnet(tempIp, currentIp, DEFAULT_SUBNET_MASK))
    return 'La IP temporal debe estar en la red actual del terminal.';
  return null;
}
