/** Calling the REST API as a desk does. */
import { randomUUID } from 'node:crypto';
import { DEMO_PASSWORD } from '../demo/essentials';
import type { RunningService } from '../start';

/**
 * An HTTP error status doesn't reject; it comes back here, so a test can check refusals as well as
 * successes.
 */
export interface Answer {
  status: number;
  body: any;
}

export interface SignedIn {
  token: string;
  refreshToken: string;
  userId: string;
  branchId: string;
  /** A write gets a new key unless one is given. */
  call(route: string, body?: unknown, key?: string, headers?: Record<string, string>): Promise<Answer>;
}

/**
 * The caller's headers are spread after the defaults and can replace them. An undefined body is
 * left out altogether, as a GET needs, while null would be sent as the JSON text "null".
 */
async function send(url: string, method: string, headers: Record<string, string>, body?: unknown): Promise<Answer> {
  const response = await fetch(url, {
    method,
    headers: { 'Content-Type': 'application/json', 'X-Client-Version': '1.0.0-rc.20', ...headers },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
  // The body is parsed whatever the status, so an answer without JSON, such as an empty 204,
  // rejects here.
  return { status: response.status, body: await response.json() };
}

/** "POST /sales" without a session. */
export function callOpen({ apiAddress }: RunningService, route: string, body?: unknown): Promise<Answer> {
  // 'POST /sales' gives 'POST' and '/sales'. The path needs its leading slash, since it is joined
  // directly to the address.
  const [method = '', path] = route.split(' ');
  return send(apiAddress + path, method, {}, body);
}

interface LoginAnswer {
  accessToken: string;
  refreshToken: string;
  user: { id: string; branchId: string };
}

export function clientOf(service: RunningService, { accessToken, refreshToken, user }: LoginAnswer): SignedIn {
  return {
    token: accessToken,
    refreshToken,
    userId: user.id,
    branchId: user.branchId,
    // The default key is made anew for each call, so a test that repeats one write must pass the
    // same key twice. `more` is spread last and can replace the session's own headers.
    call: (route, sent, key = randomUUID(), more = {}) => {
      const [method = '', path] = route.split(' ');
      const headers = { Authorization: `Bearer ${accessToken}`, 'Idempotency-Key': key, ...more };
      return send(service.apiAddress + path, method, headers, sent);
    },
  };
}

export async function signIn(service: RunningService, email: string): Promise<SignedIn> {
  const { status, body } = await callOpen(service, 'POST /auth/login', { email, password: DEMO_PASSWORD });
  if (status !== 200) throw new Error(`${email} can't sign in: ${body.message}`);
  return clientOf(service, body);
}
