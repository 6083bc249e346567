/** What the session reads from its tokens. Nothing here checks a signature: the server judges tokens. */
import { decodeJwtPayload, identityOfToken, textClaim } from '../access/jwt-payload';

const secondsToMs = (claim: unknown) => (typeof claim === 'number' ? claim * 1000 : null);

/** The claims by which the desk lives; the token holds more. */
export interface TokenClaims {
  userId: string | null;
  gymId: string | null;
  branchId: string | null;
  roleId: string | null;
  isSuperAdmin: boolean;
  /** End of the token, in milliseconds. */
  expiresAt: number | null;
  /** From then on the server renews it no more. */
  renewableUntil: number | null;
}

export function readTokenClaims(token: string | null | undefined): TokenClaims | null {
  const claims = decodeJwtPayload(token);
  if (!claims) return null;
  return {
    userId: textClaim(claims.user_id),
    gymId: textClaim(claims.gym_id),
    branchId: textClaim(claims.branch_id),
    roleId: textClaim(claims.roleId),
    isSuperAdmin: claims.is_super_admin === true,
    expiresAt: secondsToMs(claims.exp),
    renewableUntil: secondsToMs(claims.sid_exp),
  };
}

export function tokenExpiryMs(token: string | null | undefined): number | null {
  return readTokenClaims(token)?.expiresAt ?? null;
}

export function sameTokenSubject(first: string | null, second: string | null): boolean {
  const identity = identityOfToken(first);
  return identity !== null && identity === identityOfToken(second);
}

/** Issued by this computer's offline sign-in: only the server names an audience. */
export function esTokenDeSesionLocal(token: string | null | undefined): boolean {
  const claims = decodeJwtPayload(token);
  return claims !== null && claims.aud === undefined;
}

/** How long ago a moment was; one in the future counts as long ago, so that a clock set back ends every wait. */
export function elapsedSince(moment: number): number {
  const elapsed = Date.now() - moment;
  return elapsed < 0 ? Infinity : elapsed;
}
