/** Finds an address for a terminal that nothing on the network seems to use. */
import { isValidIpv4 } from '@/common/text/ipv4';
import type { SuggestFreeIpResult } from '@main/bridge/types/terminal-network.types';
import type { Host } from '../../../platform/host/host';
import { inBatches } from './batches';

const PINGS_AT_ONCE = 8;
const PING_START_MS = 1500;

async function pingAddress(host: Host, ip: string, timeoutMs = 300): Promise<boolean> {
  if (!isValidIpv4(ip)) return false;
  const limit = { timeoutMs: timeoutMs + PING_START_MS };
  const { code, stdout } = await (host.os === 'win32'
    ? host.run('ping.exe', ['-n', '1', '-w', String(timeoutMs), ip], limit)
    : host.run('ping', ['-c', '1', '-W', '1', ip], limit));
  // Windows also ends with 0 when a router answers that the address is unreachable.
  return code === 0 && /ttl=/i.test(stdout);
}

export async function firstSilentAddress(host: Host, candidates: readonly string[]): Promise<SuggestFreeIpResult> {
  const result: SuggestFreeIpResult = { ip: null, checked: 0, busy: [] };
  for (const batch of inBatches(candidates, PINGS_AT_ONCE)) {
    const answered = await Promise.all(batch.map((address) => pingAddress(host, address)));
    result.checked += batch.length;
    result.busy.push(...batch.filter((_, at) => answered[at]));
    result.ip = batch.find((_, at) => !answered[at]) ?? null;
    if (result.ip) break;
  }
  return result;
}
