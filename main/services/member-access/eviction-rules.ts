/** Who may be taken off a terminal to make room, and how many. */
import { addDaysToDay, calendarDay, type DayString } from '@/common/days/calendar-days';
import { type ClauseWithParams, diaComparado } from '@/common/days/day-clauses';
import { DEFAULT_RETENTION_DAYS, MAX_RETENTION_DAYS } from '@/common/rules/access/terminal-retention';
import type { MemberRow } from './member-rows';
import { STAFF_MEMBER_EXISTS } from './staff-rules';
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

/** The same over the alias m. Those who must stay would otherwise fill a query's limit. */
export function evictableMembers({ corte, intocables }: EvictionCriterion): ClauseWithParams {
  const endedBefore = diaComparado('m.membership_expiration_date', '<', corte);
  return {
    clause: `${endedBefore.clause} AND m.membership_status IS NOT 'FROZEN' AND NOT ${STAFF_MEMBER_EXISTS}
      AND m.id NOT IN (SELECT value FROM json_each(?))`,
    params: [...endedBefore.params, JSON.stringify([...intocables])],
  };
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
