/** The server's side of HTTP Digest authentication (RFC 2617), with nonces that serve once. */
import { createHash, randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';

const REALM = 'access-terminal';
const OPAQUE = '5ccc069c403ebaf9f0171e9517f40e41';
/** Probes ask for a challenge and never come back. */
const NONCES_KEPT = 200;

/**
 * A missing part counts as an empty text but keeps its colon.
 */
const md5 = (...parts: (string | undefined)[]) => createHash('md5').update(parts.join(':')).digest('hex');

export class DigestGuard {
  /**
   * A `Set` keeps the order of insertion, so its first value is the oldest nonce.
   */
  readonly #nonces = new Set<string>();

  challenge(): string {
    const nonce = randomBytes(16).toString('hex');
    this.#nonces.add(nonce);
    // The 201st open challenge pushes out the oldest, whose late answer is then turned down like
    // one with an unknown nonce.
    if (this.#nonces.size > NONCES_KEPT) this.#nonces.delete(this.#nonces.values().next().value!);
    return `Digest qop="auth", realm="${REALM}", nonce="${nonce}", stale="false", opaque="${OPAQUE}"`;
  }

  admits({ headers, method, url }: IncomingMessage, account: { username: string; password: string }): boolean {
    if (!headers.authorization?.startsWith('Digest ')) return false;
    // Values come quoted or bare, as in `realm="x", nc=00000001`; whichever group matched is
    // taken.
    const pairs = [...headers.authorization.matchAll(/(\w+)=(?:"([^"]*)"|([^\s,]+))/g)];
    const given: Partial<Record<string, string>> = Object.fromEntries(
      pairs.map(([, name, quoted, bare]) => [name, quoted ?? bare]),
    );
    const { username, realm, nonce = '', uri, qop, nc = '', cnonce, opaque, response } = given;
    // `delete` both checks the nonce and uses it up, and it runs first. So a wrong password spends
    // the nonce too, and the client needs a new challenge for its next try.
    return (
      this.#nonces.delete(nonce) &&
      username === account.username &&
      realm === REALM &&
      opaque === OPAQUE &&
      uri === url &&
      qop === 'auth' &&
      /^[\da-f]{8}$/.test(nc) &&
      response === md5(md5(username, realm, account.password), nonce, nc, cnonce, qop, md5(method, uri))
    );
  }
}
