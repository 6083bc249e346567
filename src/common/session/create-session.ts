/** Puts a session together from its parts, which need each other; the window has one, a test as many as it likes. */
import type { WindowApi } from '@main/bridge/contract';
import { identityOfToken } from '../access/jwt-payload';
import type { PowerSyncAdapter } from '../replica/adapter';
import { apiClientsOf } from '../rest/api-client';
import { createAuthStore } from './auth-store';
import { AuthTokenService } from './auth-token-service';
import { createClientIdentity } from './client-identity';
import { followSyncClaims } from './follow-sync-claims';
import { createLocalSignIn } from './local-sign-in';
import { permissionsPending } from './permissions-pending';
import { PermissionsWait } from './permissions-wait';
import { createRefusalRecovery } from './refusal-recovery';
import { type ReloginSession, volverAEntrar } from './relogin';
import { createReloginStore } from './relogin-store';
import { RemoteAuthService } from './remote-auth-service';
import type { TextStorage } from './text-storage';
import { esTokenDeSesionLocal } from './token-claims';
import { TokenRefreshService } from './token-refresh-service';
import { TokenRejections } from './token-rejections';
import { createPermissionReader } from './user-permissions';
import { createUsersService } from './users-service';

/** What lies around a session. */
export interface SessionHost {
  apiAddress: string;
  storage: TextStorage;
  /** Absent in a plain browser. */
  bridge: WindowApi | undefined;
  getReplica: () => Promise<PowerSyncAdapter>;
}

/** Bounds how long a sign-in waits for a server that doesn't answer before this computer decides alone. */
const AUTH_TIMEOUT_MS = 5000;

export function createSession({ apiAddress, storage, bridge, getReplica }: SessionHost) {
  const tokens = new AuthTokenService(storage);
  const rejections = new TokenRejections();
  const relogin = createReloginStore();
  const identity = createClientIdentity(storage, bridge);
  const localSignIn = createLocalSignIn(storage, bridge);
  const storedSession = endOutdatedSession().catch((error: unknown) =>
    console.warn('[Auth] Nobody can tell whose session this is; the stored one goes on:', error),
  );

  const createApiClient = apiClientsOf(apiAddress, {
    epoch: () => renewal.epoch,
    getToken: () => tokens.getToken(),
    onAuthenticatedAnswer: () => rejections.olvidarElRechazo(),
    recoverFrom401: (refused) => recoverFrom401(refused),
  });
  const remote = new RemoteAuthService(
    createApiClient('', { timeout: AUTH_TIMEOUT_MS }),
    identity,
    localSignIn,
    bridge ? 'desktop' : 'web',
  );
  const users = createUsersService(createApiClient('/users'));
  const renewal = new TokenRefreshService({ storage, tokens, rejections, remote });
  const useAuthStore = createAuthStore({
    storage,
    bridge,
    tokens,
    renewal,
    remote,
    localSignIn,
    storedSession,
    users,
    permissions: createPermissionReader(getReplica),
  });
  const { endRefused, logout, setUser } = useAuthStore.getState();
  const recoverFrom401 = createRefusalRecovery({ tokens, renewal, rejections, relogin, endRefused });

  /** After a power cut the storage may still hold the session of somebody who had signed out. */
  async function endOutdatedSession(): Promise<void> {
    const token = tokens.getToken();
    if (!token) return;
    const status = await bridge?.db.getStatus();
    const sessionOf = status?.success ? status.data.sessionOf : undefined;
    if (sessionOf === undefined || sessionOf === identityOfToken(token) || tokens.getToken() !== token) return;
    console.warn('[Auth] The stored session is of somebody who had signed out');
    // Its promise would wait for the server.
    void logout();
  }

  // Another window that shares the storage signed out.
  tokens.onTokenChange(({ token }) => {
    const { isAuthenticated, user, checkExistingSession } = useAuthStore.getState();
    if (isAuthenticated && identityOfToken(token) !== user?.id) void checkExistingSession();
  });
  // Closed from another computer. Going on, it would sell and nothing would reach the server.
  renewal.alCambiarLaRenovacion(() => {
    const isRefused = renewal.ultimoFalloDeRenovacion() === 'credencial' && !esTokenDeSesionLocal(tokens.getToken());
    if (isRefused && useAuthStore.getState().isAuthenticated) void endRefused();
  });

  followSyncClaims({ store: useAuthStore, tokens, renewal });

  const permissionsWait = new PermissionsWait();
  permissionsWait.feed(permissionsPending(useAuthStore.getState()));
  useAuthStore.subscribe((state) => permissionsWait.feed(permissionsPending(state)));

  const reloginParts = { remote, tokens, renewal, readUser: () => useAuthStore.getState().user, saveUser: setUser };

  return {
    tokens,
    rejections,
    renewal,
    remote,
    users,
    relogin,
    permissionsWait,
    storedSession,
    useAuthStore,
    createApiClient,
    getInstallationId: identity.getInstallationId,
    volverAEntrar: (email: string, password: string, session: ReloginSession) =>
      volverAEntrar(email, password, session, reloginParts),
  };
}
