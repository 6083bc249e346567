/** Reads what a session's token says, without checking who signed it: the server does that with every request. */

export type JwtClaims = Readonly<Record<string, unknown>>;

/** Null without a token, and for a text that is none. */
export function decodeJwtPayload(token: string | null | undefined): JwtClaims | null {
  if (!token) return null;
  try {
    const base64 = token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/');
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    const claims: unknown = JSON.parse(new TextDecoder().decode(bytes));
    return typeof claims === 'object' && !Array.isArray(claims) ? (claims as JwtClaims | null) : null;
  } catch {
    return null;
  }
}

export const textClaim = (claim: unknown): string | null => (typeof claim === 'string' && claim !== '' ? claim : null);

/** What tells two people apart. */
export function identityOfToken(token: string | null | undefined): string | null {
  const claims = decodeJwtPayload(token);
  return textClaim(claims?.sub) ?? textClaim(claims?.user_id);
}
