/** What this computer's adapters tell about the way to a terminal. */
import type { HostNetworkProfile, HostNic, NicRefusal } from '@main/bridge/types/terminal-network.types';

export const DEFAULT_MASK = '255.255.255.0';

const VIRTUAL_ADAPTER = /hyper-v|virtual|vethernet|vmware|loopback|tap-|tailscale|wireguard|wsl/i;

export const isVirtualAdapter = (alias: string, description = ''): boolean =>
  VIRTUAL_ADAPTER.test(`${alias} ${description}`);

const WIRELESS_ADAPTER = /wi-?fi|wireless|wlan|802\.11|inal[aá]mbric|bluetooth|mobile broadband/i;

/** No cable leads to it. */
export const isWirelessAdapter = (alias: string, description = ''): boolean =>
  WIRELESS_ADAPTER.test(`${alias} ${description}`);

export function parseOctets(text: string): number[] | null {
  const parts = text.split('.');
  return parts.length === 4 && parts.every((part) => /^\d+$/.test(part) && Number(part) <= 255)
    ? parts.map(Number)
    : null;
}

/** Unlike `inSameSubnet`, it takes any mask: Windows and the terminals may hold one that isn't contiguous. */
export function sameSubnet(a: string, b: string, mask: string): boolean {
  const [first, second, bits] = [a, b, mask].map(parseOctets);
  return !!first && !!second && !!bits && bits.every((bit, at) => (first[at]! & bit) === (second[at]! & bit));
}

export const sameSlash24 = (a: string, b: string): boolean => sameSubnet(a, b, DEFAULT_MASK);

/** The adapter query gave nothing, so that every adapter seems to have no gateway, the gym's own too. */
export const lacksAdapterDetails = (nics: readonly HostNic[]): boolean =>
  nics.length > 0 && nics.every(({ dhcpEnabled }) => dhcpEnabled === null);

export const UNREAD_ADAPTERS = 'no se pudieron leer las tarjetas de red';

export interface NicCandidate {
  interfaceAlias: string;
  ipAddress: string | null;
  subnetMask: string | null;
  isVirtual: boolean;
  hasDefaultGateway?: boolean;
  connected: boolean;
}

export function nicCandidates(profile: Pick<HostNetworkProfile, 'nics' | 'disconnectedNics'>): NicCandidate[] {
  const common = ({ interfaceAlias, ipAddress, subnetMask, isVirtual }: Omit<NicCandidate, 'connected'>) => ({
    interfaceAlias,
    ipAddress,
    subnetMask,
    isVirtual,
  });
  return [
    ...profile.nics.map((nic) => ({ ...common(nic), hasDefaultGateway: nic.hasDefaultGateway, connected: true })),
    ...profile.disconnectedNics.map((nic) => ({ ...common(nic), connected: false })),
  ];
}

export type NicPickResult = { ok: true; alias: string } | { ok: false; reason: NicRefusal; message: string };

const refusal = (reason: NicRefusal, message: string): NicPickResult => ({ ok: false, reason, message });

/** The one adapter that serves this terminal and doesn't carry the internet. */
export function pickTerminalNic(terminalIp: string, candidates: readonly NicCandidate[]): NicPickResult {
  const onSubnet = candidates.filter(
    ({ isVirtual, ipAddress, subnetMask }) =>
      !isVirtual && ipAddress && sameSubnet(ipAddress, terminalIp, subnetMask ?? DEFAULT_MASK),
  );
  const connected = onSubnet.filter((nic) => nic.connected);
  const matches = connected.length > 0 ? connected : onSubnet;
  if (matches.length === 0)
    return refusal('NOT_FOUND', 'No se encontró la tarjeta de red de esta computadora que va al terminal.');

  const aliases = [...new Set(matches.filter((nic) => !nic.hasDefaultGateway).map((nic) => nic.interfaceAlias))];
  if (aliases.length === 0)
    return refusal(
      'INTERNET_NIC',
      'El terminal está en la misma red que el internet de esta computadora: no hay una conexión propia del terminal que reiniciar.',
    );
  if (aliases.length > 1)
    return refusal(
      'AMBIGUOUS',
      `Hay varias tarjetas en la red del terminal (${aliases.join(', ')}); no se reinicia ninguna.`,
    );
  return { ok: true, alias: aliases[0]! };
}

export interface DirectLinkVerdict {
  isDirect: boolean;
  nicIp?: string;
  reason: string;
}

const notDirect = (reason: string): DirectLinkVerdict => ({ isDirect: false, reason });

/** Whether the terminal is on a cable of its own, where this computer may hand out addresses. */
export function inferDirectLink(terminalIp: string, nics: readonly HostNic[]): DirectLinkVerdict {
  if (lacksAdapterDetails(nics)) return notDirect(UNREAD_ADAPTERS);
  const matches = nics.filter(({ ipAddress }) => sameSlash24(ipAddress, terminalIp));
  const [nic] = matches;
  if (!nic) return notDirect(`ninguna tarjeta de esta computadora está en la red de ${terminalIp}`);
  if (matches.length > 1)
    return notDirect(
      `hay ${matches.length} tarjetas en la red de ${terminalIp}; no se puede afirmar cuál lleva al terminal`,
    );
  if (nic.isVirtual) return notDirect(`la tarjeta que alcanza ${terminalIp} es virtual`);
  if (nic.hasDefaultGateway)
    return notDirect(
      `la tarjeta que alcanza ${terminalIp} tiene puerta de enlace: es una red compartida, no un enlace dedicado`,
    );
  return {
    isDirect: true,
    nicIp: nic.ipAddress,
    reason: `${nic.ipAddress} es una tarjeta física sin puerta de enlace: enlace dedicado al terminal`,
  };
}
