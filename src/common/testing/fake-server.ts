/** Answers the window's REST requests in a component test. */
import { vi } from 'vitest';
import { readApiAddress } from '../rest/api-address';

export interface FakeRequest {
  /** "POST /gym-challenges/c1/sync-winners". */
  name: string;
  query: URLSearchParams;
  body: any;
  key: string | null;
}

/** Returns a `Response`, or a value that is sent as JSON. Throwing loses the answer. */
type Answer = (request: FakeRequest) => unknown;

export const refusal = (status: number, message: string, details: object = {}) =>
  Response.json({ message, ...details }, { status });

export function lostAnswer(): never {
  throw new TypeError('Failed to fetch');
}

/** `answers` is by request name and may be changed later; any other request gets no answer. Returns the requests so far. */
export function installFakeServer(answers: Record<string, Answer>): FakeRequest[] {
  const requests: FakeRequest[] = [];
  // The client logs every failed request.
  for (const level of ['warn', 'error', 'debug'] as const) vi.spyOn(console, level).mockReturnValue();
  vi.spyOn(window, 'fetch').mockImplementation(async (address, { method = 'GET', body, headers } = {}) => {
    const { pathname, searchParams } = new URL((address as string).replace(readApiAddress(), ''), location.href);
    const request = {
      name: `${method} ${pathname}`,
      query: searchParams,
      body: typeof body === 'string' ? JSON.parse(body) : body,
      key: new Headers(headers).get('Idempotency-Key'),
    };
    requests.push(request);
    const answer = await (answers[request.name] ?? lostAnswer)(request);
    return answer instanceof Response ? answer : Response.json(answer ?? {});
  });
  return requests;
}

export const STORAGE_ADDRESS = 'http://127.0.0.1:4600/storage/file';

/** The address of a picture that loads. */
export const STORED_PICTURE = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';

/** For a screen that stores or shows files. */
export const STORAGE_ANSWERS: Record<string, Answer> = {
  'POST /storage/presigned-upload-url': () => ({ uploadUrl: STORAGE_ADDRESS, publicUrl: 'public', r2Key: 'new-key' }),
  'PUT /storage/file': () => ({}),
  'POST /storage/presigned-download-url': ({ body }) => ({ url: `${STORAGE_ADDRESS}?${body.r2Key}` }),
};

/** Without the requests that only read. */
export const writesOf = (requests: readonly FakeRequest[]) =>
  requests.filter(({ name }) => !name.startsWith('GET') && !name.endsWith('download-url'));
