/** What the dialogs that give days ask for. It lives as long as one opening of its dialog. */
import { useState } from 'react';
import { type DayString, daysBetween, esDiaValido } from '@/common/days/calendar-days';
import { hasShortYear } from '@/common/days/short-years';
import { type AdjustmentRequest, type GrantReason, MAX_ADJUSTMENT_DAYS } from '@/common/rules/membership/adjustments';

export interface DayAdjustmentValues {
  reasonCode: GrantReason;
  reasonNote: string;
  occasionTagManual: string;
  closureStartDate: string;
  closureEndDate: string;
  /** As typed. */
  days: string;
  includeLapsed: boolean;
}

/**
 * `areDaysTyped` records whether the user has set the count, which ends the automatic one.
 */
type FormState = DayAdjustmentValues & { areDaysTyped: boolean };

const OPENING_STATE: FormState = {
  reasonCode: 'MAINTENANCE_CLOSURE',
  reasonNote: '',
  occasionTagManual: '',
  closureStartDate: '',
  closureEndDate: '',
  days: '1',
  includeLapsed: false,
  areDaysTyped: false,
};

/** Both days included. */
const closureDayCount = (start: DayString, end: DayString) => daysBetween(start, end) + 1;

/**
 * A date with a short year can be valid while its year is still being typed, so it doesn't count
 * as a whole day yet.
 */
const isWholeDay = (day: string) => esDiaValido(day) && !hasShortYear(day);

const hasBothDates = (values: DayAdjustmentValues) =>
  isWholeDay(values.closureStartDate) && isWholeDay(values.closureEndDate);

/**
 * Applies a change and keeps the dependent fields in step. A closure from 2025-03-10 to 2025-03-12
 * sets `days` to "3", unless the user has typed a count.
 */
function changed(before: FormState, change: Partial<DayAdjustmentValues>): FormState {
  // The check is for the key and not for a new value, so typing the same number counts too. Once
  // true, it stays true for the life of the form.
  const state = { ...before, ...change, areDaysTyped: before.areDaysTyped || 'days' in change };
  // Lapsed members can be included only with a closure. Clearing one date drops the choice, so it
  // can't be sent unseen or come back by itself with the next date.
  if (!hasBothDates(state)) return { ...state, includeLapsed: false };
  const closed = closureDayCount(state.closureStartDate, state.closureEndDate);
  // An end before the start gives less than 1, and the last count stays until the dates are in
  // order.
  return state.areDaysTyped || closed < 1 ? state : { ...state, days: String(closed) };
}

export const INVALID_PERIOD = 'Revisa el periodo';
export const INVALID_DAYS = `Entre 1 y ${MAX_ADJUSTMENT_DAYS} días`;

/** Without `occasionOf`, the user may type the occasion. */
export function useDayAdjustmentForm(
  operationId: string,
  occasionOf?: (gift: { reason: GrantReason; hasClosure: boolean }) => string | undefined,
) {
  const [values, setValues] = useState(OPENING_STATE);
  const { reasonCode, closureStartDate, closureEndDate, includeLapsed } = values;
  const hasClosure = hasBothDates(values);
  // Empty text becomes 0 and letters become NaN. `areDaysInvalid` rejects both, as it does 1.5.
  const days = Number(values.days);
  const occasionTag = occasionOf ? occasionOf({ reason: reasonCode, hasClosure }) : values.occasionTagManual.trim();
  const reasonNote = values.reasonNote.trim();

  // An empty date passes, so a period with one date missing is reported as such, while a malformed
  // date is left to its own field.
  const isTyped = [closureStartDate, closureEndDate].every((day) => day === '' || isWholeDay(day));
  // The dates are compared as text, which follows the calendar for days written like 2025-03-15.
  // The same day twice is a valid closure of one day. Without two whole dates, anything filled in
  // makes the period invalid.
  const periodoInvalido = hasClosure ? closureStartDate > closureEndDate : Boolean(closureStartDate || closureEndDate);
  const areDaysInvalid = !Number.isInteger(days) || days < 1 || days > MAX_ADJUSTMENT_DAYS;
  /** Without whom it is for. */
  const request: AdjustmentRequest = {
    operationId,
    days,
    reasonCode,
    ...(occasionTag && { occasionTag }),
    ...(reasonNote && { reasonNote }),
    ...(hasClosure && { closureStartDate, closureEndDate }),
    ...(includeLapsed && { includeLapsed }),
  };
  return {
    values,
    // The update works on the latest state, so two changes before the next render both count.
    change: (change: Partial<DayAdjustmentValues>) => setValues((before) => changed(before, change)),
    hasClosure,
    periodoInvalido,
    /** A day that is wrong by itself says so in its own field. */
    showsInvalidPeriod: periodoInvalido && isTyped,
    areDaysInvalid,
    /** Why it can't be sent as it is. */
    fault:
      (periodoInvalido && 'Indica las dos fechas del cierre, en orden, o ninguna.') ||
      (areDaysInvalid && 'Revisa los días a sumar.'),
    request,
  };
}

export type DayAdjustmentForm = ReturnType<typeof useDayAdjustmentForm>;
