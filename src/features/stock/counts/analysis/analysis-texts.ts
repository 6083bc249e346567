/** How the analysis of a difference reads, on its page and in its spreadsheet. */
import type { HarmlessReason, ReconciliationFlag } from './reconcile-difference';
import type { ExposureReason, ShiftExposure } from './shifts/exposure';
import type { ShiftPreconditions } from './shifts/load-shift-timeline';
import type { Corroboration } from './shifts/shift-timeline';

/**
 * Holds the Spanish texts for what the analysis concludes, keyed by the codes that the calculation
 * returns, and formats its names, shares and hours. Page and spreadsheet take their words from
 * here, so both say the same. The tables typed as full records don't compile when a code lacks its
 * text; the table of notices is partial, so a lookup there can give undefined. The wording is
 * careful throughout: it says whom to ask, not who did it.
 */
const EXPLAINED = 'Todo lo que se movió está explicado por ventas y ajustes registrados.';
/**
 * Used below as a shorthand property, so its name is also the key of the reason. Renaming it would
 * break both tables.
 */
const IMMATERIAL = 'La diferencia es demasiado pequeña como para abrir un seguimiento sobre alguien.';

/**
 * Reasons that end the analysis without looking at people.
 */
export const ANALYSIS_REASON_TEXTS: Record<HarmlessReason, string> = {
  SURPLUS_NOT_ATTRIBUTED: 'Sobra en vez de faltar, así que no hay nada que investigar sobre una salida.',
  NO_UNEXPLAINED_LOSS: EXPLAINED,
  IMMATERIAL,
};

/**
 * `warning` is for what may need action or can distort the result, `info` for a limit that the
 * reader should know about.
 */
interface AnalysisNotice {
  tone: 'info' | 'warning';
  text: string;
}

/**
 * Several flags can hold for one analysis, so each text has to make sense alone and beside others.
 */
export const ANALYSIS_NOTICES: Partial<Record<ReconciliationFlag, AnalysisNotice>> = {
  KARDEX_INCOMPLETE: {
    tone: 'warning',
    text: 'Hay ventas de este producto que no dejaron movimiento de inventario. La mercancía salió y el sistema no lo registró: revisa que las ventas estén guardando la sucursal.',
  },
  SALES_PENDING_UPLOAD: {
    tone: 'info',
    text: 'Hay ventas de este producto todavía sin enviar desde alguna terminal. Es normal cuando se cobró sin conexión; el cálculo se afina solo al reconectar.',
  },
  LATE_SYNCED_SALES: {
    tone: 'warning',
    text: 'Llegaron ventas con fecha dentro de la ventana después de que se cerró el conteo. La ventana todavía puede moverse.',
  },
  PRE_ANCHOR_SALES: {
    tone: 'info',
    text: 'Puede haber ventas cobradas antes del conteo con el que se compara y subidas después: ese conteo ya las tenía fuera del anaquel. Se descontaron sólo de lo que sobraba (renglón «Cobradas antes del conteo de referencia»); nunca se descuentan de un faltante.',
  },
  SALES_NOT_VERIFIABLE: {
    tone: 'info',
    text: 'Este equipo no tiene acceso al historial de ventas, así que no se pudo comprobar si alguna venta quedó sin registrar en el inventario.',
  },
  BRANCHLESS_SALES_AMBIGUOUS: {
    tone: 'info',
    text: 'El gimnasio lleva el stock junto para todas sus sucursales, así que no se puede comparar contra lo que mostraba el sistema en una sola.',
  },
  NO_UNIT_COST: {
    tone: 'info',
    text: 'Este producto no tiene costo registrado, así que la diferencia no se puede valorar en dinero.',
  },
  COST_HIDDEN: {
    tone: 'info',
    text: 'No tienes permiso para ver costos, así que la diferencia no se valora en dinero aquí.',
  },
  SURPLUS: {
    tone: 'warning',
    text: 'Sobran piezas. No se atribuye a nadie: un sobrante es una compra no registrada o una venta duplicada, no una salida.',
  },
};

/**
 * Only `EXPOSURE_ONLY` suggests an order of people; the other two headings say that there is none.
 */
export const EXPOSURE_HEADINGS: Record<ShiftExposure['signal'], string> = {
  NONE: 'No hay señal suficiente',
  TIED: 'Sin diferencias claras entre las personas',
  EXPOSURE_ONLY: 'A quién preguntar primero',
};

/**
 * Covers two sources with one lookup: why the shifts couldn't be rebuilt, and why no order of
 * people came out of them. `NonNullable` drops the null that stands for no failure, which needs no
 * text.
 */
export const SHIFT_TEXTS: Record<ExposureReason | NonNullable<ShiftPreconditions['failure']>, string> = {
  REPLICA_SCOPE:
    'Este equipo no tiene acceso al historial de caja, así que no se pueden reconstruir los turnos de la ventana. Hace falta permiso sobre el corte de caja.',
  REPLICA_HORIZON:
    'El historial de caja de este equipo no llega tan atrás como la ventana. Lo que se vería sería solo una parte, y daría una idea equivocada.',
  SURPLUS_NOT_ATTRIBUTED:
    'Sobra en vez de faltar. Un sobrante es una compra no registrada o una venta duplicada, no una salida.',
  NO_UNEXPLAINED_LOSS: EXPLAINED,
  IMMATERIAL,
  NO_SHIFT_DATA:
    'En este periodo no se abrió caja ningún día, así que no hay turnos que revisar. El faltante es real; lo que falta es el registro de quién estuvo.',
  LOW_COVERAGE:
    'Buena parte de la ventana no dejó ningún rastro, ni de caja ni de accesos. Ordenar por exposición mediría quién abre la caja, no quién estuvo.',
  NO_PEOPLE: 'No se pudo identificar a nadie en los turnos de la ventana.',
  LATE_SYNCED_SALES:
    'Llegaron ventas con fecha dentro de la ventana después de cerrarla, así que el cálculo todavía puede moverse.',
  WEAK_SEPARATION:
    'Las personas con más tiempo dentro de la ventana están demasiado cerca entre sí como para ordenarlas. La lista va en orden alfabético.',
};

/**
 * Short forms for a table cell. The hints below explain the same codes at length, so a new code
 * needs an entry in both.
 */
export const CORROBORATION_LABELS: Record<Corroboration, string> = {
  SOLO_OPENER: 'Solo caja',
  HANDOVER: 'Relevo',
  OFF_HOURS_PRESENCE: 'Caja cerrada',
  ATTENDANCE: 'Checador',
};

export const CORROBORATION_HINTS: Record<Corroboration, string> = {
  SOLO_OPENER: 'Consta que abrió la caja; nadie más lo confirma. Es lo normal si el equipo no usa checador.',
  HANDOVER: 'El turno se partió porque otra persona atendió las ventas.',
  OFF_HOURS_PRESENCE: 'Registró acceso con la caja cerrada. Puede tener una explicación normal.',
  ATTENDANCE: 'Además hay entrada registrada: es la confirmación más fuerte.',
};

/**
 * For example, somebody alone at the drawer for 32 of the 40 hours with anybody recorded has 80%.
 * Time with nobody recorded isn't part of the 40.
 */
export const EXPOSURE_DEFINITION =
  'Exposición = qué parte del tiempo en que hubo alguien registrado ocurrió durante ese tramo, repartida entre las personas presentes en cada momento. No es la probabilidad de que haya sido esa persona.';

/** The row for the time in which nobody was recorded. */
export const NOBODY = { name: 'Sin rastro de nadie', exposure: 'sin repartir' };

/**
 * Only null is replaced; an empty name stays empty.
 */
export const nameOf = ({ userName }: { userName: string | null }): string => userName ?? 'Sin nombre';

/** A percentage only where people can be told apart: elsewhere it would look more exact than it is. */
export function exposureText(share: number, hasSeparation: boolean): string {
  // Each share is rounded on its own, so a column needn't add up to 100: three equal shares read
  // 33% each.
  if (hasSeparation) return `${Math.round(share * 100)}%`;
  // Both limits belong to the higher word: 0.5 is "alta", 0.2 is "media" and 0.19 is "baja".
  if (share >= 0.5) return 'alta';
  return share >= 0.2 ? 'media' : 'baja';
}

/** "2 h", "2.5 h", "40 min". */
export function hoursText(hours: number): string {
  // Half an hour reads "30 min", and zero reads "0 min".
  if (hours < 1) return `${Math.round(hours * 60)} min`;
  // Whole hours have no decimal. Others are rounded to one, so 2.04 reads "2.0 h".
  return `${Number.isInteger(hours) ? hours : hours.toFixed(1)} h`;
}
