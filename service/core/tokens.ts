/** Signed tokens (JWT, HS256). */
import { createHmac, timingSafeEqual } from 'node:crypto';

export type Claims = Record<string, unknown>;

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString('base64url');

/**
 * Signing and checking both hash the encoded "header.payload" text itself, never JSON written
 * anew, which could differ in spacing or key order.
 */
const signature = (content: string, key: string) => createHmac('sha256', key).update(content).digest();

export function signToken(claims: Claims, key: string): string {
  const content = `${encode({ alg: 'HS256', typ: 'JWT' })}.${encode(claims)}`;
  return `${content}.${signature(content, key).toString('base64url')}`;
}

/** The claims of a token signed with this key, expired or not; null for any other text. */
export function readToken(token: string, key: string): Claims | null {
  // A fourth part lands in rest, so "a.b.c.d" gives null just as "a.b" or an empty part does.
  const [header, payload, given, ...rest] = token.split('.');
  if (!header || !payload || !given || rest.length > 0) return null;
  const expected = signature(`${header}.${payload}`, key);
  const actual = Buffer.from(given, 'base64url');
  // timingSafeEqual throws when the lengths differ, so the length is compared first.
  if (actual.length !== expected.length || !timingSafeEqual(actual, expected)) return null;
  try {
    const claims: unknown = JSON.parse(Buffer.from(payload, 'base64url').toString());
    // Signed JSON may still be null or a bare number, which holds no claims.
    return claims && typeof claims === 'object' ? (claims as Claims) : null;
  } catch {
    return null;
  }
}
