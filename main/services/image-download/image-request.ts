/** One request to a site that a file names. The connection looks the site's addresses up itself and refuses reserved ones. */
import { lookup } from 'node:dns';
import { request as requestHttp } from 'node:http';
import { request as requestHttps } from 'node:https';
import type { LookupFunction } from 'node:net';
import { isReservedAddress } from '@/common/rules/net/reserved-hosts';

export interface ImageAnswer {
  /** 0 when unknown. */
  status: number;
  /** The header's first value. */
  encabezado(name: string): string | undefined;
  cuerpo: AsyncIterable<Uint8Array>;
  /** Drops the connection. */
  cerrar(): void;
}

export const RESERVED_ADDRESS_CODE = 'EDIRECCIONRESERVADA';

class ReservedAddressError extends Error {
  readonly code = RESERVED_ADDRESS_CODE;

  constructor(host: string) {
    super(`${host} resuelve a una red privada`);
  }
}

/**
 * A name can lead elsewhere a moment after it was checked. The connection gets its addresses from here, so it only ever
 * uses those that passed. Node doesn't call this for a host that is an address already.
 */
export const guardedLookup: LookupFunction = (host, options, callback) =>
  lookup(host, { ...options, all: true }, (error, addresses) => {
    if (error) return callback(error, []);
    const [first] = addresses;
    if (!first || addresses.some(({ address }) => isReservedAddress(address)))
      return callback(new ReservedAddressError(host), []);
    if (options.all) callback(null, addresses);
    else callback(null, first.address, first.family);
  });

const HEADERS = {
  Accept: 'image/webp,image/png,image/jpeg,image/gif,image/*;q=0.8',
  'User-Agent': 'NuboDesk/1.0 (importacion de catalogo)',
};

/** Resolves once the head of the answer is there. Follows no redirect. */
export function imageRequest(url: URL, signal: AbortSignal): Promise<ImageAnswer> {
  const request = url.protocol === 'https:' ? requestHttps : requestHttp;
  return new Promise((resolve, reject) => {
    // No agent: a kept connection would skip the lookup.
    const sent = request(url, { agent: false, headers: HEADERS, lookup: guardedLookup, signal }, (response) => {
      // A connection that breaks while nobody reads must not end the program.
      response.on('error', () => {});
      resolve({
        status: response.statusCode ?? 0,
        encabezado: (name) => [response.headers[name.toLowerCase()]].flat()[0],
        cuerpo: response,
        cerrar: () => void response.destroy(),
      });
    });
    sent.on('error', reject);
    sent.end();
  });
}

/** Null when the body grows past the cap. */
export async function readBodyCapped(answer: ImageAnswer, cap: number): Promise<Uint8Array<ArrayBuffer> | null> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of answer.cuerpo) {
    size += chunk.length;
    if (size > cap) {
      answer.cerrar();
      return null;
    }
    chunks.push(chunk);
  }
  const body = new Uint8Array(size);
  let at = 0;
  for (const chunk of chunks) {
    body.set(chunk, at);
    at += chunk.length;
  }
  return body;
}
