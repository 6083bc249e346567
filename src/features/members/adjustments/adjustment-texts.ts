/** The words that all screens of adjustments share. */
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import {
  type AdjustmentApplyResult,
  type AdjustmentSkipReason,
  GRANT_REASONS,
  type GrantReason,
  type SkipCounts,
} from '@/common/rules/membership/adjustments';
import { labelOf } from '@/common/text/codes';
import { countOf, formatCount } from '@/common/text/counts';

export const ADJUSTMENT_REASON_LABELS: Record<GrantReason | 'PENALTY', string> = {
  MAINTENANCE_CLOSURE: 'Cierre por mantenimiento',
  MEDICAL: 'Motivo médico o accidente',
  COURTESY: 'Cortesía',
  BIRTHDAY: 'Cumpleaños',
  OTHER: 'Otro',
  PENALTY: 'Sanción por reglamento',
};

export const ADJUSTMENT_REASON_OPTIONS = GRANT_REASONS.map((value) => ({
  value,
  label: ADJUSTMENT_REASON_LABELS[value],
}));

/** Each follows a count of members who were left out. */
export const SKIP_REASON_TEXTS: Record<AdjustmentSkipReason, string> = {
  FROZEN: 'con la membresía congelada',
  NO_HISTORY: 'sin historial de membresía',
  NO_ELIGIBLE_ROW: 'sin una membresía vigente a la que sumarle días',
  ALREADY_ADJUSTED: 'que ya recibieron días por este mismo motivo',
  NOT_IN_GYM: 'que no pertenecen a este gimnasio',
};

/** The reasons that left somebody out, in the order given. */
export const skipsOf = (counts: SkipCounts) =>
  (Object.entries(counts) as [AdjustmentSkipReason, number][])
    .filter(([, count]) => count > 0)
    .map(([reason, count]) => ({ reason, count, phrase: labelOf(SKIP_REASON_TEXTS, reason) }));

export const daysText = (days: number) => countOf(days, 'día', 'días');
export const membersText = (members: number) => countOf(members, 'socio', 'socios');

/** "+3 días · Cortesía", "−5 días · Sanción por reglamento". */
export function adjustmentTitle({ days, reasonCode }: { days: number; reasonCode: string | null }): string {
  const labels: Record<string, string | undefined> = ADJUSTMENT_REASON_LABELS;
  return `${days < 0 ? '−' : '+'}${daysText(Math.abs(days))} · ${labels[reasonCode || 'OTHER'] ?? 'Ajuste'}`;
}

/** The day that the text names, whatever time follows it. */
export function dayText(stored: string | null): string {
  const day = calendarDay(stored);
  return day ? formatDayShort(day) : '—';
}

/**
 * The days count from the former end: whoever lapsed in a long closure may get them all and still be expired. Null when
 * nobody is.
 */
export function stillExpiredText(served: AdjustmentApplyResult['applied'], today: DayString): string | null {
  const expired = served.filter(({ newExpirationDate }) => (calendarDay(newExpirationDate) ?? today) < today).length;
  return expired === 0
    ? null
    : countOf(
        expired,
        'socio sigue con la membresía vencida, porque su fecha nueva ya pasó: no podrá entrar hasta que renueve.',
        'socios siguen con la membresía vencida, porque su fecha nueva ya pasó: no podrán entrar hasta que renueven.',
      );
}

export interface ClosureDates {
  closureStartDate: string | null;
  closureEndDate: string | null;
}

export const closureText = ({ closureStartDate: start, closureEndDate: end }: ClosureDates) =>
  start && end ? `Cerrado del ${dayText(start)} al ${dayText(end)}` : null;

export function suppressedNoticesText(suppressed: number, applied: number): string {
  const who = suppressed >= applied ? 'No se avisó a ningún socio' : `No se avisó a ${formatCount(suppressed)} socios`;
  return `${who}: son demasiados para el aviso automático. Verán su fecha nueva la próxima vez que abran su app.`;
}
