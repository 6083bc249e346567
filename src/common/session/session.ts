/** The session of this window, and the services that other code asks about it. */
import { getPowerSyncAdapter } from '../replica/adapter';
import { readApiAddress } from '../rest/api-address';
import { createSession } from './create-session';
import { windowStorage } from './text-storage';

/** Absent where modules are only tested. */
const page = typeof window === 'undefined' ? undefined : window;

export const API_CLIENT_DEFAULTS = { baseUrl: readApiAddress() };

const session = createSession({
  apiAddress: API_CLIENT_DEFAULTS.baseUrl,
  storage: windowStorage,
  bridge: page?.api,
  getReplica: getPowerSyncAdapter,
});

page?.addEventListener('storage', (change) => session.tokens.followStorage(change));

export const {
  tokens: authTokenService,
  renewal: tokenRefreshService,
  rejections: tokenRejections,
  remote: remoteAuthService,
  users: usersService,
  relogin: useVolverAEntrar,
  permissionsWait,
  storedSession,
  useAuthStore,
  createApiClient,
  getInstallationId,
  volverAEntrar,
} = session;

export const signedInUserId = (): string | null => useAuthStore.getState().user?.id ?? null;
