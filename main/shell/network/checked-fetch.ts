/** Downloads for which every address on the way counts: the first one, and each one that a redirect leads to. */

const MAX_REDIRECTS = 3;

/** Answers the first address that `mayAsk` refuses, which is then never asked. */
export async function fetchChecked(
  address: string,
  mayAsk: (address: string) => boolean,
  options: RequestInit = {},
  send: (address: string, options: RequestInit) => Promise<Response> = fetch,
): Promise<Response | { refused: string }> {
  let target = address;
  for (let hops = 0; hops <= MAX_REDIRECTS; hops++) {
    if (!mayAsk(target)) return { refused: target };
    const response = await send(target, { ...options, redirect: 'manual' });
    const location = response.status >= 300 && response.status < 400 && response.headers.get('location');
    if (!location) return response;
    await response.body?.cancel();
    target = URL.canParse(location, target) ? new URL(location, target).href : location;
  }
  throw new Error('too many redirects');
}

/** Reads no further than the limit, and fails beyond it. */
export async function bodyWithin(response: Response, maxBytes: number): Promise<Buffer> {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of response.body ?? []) {
    size += chunk.length;
    if (size > maxBytes) throw new Error(`the file is larger than ${maxBytes} bytes`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}
