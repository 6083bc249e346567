/** How the member list words a membership. */
import type { DayString } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { daysUntilCoverageStart, daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import type { StatusTone } from '@/common/ui/display/status';
import { memberCoverageStartDate, type MemberRecord } from '@/features/members/records/public/member-record';

export interface MembershipBadge {
  label: string;
  tone: StatusTone;
  line: string;
}

/**
 * Only the number one takes the singular.
 */
const daysText = (days: number) => (days === 1 ? '1 día' : `${days} días`);
/**
 * Dates may carry a time; the first ten characters are the day, so '2025-03-09T06:00:00Z' reads
 * 09/03/2025 with no time zone conversion.
 */
const dayOf = (date: string) => formatDayShort(date.slice(0, 10));

/**
 * The first match wins, so the order is the rule: the account and a cancelled or pending
 * membership come first, then a missing expiry, then a start still ahead, and the days left last.
 */
export function membershipBadgeOf(member: MemberRecord, today: DayString, warningDays: number): MembershipBadge {
  const off = (label: string, line = '-'): MembershipBadge => ({ label, tone: 'off', line });
  if (member.status === 'SUSPENDED') return off('Suspendido');
  if (member.membershipStatus === 'CANCELLED') return off('Cancelado');
  if (member.membershipStatus === 'PENDING') return { ...off('Pendiente'), tone: 'accent' };

  const expiration = member.membershipExpirationDate;
  // Being staff matters only without an expiry date; staff who have one are worded like any other
  // member.
  if (!expiration) return member.isStaff ? off('Personal', 'Acceso por empleo') : off('Sin membresía');

  const start = memberCoverageStartDate(member);
  // When no distance can be told, 0 counts as already started.
  const untilStart = daysUntilCoverageStart(start, today) ?? 0;
  // Must come before the expiry check: with an expiry on 1 March and coverage from 11 March, on 10
  // March the member is waiting to start, not expired.
  if (start && untilStart > 0) {
    const wait = untilStart === 1 ? 'mañana' : `en ${daysText(untilStart)}`;
    return { label: 'Aún no inicia', tone: 'accent', line: `Inicia: ${dayOf(start)} (${wait})` };
  }

  const left = daysUntilExpiry(expiration, today) ?? 0;
  if (left < 0) return { label: 'Vencido', tone: 'danger', line: `Venció: ${dayOf(expiration)}` };
  const line = `Vence: ${dayOf(expiration)} (${left === 0 ? 'Hoy' : daysText(left)})`;
  // The last day itself still counts as valid, with 0 days left. With warningDays 3, 3 days left
  // is a warning and 4 is not.
  return left <= warningDays ? { label: 'Por Vencer', tone: 'warning', line } : { label: 'Activo', tone: 'ok', line };
}
