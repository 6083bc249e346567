/** Which days reception may pay from the drawer, and what they are worth by attendance. In whole cents for each day. */
import { addDaysToDay, daysBetween, type DayString, esDiaValido } from '@/common/days/calendar-days';
import type { Instant } from '@/common/days/time-zones';
import { type Cents, maxCents, toCents, ZERO_CENTS } from '@/common/money/cents';
import { isJsonObject, readJsonObject } from '@/common/text/json-values';
import type { AttendanceDay } from './day-status';
import {
  attendanceByDay,
  computeDayPay,
  type DatedAttendance,
  type DayPayRules,
  periodDates,
  weeklyScheduledHours,
} from './period-pay';
import { type ScheduleSlot, scheduleOn } from './schedules';

/** The longest span that the drawer pays or computes again. */
export const MAX_PAY_PERIOD_DAYS = 400;

export type CashPayPeriodStatus = 'pagable' | 'revisar_en_nomina' | 'pendiente_en_nomina' | 'al_dia';

/** With nothing to pay, the start comes after the end. */
export interface CashPayPeriod {
  estado: CashPayPeriodStatus;
  periodStart: DayString;
  periodEnd: DayString;
}

interface PaidUntil {
  periodEnd: string;
  /** A voided payout counts as never made. */
  voidedAt: string | null;
}

/** A day becomes payable once it is over. */
export function cashPayPeriodState(input: {
  hoy: DayString;
  lastPeriodEnd: string | null;
  lastPeriodStatus: string | null;
  hireDate: string | null;
  payouts: readonly PaidUntil[];
}): CashPayPeriod {
  const periodEnd = addDaysToDay(input.hoy, -1);
  const payrollEnd = esDiaValido(input.lastPeriodEnd) ? input.lastPeriodEnd : '';
  const drawerEnd = input.payouts.reduce(
    (latest, { periodEnd: end, voidedAt }) => (!voidedAt && esDiaValido(end) && end > latest ? end : latest),
    '',
  );
  const coveredUntil = payrollEnd >= drawerEnd ? payrollEnd : drawerEnd;
  const periodStart = coveredUntil ? addDaysToDay(coveredUntil, 1) : firstPayableDay(periodEnd, input.hireDate);
  const stateOf = (): CashPayPeriodStatus => {
    if (periodStart <= periodEnd)
      return daysInclusive(periodStart, periodEnd) > MAX_PAY_PERIOD_DAYS ? 'revisar_en_nomina' : 'pagable';
    return payrollEnd > drawerEnd && input.lastPeriodStatus === 'PENDING' ? 'pendiente_en_nomina' : 'al_dia';
  };
  return { estado: stateOf(), periodStart, periodEnd };
}

function firstPayableDay(yesterday: DayString, hireDate: string | null): DayString {
  const monthStart = `${yesterday.slice(0, 8)}01`;
  const hired = hireDate?.slice(0, 10);
  return esDiaValido(hired) && hired > monthStart ? hired : monthStart;
}

/** 0 when there is no day between them. */
export const daysInclusive = (start: string, end: string): number =>
  esDiaValido(start) && esDiaValido(end) && start <= end ? daysBetween(start, end) + 1 : 0;

/** Null for a period longer than the drawer pays. */
export const periodDays = (start: DayString, end: DayString): DayString[] | null =>
  daysInclusive(start, end) > MAX_PAY_PERIOD_DAYS ? null : periodDates(start, end);

/** The rules as they were when a wage was paid. */
export type PayRules = DayPayRules;

/** The property order is that of the stored JSON. */
export const payRulesFromConfig = (config: DayPayRules): PayRules => ({
  holidayMultiplier: config.holidayMultiplier,
  lateToleranceMinutes: config.lateToleranceMinutes,
  minimumLateDeduction: config.minimumLateDeduction,
  absentToleranceMinutes: config.absentToleranceMinutes,
});

export type FrozenSchedule = Pick<ScheduleSlot, 'dayOfWeek' | 'startTime' | 'endTime'>;

/** One entry for each weekday that is worked, from Sunday on. */
export const freezeSchedules = (schedules: readonly ScheduleSlot[]): FrozenSchedule[] =>
  [0, 1, 2, 3, 4, 5, 6].flatMap((weekday) => {
    const slot = schedules.find(({ dayOfWeek, isActive }) => isActive && dayOfWeek === weekday);
    return slot ? [{ dayOfWeek: weekday, startTime: slot.startTime, endTime: slot.endTime }] : [];
  });

/** Null when one of the rules is missing or no number: a wage is never computed again with made-up rules. */
export function parsePayRules(value: unknown): PayRules | null {
  const stored = readJsonObject(value);
  const rules = stored && payRulesFromConfig(stored as unknown as PayRules);
  return rules && Object.values(rules).every(Number.isFinite) ? rules : null;
}

const TIME_PATTERN = /^\d{2}:\d{2}(:\d{2})?$/;

function isFrozenSchedule(value: unknown): value is FrozenSchedule {
  if (!isJsonObject(value)) return false;
  const { dayOfWeek, startTime, endTime } = value;
  const isTime = (time: unknown) => typeof time === 'string' && TIME_PATTERN.test(time);
  return [0, 1, 2, 3, 4, 5, 6].includes(dayOfWeek as number) && isTime(startTime) && isTime(endTime);
}

/** Null when one entry is unusable; an empty list is an employee without a schedule. */
export function parseFrozenSchedules(value: unknown): ScheduleSlot[] | null {
  const schedules = readJsonObject(value)?.horarios;
  if (!Array.isArray(schedules) || !schedules.every(isFrozenSchedule)) return null;
  return schedules.map(({ dayOfWeek, startTime, endTime }) => ({ dayOfWeek, startTime, endTime, isActive: true }));
}

/** What one day of a payout was worth, as it is stored. */
export interface PayoutDayBasisEntry {
  d: DayString;
  /** Paid minutes. */
  m: number;
  c: Cents;
}

export interface PaidDayEntry extends PayoutDayBasisEntry {
  wasAutoClosed: boolean;
  missingClockOut: boolean;
  /** Minutes worked by the records. */
  checados: number;
  /** Overtime, in minutes and in cents. */
  xm: number;
  xc: Cents;
}

/** The same for many days, whose shifts are sorted only once. `week` is the stored one. */
export function paidDaysBy(
  attendances: readonly DatedAttendance[],
  week: readonly ScheduleSlot[],
  timeZone: string,
  now?: Instant,
) {
  const attendanceOn: (day: DayString) => AttendanceDay | null = attendanceByDay(attendances, week);
  return (day: DayString, schedules: readonly ScheduleSlot[], rate: number, rules: DayPayRules): PaidDayEntry => {
    const schedule = scheduleOn(schedules, day);
    const capToSchedule = weeklyScheduledHours(schedules) > 0;
    const pay = computeDayPay(day, schedule, attendanceOn(day), rate, rules, timeZone, capToSchedule, { now });
    return {
      d: day,
      m: Math.round(pay.paidHours * 60),
      c: maxCents(ZERO_CENTS, toCents(pay.dayTotalPay)),
      wasAutoClosed: pay.wasAutoClosed,
      missingClockOut: pay.missingClockOut,
      checados: Math.round(pay.actualHours * 60),
      xm: Math.round(pay.overtimeHours * 60),
      xc: toCents(pay.overtimePay),
    };
  };
}

export const computePaidDay = (
  day: DayString,
  schedules: readonly ScheduleSlot[],
  attendances: readonly DatedAttendance[],
  rate: number,
  rules: DayPayRules,
  timeZone: string,
  now?: Instant,
): PaidDayEntry => paidDaysBy(attendances, schedules, timeZone, now)(day, schedules, rate, rules);

export interface WageSuggestion {
  /** The days with paid minutes. */
  dayBasis: PayoutDayBasisEntry[];
  suggestedCents: Cents;
  minutos: number;
  minutosChecados: number;
  /** Reported only: it is not in `suggestedCents`. */
  tiempoExtra: { minutos: number; centavos: Cents };
  diasAutoCerrados: DayString[];
  diasSinSalida: DayString[];
}

/** Null for a period longer than the drawer pays. */
export function computeWageSuggestion(input: {
  periodStart: DayString;
  periodEnd: DayString;
  horarios: readonly ScheduleSlot[];
  checadas: readonly DatedAttendance[];
  tarifa: number;
  config: DayPayRules;
  zona: string;
  now?: Instant;
}): WageSuggestion | null {
  const { horarios, tarifa, config } = input;
  const paidDay = paidDaysBy(input.checadas, horarios, input.zona, input.now);
  const days = periodDays(input.periodStart, input.periodEnd)?.map((day) => paidDay(day, horarios, tarifa, config));
  if (!days) return null;
  const sumOf = (amountOf: (day: PaidDayEntry) => number) => days.reduce((sum, day) => sum + amountOf(day), 0);
  const paid = days.filter(({ m }) => m > 0);
  return {
    dayBasis: paid.map(({ d, m, c }) => ({ d, m, c })),
    suggestedCents: paid.reduce((sum, { c }) => sum + c, 0),
    minutos: sumOf(({ m }) => m),
    minutosChecados: sumOf(({ checados }) => checados),
    tiempoExtra: { minutos: sumOf(({ xm }) => xm), centavos: sumOf(({ xc }) => xc) },
    diasAutoCerrados: days.filter(({ wasAutoClosed }) => wasAutoClosed).map(({ d }) => d),
    diasSinSalida: days.filter(({ missingClockOut }) => missingClockOut).map(({ d }) => d),
  };
}
