/** Lists of addresses to try. */

/** Where a terminal answers when it is new. */
export const FACTORY_TERMINAL_ADDRESS = '192.0.0.64';

const OCTETS = Array.from({ length: 256 }, (_, octet) => octet);

/** The addresses that share the first three octets with this one, ascending. */
export function addressesOfSlash24(address: string, fromOctet = 1, toOctet = 254): string[] {
  const network = address.trim().split('.').slice(0, 3).join('.');
  return OCTETS.filter((octet) => octet >= fromOctet && octet <= toOctet).map((octet) => `${network}.${octet}`);
}

export const inBatches = <Item>(items: readonly Item[], size: number): Item[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, at) => items.slice(at * size, (at + 1) * size));
