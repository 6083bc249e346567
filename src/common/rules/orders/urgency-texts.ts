/** An order's urgency in words. */
import { type DayString, esDiaValido } from '../../days/calendar-days';
import { leerMarcaDeTiempo } from '../../days/timestamps';
import type { UrgenciaDeOrden } from './urgency';

/**
 * Minutes, like the argument of duracionCorta.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/** Less precise as it grows: "45 min", "1 h 30 min", "6 h", "3 días". */
export function duracionCorta(minutos: number): string {
  // Rounds down and stops at zero: 59.9 reads "59 min" and -3 reads "0 min".
  const minutes = Math.max(0, Math.floor(minutos));
  if (minutes < HOUR) return `${minutes} min`;
  // Days round down as well, so 2879 minutes are still "1 día".
  if (minutes >= DAY) return minutes < 2 * DAY ? '1 día' : `${Math.floor(minutes / DAY)} días`;
  const hours = `${Math.floor(minutes / HOUR)} h`;
  // From six hours on the minutes are dropped: 359 gives "5 h 59 min", 400 gives "6 h".
  return minutes < 6 * HOUR && minutes % HOUR > 0 ? `${hours} ${minutes % HOUR} min` : hours;
}

/**
 * Must stay in UTC, like the noon built in diaPrometidoCorto, or the day could shift with the
 * device's zone.
 */
const shortDay = new Intl.DateTimeFormat('es-MX', {
  weekday: 'short',
  day: 'numeric',
  month: 'short',
  timeZone: 'UTC',
});

/** Weekday, day and month; empty for anything that is not a day. */
export function diaPrometidoCorto(dia: DayString | null | undefined): string {
  // The check comes first because the day is pasted into a timestamp.
  const noon = esDiaValido(dia) ? leerMarcaDeTiempo(`${dia}T12:00:00Z`) : null;
  if (noon === null) return '';
  // Engines differ in the words between the parts ("28 dic", "28 de dic").
  const parts = shortDay.formatToParts(noon).filter(({ type }) => type !== 'literal');
  // Removes the dot that some locale data puts after abbreviations.
  return parts.map(({ value }) => value.replace('.', '')).join(' ');
}

export interface ContextoDeUrgencia {
  tipo: 'mantenimiento' | 'pedido';
  fechaPrometida?: DayString | null;
  sinProveedor?: boolean;
  sinPortal?: boolean;
}

/** Empty for a closed order. */
export function textoDeUrgencia(urgencia: UrgenciaDeOrden, contexto: ContextoDeUrgencia): string {
  const { nivel, motivo, minutosSinAtender: minutes } = urgencia;
  const isMaintenance = contexto.tipo === 'mantenimiento';
  const word = isMaintenance ? 'Visita' : 'Entrega';
  // Empty for a missing or malformed day; the cases below then leave the day out.
  const day = diaPrometidoCorto(contexto.fechaPrometida);
  // Covers every motivo, so there is no default.
  switch (motivo) {
    case 'cerrada':
      return '';
    case 'esperando-al-gimnasio':
      return contexto.sinProveedor ? 'Sin proveedor' : 'Espera al gimnasio';
    case 'sin-aceptar':
      // The start of the wait was missing or unreadable, so there is no duration to show.
      if (minutes === null) return 'Sin atender';
      if (nivel !== 'ok') return `Sin atender · ${duracionCorta(minutes)}`;
      return minutes < 1 ? 'Llegó hace un momento' : `Llegó hace ${duracionCorta(minutes)}`;
    case 'entrega-hoy':
      return `${word} hoy`;
    case 'entrega-vencida':
      return day ? `${word} vencida · ${day}` : `${word} vencida`;
    case 'a-tiempo':
      if (day) return `${word} ${day}`;
      // Without a portal nobody accepted the order there, so the text doesn't claim it.
      if (contexto.sinPortal) return 'En proceso';
      return isMaintenance ? 'Aceptada' : 'Aceptado';
  }
}
