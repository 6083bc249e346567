/** Reads what a session's token says, without checking who signed it: the server does that with every request. */

export type JwtClaims = Readonly<Record<string, unknown>>;

/** Null for a text that is no token. */
export function decodeJwtPayload(token: string): JwtClaims | null {
  try {
    const base64 = token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    const claims: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return typeof claims === 'object' && !Array.isArray(claims) ? (claims as JwtClaims | null) : null;
  } catch {
    return null;
  }
}
