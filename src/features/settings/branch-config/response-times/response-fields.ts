/** A response time as it is typed, a number and its unit, and the check of all six. */
import {
  type BranchResponseLimits,
  PRIORIDADES_DE_ORDEN,
  type PrioridadDeOrden,
  type UmbralesDeRespuesta,
} from '@/common/rules/orders/priority';
import { MAX_RESPONSE_MINUTES } from '@/common/rules/settings/branch-limits';

/**
 * Times are compared and stored in minutes, whatever unit they were typed in.
 */
const RESPONSE_TIME_UNIT_MINUTES = { min: 1, h: 60, d: 1440 };
/**
 * Must have the same keys as the table above: the select offers these, and the conversion looks
 * them up there.
 */
export const RESPONSE_TIME_UNIT_LABELS = { min: 'minutos', h: 'horas', d: 'días' };

export interface ResponseField {
  /**
   * Kept as text, so that an empty field or "1.5" can be held and marked with an error.
   */
  valor: string;
  unidad: keyof typeof RESPONSE_TIME_UNIT_MINUTES;
}

export type ResponseLevel = 'ambar' | 'rojo';
export type PriorityFields = Record<ResponseLevel, ResponseField>;
export type ResponseFields = Record<PrioridadDeOrden, PriorityFields>;
export type PriorityErrors = Record<ResponseLevel, string | undefined>;

/**
 * The priorities are written out so that the compiler asks for a new one here as soon as the type
 * gains it.
 */
const byPriority = <Value>(valueOf: (priority: PrioridadDeOrden) => Value): Record<PrioridadDeOrden, Value> => ({
  HIGH: valueOf('HIGH'),
  NORMAL: valueOf('NORMAL'),
  LOW: valueOf('LOW'),
});

/** In the largest unit that holds the minutes whole. */
function minutesToResponseField(minutes: number): ResponseField {
  // Zero divides evenly by every unit and would come out as 0 days; the first condition leaves it
  // in minutes.
  const fits = (unit: ResponseField['unidad']) => minutes > 0 && minutes % RESPONSE_TIME_UNIT_MINUTES[unit] === 0;
  // Days are tried before hours: 1440 gives 1 d, 1500 gives 25 h, and 90 fits neither and stays in
  // minutes.
  const unidad = (['d', 'h'] as const).find(fits) ?? 'min';
  return { valor: String(minutes / RESPONSE_TIME_UNIT_MINUTES[unidad]), unidad };
}

export const responseFieldsOf = (limits: UmbralesDeRespuesta): ResponseFields =>
  byPriority((priority) => ({
    ambar: minutesToResponseField(limits[priority].warningMinutes),
    rojo: minutesToResponseField(limits[priority].criticalMinutes),
  }));

/** Null unless the text is a whole number above zero. */
function responseFieldMinutes({ valor, unidad }: ResponseField): number | null {
  // The pattern is needed because `Number` alone would accept "1.5" or "1e3". Spaces around the
  // digits are allowed, since `Number` ignores them too, and "0" passes the pattern but fails the
  // second test.
  const isValid = /^\d+$/.test(valor.trim()) && Number(valor) > 0;
  return isValid ? Number(valor) * RESPONSE_TIME_UNIT_MINUTES[unidad] : null;
}

function errorOf(minutes: number | null): string | undefined {
  if (minutes === null) return 'Escribe un número entero mayor que cero.';
  // The maximum itself is allowed: 720 h passes and 721 h does not.
  return minutes > MAX_RESPONSE_MINUTES ? 'Máximo 30 días.' : undefined;
}

function errorsOf({ ambar, rojo }: PriorityFields): PriorityErrors {
  const [warning, critical] = [responseFieldMinutes(ambar), responseFieldMinutes(rojo)];
  // Compared in minutes, so 2 h against 120 min counts as equal, and equal is too early. If either
  // text is not a valid number there is nothing to compare, and only that field's own error shows.
  const isEarly = warning !== null && critical !== null && critical <= warning;
  // The order error goes on red, and only when red has no error of its own.
  return {
    ambar: errorOf(warning),
    rojo: errorOf(critical) ?? (isEarly ? 'Tiene que llegar después del ámbar.' : undefined),
  };
}

/** `values` is null while any field has an error. */
export function validateResponseTimes(fields: ResponseFields) {
  // All priorities are checked before deciding, so every wrong field is marked at once and not
  // just the first.
  const errors = byPriority((priority) => errorsOf(fields[priority]));
  if (PRIORIDADES_DE_ORDEN.some((priority) => errors[priority].ambar ?? errors[priority].rojo))
    return { errors, values: null };
  // The `!` holds because a null from `responseFieldMinutes` always gives an error, and with any
  // error the function has already returned.
  const values: UmbralesDeRespuesta = byPriority((priority) => ({
    warningMinutes: responseFieldMinutes(fields[priority].ambar)!,
    criticalMinutes: responseFieldMinutes(fields[priority].rojo)!,
  }));
  return { errors, values };
}

function responseFieldText(field: ResponseField): string {
  // Also a dash for a time above the maximum. The order of the two isn't looked at here, so amber
  // at 2 h and red at 1 h still reads "De 2 h a 1 h".
  if (errorOf(responseFieldMinutes(field))) return '—';
  // Drops leading zeros and spaces, so "02" shows as "2 h".
  const number = Number(field.valor);
  if (field.unidad !== 'd') return `${number} ${field.unidad}`;
  return number === 1 ? '1 día' : `${number} días`;
}

export function responsePreviewTexts({ ambar, rojo }: PriorityFields) {
  const [from, to] = [responseFieldText(ambar), responseFieldText(rojo)];
  return { ok: `Antes de ${from}`, warning: `De ${from} a ${to}`, critical: `Después de ${to}` };
}

/**
 * Flattens the three priorities into the six names that the request uses, with the values still in
 * minutes.
 */
export const toResponseTimesBody = ({ HIGH, NORMAL, LOW }: UmbralesDeRespuesta): BranchResponseLimits => ({
  responseHighWarningMinutes: HIGH.warningMinutes,
  responseHighCriticalMinutes: HIGH.criticalMinutes,
  responseNormalWarningMinutes: NORMAL.warningMinutes,
  responseNormalCriticalMinutes: NORMAL.criticalMinutes,
  responseLowWarningMinutes: LOW.warningMinutes,
  responseLowCriticalMinutes: LOW.criticalMinutes,
});
