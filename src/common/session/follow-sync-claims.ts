/**
 * The sync service decides which rows with money it sends from the token's `perm_` claims alone. When the user's rights
 * change, the token is renewed, or the rows would follow only when it expires, hours later.
 */
import type { StoreApi } from 'zustand';
import { decodeJwtPayload, identityOfToken } from '../access/jwt-payload';
import { syncClaimsKey, syncClaimsOf } from '../access/sync-claims';
import type { AuthState } from './auth-state';
import type { AuthTokenService } from './auth-token-service';
import { esTokenDeSesionLocal, readTokenClaims } from './token-claims';
import type { TokenRefreshService } from './token-refresh-service';

const RETRY_MS = 60_000;

interface Parts {
  store: Pick<StoreApi<AuthState>, 'getState' | 'subscribe'>;
  tokens: AuthTokenService;
  renewal: TokenRefreshService;
}

/** From the user's own pairs, which a role preview doesn't touch. Null while they aren't known. */
function wantedClaims({ isAuthenticated, isLoading, permissions, permissionsLoadedAt }: AuthState): string | null {
  if (!isAuthenticated || isLoading || !permissions || permissionsLoadedAt === null) return null;
  return syncClaimsKey(syncClaimsOf(permissions.map(({ module, accessLevel }) => `${module}:${accessLevel}`)));
}

export function followSyncClaims({ store, tokens, renewal }: Parts): void {
  /** Renewed once for each change: the server may never agree with this replica, and asking again wouldn't help. */
  let change = { claims: wantedClaims(store.getState()), isRenewed: false };
  let isRenewing = false;
  let retry: ReturnType<typeof setTimeout> | undefined;

  function needsRenewal(): boolean {
    const token = tokens.getToken();
    if (change.claims === null || change.isRenewed || identityOfToken(token) !== store.getState().user?.id)
      return false;
    if (esTokenDeSesionLocal(token) || readTokenClaims(token)?.isSuperAdmin) return false;
    return syncClaimsKey(decodeJwtPayload(token)) !== change.claims;
  }

  async function renewIfNeeded(): Promise<void> {
    if (isRenewing || !needsRenewal()) return;
    clearTimeout(retry);
    const renewedFor = change;
    isRenewing = true;
    renewedFor.isRenewed = await renewal.refreshQuietly(needsRenewal).finally(() => (isRenewing = false));
    if (change !== renewedFor) return renewIfNeeded();
    if (needsRenewal()) retry = setTimeout(renewIfNeeded, RETRY_MS);
  }

  store.subscribe((state) => {
    const claims = wantedClaims(state);
    if (claims === change.claims) return;
    change = { claims, isRenewed: false };
    void renewIfNeeded();
  });
  tokens.onTokenChange(() => void renewIfNeeded());
}
