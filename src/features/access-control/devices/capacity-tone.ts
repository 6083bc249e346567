/** How full a terminal's person list is, and what that means for its members. */
import { formatCount } from '@/common/text/counts';
import type { DeviceWithBranch } from '@main/bridge/types/terminals.types';

export type CapacityFigures = Pick<
  DeviceWithBranch,
  'maxPersons' | 'currentPersons' | 'maxFingerprints' | 'currentFingerprints' | 'capacityCheckedAt'
>;

export interface CapacityTone {
  /**
   * Decides which case applies; `porcentaje` alone cannot, since it is 0 for an unread terminal as
   * well as for an empty one.
   */
  tono: 'sin-leer' | 'ok' | 'casi-lleno' | 'lleno';
  porcentaje: number;
  etiqueta: string;
  explicacion: string;
}

/** From this share on, the main process starts to remove expired members. */
const NEARLY_FULL = 0.9;

const UNREAD: CapacityTone = {
  tono: 'sin-leer',
  porcentaje: 0,
  etiqueta: 'Sin leer',
  explicacion:
    'Todavía no se ha leído cuánta gente tiene el terminal. Se lee sola cada 15 minutos mientras responde, o con «Actualizar».',
};

export const shareText = (current: number, max: number) => `${formatCount(current)} / ${formatCount(max)}`;

/**
 * Compares the raw counts, from the fullest case down, as a full terminal also meets the "nearly
 * full" condition.
 */
export function capacityTone(figures: CapacityFigures, retentionDays: number): CapacityTone {
  const { maxPersons, currentPersons, capacityCheckedAt } = figures;
  // Written as `!(maxPersons > 0)` so that NaN is caught along with zero and negatives, before the
  // division.
  if (!capacityCheckedAt || !(maxPersons > 0)) return UNREAD;
  // Rounding can reach 100 early: 2995 of 3000 is 99.83, shown as 100, while the tone is still
  // "casi-lleno". The cap holds back a count above the maximum.
  const porcentaje = Math.min(100, Math.round((currentPersons / maxPersons) * 100));
  const etiqueta = shareText(currentPersons, maxPersons);
  const as = (tono: CapacityTone['tono'], explicacion: string) => ({ tono, porcentaje, etiqueta, explicacion });

  if (currentPersons >= maxPersons)
    return as(
      'lleno',
      `El terminal está lleno. Al dar de alta a un socio se saca primero a quien lleva más de ${retentionDays} días vencido; si no hay nadie así, el socio queda sin registrar y recepción lo ve en el aviso de «terminal lleno».`,
    );
  // Rounded up to a whole person: for a maximum of 15 the limit is 13.5, so 14 is nearly full and
  // 13 is not.
  if (currentPersons >= Math.ceil(maxPersons * NEARLY_FULL))
    return as(
      'casi-lleno',
      `Casi lleno. Cada 15 minutos se saca del terminal a los socios que llevan más de ${retentionDays} días vencidos, del más antiguo al más reciente, para dejar sitio. Quien regrese después registra su huella de nuevo.`,
    );
  return as('ok', `Personas dadas de alta en el terminal: ${etiqueta}.`);
}
