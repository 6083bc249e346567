/** What becomes of the session, and of the request, when the API refuses its token. */
import type { RefusedRequest } from '../rest/api-client';
import type { AuthTokenService } from './auth-token-service';
import type { ReloginStore } from './relogin-store';
import { sesionYaNoSeRenueva } from './session-standing';
import { esTokenDeSesionLocal } from './token-claims';
import type { RefreshFailure, TokenRefreshService } from './token-refresh-service';
import type { TokenRejections } from './token-rejections';

export type UnauthorizedDecision = 'reintentar' | 'cerrar-sesion' | 'pedir-contrasena' | 'dejar-la-sesion';

export interface UnauthorizedFacts {
  /** The renewal stored a new access token. */
  renovo: boolean;
  hayToken: boolean;
  /** The session can be renewed no more. */
  vencida: boolean;
  /** It was opened on this computer, without the server. */
  sesionLocal: boolean;
  fallo: RefreshFailure | null;
}

function decideOn401({ renovo, hayToken, vencida, sesionLocal, fallo }: UnauthorizedFacts): UnauthorizedDecision {
  if (renovo) return hayToken ? 'reintentar' : 'cerrar-sesion';
  if (vencida) return 'pedir-contrasena';
  if (sesionLocal) return 'dejar-la-sesion';
  return fallo === 'credencial' || fallo === 'sin-credencial' ? 'cerrar-sesion' : 'dejar-la-sesion';
}

interface RecoveryParts {
  tokens: AuthTokenService;
  renewal: TokenRefreshService;
  rejections: TokenRejections;
  relogin: ReloginStore;
  endRefused: () => Promise<void>;
}

export function createRefusalRecovery({ tokens, renewal, rejections, relogin, endRefused }: RecoveryParts) {
  /** True when the request shall be sent again. */
  return async function recoverFrom401({ token, epoch, isResend }: RefusedRequest): Promise<boolean> {
    // Asked in a session that has ended since: the present one has nothing to do with it.
    if (epoch !== renewal.epoch) return false;
    if (isResend) rejections.anotarRechazoTrasRenovar(token);
    if (isResend || rejections.apiRechazaElToken(tokens.getToken())) {
      console.warn('[Auth] 401 que renovar no arregla: la sesión se queda como está');
      return false;
    }
    // Another refusal has had the session renewed already.
    if (tokens.getToken() !== null && tokens.getToken() !== token) return true;

    const renovo = await renewal.refreshNow();
    if (epoch !== renewal.epoch) return false;
    const current = tokens.getToken();
    const fallo = renewal.ultimoFalloDeRenovacion();
    const decision = decideOn401({
      renovo,
      hayToken: current !== null,
      vencida:
        fallo === 'sesion-vencida' ||
        ((fallo === null || fallo === 'servidor') && sesionYaNoSeRenueva(current, Date.now())),
      sesionLocal: esTokenDeSesionLocal(current),
      fallo,
    });
    if (decision === 'pedir-contrasena') relogin.getState().pedir(current);
    if (decision === 'cerrar-sesion') await endRefused();
    if (decision === 'dejar-la-sesion')
      console.warn('[Auth] la renovación falló por el servidor: la sesión se queda como está');
    return decision === 'reintentar';
  };
}
