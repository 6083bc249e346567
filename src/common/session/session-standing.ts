/** How long the session can still be renewed, and what to tell about it. */
import { formatInZone } from '../days/date-texts';
import { DAY_MS, type TimeZone } from '../days/time-zones';
import { readTokenClaims } from './token-claims';

/**
 * The moments are milliseconds since the epoch, like the now they are compared with. A null stands
 * for a token that names no expiry.
 */
export type SessionStanding =
  | { nivel: 'nada' }
  | { nivel: 'por-vencer'; vence: number }
  /** No more renewals, but the access token works until then. */
  | { nivel: 'vencida'; accesoHasta: number | null }
  | { nivel: 'terminada'; desde: number | null };

const AVISO_DE_SESION_ANTES_MS = 3 * DAY_MS;

/**
 * A token whose claims cannot be read gives nada, even if the server calls the session over.
 * Otherwise the server's word weighs as much as a passed renewal limit.
 */
export function estadoDeLaSesion(token: string | null, now: number, serverSaysOver = false): SessionStanding {
  const claims = readTokenClaims(token);
  if (!claims) return { nivel: 'nada' };
  const { renewableUntil, expiresAt } = claims;
  if (serverSaysOver || (renewableUntil !== null && now >= renewableUntil)) {
    // Past the renewal limit, an expiry a day ahead gives vencida and one equal to now gives
    // terminada. Without an expiry the clock cannot decide, so the server's word does.
    const isExpired = expiresAt === null ? serverSaysOver : now >= expiresAt;
    return isExpired ? { nivel: 'terminada', desde: expiresAt } : { nivel: 'vencida', accesoHasta: expiresAt };
  }
  // A limit two days ahead gives por-vencer, one four days ahead nada. A token without a limit
  // gets no warning.
  return renewableUntil !== null && renewableUntil - now <= AVISO_DE_SESION_ANTES_MS
    ? { nivel: 'por-vencer', vence: renewableUntil }
    : { nivel: 'nada' };
}

/**
 * Goes by the token's own limits; a refusal by the server is not considered here.
 */
export function sesionYaNoSeRenueva(token: string | null, now: number): boolean {
  const { nivel } = estadoDeLaSesion(token, now);
  return nivel === 'vencida' || nivel === 'terminada';
}

/** "domingo 9 de marzo a las 14:30" */
function formatearMomento(moment: number, zone: TimeZone): string {
  // Takes out the comma after the weekday: "domingo, 9 de marzo" becomes "domingo 9 de marzo".
  const day = formatInZone(moment, { weekday: 'long', day: 'numeric', month: 'long' }, zone).replace(',', '');
  return `${day} a las ${formatInZone(moment, { hour: '2-digit', minute: '2-digit' }, zone)}`;
}

export function sessionNoticeTexts(
  standing: Exclude<SessionStanding, { nivel: 'nada' }>,
  zone: TimeZone,
): { titulo: string; detalle: string } {
  switch (standing.nivel) {
    case 'por-vencer':
      return {
        titulo: `Tu sesión vence el ${formatearMomento(standing.vence, zone)}`,
        detalle:
          'Vuelve a entrar cuando tengas un momento: te pide la contraseña aquí mismo y no cierra lo que tengas abierto.',
      };
    case 'vencida':
      return {
        titulo: 'Tu sesión cumplió su plazo y ya no se renueva',
        detalle:
          standing.accesoHasta === null
            ? 'Vuelve a entrar: mientras no lo hagas, lo que cobres puede quedarse en este equipo sin subir al servidor.'
            : `Vuelve a entrar antes del ${formatearMomento(standing.accesoHasta, zone)}. Desde entonces, lo que cobres se guarda en este equipo y no sube al servidor hasta que entres.`,
      };
    case 'terminada':
      return {
        titulo:
          standing.desde === null
            ? 'Tu sesión terminó'
            : `Tu sesión terminó el ${formatearMomento(standing.desde, zone)}`,
        detalle: 'Lo que cobres se guarda en este equipo y sube al servidor en cuanto vuelvas a entrar.',
      };
  }
}
