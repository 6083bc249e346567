/** How far the member's current period has run, for the plan's ring and the account's bar. */
import type { DayString } from '@/common/days/calendar-days';
import { daysUntilCoverageStart, daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import { type AnyMember, memberCoverageStartDate } from '@/features/members/records/public/member-record';

export function periodFiguresOf(member: AnyMember, periodStart: string | null, today: DayString) {
  const expiration = member.membershipExpirationDate;
  const span = daysUntilExpiry(expiration, periodStart?.slice(0, 10) ?? '') ?? 0;
  const daysLeft = daysUntilExpiry(expiration, today) ?? 0;
  return {
    /** 0 without one of the two dates. */
    span,
    /** Negative once it has expired. */
    daysLeft,
    daysUsed: Math.max(0, span - daysLeft),
    daysToStart: daysUntilCoverageStart(memberCoverageStartDate(member), today) ?? 0,
  };
}
