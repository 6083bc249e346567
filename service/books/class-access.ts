/** What a member's plan still covers: which classes and appointments, and how many in each month of the membership. */
import type { DayString } from '@/common/days/calendar-days';
import { TAKES_TIME } from '@/common/rules/appointments/appointment-states';
import { type AllowancePeriod, allowancePeriod, periodCovering } from '@/common/rules/membership/plan-coverage';
import { type members, memberships } from '@main/powersync/tables/members.tables';
import type { classSessions } from '@main/powersync/tables/schedule.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { periodsOf } from './memberships';

type Member = RowOf<typeof members>;

/** The plan that covers the day, and the month of it that the day lies in; null without one. */
export function planOn(keeper: Bookkeeper, { user_id, status }: Member, day: DayString) {
  // Whatever membership it has, such an account lets nobody in.
  if (status !== 'ACTIVE') return null;
  const zone = gymZone(keeper);
  const period = periodCovering(periodsOf(keeper, user_id!), day, zone);
  const plan = keeper.store.find(memberships, period?.membershipId ?? '');
  return period && plan ? { plan, allowance: allowancePeriod(period, day, zone) } : null;
}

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

/** One that is on a sale is paid, and takes nothing from the plan. */
export function usedAppointments(
  { store }: Bookkeeper,
  userId: string,
  specialty: string,
  period: AllowancePeriod,
): number {
  return store.get<{ used: number }>(
    `SELECT count(*) AS used FROM "APPOINTMENTS" a JOIN "SPECIALISTS" s ON s.id = a.specialist_id
     WHERE a.user_id = ? AND ${TAKES_TIME} AND a.deleted_at IS NULL
       AND a.date BETWEEN ? AND ? AND s.specialty_type = ?
       AND NOT EXISTS (SELECT 1 FROM sale_details d JOIN sales v ON v.id = d.sale_id
         WHERE d.item_reference_id = a.id AND d.deleted_at IS NULL AND v.status <> 'CANCELLED' AND v.deleted_at IS NULL)`,
    userId,
    period.periodStart,
    period.periodEnd,
    specialty,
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

/** The plan that covers the day of the class decides. */
export function classAccess(keeper: Bookkeeper, member: Member, session: RowOf<typeof classSessions>): ClassAccess {
  const { store } = keeper;
  const day = session.date!;
  const covering = planOn(keeper, member, day);
  const membershipName = covering?.plan.name ?? '';
  const without = (reason: string): ClassAccess => ({
    hasAccess: false,
    reason,
    monthlyLimit: null,
    remainingClasses: null,
    membershipName,
  });
  if (!covering) {
    const periods = periodsOf(keeper, member.user_id!);
    const isOver =
      member.status === 'ACTIVE' &&
      periods.length > 0 &&
      periods.every(({ status, expirationDate }) => status !== 'FROZEN' && expirationDate < day);
    return without(isOver ? 'Membership expired' : 'No active membership');
  }

  const { plan, allowance } = covering;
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
  const remainingClasses = Math.max(0, monthlyLimit - usedClasses(keeper, member.user_id!, covered.type, allowance));
  if (remainingClasses > 0) return { ...granted, remainingClasses };
  return { ...without('Monthly limit reached'), monthlyLimit, remainingClasses };
}
