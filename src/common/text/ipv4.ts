/** IPv4 address and subnet-mask arithmetic. */

export function isValidIpv4(value: unknown): boolean {
  if (typeof value !== 'string') return false;
  const parts = value.trim().split('.');
  // A leading zero would mean octal to some programs: the part must read back the same.
  return (
    parts.length === 4 &&
    parts.every((part) => /^\d{1,3}$/.test(part) && Number(part) <= 255 && String(Number(part)) === part)
  );
}

/** The address as an unsigned 32-bit number, first part most significant. */
export function ipv4ToInt(address: string): number {
  if (!isValidIpv4(address)) throw new Error(`IPv4 inválida: ${address}`);
  return address
    .trim()
    .split('.')
    .reduce((sum, part) => sum * 256 + Number(part), 0);
}

export const intToIpv4 = (value: number): string => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255).join('.');

/** Null when the text is no address or its bits are not ones followed by zeros. */
export function maskToPrefix(mask: string): number | null {
  if (!isValidIpv4(mask)) return null;
  const [, ones] = /^(1*)0*$/.exec(ipv4ToInt(mask).toString(2).padStart(32, '0')) ?? [];
  return ones === undefined ? null : ones.length;
}

export function prefixToMask(prefix: number): string {
  if (!Number.isInteger(prefix) || prefix < 0 || prefix > 32) throw new Error(`Prefijo inválido: ${prefix}`);
  return intToIpv4(2 ** 32 - 2 ** (32 - prefix));
}

export function isUsableMask(mask: string): boolean {
  const prefix = maskToPrefix(mask);
  return prefix !== null && prefix >= 1 && prefix <= 31;
}

/** Fails on an invalid address or mask, as the next one does: callers check first. */
export const networkAddressOf = (address: string, mask: string): string =>
  intToIpv4(ipv4ToInt(address) & ipv4ToInt(mask));

export const broadcastAddressOf = (address: string, mask: string): string =>
  intToIpv4(ipv4ToInt(address) | ~ipv4ToInt(mask));

export const inSameSubnet = (a: string, b: string, mask: string): boolean =>
  isValidIpv4(a) &&
  isValidIpv4(b) &&
  maskToPrefix(mask) !== null &&
  networkAddressOf(a, mask) === networkAddressOf(b, mask);

export function isPrivateIpv4(address: string): boolean {
  if (!isValidIpv4(address)) return false;
  const [first, second] = address.trim().split('.').map(Number) as [number, number];
  return first === 10 || (first === 172 && second >= 16 && second <= 31) || (first === 192 && second === 168);
}

export const isLinkLocalIpv4 = (address: string): boolean =>
  isValidIpv4(address) && address.trim().startsWith('169.254.');

/** The first adapter whose subnet holds the address. */
export const nicOnSameSubnet = <Nic extends { ipAddress: string | null; subnetMask: string | null }>(
  address: string,
  nics: readonly Nic[],
): Nic | null =>
  nics.find(({ ipAddress, subnetMask }) => ipAddress && subnetMask && inSameSubnet(address, ipAddress, subnetMask)) ??
  null;

const OCTETS = Array.from({ length: 256 }, (_, octet) => octet);

/** The addresses that share the first three octets with this one, ascending. */
export function addressesOfSlash24(address: string, fromOctet = 1, toOctet = 254): string[] {
  const network = address.trim().split('.').slice(0, 3).join('.');
  return OCTETS.filter((octet) => octet >= fromOctet && octet <= toOctet).map((octet) => `${network}.${octet}`);
}

interface FreeIpSearch {
  hostIp: string;
  subnetMask: string;
  exclude?: readonly string[];
  fromOctet?: number;
  toOctet?: number;
}

/** Addresses for a terminal on the host's network. Only the last octet varies, whatever the mask. */
export function freeIpCandidates({ hostIp, subnetMask, exclude, fromOctet, toOctet }: FreeIpSearch): string[] {
  if (!isValidIpv4(hostIp) || maskToPrefix(subnetMask) === null) return [];
  const taken = [
    ...(exclude ?? []),
    hostIp,
    networkAddressOf(hostIp, subnetMask),
    broadcastAddressOf(hostIp, subnetMask),
  ];
  const excluded = new Set(taken.filter(isValidIpv4).map((address) => address.trim()));
  return addressesOfSlash24(hostIp, fromOctet ?? 200, toOctet ?? 250).filter(
    (address) => !excluded.has(address) && inSameSubnet(address, hostIp, subnetMask),
  );
}
