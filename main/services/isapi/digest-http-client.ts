/** HTTP with Digest authentication. Each request is sent bare first and repeated with the answer to its challenge. */
import { createHash, randomBytes } from 'node:crypto';
import type { TerminalCredentials } from '@main/bridge/types/terminal-settings.types';
import type { AuditLog } from '../audit/audit-log';
import { exchange, requireSuccess, type HttpAnswer, type HttpRequest, type HttpTarget } from './http-exchange';

export interface DigestChallenge {
  realm: string;
  nonce: string;
  qop?: string;
  opaque?: string;
}

const md5 = (...parts: string[]) => createHash('md5').update(parts.join(':')).digest('hex');
const makeCnonce = () => randomBytes(16).toString('hex');

/** A value ends at a comma, so of `qop="auth,auth-int"` the first is taken. */
export function parseDigestChallenge(header: string): DigestChallenge {
  const pairs = [...header.replace(/^Digest\s*/, '').matchAll(/\b(\w+)=["']?([^"',]*)/g)];
  const { realm = '', nonce = '', qop, opaque } = Object.fromEntries(pairs.map(([, name, value]) => [name!, value!]));
  return { realm, nonce, qop, opaque };
}

export function generateAuthHeader(
  { username, password }: TerminalCredentials,
  { method, url }: Pick<HttpRequest, 'method' | 'url'>,
  { realm, nonce, qop, opaque }: DigestChallenge,
  count: number,
  cnonce = makeCnonce(),
): string {
  const nc = count.toString(16).padStart(8, '0');
  const protection = qop === 'auth' || qop === 'auth-int' ? [nc, cnonce, qop] : [];
  const response = md5(md5(username, realm, password), nonce, ...protection, md5(method, url));
  return [
    `Digest username="${username}", realm="${realm}", nonce="${nonce}", uri="${url}", response="${response}"`,
    ...(qop ? [`qop=${qop}, nc=${nc}, cnonce="${cnonce}"`] : []),
    ...(opaque ? [`opaque="${opaque}"`] : []),
  ].join(', ');
}

/** JSON for the audit log. A fingerprint template is biometric data and never goes there. */
export const loggableJson = (value: unknown): string =>
  JSON.stringify(value, (key, member: unknown) => (key === 'fingerData' ? '[omitido]' : member));

export interface DigestRequest extends Omit<HttpRequest, 'data'> {
  /** A function gives the body anew each time that the request is sent. */
  data?: HttpRequest['data'] | (() => string);
}

const withCurrentData = ({ data, ...request }: DigestRequest): HttpRequest => ({
  ...request,
  data: typeof data === 'function' ? data() : data,
});

export function createDigestHttpClient(target: HttpTarget, credentials: TerminalCredentials, auditLog: AuditLog) {
  let nc = 0;
  return {
    /** Rejects for a status outside 200 to 299. */
    async request(request: DigestRequest): Promise<HttpAnswer> {
      const first = await exchange(target, withCurrentData(request));
      if (first.status !== 401) return requireSuccess(first);
      const challenge = first.headers['www-authenticate'];
      if (!challenge?.startsWith('Digest'))
        throw new Error('AUTHENTICATION_FAILED: Server does not support Digest authentication');

      const repeated = withCurrentData(request);
      const { method, url, data } = repeated;
      const headers = {
        'Content-Type': 'application/json',
        ...request.headers,
        Authorization: generateAuthHeader(credentials, request, parseDigestChallenge(challenge), ++nc),
      };
      auditLog('HTTP_DIGEST_AUTH_REQUEST', {
        method,
        url,
        hasData: Boolean(data),
        dataPreview: data ? loggableJson(data).slice(0, 200) : 'none',
        headers: Object.keys(headers),
      });
      const answer = requireSuccess(await exchange(target, { ...repeated, headers }));
      auditLog('HTTP_DIGEST_AUTH_RESPONSE', { method, url, status: answer.status, hasData: Boolean(answer.body) });
      return answer;
    },
  };
}
