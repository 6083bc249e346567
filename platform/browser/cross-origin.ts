/** Lets the page read the REST API and the storage, which are other origins to it, whatever headers they send. */

export interface Header {
  name: string;
  value: string;
}

const ONE_DAY_SECONDS = '86400';

const header = (headers: Readonly<Record<string, string>>, wanted: string) =>
  Object.entries(headers).find(([name]) => name.toLowerCase() === wanted)?.[1];

/** The answer to the question that the browser asks before a request with headers or methods of its own. */
export function preflightAnswer(requestHeaders: Readonly<Record<string, string>>, origin: string): Header[] {
  return [
    { name: 'Access-Control-Allow-Origin', value: origin },
    { name: 'Access-Control-Allow-Credentials', value: 'true' },
    { name: 'Access-Control-Allow-Methods', value: header(requestHeaders, 'access-control-request-method') ?? 'GET' },
    { name: 'Access-Control-Allow-Headers', value: header(requestHeaders, 'access-control-request-headers') ?? '' },
    { name: 'Access-Control-Allow-Private-Network', value: 'true' },
    { name: 'Access-Control-Max-Age', value: ONE_DAY_SECONDS },
  ];
}

/** The service's own headers, with ours in place of its cross-origin ones. */
export function readableHeaders(headers: readonly Header[], origin: string): Header[] {
  const own = headers.filter(({ name }) => !name.toLowerCase().startsWith('access-control-'));
  return [
    ...own,
    { name: 'Access-Control-Allow-Origin', value: origin },
    { name: 'Access-Control-Allow-Credentials', value: 'true' },
    { name: 'Access-Control-Expose-Headers', value: [...new Set(own.map(({ name }) => name))].join(', ') },
  ];
}
