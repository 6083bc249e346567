/** Who may take a coupon or promotion, and when. The desk offers by these rules and the backend validates by them. */
import { addDaysToDay, calendarDay, type DayString, daysBetween, weekdayOf } from '@/common/days/calendar-days';
import { withoutSeconds } from '@/common/days/clock-times';
import { parseIdArray } from '@/common/powersync/rows';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { consecutiveMonthsText } from '../loyalty/loyalty-ladder';
import { DEFAULT_BIRTHDAY_WINDOW_DAYS } from './condition-limits';

export interface CustomerContext {
  birthDate?: string | null;
  gender?: string | null;
}

export interface CustomerPlanContext {
  /** Those that the member holds today, and those in the cart. */
  planes: readonly string[];
  /** Consecutive months; null while they aren't known. */
  meses: number | null;
}

/** On the gym's clock. */
export interface GymMoment {
  today: DayString;
  /** "HH:mm" */
  time: string;
}

const yearOf = (day: DayString) => Number(day.slice(0, 4));

/** Both ends included; a window doesn't go on past midnight. */
const isInHours = ({ validFromTime: from, validUntilTime: until }: DiscountRecord, time: string) =>
  (!from || time >= withoutSeconds(from)) && (!until || time <= withoutSeconds(until));

function isAllowedWeekday({ allowedDaysOfWeek }: DiscountRecord, today: DayString): boolean {
  const days = parseIdArray(allowedDaysOfWeek).map(Number);
  return days.length === 0 || days.includes(weekdayOf(today));
}

function isAllowedAge({ minimumAge, maximumAge }: DiscountRecord, born: DayString | null, today: DayString) {
  if (minimumAge === null && maximumAge === null) return true;
  if (!born) return false;
  const age = yearOf(today) - yearOf(born) - (today.slice(5) < born.slice(5) ? 1 : 0);
  return age >= (minimumAge ?? 0) && age <= (maximumAge ?? Infinity);
}

function isNearBirthday({ birthdayWindowDays }: DiscountRecord, born: DayString | null, today: DayString): boolean {
  if (!born) return false;
  // Counted from the month's first day, so that 29 February falls on 1 March in other years.
  const birthdayIn = (year: number) => addDaysToDay(`${year}-${born.slice(5, 7)}-01`, Number(born.slice(8)) - 1);
  const distances = [-1, 0, 1].map((years) => Math.abs(daysBetween(today, birthdayIn(yearOf(today) + years))));
  return Math.min(...distances) <= (birthdayWindowDays ?? DEFAULT_BIRTHDAY_WINDOW_DAYS);
}

export const dependsOnPlans = (rule: DiscountRecord): boolean =>
  rule.requiresMembership || parseIdArray(rule.allowedMembershipIds).length > 0;

/** Whether some customers may take it and others not. */
export const dependsOnCustomer = (rule: DiscountRecord): boolean =>
  rule.minimumAge !== null ||
  rule.maximumAge !== null ||
  Boolean(rule.allowedGender) ||
  rule.isBirthdayDiscount ||
  dependsOnPlans(rule) ||
  (rule.minimumMembershipMonths ?? 0) > 0;

/** `member` is null for who is none. */
export function membershipRefusal(rule: DiscountRecord, member: CustomerPlanContext | null): string | null {
  const months = rule.minimumMembershipMonths ?? 0;
  if (!dependsOnPlans(rule) && months <= 0) return null;
  if (!member) return 'Este descuento es sólo para socios';
  if (rule.requiresMembership && member.planes.length === 0) return 'Este descuento requiere una membresía vigente';
  const plans = parseIdArray(rule.allowedMembershipIds);
  if (plans.length > 0 && !plans.some((plan) => member.planes.includes(plan)))
    return 'Este descuento no aplica al plan del socio';
  return (member.meses ?? 0) < months ? `Este descuento requiere ${consecutiveMonthsText(months)} de membresía` : null;
}

/** Why nobody takes the discount at this time of the week. */
export function scheduleRefusal(rule: DiscountRecord, { today, time }: GymMoment): string | null {
  if (!isInHours(rule, time)) return 'Este descuento no aplica a esta hora';
  return isAllowedWeekday(rule, today) ? null : 'Este descuento no aplica este día de la semana';
}

/** By age, gender and birthday. */
export function personRefusal(rule: DiscountRecord, customer: CustomerContext, today: DayString): string | null {
  const born = calendarDay(customer.birthDate);
  if (!isAllowedAge(rule, born, today))
    return born
      ? 'El cliente no tiene la edad que pide este descuento'
      : 'Este descuento requiere un socio con fecha de nacimiento';
  if (rule.allowedGender && customer.gender !== rule.allowedGender) return 'Este descuento no aplica a este cliente';
  if (rule.isBirthdayDiscount && !isNearBirthday(rule, born, today))
    return 'Este descuento sólo aplica cerca del cumpleaños del socio';
  return null;
}
