/** What the update feed offers: its manifest "latest.yml", and the names of its network's failures. */
import { parse } from 'yaml';
import { withoutQuery } from '@/common/error-reporting/scrub-report';
import { compararVersiones } from '@main/powersync/compare-versions';
import { bodyWithin, fetchChecked } from '@main/shell/network/checked-fetch';

/** Parsing blocks the main process, and a text ten times as long takes a hundred times as long. */
const MAX_MANIFEST_BYTES = 64 * 1024;

/** The installer of the newest version. */
export interface Offer {
  version: string;
  address: string;
  /** Checksum in base64. */
  sha512: string;
  /** In bytes. */
  size: number;
}

function offerIn(manifest: string, feed: string): Offer {
  const { version, files } = (parse(manifest) ?? {}) as { version?: unknown; files?: unknown };
  const entries = Array.isArray(files) ? (files as (Partial<Record<string, unknown>> | null)[]) : [];
  const { url, sha512, size } = entries.find((entry) => /\.exe$/i.test(String(entry?.url))) ?? {};
  const isWhole =
    typeof version === 'string' && !Number.isNaN(compararVersiones(version, version)) && typeof sha512 === 'string';
  if (!isWhole || !Number.isSafeInteger(size)) throw new Error('latest.yml no describe un instalador completo');
  return { version, address: new URL(String(url), feed).href, sha512, size: size as number };
}

/** What runs with administrator rights may only come from where nobody can swap it on the way. */
export function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'https:' || hostname === '127.0.0.1';
}

export async function fetchSafely(address: string, options?: RequestInit): Promise<Response> {
  const answer = await fetchChecked(address, isSafeAddress, options);
  if (!('refused' in answer)) return answer;
  throw new Error(`La actualización lleva a una dirección que no es https: ${withoutQuery(answer.refused)}`);
}

export async function fetchOffer(feed: string): Promise<Offer> {
  const answer = await fetchSafely(new URL('latest.yml', feed).href, { headers: { 'cache-control': 'no-cache' } });
  const text = (await bodyWithin(answer, MAX_MANIFEST_BYTES)).toString('utf8');
  if (!answer.ok) throw new Error(`El servidor respondió ${answer.status} a latest.yml`);
  return offerIn(text, feed);
}

const NET_NAMES: Partial<Record<string, string>> = {
  EAI_AGAIN: 'ERR_NAME_NOT_RESOLVED',
  ENOTFOUND: 'ERR_NAME_NOT_RESOLVED',
  ENETDOWN: 'ERR_INTERNET_DISCONNECTED',
  ENETUNREACH: 'ERR_ADDRESS_UNREACHABLE',
  EHOSTUNREACH: 'ERR_ADDRESS_UNREACHABLE',
  ECONNREFUSED: 'ERR_CONNECTION_REFUSED',
  ECONNRESET: 'ERR_CONNECTION_RESET',
  UND_ERR_SOCKET: 'ERR_CONNECTION_CLOSED',
  ETIMEDOUT: 'ERR_TIMED_OUT',
  UND_ERR_CONNECT_TIMEOUT: 'ERR_TIMED_OUT',
  UND_ERR_HEADERS_TIMEOUT: 'ERR_TIMED_OUT',
  UND_ERR_BODY_TIMEOUT: 'ERR_TIMED_OUT',
};

/** Node names its network failures in its own way; the program tells them by the browser's names. */
export function withNetName(error: unknown): unknown {
  if (!(error instanceof Error)) return error;
  const { code } = (error.cause ?? error) as { code?: string };
  const name = NET_NAMES[code ?? ''];
  return name ? new Error(`net::${name}`, { cause: error }) : error;
}
