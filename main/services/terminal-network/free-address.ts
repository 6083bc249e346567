/** Whether an address is in use, and one for a terminal that nothing on the network seems to use. */
import { isValidIpv4 } from '@/common/text/ipv4';
import type { SuggestFreeIpResult } from '@main/bridge/types/terminal-network.types';
import type { Host } from '../../../platform/host/host';
import type { AccessContext } from '../access/access-context';
import { inBatches } from './batches';

const PINGS_AT_ONCE = 8;
const PROGRAM_START_MS = 1500;
/** In this time Windows asks a neighbour that it knew again, and forgets one that is gone. */
const NEIGHBOUR_CHECK_MS = 10_000;

async function pingAddress(host: Host, ip: string, timeoutMs = 300): Promise<boolean> {
  if (!isValidIpv4(ip)) return false;
  const limit = { timeoutMs: timeoutMs + PROGRAM_START_MS };
  const { code, stdout } = await (host.os === 'win32'
    ? host.run('ping.exe', ['-n', '1', '-w', String(timeoutMs), ip], limit)
    : host.run('ping', ['-c', '1', '-W', '1', ip], limit));
  // Windows also ends with 0 when a router answers that the address is unreachable.
  return code === 0 && /ttl=/i.test(stdout);
}

const NEIGHBOUR = /(\d{1,3}(?:\.\d{1,3}){3})\)?\s+(?:at\s+)?[\da-f]{1,2}(?:[-:][\da-f]{1,2}){5}\b/gi;

/** Those whose hardware address the system has learned. A device that ignores pings still tells it. */
async function neighbours(host: Host): Promise<Set<string>> {
  const limit = { timeoutMs: PROGRAM_START_MS };
  const { stdout } = await (host.os === 'win32' ? host.run('arp.exe', ['-a'], limit) : host.run('arp', ['-an'], limit));
  return new Set([...stdout.matchAll(NEIGHBOUR)].map(([, ip]) => ip!));
}

export async function isAddressInUse({ host, clock }: Pick<AccessContext, 'host' | 'clock'>, ip: string) {
  if (await pingAddress(host, ip)) return true;
  if (!(await neighbours(host)).has(ip)) return false;
  await clock.sleep(NEIGHBOUR_CHECK_MS);
  return (await neighbours(host)).has(ip);
}

export async function firstSilentAddress(host: Host, candidates: readonly string[]): Promise<SuggestFreeIpResult> {
  const result: SuggestFreeIpResult = { ip: null, checked: 0, busy: [] };
  for (const batch of inBatches(candidates, PINGS_AT_ONCE)) {
    const answered = await Promise.all(batch.map((address) => pingAddress(host, address)));
    // After the pings, which made the system look for all of them.
    const known = await neighbours(host);
    const isBusy = (address: string, at: number) => answered[at] || known.has(address);
    result.checked += batch.length;
    result.busy.push(...batch.filter(isBusy));
    result.ip = batch.find((address, at) => !isBusy(address, at)) ?? null;
    if (result.ip) break;
  }
  return result;
}
