/** The body of a payroll payment, and the texts that explain what a period is worth. */
import { type DayString, dayStringInZone, esDiaValido } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import type { Instant } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { addCents, type Cents, fromCents, type Pesos, roundMoney, sumCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { capitalized } from '@/common/text/words';
import { EMPLOYEE_PAYMENT_METHODS, type EmployeePaymentMethod } from '@main/powersync/tables/enums';
import { formatDuration, zonedDateTime } from './checker-times';
import type { AttendanceDayStatus } from './day-status';
import {
  monthEndOf,
  payrollNetAmount,
  type PayrollPeriodSummary,
  type RateBasis,
  roundHours,
  roundRate,
} from './period-pay';

export const PAYROLL_METHOD_LABELS: Readonly<Record<EmployeePaymentMethod, string>> = {
  CASH: 'Efectivo',
  TRANSFER: 'Transferencia Bancaria',
  CHECK: 'Cheque',
};

/**
 * The keys are in upper case because the lookup upper-cases the value first; a new name in lower
 * case would never match.
 */
const METHODS_IN_WORDS: Readonly<Record<string, EmployeePaymentMethod>> = {
  EFECTIVO: 'CASH',
  TRANSFERENCIA: 'TRANSFER',
  'TRANSFERENCIA BANCARIA': 'TRANSFER',
  CHEQUE: 'CHECK',
};

/**
 * Tries the codes first and then the Spanish words, so "cash" and "Efectivo" both give CASH. An
 * unknown, empty or missing name gives undefined, and the body then carries no method.
 */
function normalizePaymentMethod(value: string | null | undefined): EmployeePaymentMethod | undefined {
  const name = value?.toUpperCase() ?? '';
  return EMPLOYEE_PAYMENT_METHODS.find((method) => method === name) ?? METHODS_IN_WORDS[name];
}

export interface PayrollPaymentInput {
  employeeId: string;
  periodStart: DayString;
  periodEnd: DayString;
  baseAmount: Pesos;
  bonuses?: Pesos;
  deductions?: Pesos;
  paymentMethod?: string;
  notes?: string;
  branchId?: string | null;
  /**
   * The rate, the worked hours and the monthly hours depend on each other: the monthly hours are
   * sent only when the first two are both above 0.
   */
  hourlyRate?: number;
  workedHours?: number;
  monthlyWorkHours?: number;
  /** The payment may overlap a period that is already paid. */
  allowOverlap?: boolean;
}

/**
 * The narrower form that is sent: the method is one of the known codes, a null branch is dropped,
 * and `allowOverlap` is either true or absent.
 */
export interface EmployeePaymentBody extends Omit<PayrollPaymentInput, 'paymentMethod' | 'branchId' | 'allowOverlap'> {
  paymentMethod?: EmployeePaymentMethod;
  branchId?: string;
  allowOverlap?: true;
}

/**
 * Refuses null, NaN and Infinity as well as 0 and below, and narrows the type so that the callers
 * can round the value directly.
 */
const isPositive = (value: number | null | undefined): value is number => Number.isFinite(value) && value! > 0;

/**
 * An optional field without a useful value is left out altogether: spreading false or an empty
 * string adds no key. Only the base amount is sent even when it is 0.
 */
export function buildEmployeePaymentBody(input: PayrollPaymentInput): EmployeePaymentBody {
  const { employeeId, periodStart, periodEnd, bonuses, deductions, branchId, allowOverlap } = input;
  const { hourlyRate, workedHours, monthlyWorkHours } = input;
  const paymentMethod = normalizePaymentMethod(input.paymentMethod);
  // Notes of nothing but spaces become an empty string and are left out below.
  const notes = input.notes?.trim();
  return {
    employeeId,
    periodStart,
    periodEnd,
    baseAmount: roundMoney(input.baseAmount),
    ...(isPositive(bonuses) && { bonuses: roundMoney(bonuses) }),
    ...(isPositive(deductions) && { deductions: roundMoney(deductions) }),
    ...(paymentMethod && { paymentMethod }),
    ...(notes && { notes }),
    ...(branchId && { branchId }),
    // A rate without its hours explains nothing.
    ...(isPositive(hourlyRate) &&
      isPositive(workedHours) && {
        hourlyRate: roundRate(hourlyRate),
        workedHours: roundHours(workedHours),
        ...(isPositive(monthlyWorkHours) && { monthlyWorkHours: roundHours(monthlyWorkHours) }),
      }),
    ...(allowOverlap && { allowOverlap }),
  };
}

/** The server marks this refusal only by its words. */
export function isOverlapError(error: unknown): boolean {
  // Accepts a plain string or anything with a `message`; null and undefined end as no text, which
  // is no overlap.
  const text = typeof error === 'string' ? error : (error as { message?: unknown } | null | undefined)?.message;
  return typeof text === 'string' && /allowoverlap|solap/i.test(text);
}

/**
 * A difference in the period, the method, the notes or the monthly hours doesn't count as a
 * difference in amounts.
 */
const AMOUNT_FIELDS = ['baseAmount', 'bonuses', 'deductions', 'workedHours', 'hourlyRate'] as const;

/**
 * Compares strictly and without rounding: a missing bonus and a bonus of 0 are different, and so
 * are 10 and 10.001.
 */
export const sameAmounts = (a: PayrollPaymentInput, b: PayrollPaymentInput): boolean =>
  AMOUNT_FIELDS.every((field) => a[field] === b[field]);

/** Today is paid now, another day at its noon. */
export function paidAtForPaymentDate(day: string, timeZone: string, now: Instant = Date.now()): string {
  // A text that fails either check is treated like today and gets the current time instead of an
  // error.
  const isAnotherDay = esDiaValido(day) && leerMarcaDeTiempo(day) !== null && day !== dayStringInZone(now, timeZone);
  return (isAnotherDay ? zonedDateTime(day, 12, 0, timeZone) : new Date(now)).toISOString();
}

/** How much of a stored payment is paid: one marked paid as a whole has no paid amount of its own. */
export function paidAmountByStatus(
  status: string | null | undefined,
  netAmount: Pesos | null | undefined,
  paidAmount: Pesos | null | undefined,
): Pesos {
  // The stored paid amount is ignored here, even if there is one. `Number` turns a null net amount
  // into 0.
  if (status === 'PAID') return roundMoney(Number(netAmount));
  return status === 'PARTIALLY_PAID' ? roundMoney(Number(paidAmount)) : 0;
}

/** The same over the alias p, not rounded. */
export const PAID_AMOUNT_SQL = `CASE p.status WHEN 'PAID' THEN p.net_amount
  WHEN 'PARTIALLY_PAID' THEN COALESCE(p.paid_amount, 0) ELSE 0 END`;

/** A line that the user adds to a payment. */
export interface ManualAdjustment {
  id: string;
  /**
   * Decides whether the line adds or subtracts. The sign of the amount doesn't: the totals take
   * its absolute value.
   */
  type: 'bonus' | 'deduction';
  description: string;
  amount: Pesos;
}

/** Overtime is paid only through the bonus with this id. */
export const OVERTIME_ADJUSTMENT_ID = 'tiempo-extra';

/**
 * Adds up one kind of line in cents, so that fractions such as 0.1 + 0.2 leave no residue. A
 * deduction entered as -50 counts as a deduction of 50, not as a bonus.
 */
const adjustedCents = (adjustments: readonly ManualAdjustment[], isBonus: boolean): Cents =>
  sumCents(
    adjustments.filter(({ type }) => (type === 'bonus') === isBonus).map(({ amount }) => toCents(Math.abs(amount))),
  );

/**
 * Joins what the period computed with what the user added: holiday bonuses of 300 and a manual
 * bonus of 50 give 350. Overtime pay in the summary isn't read here, so it reaches the total only
 * as an adjustment.
 */
export function totalBonusesAndDeductions(
  summary: Partial<Pick<PayrollPeriodSummary, 'holidayBonuses' | 'lateDeductions'>>,
  adjustments: readonly ManualAdjustment[],
): { bonuses: Pesos; deductions: Pesos } {
  // A computed amount that is missing or below 0 counts as 0 and can't reduce the manual lines.
  const total = (computed: Pesos | undefined, isBonus: boolean) =>
    fromCents(addCents(toCents(Math.max(0, computed ?? 0)), adjustedCents(adjustments, isBonus)));
  return { bonuses: total(summary.holidayBonuses, true), deductions: total(summary.lateDeductions, false) };
}

/**
 * The totals hide a minus sign, so this has to look at the lines themselves. An amount of 0 is not
 * negative.
 */
export const hasNegativeAdjustment = (adjustments: readonly ManualAdjustment[]): boolean =>
  adjustments.some(({ amount }) => amount < 0);

/**
 * The hours only appear in the description; the amount is taken as given and isn't derived from
 * them.
 */
export const overtimeAdjustment = (hours: number, amount: Pesos): ManualAdjustment => ({
  id: OVERTIME_ADJUSTMENT_ID,
  type: 'bonus',
  description: `Tiempo extra autorizado (${formatDuration(hours)})`,
  amount: roundMoney(amount),
});

/**
 * Compares the overtime bonus with the computed pay, both rounded, so that a difference below a
 * cent doesn't read as a changed amount. With 500 computed and a bonus of 400 the text names both
 * figures. A deduction with the same id is not taken for the bonus.
 */
export function overtimeStatusText(overtimePay: Pesos, adjustments: readonly ManualAdjustment[]): string {
  const bonus = adjustments.find(({ id, type }) => id === OVERTIME_ADJUSTMENT_ID && type === 'bonus');
  const paid = roundMoney(bonus?.amount ?? 0);
  if (paid <= 0) return 'no incluido';
  return paid === roundMoney(overtimePay)
    ? 'agregado como bono'
    : `calculado ${formatMoney(overtimePay)}, se paga ${formatMoney(paid)} como bono`;
}

/** Stands for an exact set of days, so that what was confirmed lapses when the set changes. */
export const acknowledgementKey = (dates: readonly DayString[]): string => dates.toSorted().join(',');

/**
 * Each field holds the `acknowledgementKey` of the days that were confirmed, not a yes or no.
 */
export interface ReviewAcknowledgements {
  autoClosed?: string | null;
  missingClockOut?: string | null;
}

/**
 * Gives a message for each set of days that still needs confirming; an empty object means that
 * nothing does.
 */
export function reviewAcknowledgementErrors(
  dates: { autoClosedDates: readonly DayString[]; missingClockOutDates: readonly DayString[] },
  acknowledged: ReviewAcknowledgements,
): { autoClosed?: string; missingClockOut?: string } {
  // An empty set needs no confirmation. Otherwise the key must match exactly: after confirming the
  // 3rd and the 4th, a further day on the 5th asks again, while another order of the same days
  // doesn't.
  const isOpen = (days: readonly DayString[], key: string | null | undefined) =>
    days.length > 0 && key !== acknowledgementKey(days);
  return {
    ...(isOpen(dates.autoClosedDates, acknowledged.autoClosed) && {
      autoClosed: 'Confirma que revisaste las jornadas cerradas automáticamente',
    }),
    ...(isOpen(dates.missingClockOutDates, acknowledged.missingClockOut) && {
      missingClockOut: 'Confirma que revisaste los días sin salida: se pagan como 0 horas',
    }),
  };
}

/** Kept in a payment's notes. */
export function payrollBreakdownText(
  summary: Omit<PayrollPeriodSummary, 'totalScheduledHours'> & { hourlyRate: number },
  period: { startDate: DayString; endDate: DayString },
  adjustments: readonly ManualAdjustment[] = [],
  rateLine?: string,
): string {
  const { totalAbsences, totalLateArrivals, lateDeductions, holidayBonuses, overtimePay, baseSalary } = summary;
  // Limits only the lines that are printed. The totals below are taken from all adjustments,
  // including those without a description.
  const listed = adjustments.filter(({ amount, description }) => amount > 0 && description.trim());
  const { bonuses, deductions } = totalBonusesAndDeductions(summary, adjustments);
  const overtime = `${formatDuration(summary.totalOvertimeHours)} (${overtimeStatusText(overtimePay, adjustments)})`;
  // Optional lines must come out as exactly false to be dropped by the filter, hence the
  // comparisons with 0: a bare count of 0 would be printed. An empty `rateLine` falls back to the
  // hourly rate.
  return [
    `Periodo: ${period.startDate} a ${period.endDate}`,
    `Horas pagadas: ${summary.totalPaidHours.toFixed(2)} hrs`,
    rateLine || `Tarifa por hora: ${formatMoney(summary.hourlyRate)}`,
    `Sueldo base: ${formatMoney(baseSalary)}`,
    totalAbsences > 0 && `Faltas: ${totalAbsences}`,
    totalLateArrivals > 0 && `Retardos: ${totalLateArrivals} (Descuento: ${formatMoney(lateDeductions)})`,
    holidayBonuses > 0 && `Bono días festivos: ${formatMoney(holidayBonuses)}`,
    overtimePay > 0 && `Tiempo extra: ${overtime}`,
    ...(listed.length > 0 ? ['---', 'Ajustes manuales:'] : []),
    ...listed.map(
      ({ type, description, amount }) => `  ${type === 'bonus' ? '+' : '-'} ${description}: ${formatMoney(amount)}`,
    ),
    '---',
    `Total: ${formatMoney(payrollNetAmount(baseSalary, bonuses, deductions))}`,
  ]
    .filter((line) => line !== false)
    .join('\n');
}

/** How the base of a stored payment was computed. */
export function paymentRateExplanation(payment: {
  hourlyRate?: number | null;
  workedHours?: number | null;
  baseAmount?: Pesos | null;
  monthlyWorkHours?: number | null;
}): string {
  const { hourlyRate, workedHours, baseAmount, monthlyWorkHours } = payment;
  // One of the two isn't enough to explain the base. A stored 0 still counts as recorded; null and
  // undefined don't.
  if (!Number.isFinite(hourlyRate) || !Number.isFinite(workedHours))
    return 'Este pago no registro tarifa ni horas: el sueldo base se capturo a mano.';
  const [rate, hours] = [hourlyRate!, workedHours!];
  // The stored base is preferred to the product, even when it is 0, because it is what was paid.
  // For example, 80 hours at 62.50 without a stored base show 5,000.
  const base = `${hours.toFixed(2)} hrs × ${formatRate(rate)}/hr = ${formatMoney(baseAmount ?? rate * hours)}`;
  // The monthly salary isn't in the payment, so it is worked back from the rate: 62.50 × 173.2
  // hours gives 10,825. The stored rate is rounded, so the result may be off by a little.
  return isPositive(monthlyWorkHours)
    ? `${base} · Tarifa: ${formatMoney(rate * monthlyWorkHours)} mensual ÷ ${monthlyWorkHours.toFixed(1)} h/mes`
    : base;
}

/**
 * Spells out how a monthly salary became an hourly rate: 40 hours a week × 4.33 are 173.2 hours a
 * month, and 10,825 ÷ 173.2 is 62.50.
 */
export function rateBasisText(basis: RateBasis): string {
  // These factors are only words here. The divisor shown comes from `basis.monthlyWorkHours`, so
  // the text must change together with the calculation that fills it.
  const hours =
    basis.source === 'schedule'
      ? `${formatHours(basis.weeklyScheduledHours)}/semana × 4.33 semanas`
      : 'sin horario registrado: 22 días × 8 h';
  const salary = `${formatMoney(basis.monthlySalary)} mensual ÷ ${basis.monthlyWorkHours.toFixed(1)} h/mes`;
  return `Tarifa: ${salary} (${hours}) = ${formatMoney(basis.hourlyRate)}/hr`;
}

/**
 * Built once, since creating an `Intl.NumberFormat` costs far more than using it. A rate of 62.5
 * shows two decimals, while 57.803468 keeps all six.
 */
const rateFormat = new Intl.NumberFormat('es-MX', {
  style: 'currency',
  currency: 'MXN',
  minimumFractionDigits: 2,
  maximumFractionDigits: 6,
});

/** With up to six decimals, as rates are stored. */
export const formatRate = (rate: number): string => (Number.isFinite(rate) ? rateFormat.format(rate) : '—');

/** "8.50 hrs", "0.500 hrs" */
export const formatHours = (hours: number): string =>
  isPositive(hours) ? `${hours.toFixed(hours < 1 ? 3 : 2)} hrs` : '0 hrs';

/**
 * The `Record` type makes a new attendance status fail to compile until it has a label here.
 */
const STATUS_LABELS: Readonly<Record<AttendanceDayStatus, string>> = {
  present: 'Presente',
  absent: 'Falta',
  late: 'Retardo',
  day_off: 'Descanso',
  holiday: 'Festivo',
  pending: 'Pendiente',
};

/**
 * The cast serves only the lookup: a status without a label is shown as it came.
 */
export const attendanceStatusLabel = (status: string): string => STATUS_LABELS[status as AttendanceDayStatus] ?? status;

/** "Quincena 1 - Marzo 2025", or the dates of any other period. */
export function payPeriodLabel(start: string | null | undefined, end: string | null | undefined): string {
  // The assertions on the next line rely on this check, which ends with an empty label when either
  // date can't be read.
  if (leerMarcaDeTiempo(start) === null || leerMarcaDeTiempo(end) === null) return '';
  // Drops a time that may follow the date, so that the comparisons below see days only.
  const [from, to] = [start!.slice(0, 10), end!.slice(0, 10)];
  // Both ends must fit: the 1st to the 15th of the same month is half 1, the 16th to the last day
  // of that month is half 2, such as 2025-02-16 to 2025-02-28. Anything else gives 0, and the
  // label shows the dates.
  const half =
    from.endsWith('-01') && to === `${from.slice(0, 8)}15`
      ? 1
      : from.endsWith('-16') && to === monthEndOf(from)
        ? 2
        : 0;
  if (half) {
    const month = formatDayLocale(from, { month: 'long' });
    return `Quincena ${half} - ${capitalized(month)} ${from.slice(0, 4)}`;
  }
  // The year stands only after the last day, also for a period that begins in the year before.
  const firstDay = formatDayLocale(from, { day: 'numeric', month: 'short' });
  return `${firstDay} - ${formatDayLocale(to, { day: 'numeric', month: 'short', year: 'numeric' })}`;
}
