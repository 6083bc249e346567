/** Entering the password again without leaving the screen: the session is renewed in place, or stays as it was. */
import { identityOfToken } from '../access/jwt-payload';
import type { SessionUser } from './auth-state';
import type { AuthTokenService } from './auth-token-service';
import type { RemoteAuthService } from './remote-auth-service';
import { readTokenClaims } from './token-claims';
import type { TokenRefreshService } from './token-refresh-service';

/**
 * The first three come from a failed sign-in; the last two are found only after the server has
 * accepted the password.
 */
export type ReloginMotive = 'contrasena' | 'sin-conexion' | 'servidor' | 'otra-sesion' | 'sesion-cerrada';

/** "sesion-cerrada" says nothing: the dialog closes with the session. */
export const RELOGIN_TEXTS: Record<Exclude<ReloginMotive, 'sesion-cerrada'>, string> = {
  contrasena:
    'No se pudo entrar: la contraseña no es correcta, o tu cuenta ya no está activa. Tu sesión sigue como estaba.',
  'sin-conexion':
    'No hay conexión con el servidor. Tu sesión sigue como estaba y lo que cobres se guarda en este equipo; inténtalo cuando vuelva la red.',
  servidor: 'El servidor no respondió bien. Tu sesión sigue como estaba; inténtalo de nuevo en unos minutos.',
  'otra-sesion': 'Tu usuario ya no corresponde a esta sesión (cambió de gimnasio). Cierra sesión y vuelve a entrar.',
};

/**
 * What the new token must name for the session to go on: its identity is compared with usuario,
 * its gym claim with gimnasio.
 */
export interface ReloginSession {
  usuario: string;
  gimnasio: string;
}

export interface ReloginParts {
  remote: Pick<RemoteAuthService, 'authenticate' | 'revokeTokens'>;
  tokens: AuthTokenService;
  renewal: TokenRefreshService;
  readUser: () => SessionUser | null;
  saveUser: (user: SessionUser) => void;
}

/**
 * The code is looked at before the status. A 401 gives 'contrasena'; a 429, a 503 or a failure
 * without status gives 'servidor', and so does a successful reply that lacked its tokens.
 */
function reloginFailureKind({ code, status }: { code: string; status?: number }): ReloginMotive {
  if (code === 'NETWORK_ERROR') return 'sin-conexion';
  return status === 401 || status === 400 ? 'contrasena' : 'servidor';
}

/**
 * A token whose claims can't be read has no gym to compare, so it doesn't match.
 */
function tokenMatchesSession(token: string, { usuario, gimnasio }: ReloginSession): boolean {
  return identityOfToken(token) === usuario && readTokenClaims(token)?.gymId === gimnasio;
}

/** The user to store, when the server now asks for a new password and the session doesn't know it yet. */
function carryMustChangePassword(
  current: SessionUser | null,
  returned: SessionUser | undefined,
): SessionUser | undefined {
  // The flag is only ever raised here: an answer without it doesn't clear one that the session
  // already has.
  if (!returned?.mustChangePassword || current?.mustChangePassword) return undefined;
  // The stored user is kept but for the flag; the returned one serves only when none is stored.
  return { ...(current ?? returned), mustChangePassword: true };
}

export function volverAEntrar(
  email: string,
  password: string,
  session: ReloginSession,
  { remote, tokens, renewal, readUser, saveUser }: ReloginParts,
): Promise<{ ok: true } | { ok: false; motivo: ReloginMotive }> {
  return renewal.enExclusiva(async (sigueVigente) => {
    // Read before the sign-in, because the new tokens take the place of these two and they are
    // still needed for the revocation at the end.
    const oldPair = [tokens.getToken(), renewal.getRefreshToken()];
    const answer = await remote.authenticate(email, password);
    if (!answer.success) return { ok: false, motivo: reloginFailureKind(answer.error) };

    const { token, refreshToken, user } = answer.data;
    // Asked after the wait for the server, during which the session may have ended. That comes
    // first, so an ended session gives 'sesion-cerrada' even if the token names another gym.
    // Nothing is awaited from here until both tokens are stored.
    const motivo = !sigueVigente() ? 'sesion-cerrada' : !tokenMatchesSession(token, session) ? 'otra-sesion' : null;
    if (motivo) {
      // The server has already issued this pair and nobody will use it. The stored tokens are
      // untouched, so the session stays as it was.
      void remote.revokeTokens([token, refreshToken]);
      return { ok: false, motivo };
    }
    renewal.guardarRefreshToken(refreshToken);
    tokens.setToken(token);
    const changed = carryMustChangePassword(readUser(), user);
    if (changed) saveUser(changed);
    // Only once the new pair is stored: revoked any earlier, a failed attempt would leave the
    // session with dead tokens. The dialog doesn't wait for it.
    void remote.revokeTokens(oldPair);
    return { ok: true };
  });
}
