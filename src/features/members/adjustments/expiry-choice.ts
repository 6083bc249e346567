/** What choosing a new expiration date for one member amounts to. */
import { addDaysToDay, type DayString, daysBetween, esDiaValido } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { MAX_ADJUSTMENT_DAYS } from '@/common/rules/membership/adjustments';

export type AdjustmentMode = 'grant' | 'deduct';

interface CurrentPeriod {
  expiration: DayString;
  start: DayString | null;
}

/**
 * Both ends are inclusive and match what judgeExpiry accepts, so a changed limit has to change in
 * both functions.
 */
export function expiryBounds(mode: AdjustmentMode, { expiration, start }: CurrentPeriod) {
  if (mode === 'grant') return { min: addDaysToDay(expiration, 1), max: addDaysToDay(expiration, MAX_ADJUSTMENT_DAYS) };
  const earliest = addDaysToDay(expiration, -MAX_ADJUSTMENT_DAYS);
  // Day strings put the year first, so comparing text compares dates. A null start leaves the
  // yearly limit alone.
  return { min: start && start > earliest ? start : earliest, max: addDaysToDay(expiration, -1) };
}

export interface ExpiryChoice {
  /** A positive count in either mode; null while the date is missing or wrong. */
  days: number | null;
  error?: string;
  leavesLapsed: boolean;
}

export function judgeExpiry(
  mode: AdjustmentMode,
  chosen: string,
  { expiration, start }: CurrentPeriod,
  today: DayString,
): ExpiryChoice {
  const wrong = (error?: string) => ({ days: null, error, leavesLapsed: false });
  // An empty or half-typed date isn't called a mistake: days is null and there is no message. The
  // day arithmetic below needs a valid date.
  if (!esDiaValido(chosen)) return wrong();
  const isDeduction = mode === 'deduct';
  // The operands swap so that the right direction is positive: from 2025-03-10 to 2025-03-05 a
  // deduction counts 5, while a grant counts -5 and fails the next check.
  const days = isDeduction ? daysBetween(chosen, expiration) : daysBetween(expiration, chosen);
  if (days < 1)
    return wrong(
      isDeduction
        ? 'Elige una fecha anterior al vencimiento actual.'
        : 'Elige una fecha posterior al vencimiento actual.',
    );
  if (days > MAX_ADJUSTMENT_DAYS) return wrong(`Como máximo ${MAX_ADJUSTMENT_DAYS} días por ajuste.`);
  if (isDeduction && start && chosen < start)
    return wrong(`No puede quedar antes del inicio del periodo que se ajusta (${formatDayShort(start)}).`);
  // A deduction that ends today doesn't count as lapsed. A grant never sets the flag, even if its
  // new date is still past.
  return { days, leavesLapsed: isDeduction && chosen < today };
}
