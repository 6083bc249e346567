/** The ten fields that four tabs share: how they show a branch's settings, and what is sent of them. */
import { type Cents, fromCents, toCents } from '@/common/money/cents';
import {
  MAX_CARD_COMMISSION_RATE,
  MAX_EXPIRATION_WARNING_DAYS,
  MAX_OCCUPANCY_LIMIT,
  MAX_VISIT_CREDITS,
} from '@/common/rules/settings/branch-limits';
import { MAINTENANCE_THRESHOLDS } from '@/common/rules/settings/maintenance-thresholds';
import type { BranchFeeConfig } from '@/features/settings/branches/public/branches';
import { branches } from '@main/powersync/tables/gym.tables';

export type AmountField = 'inscriptionAmount' | 'annualMaintenanceAmount' | 'visitPrice';
/**
 * Whatever BranchFeeConfig gains becomes a text field here, and feeFieldsOf will not compile until
 * it fills it. loyaltyGracePeriodDays is left out, so this form neither shows nor sends it.
 */
export type TextField = Exclude<keyof BranchFeeConfig, AmountField | 'loyaltyGracePeriodDays'>;

/**
 * Amounts are held in cents, or null when there is none. The rest stays exactly as typed, so a
 * half-written or wrong value remains visible until it is parsed.
 */
export type FeeFields = Record<AmountField, Cents | null> & Record<TextField, string>;

/**
 * Used when the branch has no thresholds of its own.
 */
const { CRITICAL, WARNING } = MAINTENANCE_THRESHOLDS.STATUS_THRESHOLDS;

/**
 * Taken from the table's own columns, so the form shows the defaults declared there and not a
 * second copy of them.
 */
const { columns: defaults } = branches;

/** Without the branch's row, the defaults. */
export const feeFieldsOf = (stored: BranchFeeConfig | null): FeeFields => ({
  inscriptionAmount: toCents(stored?.inscriptionAmount ?? 0),
  annualMaintenanceAmount: toCents(stored?.annualMaintenanceAmount ?? 0),
  visitPrice: toCents(stored?.visitPrice ?? 0),
  expirationWarningDays: String(stored?.expirationWarningDays ?? defaults.expiration_warning_days.default),
  cardCommissionRate: String(stored?.cardCommissionRate ?? defaults.card_commission_rate.default),
  visitCreditsPerPurchase: String(stored?.visitCreditsPerPurchase ?? defaults.visit_credits_per_purchase.default),
  maintenanceCriticalDays: String(stored?.maintenanceCriticalDays ?? CRITICAL),
  maintenanceWarningDays: String(stored?.maintenanceWarningDays ?? WARNING),
  maxOccupancy: String(stored?.maxOccupancy ?? ''),
  topupCommissionRate: String(stored?.topupCommissionRate ?? ''),
});

/** False for NaN. */
const isBetween = (number: number, lowest: number, highest = Infinity) => number >= lowest && number <= highest;

/**
 * Number turns a blank text into 0, so blanks are sorted out first. " 7 " gives 7; "", "2.5" and
 * "abc" give NaN, which every range check refuses.
 */
const wholeNumberOf = (text: string) => (text.trim() && Number.isSafeInteger(Number(text)) ? Number(text) : NaN);

const NOT_DAYS = 'Escribe un número entero de días (0 o más).';

/**
 * Reports on the two fields separately, so each can show its own error, and gives the values only
 * when both are right. "7" and "15" give both numbers; "7" and "7" give an error on the warning,
 * because the two may not be equal.
 */
export function validateMaintenanceThresholds(urgentText: string, warningText: string) {
  const [urgente, aviso] = [wholeNumberOf(urgentText), wholeNumberOf(warningText)];
  const errores: { urgente?: string; aviso?: string } = {};
  if (!isBetween(urgente, 0)) errores.urgente = NOT_DAYS;
  // With an unreadable urgency the comparison below is against NaN and therefore false, so a valid
  // warning is not blamed for the other field.
  if (!isBetween(aviso, 0)) errores.aviso = NOT_DAYS;
  else if (aviso <= urgente)
    errores.aviso = `El aviso anticipado debe ser mayor que los días de urgencia (${urgente}).`;
  return { errores, valores: errores.urgente || errores.aviso ? null : { urgente, aviso } };
}

/**
 * Exactly one side is filled. The optional error on the good side lets a caller read error without
 * first testing cuerpo, as CapacityTab does.
 */
type Parsed<Body> = { cuerpo: Body; error?: undefined } | { cuerpo: null; error: string };

const refused = (error: string) => ({ cuerpo: null, error });

export function parseMaxOccupancy(text: string): Parsed<{ maxOccupancy: number | null }> {
  // Null and NaN must stay apart: a blank is a valid "not configured", while text that is no whole
  // number is refused.
  const maxOccupancy = text.trim() ? wholeNumberOf(text) : null;
  // The lowest accepted number is 1, so "0" is refused; only a blank clears the setting.
  if (maxOccupancy === null || isBetween(maxOccupancy, 1, MAX_OCCUPANCY_LIMIT)) return { cuerpo: { maxOccupancy } };
  return refused(`Escribe un número entero de personas, entre 1 y ${MAX_OCCUPANCY_LIMIT}, o déjalo vacío.`);
}

export function parseTopupCommissionRate(text: string): Parsed<{ topupCommissionRate: number | null }> {
  const typed = text.trim();
  // A blank means that top-ups are not sold, which is not the same as a rate of 0.
  if (!typed) return { cuerpo: { topupCommissionRate: null } };
  // The pattern admits plain digits with a decimal point, so "4,5", "-1" and "1e2" fail although
  // Number would read the last as 100. "100.5" fits the pattern and fails the limit.
  if (/^\d+(\.\d+)?$/.test(typed) && Number(typed) <= 100) return { cuerpo: { topupCommissionRate: Number(typed) } };
  return refused('Escribe un porcentaje entre 0 y 100, o déjalo vacío si no vendes recargas.');
}

/** The body of a save, or the first thing that is wrong, in whichever tab. */
export function parseFeeFields(fields: FeeFields, stored: BranchFeeConfig): Parsed<Partial<BranchFeeConfig>> {
  // An amount left blank becomes NaN and is refused below, instead of being saved as 0.
  const pesosOf = (cents: Cents | null) => (cents === null ? NaN : fromCents(cents));
  // Day and entry counts are cut to whole numbers before their ranges are checked, so "0.9" days
  // counts as 0 and is refused, and "30.9" counts as 30. A blank parses to NaN.
  const fees = {
    inscriptionAmount: pesosOf(fields.inscriptionAmount),
    annualMaintenanceAmount: pesosOf(fields.annualMaintenanceAmount),
    expirationWarningDays: Math.trunc(Number.parseFloat(fields.expirationWarningDays)),
    cardCommissionRate: Number.parseFloat(fields.cardCommissionRate),
    visitPrice: pesosOf(fields.visitPrice),
    visitCreditsPerPurchase: Math.trunc(Number.parseFloat(fields.visitCreditsPerPurchase)),
  };
  // The checks run in this order and the first failure is returned, so with several faults the
  // user meets them one save at a time.
  if (!isBetween(fees.inscriptionAmount, 0)) return refused('Monto de inscripción inválido');
  if (!isBetween(fees.annualMaintenanceAmount, 0)) return refused('Monto de mantenimiento anual inválido');
  if (!isBetween(fees.expirationWarningDays, 1, MAX_EXPIRATION_WARNING_DAYS))
    return refused(`Los días de aviso deben estar entre 1 y ${MAX_EXPIRATION_WARNING_DAYS}`);
  if (!isBetween(fees.cardCommissionRate, 0, MAX_CARD_COMMISSION_RATE))
    return refused(`La comisión de tarjeta debe estar entre 0% y ${MAX_CARD_COMMISSION_RATE}%`);
  if (!isBetween(fees.visitPrice, 0)) return refused('El precio de visita no puede ser negativo');
  if (!isBetween(fees.visitCreditsPerPurchase, 1, MAX_VISIT_CREDITS))
    return refused(`Las entradas por visita deben estar entre 1 y ${MAX_VISIT_CREDITS}`);

  const days = validateMaintenanceThresholds(fields.maintenanceCriticalDays, fields.maintenanceWarningDays);
  // The assertion holds because valores is null only when at least one of the two errors is set.
  // The error of the warning goes first.
  if (!days.valores) return refused((days.errores.aviso ?? days.errores.urgente)!);
  const occupancy = parseMaxOccupancy(fields.maxOccupancy);
  // Returned as it is, since its text already speaks of people. The top-up text names no field, so
  // it gets a prefix: the user may be saving from another tab.
  if (!occupancy.cuerpo) return occupancy;
  const topup = parseTopupCommissionRate(fields.topupCommissionRate);
  if (!topup.cuerpo) return refused(`Comisión por recargas: ${topup.error}`);

  // The top-up rate is sent only if it differs from the stored one: with 4 stored, "4" is left out
  // and a blank sends null. Spreading false adds nothing to the body.
  return {
    cuerpo: {
      ...fees,
      maintenanceCriticalDays: days.valores.urgente,
      maintenanceWarningDays: days.valores.aviso,
      ...occupancy.cuerpo,
      ...(topup.cuerpo.topupCommissionRate !== stored.topupCommissionRate && topup.cuerpo),
    },
  };
}
