/** Pay periods, and what an employee earns in one by schedule, attendance and salary. */
import {
  addDaysToDay,
  calendarDay,
  type DayString,
  daysBetween,
  dayStringInZone,
  esDiaValido,
  weekdayOf,
} from '@/common/days/calendar-days';
import { DAY_MINUTES, twoDigits } from '@/common/days/clock-times';
import type { Instant } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo, type StoredInstant } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import type { AttendanceConfig, PayPeriod } from './attendance-config';
import { timeToMinutes } from './checker-times';
import {
  type AttendanceDay,
  type AttendanceDayStatus,
  clockOutState,
  computeDayStatus,
  type DayContext,
  isAutoClosed,
  mergeAttendanceDay,
  weekdayName,
  workedHoursOf,
} from './day-status';
import { holidayName, isPaidHoliday } from './holidays';
import { countedShifts } from './overlapping-shifts';
import { type ScheduleSlot, scheduleOn, type ShiftTimes } from './schedules';

/** The dates of a custom period are chosen by hand. */
export type PayPeriodType = PayPeriod | 'custom';

/** Monthly hours of an employee without a schedule: 22 days of 8 hours. */
export const DEFAULT_MONTHLY_WORK_HOURS = 176;
const WEEKS_PER_MONTH = 52 / 12;
/** A shorter time beyond the schedule is no overtime. */
const MIN_OVERTIME_MINUTES = 15;

/** Month 1 is January. */
const daysInMonth = (year: number, month: number): number => new Date(Date.UTC(year, month, 0)).getUTCDate();

export const monthEndOf = (day: DayString): DayString =>
  `${day.slice(0, 8)}${twoDigits(daysInMonth(Number(day.slice(0, 4)), Number(day.slice(5, 7))))}`;

const monthStartOf = (day: DayString): DayString => `${day.slice(0, 8)}01`;

/** The period of that type that holds today; weeks start on Monday. */
export function payPeriodBounds(
  periodType: PayPeriodType,
  timeZone: string,
  now: Instant = Date.now(),
): { startDate: DayString; endDate: DayString } {
  const today = dayStringInZone(now, timeZone);
  switch (periodType) {
    case 'weekly': {
      const startDate = addDaysToDay(today, -((weekdayOf(today) + 6) % 7));
      return { startDate, endDate: addDaysToDay(startDate, 6) };
    }
    case 'biweekly':
      return today.slice(8) <= '15'
        ? { startDate: monthStartOf(today), endDate: `${today.slice(0, 8)}15` }
        : { startDate: `${today.slice(0, 8)}16`, endDate: monthEndOf(today) };
    case 'monthly':
      return { startDate: monthStartOf(today), endDate: monthEndOf(today) };
    case 'custom':
      throw new Error('Custom period requires start and end dates');
    default:
      throw new Error(`Unknown period type: ${String(periodType)}`);
  }
}

/** Every day from start to end, both included; none while a date is missing. */
export function periodDates(start: DayString, end: DayString): DayString[] {
  if (!esDiaValido(start) || !esDiaValido(end)) return [];
  const length = daysBetween(start, end) + 1;
  return Array.from({ length: Math.max(0, length) }, (_, index) => addDaysToDay(start, index));
}

export interface PayrollPeriod {
  periodStart: DayString;
  periodEnd: DayString;
}

function currentPayrollMonth(now: Instant, timeZone: string): PayrollPeriod {
  const today = dayStringInZone(now, timeZone);
  return { periodStart: monthStartOf(today), periodEnd: monthEndOf(today) };
}

/** From the day after the last paid one to that month's end; without a last one, the current month. */
export function nextPayrollPeriod(input: {
  lastPeriodEnd: string | null | undefined;
  now?: Instant;
  timeZone: string;
}): PayrollPeriod {
  const { lastPeriodEnd, now = Date.now(), timeZone } = input;
  const lastDay = calendarDay(lastPeriodEnd);
  if (leerMarcaDeTiempo(lastDay) === null) return currentPayrollMonth(now, timeZone);
  const periodStart = addDaysToDay(lastDay!, 1);
  return { periodStart, periodEnd: monthEndOf(periodStart) };
}

/** A shift whose end comes before its start runs past midnight. */
export function shiftHours(start: string | null | undefined, end: string | null | undefined): number {
  if (!start || !end) return 0;
  const minutes = timeToMinutes(end) - timeToMinutes(start);
  return (minutes < 0 ? minutes + DAY_MINUTES : minutes) / 60;
}

type WeeklySchedule = readonly ScheduleSlot[];

export const weeklyScheduledHours = (schedules: WeeklySchedule | null | undefined): number =>
  (schedules ?? []).reduce((sum, slot) => sum + (slot.isActive ? shiftHours(slot.startTime, slot.endTime) : 0), 0);

/** How a monthly salary becomes an hourly rate. */
export interface RateBasis {
  /** Not rounded; 0 without a salary. */
  hourlyRate: number;
  monthlyWorkHours: number;
  weeklyScheduledHours: number;
  monthlySalary: Pesos;
  source: 'schedule' | 'default';
}

export function hourlyRateBasis(
  monthlySalary: Pesos | null | undefined,
  schedules: WeeklySchedule | null | undefined,
): RateBasis {
  const salary = monthlySalary && monthlySalary > 0 ? monthlySalary : 0;
  const weeklyHours = weeklyScheduledHours(schedules);
  const monthlyWorkHours = weeklyHours > 0 ? weeklyHours * WEEKS_PER_MONTH : DEFAULT_MONTHLY_WORK_HOURS;
  return {
    hourlyRate: salary / monthlyWorkHours,
    monthlyWorkHours,
    weeklyScheduledHours: weeklyHours,
    monthlySalary: salary,
    source: weeklyHours > 0 ? 'schedule' : 'default',
  };
}

/** Halves go up, also those that floating point leaves a hair below. */
function roundDecimals(value: number, decimals: number): number | undefined {
  if (!Number.isFinite(value)) return undefined;
  const factor = 10 ** decimals;
  return Math.round((value + Number.EPSILON) * factor) / factor;
}

/** As rates are sent and stored. */
export const roundRate = (rate: number): number | undefined => roundDecimals(rate, 6);

/** As hours are sent and stored. */
export const roundHours = (hours: number): number | undefined => roundDecimals(hours, 4);

export const hourlyRateFromSalary = (
  monthlySalary: Pesos | null | undefined,
  schedules: WeeklySchedule | null | undefined,
): number => roundRate(hourlyRateBasis(monthlySalary, schedules).hourlyRate) ?? 0;

export const payrollNetAmount = (base: Pesos, bonuses: Pesos, deductions: Pesos): Pesos =>
  roundMoney(base + bonuses - deductions);

export type DayPayRules = Pick<
  AttendanceConfig,
  'holidayMultiplier' | 'lateToleranceMinutes' | 'minimumLateDeduction' | 'absentToleranceMinutes'
>;

/** Only the minutes beyond the tolerance cost, and never less than the minimum. */
function lateDeductionOf(lateMinutes: number, rate: number, rules: DayPayRules): Pesos {
  const charged = lateMinutes - rules.lateToleranceMinutes;
  return charged > 0 ? Math.max(rules.minimumLateDeduction, (charged / 60) * rate) : 0;
}

function holidayBonusOf(
  day: DayString,
  hours: number,
  rate: number,
  multiplier: number,
): { isHoliday: boolean; holidayName: string | null; bonus: Pesos } {
  if (hours <= 0 || !isPaidHoliday(day)) return { isHoliday: false, holidayName: null, bonus: 0 };
  return { isHoliday: true, holidayName: holidayName(day), bonus: hours * rate * (multiplier - 1) };
}

/** Amounts are not rounded unless said. */
export interface PayrollDayBreakdown {
  date: DayString;
  /** 0 for Sunday. */
  dayOfWeek: number;
  dayName: string;
  scheduledStartTime: string | null;
  scheduledEndTime: string | null;
  scheduledHours: number;
  actualCheckIn: string | null;
  actualCheckOut: string | null;
  actualHours: number;
  paidHours: number;
  overtimeHours: number;
  /** Rounded to cents. Not part of the day's total. */
  overtimePay: Pesos;
  status: AttendanceDayStatus;
  lateMinutes: number;
  lateDeduction: Pesos;
  wasAutoClosed: boolean;
  missingClockOut: boolean;
  /** A paid holiday that was worked. */
  isHoliday: boolean;
  holidayName: string | null;
  multiplier: number;
  holidayBonus: Pesos;
  dayBasePay: Pesos;
  dayTotalPay: Pesos;
  notes: '';
}

/**
 * With a weekly schedule, only scheduled time is paid and the rest is overtime, so that all work on a free day is
 * overtime. Without one, all worked time is paid.
 */
export function computeDayPay(
  day: DayString,
  schedule: ShiftTimes | null,
  attendance: Readonly<AttendanceDay> | null,
  rate: number,
  rules: DayPayRules,
  timeZone: string,
  capToSchedule: boolean,
  context: DayContext = {},
): PayrollDayBreakdown {
  const dayOfWeek = weekdayOf(day);
  const actualHours = attendance ? workedHoursOf(attendance) : 0;
  const scheduledHours = shiftHours(schedule?.startTime, schedule?.endTime);
  const { status, lateMinutes } = computeDayStatus(schedule, attendance, rules, day, timeZone, context);

  const workedMinutes = Math.round(actualHours * 60);
  const paidMinutes = capToSchedule ? Math.min(workedMinutes, Math.round(scheduledHours * 60)) : workedMinutes;
  const extraMinutes = workedMinutes - paidMinutes;
  const wasAutoClosed = isAutoClosed(attendance);
  const overtimeHours = wasAutoClosed || extraMinutes < MIN_OVERTIME_MINUTES ? 0 : extraMinutes / 60;
  const paidHours = paidMinutes / 60;

  const { isHoliday, holidayName: name } = holidayBonusOf(day, actualHours, rate, rules.holidayMultiplier);
  const multiplier = isHoliday ? rules.holidayMultiplier : 1;
  const dayBasePay = paidHours * rate;
  const lateDeduction = Math.min(lateDeductionOf(lateMinutes, rate, rules), dayBasePay * multiplier);
  return {
    date: day,
    dayOfWeek,
    dayName: weekdayName(dayOfWeek),
    scheduledStartTime: schedule?.startTime ?? null,
    scheduledEndTime: schedule?.endTime ?? null,
    scheduledHours,
    actualCheckIn: attendance?.checkIn ?? null,
    actualCheckOut: attendance?.checkOut ?? null,
    actualHours,
    paidHours,
    overtimeHours,
    overtimePay: roundMoney(overtimeHours * rate * multiplier),
    status,
    lateMinutes,
    lateDeduction,
    wasAutoClosed,
    missingClockOut: clockOutState(attendance, day, timeZone, schedule, context.now) === 'missing_clock_out',
    isHoliday,
    holidayName: name,
    multiplier,
    holidayBonus: holidayBonusOf(day, paidHours, rate, rules.holidayMultiplier).bonus,
    dayBasePay,
    dayTotalPay: dayBasePay * multiplier - lateDeduction,
    notes: '',
  };
}

export const missingClockOutDates = (days: readonly PayrollDayBreakdown[]): DayString[] =>
  days.filter(({ missingClockOut }) => missingClockOut).map(({ date }) => date);

export interface DatedAttendance extends AttendanceDay {
  date: DayString;
  /** When the server stored the shift, and how late it began. */
  createdAt?: StoredInstant;
}

/**
 * The server measures a late arrival once, by the week of that moment. Where that weekday has been saved again since, it
 * may have been corrected, and only the clock tells how late somebody came.
 */
function withValidLateness(shift: DatedAttendance, week: WeeklySchedule): DatedAttendance {
  const slot = scheduleOn(week, shift.date);
  const isValid = slot && (!slot.updatedAt || compareInstants(shift.createdAt, slot.updatedAt) >= 0);
  return isValid ? shift : { ...shift, minutesLate: null };
}

/**
 * One employee's shifts, those of each day taken together. Built once, because a period asks for every day. `week` is the
 * stored one, also where the days are then paid by an earlier week.
 */
export function attendanceByDay(
  attendances: readonly DatedAttendance[],
  week: WeeklySchedule,
): (day: DayString) => AttendanceDay | null {
  const valid = countedShifts(attendances).map((shift) => withValidLateness(shift, week));
  const shifts = groupBy(valid, ({ date }) => date);
  return (day) => mergeAttendanceDay(shifts.get(day) ?? []);
}

export interface PeriodPayInput extends DayContext {
  dates: readonly DayString[];
  schedules: WeeklySchedule;
  attendances: readonly DatedAttendance[];
  hourlyRate: number;
  config: DayPayRules;
  timeZone: string;
}

export function computePeriodDays(input: PeriodPayInput): PayrollDayBreakdown[] {
  const { dates, schedules, attendances, hourlyRate, config, timeZone, now = Date.now(), startDate, endDate } = input;
  const capToSchedule = weeklyScheduledHours(schedules) > 0;
  const attendanceOn = attendanceByDay(attendances, schedules);
  const context = { now, startDate, endDate };
  return dates.map((day) =>
    computeDayPay(
      day,
      scheduleOn(schedules, day),
      attendanceOn(day),
      hourlyRate,
      config,
      timeZone,
      capToSchedule,
      context,
    ),
  );
}

/** Amounts are rounded to cents, hours are not. */
export interface PayrollPeriodSummary {
  totalScheduledHours: number;
  totalWorkedHours: number;
  totalPaidHours: number;
  totalOvertimeHours: number;
  /** Paid only as a manual bonus, so not part of `totalSalary`. */
  overtimePay: Pesos;
  totalAbsences: number;
  totalLateArrivals: number;
  autoClosedDays: number;
  missingClockOutDays: number;
  baseSalary: Pesos;
  lateDeductions: Pesos;
  holidayBonuses: Pesos;
  totalSalary: Pesos;
}

/** Rounds the sums, not the days: wages from the drawer round each day and may differ by cents. */
export function summarizePeriod(days: readonly PayrollDayBreakdown[], hourlyRate: number): PayrollPeriodSummary {
  const sumOf = (valueOf: (day: PayrollDayBreakdown) => number) => days.reduce((sum, day) => sum + valueOf(day), 0);
  const countOf = (matches: (day: PayrollDayBreakdown) => boolean) => days.filter(matches).length;
  const totalPaidHours = sumOf((day) => day.paidHours);
  const baseSalary = roundMoney(totalPaidHours * hourlyRate);
  const lateDeductions = roundMoney(sumOf((day) => day.lateDeduction));
  const holidayBonuses = roundMoney(sumOf((day) => day.holidayBonus));
  return {
    totalScheduledHours: sumOf((day) => day.scheduledHours),
    totalWorkedHours: sumOf((day) => day.actualHours),
    totalPaidHours,
    totalOvertimeHours: sumOf((day) => day.overtimeHours),
    overtimePay: sumMoney(days.map((day) => day.overtimePay)),
    totalAbsences: countOf((day) => day.status === 'absent'),
    totalLateArrivals: countOf((day) => day.status === 'late'),
    autoClosedDays: countOf((day) => day.wasAutoClosed),
    missingClockOutDays: countOf((day) => day.missingClockOut),
    baseSalary,
    lateDeductions,
    holidayBonuses,
    totalSalary: payrollNetAmount(baseSalary, holidayBonuses, lateDeductions),
  };
}

export const computePeriodSummary = (input: PeriodPayInput): PayrollPeriodSummary =>
  summarizePeriod(computePeriodDays(input), input.hourlyRate);

export interface PayrollRowTotals {
  bonuses: Pesos;
  deductions: Pesos;
  total: Pesos;
  /** Null without a payment. */
  paidAmount: Pesos | null;
}

/** What is known of an employee's payments for the period. */
export interface RowPayment {
  status: string;
  netAmount?: Pesos | null;
  paidAmount?: Pesos | null;
}

type SummaryMoney = Pick<PayrollPeriodSummary, 'holidayBonuses' | 'lateDeductions' | 'totalSalary'>;

export function payrollRowTotals(summary: SummaryMoney, payment: RowPayment | null | undefined): PayrollRowTotals {
  const hasPayment = payment && payment.status !== 'none';
  return {
    bonuses: roundMoney(summary.holidayBonuses),
    deductions: roundMoney(summary.lateDeductions),
    total: roundMoney(summary.totalSalary),
    paidAmount: hasPayment ? roundMoney(payment.paidAmount ?? payment.netAmount ?? 0) : null,
  };
}

export interface PayrollTableTotals {
  totalBonuses: Pesos;
  totalDeductions: Pesos;
  totalSalary: Pesos;
  totalPaid: Pesos;
}

export function payrollTableTotals(
  rows: readonly (SummaryMoney & { employeeId: string })[],
  paymentsByEmployee: ReadonlyMap<string, RowPayment>,
): PayrollTableTotals {
  const totals = rows.map((row) => payrollRowTotals(row, paymentsByEmployee.get(row.employeeId)));
  return {
    totalBonuses: sumMoney(totals.map(({ bonuses }) => bonuses)),
    totalDeductions: sumMoney(totals.map(({ deductions }) => deductions)),
    totalSalary: sumMoney(totals.map(({ total }) => total)),
    totalPaid: sumMoney(totals.map(({ paidAmount }) => paidAmount ?? 0)),
  };
}
