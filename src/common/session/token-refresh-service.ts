/** Keeps the access token fresh, so that nobody is asked for the password in the middle of a shift. */
import { identityOfToken } from '../access/jwt-payload';
import { HOUR_MS, MINUTE_MS } from '../days/time-zones';
import type { AuthTokenService } from './auth-token-service';
import type { RemoteAuthService } from './remote-auth-service';
import type { TextStorage } from './text-storage';
import { elapsedSince, readTokenClaims, sameTokenSubject, tokenExpiryMs } from './token-claims';
import type { TokenRejections } from './token-rejections';

const REFRESH_TOKEN_KEY = 'korvane_refresh_token';

const REFRESH_TICK_MS = 2 * MINUTE_MS;
const REFRESH_WINDOW_MS = HOUR_MS;
/** A failure of the server counts as present until the tick after the next should have brought another one. */
const SERVER_FAILURE_MS = 1.5 * REFRESH_TICK_MS;

/** Why the last renewal failed: no refresh token, server unreachable, session expired, or refresh token refused. */
export type RefreshFailure = 'sin-credencial' | 'servidor' | 'sesion-vencida' | 'credencial';

/** How long the same refresh token is not tried again. */
const BACK_OFF_MS: Record<RefreshFailure, number> = {
  'sin-credencial': 15_000,
  servidor: 15_000,
  'sesion-vencida': 5 * MINUTE_MS,
  credencial: 5 * MINUTE_MS,
};

const TAG = '[TokenRefresh]';

interface TokenRefreshParts {
  storage: TextStorage;
  tokens: AuthTokenService;
  rejections: TokenRejections;
  remote: Pick<RemoteAuthService, 'refreshAccessToken'>;
}

function classifyRefreshFailure(error: { code: string; status?: number; motivo?: string }): RefreshFailure {
  if (error.code === 'NO_REFRESH_TOKEN') return 'sin-credencial';
  if (error.status !== 401) return 'servidor';
  return error.motivo === 'sesion-vencida' ? 'sesion-vencida' : 'credencial';
}

export class TokenRefreshService {
  readonly #parts: TokenRefreshParts;
  readonly #listeners = new Set<() => void>();
  #timer: ReturnType<typeof setInterval> | null = null;
  #inFlight: Promise<boolean> | null = null;
  /** Nobody depends on the renewal in flight, so its failure is not remembered. */
  #isQuiet = false;
  #exclusive: Promise<unknown> | null = null;
  #epoch = 0;
  /** The user to whom the refresh token must belong; none while signed out or while a session is being restored. */
  #holder: string | null = null;
  #lastFailure: { token: string | null; kind: RefreshFailure; at: number } | null = null;
  #overFor: string | null = null;

  constructor(parts: TokenRefreshParts) {
    this.#parts = parts;
  }

  /** Changes when the session ends: responses to earlier requests are then ignored. */
  get epoch(): number {
    return this.#epoch;
  }

  start(): void {
    if (this.#timer) return;
    this.#timer = setInterval(() => void this.refreshIfNeeded(), REFRESH_TICK_MS);
    void this.refreshIfNeeded();
  }

  stop(): void {
    if (this.#timer) clearInterval(this.#timer);
    this.#timer = null;
  }

  async refreshIfNeeded(): Promise<void> {
    await this.#exclusive?.catch(() => {});
    if (this.#holder !== null && this.#isDue()) await this.refreshNow();
  }

  #isDue(): boolean {
    const expiry = tokenExpiryMs(this.#parts.tokens.getToken());
    if (expiry === null) return false;
    return expiry - Date.now() <= REFRESH_WINDOW_MS || this.ultimoFalloDeRenovacion() === 'servidor';
  }

  /** True when a new access token was stored. Whoever calls during a renewal shares it. */
  async refreshNow(): Promise<boolean> {
    while (this.#exclusive) await this.#exclusive.catch(() => {});
    this.#isQuiet = false;
    return this.#inFlight ?? this.#startRefresh();
  }

  /** For a token that still works but whose claims are outdated: a failure shows no notice and signs nobody out. */
  refreshQuietly(isNeeded: () => boolean): Promise<boolean> {
    return this.refreshAnew(isNeeded, true);
  }

  /**
   * After a change that the server must know of: it never shares a renewal in flight, whose answer may be older.
   * `isNeeded` is asked once that one is over.
   */
  async refreshAnew(isNeeded: () => boolean, isQuiet = false): Promise<boolean> {
    while (this.#exclusive || this.#inFlight) await (this.#exclusive ?? this.#inFlight)?.catch(() => {});
    if (!isNeeded()) return false;
    this.#isQuiet = isQuiet;
    return this.#startRefresh();
  }

  #startRefresh(): Promise<boolean> {
    this.#inFlight = this.#refresh().finally(() => {
      this.#inFlight = null;
    });
    return this.#inFlight;
  }

  /**
   * Runs a re-login alone: no renewal goes on beside it. The task is given a test that turns false once the session
   * for which it was asked has ended.
   */
  async enExclusiva<T>(task: (sigueVigente: () => boolean) => Promise<T>): Promise<T> {
    const epoch = this.#epoch;
    while (this.#exclusive || this.#inFlight) await (this.#exclusive ?? this.#inFlight)?.catch(() => {});
    const run = task(() => this.#epoch === epoch).finally(() => {
      this.#exclusive = null;
    });
    this.#exclusive = run;
    return run;
  }

  async #refresh(): Promise<boolean> {
    const { tokens, rejections, remote } = this.#parts;
    const epoch = this.#epoch;
    if (this.#discardForeignToken()) {
      console.warn(TAG, 'el token de renovación guardado es de otro usuario: se descarta');
      this.#noteFailure(null, 'sin-credencial');
      return false;
    }
    const refreshToken = this.getRefreshToken();
    if (rejections.apiRechazaElToken(tokens.getToken()) || this.#isBackingOff(refreshToken)) return false;

    const answer = await remote.refreshAccessToken(refreshToken);
    // Another refresh token in its place belongs to a newer sign-in.
    if (this.#epoch !== epoch || this.getRefreshToken() !== refreshToken) {
      console.log(TAG, 'la sesión se cerró durante la renovación: se descarta lo que llegó');
      return false;
    }
    if (!answer.success) {
      this.#noteFailure(refreshToken, classifyRefreshFailure(answer.error));
      if (answer.error.code === 'NETWORK_ERROR')
        console.log(TAG, 'refresh skipped — backend unreachable, will retry next tick');
      else console.warn(TAG, 'refresh failed', answer.error.code, answer.error.status);
      return false;
    }
    if (!answer.data.token) {
      this.#noteFailure(refreshToken, 'servidor');
      console.warn(TAG, 'refresh failed', 'no access token');
      return false;
    }
    if (!this.#isOfThisSession(answer.data.token)) {
      this.#noteFailure(refreshToken, 'credencial');
      console.warn(TAG, 'refresh failed', 'token of another gym or user');
      return false;
    }
    if (answer.data.refreshToken) this.#parts.storage.setItem(REFRESH_TOKEN_KEY, answer.data.refreshToken);
    tokens.setToken(answer.data.token);
    this.#forgetFailure();
    console.log(TAG, 'access token refreshed');
    return true;
  }

  /** Somebody who moved to another gym signs in anew: the replica and what it still has to send are the old gym's. */
  #isOfThisSession(token: string): boolean {
    const current = this.#parts.tokens.getToken();
    return (
      current === null ||
      (sameTokenSubject(current, token) && readTokenClaims(current)?.gymId === readTokenClaims(token)?.gymId)
    );
  }

  /** The backoff is per refresh token: one from a new sign-in is tried at once. */
  #isBackingOff(refreshToken: string | null): boolean {
    const failure = this.#lastFailure;
    return (
      refreshToken !== null && failure?.token === refreshToken && elapsedSince(failure.at) < BACK_OFF_MS[failure.kind]
    );
  }

  #discardForeignToken(): boolean {
    const subject = identityOfToken(this.getRefreshToken());
    if (this.#holder === null || subject === null || subject === this.#holder) return false;
    this.#clearRefreshToken();
    return true;
  }

  getRefreshToken(): string | null {
    return this.#parts.storage.getItem(REFRESH_TOKEN_KEY) || null;
  }

  guardarRefreshToken(token: string): void {
    this.#parts.storage.setItem(REFRESH_TOKEN_KEY, token);
    this.#parts.rejections.olvidarElRechazo();
    this.#tell();
  }

  #clearRefreshToken(): void {
    this.#parts.storage.removeItem(REFRESH_TOKEN_KEY);
  }

  /** After every sign-in and restore: whose session it is. */
  establecerTitular(userId: string): void {
    if (this.#holder !== null && this.#holder !== userId) this.#epoch++;
    this.#holder = userId;
    this.#discardForeignToken();
  }

  /** The session ended: renewals under way and everything remembered go with it. */
  olvidarSesion(): void {
    this.#epoch++;
    this.#holder = null;
    this.#overFor = null;
    this.#clearRefreshToken();
    this.#forgetFailure();
    this.#parts.rejections.olvidarElRechazo();
  }

  /** Null when the failure was another refresh token's. */
  ultimoFalloDeRenovacion(): RefreshFailure | null {
    return this.#lastFailure?.token === this.getRefreshToken() ? this.#lastFailure.kind : null;
  }

  elServidorFallaAhora(): boolean {
    return this.ultimoFalloDeRenovacion() === 'servidor' && elapsedSince(this.#lastFailure!.at) < SERVER_FAILURE_MS;
  }

  /** The server said that this session can be renewed no more. */
  sesionVencidaSegunElServidor(): boolean {
    return this.#overFor !== null && this.#overFor === this.getRefreshToken();
  }

  /** The listener is called whenever the results of the three methods above may have changed. */
  alCambiarLaRenovacion(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  #noteFailure(token: string | null, kind: RefreshFailure) {
    if (this.#isQuiet) return;
    this.#lastFailure = { token, kind, at: Date.now() };
    if (kind === 'sesion-vencida') this.#overFor = token;
    this.#tell();
  }

  #forgetFailure() {
    if (!this.#lastFailure) return;
    this.#lastFailure = null;
    this.#tell();
  }

  #tell() {
    for (const listener of this.#listeners) listener();
  }
}
