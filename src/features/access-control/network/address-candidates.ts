/** Addresses that this computer can take on a terminal's /24. */
import { isValidIpv4 } from '@/common/text/ipv4';

export const DEFAULT_SUBNET_MASK = '255.255.255.0';

function firstUnused(ip: string, taken: readonly string[], from: number, to: number): string | null {
  if (!isValidIpv4(ip)) return null;
  const used = new Set([ip, ...taken].map((address) => address.trim()));
  const network = ip.trim().replace(/\d+$/, '');
  const step = Math.sign(to - from);
  for (let octet = from; octet !== to + step; octet += step) if (!used.has(network + octet)) return network + octet;
  return null;
}

/** Borrowed for a moment, to reach a terminal that is on another network. */
export const pickTempIpInSubnet = (ip: string, taken: readonly string[] = []) => firstUnused(ip, taken, 250, 200);

/** Kept, on the adapter that is cabled to the terminal. */
export const freeAddressCandidate = (ip: string, taken: readonly string[] = []) => firstUnused(ip, taken, 10, 60);
