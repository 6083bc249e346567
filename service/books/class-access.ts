/** What a member's plan still covers: which classes, and how many in each month of the membership. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import { membershipVerdict } from '@/common/rules/membership/membership-verdict';
import type { members } from '@main/powersync/tables/members.tables';
import type { classSessions } from '@main/powersync/tables/schedule.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import type { RowOf } from '../core/rows';

/** As long as a month's membership lasts, both days included. */
const ALLOWANCE_DAYS = 31;

/** In a longer membership the allowance starts again each month. */
export function allowancePeriod(start: DayString, until: DayString, day: DayString) {
  const past = Math.floor(daysBetween(start, day) / ALLOWANCE_DAYS);
  const periodStart = addDaysToDay(start, past * ALLOWANCE_DAYS);
  const end = addDaysToDay(periodStart, ALLOWANCE_DAYS - 1);
  const periodEnd = end < until ? end : until;
  return { periodStart, periodEnd, renewalDate: addDaysToDay(periodEnd, 1) };
}

type AllowancePeriod = ReturnType<typeof allowancePeriod>;

/** A place that is paid at the counter, or still waits there, takes nothing from the plan. */
export function usedClasses({ store }: Bookkeeper, userId: string, type: string, period: AllowancePeriod): number {
  return store.get<{ used: number }>(
    `SELECT count(*) AS used FROM "CLASS_ENROLLMENTS" e JOIN "CLASS_SESSIONS" s ON s.id = e.session_id
     JOIN "CLASS_TEMPLATES" t ON t.id = s.template_id
     WHERE e.user_id = ? AND e.status = 'confirmed' AND e.deleted_at IS NULL AND s.status <> 'cancelled'
       AND s.date BETWEEN ? AND ? AND t.type = ?
       AND NOT EXISTS (SELECT 1 FROM sale_details d WHERE d.item_reference_id = e.id)`,
    userId,
    period.periodStart,
    period.periodEnd,
    type,
  )!.used;
}

export interface ClassAccess {
  hasAccess: boolean;
  /** Why not. */
  reason: string | null;
  /** Null without a limit, as the next. */
  monthlyLimit: number | null;
  remainingClasses: number | null;
  membershipName: string;
}

/** The membership must be valid on the day of the class. */
export function classAccess(
  keeper: Bookkeeper,
  member: RowOf<typeof members>,
  session: RowOf<typeof classSessions>,
): ClassAccess {
  const { store } = keeper;
  const plan = store.get<{ id: string; name: string; has_class_access: number }>(
    'SELECT id, name, has_class_access FROM "MEMBERSHIPS" WHERE id = ?',
    member.current_membership_id,
  );
  const membershipName = plan?.name ?? '';
  const without = (reason: string): ClassAccess => ({
    hasAccess: false,
    reason,
    monthlyLimit: null,
    remainingClasses: null,
    membershipName,
  });

  const day = session.date!;
  const since = member.membership_coverage_start_date;
  const until = member.membership_expiration_date;
  const verdict = membershipVerdict(member.membership_status, until, { today: day, coverageStartDate: since });
  if (verdict === 'expired') return without('Membership expired');
  if (!plan || !until || verdict === 'inactive' || verdict === 'not-started') return without('No active membership');

  const covered = store.get<{ type: string; monthly_limit: number | null }>(
    `SELECT t.type, a.monthly_limit FROM "CLASS_TEMPLATES" t JOIN "MEMBERSHIP_CLASS_ACCESS" a ON a.class_type = t.type
     WHERE t.id = ? AND a.membership_id = ? AND a.deleted_at IS NULL`,
    session.template_id,
    plan.id,
  );
  if (!covered || !plan.has_class_access) return without('Class type template not found');

  const { monthly_limit: monthlyLimit } = covered;
  const granted = { hasAccess: true, reason: null, monthlyLimit, remainingClasses: null, membershipName };
  if (monthlyLimit === null) return granted;
  const used = usedClasses(keeper, member.user_id!, covered.type, allowancePeriod(since ?? day, until, day));
  const remainingClasses = Math.max(0, monthlyLimit - used);
  if (remainingClasses > 0) return { ...granted, remainingClasses };
  return { ...without('Monthly limit reached'), monthlyLimit, remainingClasses };
}
