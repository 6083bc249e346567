/** How a session begins, goes on after a restart, follows the user's roles, and ends. */
import { replaceEqualDeep } from '@tanstack/react-query';
import { errorResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { OfflineSession } from '@main/bridge/types/user.types';
import { identityOfToken } from '../access/jwt-payload';
import { withTimeout } from '../async/with-timeout';
import { HOUR_MS, MINUTE_MS } from '../days/time-zones';
import type { AuthState, SessionUser, UserRole } from './auth-state';
import type { AuthTokenService } from './auth-token-service';
import type { LocalSignIn } from './local-sign-in';
import type { RemoteAuthService, SignedIn } from './remote-auth-service';
import {
  elapsedSince,
  esTokenDeSesionLocal,
  readTokenClaims,
  sameTokenSubject,
  type TokenClaims,
} from './token-claims';
import type { TokenRefreshService } from './token-refresh-service';
import type { LoadedPermissions, PermissionReader } from './user-permissions';
import type { UsersService } from './users-service';

export interface SessionFlowParts {
  localSignIn: LocalSignIn;
  tokens: AuthTokenService;
  renewal: TokenRefreshService;
  remote: RemoteAuthService;
  permissions: PermissionReader;
  users: UsersService;
  /** Resolves once a stored session that had ended on this computer is gone. */
  storedSession: Promise<void>;
}

const SUPER_ADMIN_ROLE: UserRole = { id: 'super-admin', name: 'Super Admin', description: null, isSystemRole: true };

/** Stored permissions older than this are read again before the stored session goes on. */
const PERMISSIONS_MAX_AGE_MS = HOUR_MS;

/** So long the start waits for the server's word on a stored session. A slow one is heard later. */
const PATIENCE_MS = 1000;

const SESSION_CHECK_MS = 5 * MINUTE_MS;

const BRANCH_RETRY_MS = 60_000;

/** How often a restore begins anew because the token was renewed under it. */
const MAX_RESTORES = 4;

export const SIGNED_OUT = {
  user: null,
  isAuthenticated: false,
  isLoading: false,
  wasRefused: false,
  currentGymContext: null,
  permissions: null,
  userRole: null,
  isSuperAdmin: false,
  permissionsLoadedAt: null,
  accessGrants: null,
  legacyPermissions: null,
  preview: null,
} satisfies Partial<AuthState>;

type PermissionState = Pick<
  AuthState,
  'permissions' | 'userRole' | 'isSuperAdmin' | 'permissionsLoadedAt' | 'accessGrants' | 'legacyPermissions'
>;

const PERMISSIONS_TO_COME: PermissionState = {
  permissions: [],
  userRole: null,
  isSuperAdmin: false,
  permissionsLoadedAt: null,
  accessGrants: null,
  legacyPermissions: null,
};

const permissionStateFrom = ({ role, ...loaded }: LoadedPermissions): PermissionState => ({
  ...loaded,
  userRole: role,
  isSuperAdmin: false,
  permissionsLoadedAt: Date.now(),
});

/** The server can't be asked now: what this computer knows has to do. */
function isBackendUnavailable({ code, status = 0 }: { code: string; status?: number }): boolean {
  return code === 'NETWORK_ERROR' || status >= 500 || status === 408 || status === 429;
}

export function createSessionFlow(
  { localSignIn, tokens, renewal, remote, permissions, users, storedSession }: SessionFlowParts,
  get: () => AuthState,
  set: (changes: Partial<AuthState>) => void,
) {
  let stopPermissionsWatch = () => {};
  let stopDismissalWatch = () => {};
  let stopBranchWatch = () => {};
  let sessionCheck: ReturnType<typeof setInterval> | undefined;

  function endSession(): void {
    stopPermissionsWatch();
    stopDismissalWatch();
    stopBranchWatch();
    clearInterval(sessionCheck);
    set(SIGNED_OUT);
    tokens.clearToken();
    renewal.olvidarSesion();
  }

  /** The server takes no token that this computer issued itself: that is nobody's doing. */
  function endAsRefused(token: string): void {
    endSession();
    set({ wasRefused: !esTokenDeSesionLocal(token) });
  }

  /** Turns false when the present session ends: what was begun in it must change nothing in the next. */
  function whileThisSession(): () => boolean {
    const { epoch } = renewal;
    return () => renewal.epoch === epoch && tokens.getToken() !== null;
  }

  function permissionsOwner() {
    const claims = readTokenClaims(tokens.getToken());
    const { user, permissionsLoadedAt } = get();
    return {
      userId: claims?.userId ?? null,
      tokenRoleId: claims?.roleId ?? null,
      hadPermissions: permissionsLoadedAt !== null && user !== null && user.id === identityOfToken(tokens.getToken()),
    };
  }

  /** A read that fails, or that ends after the session, changes nothing. */
  async function reloadPermissions(): Promise<boolean> {
    const isCurrent = whileThisSession();
    const loaded = await permissions.loadUserPermissions(permissionsOwner());
    const { isSuperAdmin, currentGymContext } = get();
    if (!loaded || isSuperAdmin || !isCurrent()) return false;
    const context = currentGymContext && { ...currentGymContext, role: loaded.role?.name ?? null };
    // Grants that didn't change stay the same object, so that nothing is evaluated or drawn again.
    set(replaceEqualDeep<Partial<AuthState>>(get(), { ...permissionStateFrom(loaded), currentGymContext: context }));
    return true;
  }

  function followPermissions(): void {
    stopPermissionsWatch();
    const { userId } = permissionsOwner();
    if (userId) stopPermissionsWatch = permissions.watchUserPermissions(userId, reloadPermissions);
  }

  /**
   * A token outlives a dismissal by hours. The server, which is asked for a new one at once, decides: it may let somebody
   * stay whose employment is over.
   */
  function followDismissal(userId: string): void {
    const isCurrent = whileThisSession();
    stopDismissalWatch();
    stopDismissalWatch = permissions.watchForDismissal(userId, () => void renewal.refreshAnew(isCurrent));
  }

  /** Whoever was moved to another branch goes on there. The server's word counts, because the replica may be behind it. */
  function followBranch(userId: string): void {
    const isCurrent = whileThisSession();
    let branch: string | null = null;
    let isRenewing = false;
    let retry: ReturnType<typeof setTimeout> | undefined;
    const hasMoved = () => isCurrent() && branch !== null && get().currentGymContext?.branchId !== branch;

    async function follow(): Promise<void> {
      clearTimeout(retry);
      if (isRenewing || !hasMoved()) return;
      const followed = branch;
      isRenewing = true;
      const isRenewed = await renewal.refreshQuietly(hasMoved).finally(() => (isRenewing = false));
      if (!isCurrent()) return;
      const claims = readTokenClaims(tokens.getToken());
      const { currentGymContext } = get();
      if (isRenewed && branch !== null && currentGymContext && claims?.branchId)
        set({ currentGymContext: { ...currentGymContext, branchId: claims.branchId } });
      // Moved once more meanwhile: the new token may name either branch.
      if (branch !== followed) return follow();
      if (!isRenewed && hasMoved()) retry = setTimeout(follow, BRANCH_RETRY_MS);
    }

    stopBranchWatch();
    const stopWatch = permissions.watchBranch(userId, (branchId) => {
      branch = branchId;
      void follow();
    });
    stopBranchWatch = () => {
      stopWatch();
      clearTimeout(retry);
    };
  }

  /**
   * The sync service looks only at the token, so a desk where nobody works would get the gym's data for hours after its
   * session was closed elsewhere. The API refuses any request of such a session, and with that the client ends it here.
   */
  function checkSessionRegularly(userId: string): void {
    clearInterval(sessionCheck);
    sessionCheck = setInterval(() => void users.getById(userId), SESSION_CHECK_MS);
  }

  /** The token alone makes nobody a super administrator: the replica has the last word, once it has one. */
  async function verifySuperAdminClaim(userId: string): Promise<void> {
    const isCurrent = whileThisSession();
    if ((await permissions.superAdminClaimHolds(userId)) || !isCurrent()) return;
    console.error('[authStore] El claim is_super_admin no está respaldado por la réplica; se retira el privilegio.');
    set(PERMISSIONS_TO_COME);
    followPermissions();
  }

  function enter(user: SessionUser, { gymId, branchId, isSuperAdmin }: TokenClaims, held: PermissionState): void {
    const state: PermissionState = isSuperAdmin
      ? { ...PERMISSIONS_TO_COME, userRole: SUPER_ADMIN_ROLE, isSuperAdmin, permissionsLoadedAt: Date.now() }
      : { ...held, isSuperAdmin };
    const currentGymContext = { gymId: gymId!, branchId, role: state.userRole?.name ?? null };
    set({ ...state, user, isAuthenticated: true, isLoading: false, wasRefused: false, currentGymContext });
    followDismissal(user.id);
    followBranch(user.id);
    checkSessionRegularly(user.id);
    if (isSuperAdmin) {
      stopPermissionsWatch();
      void verifySuperAdminClaim(user.id);
    } else followPermissions();
  }

  async function authenticate(email: string, password: string): Promise<ResultEnvelope<SignedIn | OfflineSession>> {
    const online = await remote.authenticate(email, password);
    if (online.success || !isBackendUnavailable(online.error)) return online;
    const local = await localSignIn.authenticate(email, password);
    if (!local || (!local.success && online.error.status === 429)) return online;
    if (local.success) console.log('[Auth] Backend unreachable, fell back to local IPC authentication');
    return local;
  }

  async function open(signedIn: SignedIn | OfflineSession): Promise<ResultEnvelope<SignedIn | OfflineSession>> {
    const { user, token } = signedIn;
    const claims = readTokenClaims(token);
    if (!claims?.gymId) {
      console.error('Login failed: JWT missing gym_id claim');
      endSession();
      return errorResult(
        'VALIDATION_ERROR',
        'Su usuario no está asignado a ningún gimnasio activo. Contacte al administrador.',
      );
    }
    renewal.establecerTitular(user.id);
    if ('refreshToken' in signedIn) renewal.guardarRefreshToken(signedIn.refreshToken);
    tokens.setToken(token);

    const isCurrent = whileThisSession();
    const loaded = claims.isSuperAdmin ? null : await permissions.loadPermissionsWithRetry(permissionsOwner());
    if (!isCurrent()) throw new Error('The session ended before it was open');
    if (!loaded && !claims.isSuperAdmin)
      console.warn('[authStore] Permissions not replicated after retry; entering with empty list');
    enter(user, claims, loaded ? permissionStateFrom(loaded) : PERMISSIONS_TO_COME);
    return { success: true, data: signedIn };
  }

  async function login(email: string, password: string): Promise<ResultEnvelope<SignedIn | OfflineSession>> {
    set({ isLoading: true });
    try {
      const answer = await authenticate(email, password);
      if (answer.success) return await open(answer.data);
      set({ isLoading: false });
      return answer;
    } catch (error) {
      console.error('Login error:', error);
      endSession();
      return errorResult('INTERNAL_ERROR', 'Error interno. Intente nuevamente.');
    }
  }

  /** Signed out here at once, whatever the network does; the promise ends when the server was told, or can't be. */
  async function logout(): Promise<void> {
    const revoked = remote.revokeTokens([tokens.getToken(), renewal.getRefreshToken()]);
    endSession();
    await revoked;
  }

  async function endRefused(): Promise<void> {
    // After a sign-out the last requests of the page are refused too, which is nobody's doing.
    const wasRefused = get().isAuthenticated || get().wasRefused;
    const told = logout();
    set({ wasRefused });
    await told;
  }

  async function restore(): Promise<void> {
    if (tokens.getToken()) await storedSession;
    for (let attempt = 1; attempt <= MAX_RESTORES; attempt++) {
      const token = tokens.getToken();
      const claims = readTokenClaims(token);
      if (!token || !claims?.gymId || (claims.expiresAt !== null && claims.expiresAt <= Date.now())) {
        if (token) console.warn('[Auth] The stored token is expired or names no gym: sign in again');
        return endSession();
      }
      const { user } = get();
      const stored = user?.id === identityOfToken(token) ? user : null;
      const validation = remote.validateToken(token);
      const answer = stored ? await withTimeout(validation, PATIENCE_MS, () => null) : await validation;
      if (tokens.getToken() === token) {
        if (answer?.success) return goOn(answer.data, claims);
        if (answer && !isBackendUnavailable(answer.error)) return endAsRefused(token);
        if (!stored) return endSession();
        console.log('[Auth] Backend unreachable, restoring session from cached JWT');
        await goOn(stored, claims);
        return void hearLate(token, validation);
      }
      // Another token of the same user came meanwhile: what was said of the old one no longer counts.
      if (!sameTokenSubject(tokens.getToken(), token)) break;
    }
    set({ isLoading: false });
  }

  async function hearLate(token: string, validation: ReturnType<RemoteAuthService['validateToken']>): Promise<void> {
    const answer = await validation;
    if (tokens.getToken() !== token) return;
    if (answer.success) set({ user: answer.data });
    else if (!isBackendUnavailable(answer.error)) endAsRefused(token);
  }

  async function goOn(user: SessionUser, claims: TokenClaims): Promise<void> {
    renewal.establecerTitular(user.id);
    // The first tick left the stored token alone until here.
    void renewal.refreshIfNeeded();
    const stored = get();
    const isHis = stored.user?.id === user.id && stored.accessGrants !== null;
    let held: PermissionState = isHis ? pickPermissions(stored) : PERMISSIONS_TO_COME;
    const isFresh = elapsedSince(held.permissionsLoadedAt ?? 0) <= PERMISSIONS_MAX_AGE_MS;
    if (!claims.isSuperAdmin && !isFresh) {
      const isCurrent = whileThisSession();
      const loaded = await permissions.loadPermissionsWithRetry(permissionsOwner());
      if (!isCurrent()) return;
      if (loaded) held = permissionStateFrom(loaded);
    }
    enter(user, claims, held);
  }

  async function checkExistingSession(): Promise<void> {
    const token = tokens.getToken();
    try {
      await restore();
    } catch (error) {
      console.error('Session validation error:', error);
      if (tokens.getToken() === token) endSession();
      else set({ isLoading: false });
    }
  }

  return { login, logout, endRefused, checkExistingSession, reloadPermissions };
}

const pickPermissions = (state: AuthState): PermissionState => ({
  permissions: state.permissions,
  userRole: state.userRole,
  isSuperAdmin: state.isSuperAdmin,
  permissionsLoadedAt: state.permissionsLoadedAt,
  accessGrants: state.accessGrants,
  legacyPermissions: state.legacyPermissions,
});
