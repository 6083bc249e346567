/** Says how far off this computer's clock is, and how to put it right. */
import { formatInZone } from '@/common/days/date-texts';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { countOf } from '@/common/text/counts';

export interface ClockNotice {
  titulo: string;
  detalle: string;
}

/** Less does no harm, and nobody would see it on the clock. */
const CLOCK_SKEW_NOTICE_MS = 2 * MINUTE_MS;
/**
 * How far from a whole hour a skew may lie and still suggest the zone; the limit itself counts.
 */
const ZONE_TOLERANCE_MS = 5 * MINUTE_MS;
const ZONE_HOURS_MAX = 14;

const minutesText = (count: number) => countOf(count, 'minuto', 'minutos');
const hoursText = (count: number) => countOf(count, 'hora', 'horas');

/**
 * Tells only the size; clockSkewNotice takes the direction from the sign.
 */
function describeSkew(skew: number): string {
  // Rounded to minutes before it is split, so 59.6 minutes become 60 and read as one hour, not as
  // 60 minutes.
  const minutes = Math.max(1, Math.round(Math.abs(skew) / MINUTE_MS));
  if (minutes < 60) return minutesText(minutes);
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return hoursText(hours) + (minutes % 60 > 0 ? ` y ${minutesText(minutes % 60)}` : '');
  const days = Math.floor(hours / 24);
  // 36 hours give one day and 12 hours; 50 hours give just two days, and the other 2 hours are
  // dropped.
  return countOf(days, 'día', 'días') + (days === 1 && hours % 24 > 0 ? ` y ${hoursText(hours % 24)}` : '');
}

/** A whole number of hours: the clock may well be right, and the zone wrong. */
function looksLikeTimeZoneError(skew: number): boolean {
  // 55 minutes round to 1 hour and miss it by 5, which passes; 3 minutes round to 0 hours, so the
  // zone isn't blamed.
  const hours = Math.round(Math.abs(skew) / HOUR_MS);
  return hours >= 1 && hours <= ZONE_HOURS_MAX && Math.abs(Math.abs(skew) - hours * HOUR_MS) <= ZONE_TOLERANCE_MS;
}

/**
 * Names the settings of Windows, so clockSkewNotice uses a general text in its place on the web.
 */
const FIX_IN_WINDOWS =
  'Corrígela en Configuración de Windows › Hora e idioma › Fecha y hora: activa «Establecer la hora automáticamente» y pulsa «Sincronizar ahora».';

export function clockSkewNotice(skew: number | null, esWeb: boolean): ClockNotice | null {
  if (skew === null || Math.abs(skew) < CLOCK_SKEW_NOTICE_MS) return null;
  const who = esWeb ? 'este equipo' : 'esta computadora';
  const fix = esWeb ? 'Corrígela en la configuración de fecha y hora del equipo.' : FIX_IN_WINDOWS;
  const zoneHint = ` Si la hora que ves ya es la correcta, revisa también la zona horaria${esWeb ? '' : ' en esa misma pantalla'}.`;
  return {
    titulo: `La hora de ${who} va ${describeSkew(skew)} ${skew > 0 ? 'adelantada' : 'atrasada'}`,
    detalle: `Las ventas y la caja toman esa hora. ${fix}${looksLikeTimeZoneError(skew) ? zoneHint : ''}`,
  };
}

/**
 * Gives a notice whatever the time is: the caller decides that the date is wrong. The time passed
 * in must come from this computer's own clock, since the text names the date it shows.
 */
export function wrongDateNotice(now: number): ClockNotice {
  return {
    titulo: 'La fecha de esta computadora está mal',
    detalle: `Marca el ${formatInZone(now, { dateStyle: 'long' })}. Con esa fecha no se puede comprobar la conexión segura con el servidor y el desk no sincroniza: no es el internet ni el servidor. Las ventas y la caja toman esa fecha. ${FIX_IN_WINDOWS}`,
  };
}
