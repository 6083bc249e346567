/** The two rows of a wage paid from the drawer, and what the server would refuse of them. */
import { esDiaValido, type DayString } from '@/common/days/calendar-days';
import { type Cents, fromCents, type Pesos } from '@/common/money/cents';
import { sentBytes } from '@/common/rules/net/request-size';
import type { PayoutAdjustmentEntry } from '@/common/rules/payroll/day-adjustments';
import {
  fitsTextLength,
  WAGE_PAYOUT_MAX_AMOUNT_CENTS,
  WAGE_PAYOUT_MAX_BODY_BYTES,
  WAGE_PAYOUT_MAX_HOURLY_RATE,
  WAGE_PAYOUT_MAX_JSON_LENGTH,
  WAGE_PAYOUT_MAX_TEXT_LENGTH,
  wagePayoutConcept,
} from '@/common/rules/payroll/wage-rules';
import type { FrozenSchedule, PayoutDayBasisEntry, PayRules } from '@/common/rules/payroll/wage-suggestion';

/**
 * Amounts are whole cents here and become pesos only in the rows. The writer refuses fractions of
 * a cent, amounts that are not above zero, and more cash than the agreed total.
 */
export interface WagePaymentInput {
  /** The open session that the cash leaves. */
  sessionId: string | null;
  employeeId: string;
  /**
   * Goes only into the reason of the cash movement; the payout row identifies the employee by id.
   */
  employeeName: string;
  periodStart: DayString;
  periodEnd: DayString;
  /** What was agreed, corrections of earlier days included. */
  totalCents: Cents;
  /** What leaves this drawer. */
  cashCents: Cents;
  /** By attendance, without corrections. */
  suggestedCents: Cents | null;
  hourlyRate: Pesos | null;
  /**
   * When null, the schedules are not stored either, since both go into the same text.
   */
  payRules: PayRules | null;
  horarios: readonly FrozenSchedule[];
  dayBasis: readonly PayoutDayBasisEntry[];
  adjustments: readonly PayoutAdjustmentEntry[];
  /**
   * Trimmed before it is stored; a text of spaces alone becomes null.
   */
  differenceReason: string | null;
  /** By default now. */
  paidAt?: string;
}

/** The server compares these texts, so the order of their properties is fixed. */
const payRulesJson = (rules: PayRules, schedules: readonly FrozenSchedule[]) =>
  JSON.stringify({
    holidayMultiplier: rules.holidayMultiplier,
    lateToleranceMinutes: rules.lateToleranceMinutes,
    minimumLateDeduction: rules.minimumLateDeduction,
    absentToleranceMinutes: rules.absentToleranceMinutes,
    horarios: schedules.map(({ dayOfWeek, startTime, endTime }) => ({ dayOfWeek, startTime, endTime })),
  });

/**
 * Both ids are made before either row exists, because each row refers to the other. The single
 * instant ahora keeps the timestamps of the two rows equal.
 */
interface PayoutIds {
  payoutId: string;
  cashTransactionId: string;
  gymId: string | null;
  ahora: string;
}

/**
 * Takes ids and time from the caller, so the same input gives the same rows. It converts but does
 * not validate: the caller rules out a null session first and passes the payout to
 * validateWagePayoutRow afterwards.
 */
export function buildWagePayoutRows(input: WagePaymentInput & { sessionId: string }, ids: PayoutIds) {
  const { sessionId, employeeId, employeeName, periodStart, periodEnd, suggestedCents, payRules, adjustments } = input;
  const { payoutId, cashTransactionId, gymId, ahora } = ids;
  const paidAt = input.paidAt ?? ahora;
  // Converted once and used in both rows, so the movement and the payout can't differ in what left
  // the drawer.
  const cashAmount = fromCents(input.cashCents);
  // Holds only the cash, not the agreed wage: with 150050 cents agreed and 100000 in cash, the
  // movement has 1000 pesos and the payout a total of 1500.5. A paidAt from the input moves
  // dateTime, while createdAt stays at ahora.
  const movimiento = {
    id: cashTransactionId,
    gymId,
    sessionId,
    transactionType: 'CASH_OUT' as const,
    amount: cashAmount,
    relatedSaleId: null,
    relatedReturnId: null,
    reference: null,
    reason: wagePayoutConcept(employeeName, periodStart, periodEnd),
    notes: null,
    dateTime: paidAt,
    createdAt: ahora,
    updatedAt: ahora,
    isSynced: 0,
    relatedPayrollPayoutId: payoutId,
  };
  // The suggestion is compared with null, so a suggestion of 0 is stored as 0 and not lost. Days
  // are stored even when there are none, as "[]", while an empty list of adjustments becomes null.
  const payout = {
    id: payoutId,
    gymId,
    sessionId,
    employeeId,
    periodStart,
    periodEnd,
    totalAmount: fromCents(input.totalCents),
    cashAmount,
    suggestedAmount: suggestedCents === null ? null : fromCents(suggestedCents),
    hourlyRate: input.hourlyRate,
    payRules: payRules && payRulesJson(payRules, input.horarios),
    dayBasis: JSON.stringify(input.dayBasis),
    adjustments: adjustments.length > 0 ? JSON.stringify(adjustments) : null,
    differenceReason: input.differenceReason?.trim() || null,
    cashTransactionId,
    paidAt,
    createdAt: ahora,
    updatedAt: ahora,
  };
  return { movimiento, payout };
}

/**
 * Derived from the builder, so renaming a column there makes the compiler point at the checks that
 * still use the old name.
 */
export type WagePayoutRow = ReturnType<typeof buildWagePayoutRows>['payout'];

/** The first field that would be refused, and why. */
export interface WagePayoutFieldError {
  /** "cuerpo" for the row as a whole. */
  campo: keyof WagePayoutRow | 'cuerpo';
  mensaje: string;
}

/**
 * Accepts versions 1 to 8 with the standard variant, plus the two special values of all zeros and
 * all f, in either case. A third group such as 9b6a fails, because 9 is not an accepted version.
 */
const UUID =
  /^([0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}|0{8}(-0{4}){3}-0{12}|f{8}(-f{4}){3}-f{12})$/i;
/**
 * Requires the T and a zone; seconds and the colon of the offset are optional. So
 * 2026-03-03T10:00-0600 passes, and the same time written with a space does not.
 */
const INSTANT =
  /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])T([01]\d|2[0-3]):[0-5]\d(:[0-5]\d(\.\d{1,9})?)?(Z|[+-]([01]\d|2[0-3]):?[0-5]\d)$/;

const isUuid = (value: unknown) => typeof value === 'string' && UUID.test(value);
/**
 * Number.isFinite converts nothing, so NaN, infinities and numeric strings fail before the cast.
 * The limit itself passes, and the sign is not judged here: amountFault has already refused a
 * total or cash that is not above zero.
 */
const isUpTo = (limit: number) => (value: unknown) => Number.isFinite(value) && Math.abs(value as number) <= limit;
/**
 * The limit is converted because the rows hold pesos: 9999999999.99 still passes and 10000000000
 * does not.
 */
const isAmount = isUpTo(fromCents(WAGE_PAYOUT_MAX_AMOUNT_CENTS));
/**
 * Lets null through but not undefined, which is still handed to the inner check.
 */
const orNull = (isValid: (value: unknown) => boolean) => (value: unknown) => value === null || isValid(value);
const isText = (length: number) => (value: unknown) => fitsTextLength(value, length);
const isInstant = (value: unknown) =>
  typeof value === 'string' && INSTANT.test(value) && !Number.isNaN(new Date(value).getTime());

/**
 * The order decides which field is reported when several are wrong, since only the first failure
 * is returned. The rules must follow what the server accepts: a looser one would let a payment be
 * recorded here that is refused on upload.
 */
const CHECKS: readonly [field: keyof WagePayoutRow, isValid: (value: unknown) => boolean, message: string][] = [
  ['id', isUuid, 'El pago no tiene un identificador válido.'],
  ['sessionId', isUuid, 'El turno del que sale el efectivo no es válido.'],
  ['employeeId', isUuid, 'El empleado no es válido.'],
  ['periodStart', esDiaValido, 'La fecha de inicio del periodo no es válida.'],
  ['periodEnd', esDiaValido, 'La fecha de fin del periodo no es válida.'],
  ['totalAmount', isAmount, 'El sueldo acordado no es un importe válido.'],
  ['cashAmount', isAmount, 'Lo que sale del cajón no es un importe válido.'],
  ['suggestedAmount', orNull(isAmount), 'El sugerido no es un importe válido.'],
  ['hourlyRate', orNull(isUpTo(WAGE_PAYOUT_MAX_HOURLY_RATE)), 'La tarifa por hora no es válida.'],
  ['payRules', isText(WAGE_PAYOUT_MAX_TEXT_LENGTH), 'Las reglas del checador no caben en el pago.'],
  ['dayBasis', isText(WAGE_PAYOUT_MAX_JSON_LENGTH), 'El detalle por día no cabe en el pago: revísalo en Nómina.'],
  [
    'adjustments',
    isText(WAGE_PAYOUT_MAX_JSON_LENGTH),
    'El ajuste de días ya pagados no cabe en el pago: revísalo en Nómina.',
  ],
  [
    'differenceReason',
    isText(WAGE_PAYOUT_MAX_TEXT_LENGTH),
    `El motivo de la diferencia no puede pasar de ${WAGE_PAYOUT_MAX_TEXT_LENGTH} caracteres.`,
  ],
  ['cashTransactionId', isUuid, 'El movimiento de caja no tiene un identificador válido.'],
  ['paidAt', isInstant, 'La fecha y hora del pago no son válidas.'],
];

/**
 * Returns null for a row that can be sent. It must run before the rows are written, since pagar
 * relies on it to stop the payment.
 */
export function validateWagePayoutRow(payout: WagePayoutRow): WagePayoutFieldError | null {
  const failed = CHECKS.find(([field, isValid]) => !isValid(payout[field]));
  if (failed) return { campo: failed[0], mensaje: failed[2] };
  // These stay on this computer.
  const { gymId: _, createdAt: __, updatedAt: ___, ...body } = payout;
  // Comes last because texts that fit one by one can still be too much together. The size is in
  // bytes, not characters, and a body of exactly the limit passes.
  return sentBytes(body) > WAGE_PAYOUT_MAX_BODY_BYTES
    ? { campo: 'cuerpo', mensaje: 'El pago es demasiado grande para subirlo: revísalo en Nómina.' }
    : null;
}
