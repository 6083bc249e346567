/** Who may be taken off a terminal to make room, and how many. */
import { addDaysToDay, calendarDay, type DayString } from '@/common/days/calendar-days';
import { DEFAULT_RETENTION_DAYS, MAX_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import type { MemberRow } from './member-rows';
import { isMembershipCurrent, type MembershipFacts } from './validity-window';

const NEARLY_FULL_PERCENT = 90;
const AFTER_EVICTION_PERCENT = 85;
const MAX_EVICTIONS_PER_PASS = 50;

export interface EvictionCriterion {
  /** A membership that ended before this day is old enough. */
  corte: DayString;
  hoy: DayString;
  intocables: ReadonlySet<string>;
}

export function isEvictable(
  member: MembershipFacts & Pick<MemberRow, 'id' | 'esPersonal'>,
  { corte, hoy, intocables }: EvictionCriterion,
): boolean {
  if (member.esPersonal || member.membershipStatus === 'FROZEN' || intocables.has(member.id)) return false;
  const lastDay = calendarDay(member.membershipExpirationDate);
  return lastDay !== null && lastDay < corte && !isMembershipCurrent(member, hoy);
}

/** With no place needed, only a terminal that is nearly full gives up persons. */
export function evictionTarget(
  { maxPersons, currentPersons }: { maxPersons: number | null; currentPersons: number },
  needed: number,
): number {
  if (needed > 0) return Math.min(needed, MAX_EVICTIONS_PER_PASS);
  if (!maxPersons || maxPersons <= 0 || currentPersons < Math.ceil((maxPersons * NEARLY_FULL_PERCENT) / 100)) return 0;
  return Math.min(currentPersons - Math.floor((maxPersons * AFTER_EVICTION_PERCENT) / 100), MAX_EVICTIONS_PER_PASS);
}

export function retentionDays(value: unknown): number {
  const days = typeof value === 'string' && value.trim() ? Number(value) : value;
  const isAllowed = typeof days === 'number' && Number.isInteger(days) && days >= 0 && days <= MAX_RETENTION_DAYS;
  return isAllowed ? days : DEFAULT_RETENTION_DAYS;
}

export const retentionCutoff = (today: DayString, days: number): DayString => addDaysToDay(today, -days);
