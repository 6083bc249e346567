/** The server's side of signing in: tokens are got, renewed, checked and revoked here, passwords changed. */
import { errorResult, type ResultEnvelope } from '@main/bridge/envelope';
import { identityOfToken } from '../access/jwt-payload';
import { type ApiClient, withKey } from '../rest/api-client';
import { type AuthFailure, toAuthFailure, wrapApiResult } from '../rest/api-result';
import { APP_VERSION } from '../rest/client-version';
import { serverMessageOf } from '../rest/http-error';
import type { SessionUser } from './auth-state';
import type { ClientIdentity } from './client-identity';
import type { LocalSignIn } from './local-sign-in';

export interface TokenPair {
  token: string;
  refreshToken: string;
}

export interface SignedIn extends TokenPair {
  user: SessionUser;
}

type AuthResult<T> = { success: true; data: T } | AuthFailure;

/**
 * An empty string counts as no token, both in the login reply and among the tokens to revoke.
 */
const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** What to tell about a refused sign-in; nothing when the failure's own text serves. */
function loginErrorText(status: number | undefined, message: string | undefined): string | undefined {
  // Without a status there was no answer to interpret, so the failure keeps its own message.
  if (status === undefined) return undefined;
  // Must come before the general 401 case, which would blame the password. The server's text has
  // to match exactly.
  if (status === 401 && message === 'Account is inactive')
    return 'Tu usuario está desactivado. Pide al administrador del gimnasio que lo reactive.';
  if (status === 400 || status === 401) return 'Email o contraseña incorrectos';
  // A message of blanks only, such as "  ", gives way to the fixed text.
  if (status === 403) return message?.trim() ? message : 'Este usuario no tiene acceso al escritorio.';
  if (status === 429)
    return message?.startsWith('Demasiados intentos')
      ? message
      : 'Demasiados intentos. Espera un minuto y vuelve a intentarlo.';
  // What is left, a 404 for instance, keeps the failure's own message.
  if (status >= 500) return 'El servidor no pudo comprobar la contraseña. Intenta de nuevo en un momento.';
  return undefined;
}

/**
 * Talks to the API and hands failures back as values, so callers branch on success instead of
 * catching. It keeps no session state: session-flow and relogin store the tokens, and only the
 * local sign-in is told how each login went.
 */
export class RemoteAuthService {
  readonly #client: ApiClient;
  readonly #identity: ClientIdentity;
  readonly #local: Pick<LocalSignIn, 'admitted' | 'refused'>;
  readonly #clientType: 'desktop' | 'web';

  constructor(
    client: ApiClient,
    identity: ClientIdentity,
    local: Pick<LocalSignIn, 'admitted' | 'refused'>,
    clientType: 'desktop' | 'web',
  ) {
    this.#client = client;
    this.#identity = identity;
    this.#local = local;
    this.#clientType = clientType;
  }

  /** Stores no token: the caller decides what becomes of them. */
  async authenticate(email: string, password: string): Promise<AuthResult<SignedIn>> {
    const body = { email, password, clientType: this.#clientType, appVersion: APP_VERSION };
    try {
      // The tokens are typed as unknown because nothing has checked the reply yet; the test below
      // narrows them to text.
      const { data, status } = await this.#client.post<{
        accessToken: unknown;
        refreshToken: unknown;
        user: SessionUser;
      } | null>('/auth/login', body, { headers: await this.#identity.loginHeaders() });
      // Also catches an empty body. The reply's own status is kept: with a 200, session-flow
      // doesn't take the server for unavailable and so doesn't fall back to the local sign-in.
      if (!isFilledText(data?.accessToken) || !isFilledText(data.refreshToken)) {
        const message = 'El servidor respondió al login sin tokens';
        return { success: false, data: null, error: { code: 'REMOTE_API_ERROR', message, status } };
      }
      const userId = identityOfToken(data.accessToken);
      // Skipped when the token names no identity; the sign-in itself still succeeds.
      if (userId) this.#local.admitted(userId);
      return { success: true, data: { user: data.user, token: data.accessToken, refreshToken: data.refreshToken } };
    } catch (error) {
      // Failures in building the login headers land here too, since they are awaited inside the
      // try.
      const failure = toAuthFailure(error, null, 'Authentication failed');
      // Not awaited, so the answer to the user doesn't wait for the local side.
      void this.#local.refused(failure.error.status, email, password);
      const text = loginErrorText(failure.error.status, serverMessageOf(error));
      // Only the message is replaced. Code and status must survive, because callers decide by
      // them: a 503 gets the text about the server, yet its status still lets session-flow try the
      // local sign-in.
      return text ? { ...failure, error: { ...failure.error, message: text } } : failure;
    }
  }

  /** The server may leave out what it should send: whoever calls checks the tokens. */
  async refreshAccessToken(refreshToken: string | null): Promise<AuthResult<Partial<TokenPair>>> {
    // Answered without a request, under a code of its own that tells a missing token from a
    // refused one.
    if (!refreshToken) return { ...errorResult('NO_REFRESH_TOKEN', 'No refresh token stored'), data: null };
    try {
      const headers = this.#identity.instanceHeaders();
      const { data } = await this.#client.post<{ accessToken?: string; refreshToken?: string } | null>(
        '/auth/refresh',
        { refreshToken },
        { headers },
      );
      // An empty body gives success with both tokens undefined, so success alone doesn't mean that
      // there is a new token.
      return { success: true, data: { token: data?.accessToken, refreshToken: data?.refreshToken } };
    } catch (error) {
      return toAuthFailure(error, null, 'Token refresh failed');
    }
  }

  /** The user whom the token belongs to. */
  async validateToken(token: string): Promise<AuthResult<SessionUser>> {
    try {
      const { data } = await this.#client.post<SessionUser>('/auth/validate', { token });
      // The record is passed on unchecked; session-flow makes it the session's user when a stored
      // session is restored.
      return { success: true, data };
    } catch (error) {
      return toAuthFailure(error, null, 'Token validation failed');
    }
  }

  async revokeToken(token: string): Promise<ResultEnvelope<unknown>> {
    return wrapApiResult(() => this.#client.post('/auth/logout', { token }), 'Token revocation failed');
  }

  /** Never fails, and takes as long as the slowest of them; what could not be revoked is logged. */
  async revokeTokens(tokens: readonly (string | null)[]): Promise<void> {
    // Callers pass whatever they hold: ['a', null, 'a'] becomes one request, and two nulls become
    // none.
    const distinct = [...new Set(tokens.filter(isFilledText))];
    // All requests are started before any is awaited. Each failure comes back as an envelope, so
    // one doesn't keep the others from being reported.
    const answers = await Promise.all(distinct.map((token) => this.revokeToken(token)));
    for (const answer of answers)
      if (!answer.success) console.error('Failed to revoke token:', answer.error.code, answer.error.status);
  }

  /** Answers what changed in the user's record. */
  async changeOwnPassword(currentPassword: string, newPassword: string): Promise<ResultEnvelope<Partial<SessionUser>>> {
    const body = { currentPassword, newPassword };
    return wrapApiResult(
      () => this.#client.post('/auth/change-password', body, withKey()),
      'Failed to change password',
    );
  }

  /**
   * Unless the caller passes false, the user will have to change the password set here.
   */
  async resetPassword(id: string, newPassword: string, mustChangePassword = true): Promise<ResultEnvelope<unknown>> {
    // Encoding keeps the id within one path segment: "a/b" becomes "a%2Fb".
    const path = `/users/${encodeURIComponent(id)}/reset-password`;
    return wrapApiResult(
      () => this.#client.post(path, { newPassword, mustChangePassword }, withKey()),
      'Failed to reset password',
    );
  }
}
