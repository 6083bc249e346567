/** A request through the window's own network stack, whose failures carry its "net::ERR_…" names. */
import type { ShellFetchAnswer, ShellFetchOptions } from '../port';
import type { Session } from './pipe-client';

export async function fetchThroughPage(
  page: Session,
  address: string,
  { timeoutMs }: ShellFetchOptions,
): Promise<ShellFetchAnswer> {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error('net::ERR_TIMED_OUT')), timeoutMs);
  });
  const request = page.send('Network.loadNetworkResource', {
    frameId: page.targetId,
    url: address,
    options: { disableCache: true, includeCredentials: false },
  });
  const { resource } = await Promise.race([request, limit]).finally(() => clearTimeout(timer));
  // Nobody reads the body: the browser must not keep it.
  if (resource.stream) page.send('IO.close', { handle: resource.stream }).catch(() => {});
  if (resource.httpStatusCode === undefined) throw new Error(resource.netErrorName ?? 'net::ERR_FAILED');
  return { status: resource.httpStatusCode };
}
