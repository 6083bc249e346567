/** The window that an employment grants, and the credentials that former staff have left behind. */
import { calendarDay, type DayString } from '@/common/days/calendar-days';
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import type { AccessContext } from '../access/access-context';
import { accionDeCorte } from './cut-action';
import type { MemberRow, MemberRows } from './member-rows';
import { STAFF_MEMBER_EXISTS, staffHorizon } from './staff-rules';
import { isMembershipCurrent, isMembershipUnexpired, storedWindow, VENTANA_CENTINELA } from './validity-window';

const EMPLOYMENT_SQL = `SELECT e.start_date AS startDate, e.end_date AS endDate
  FROM members m JOIN "EMPLOYEES" e ON e.user_id = m.user_id AND e.gym_id = m.gym_id
  WHERE m.id = ? AND m.deleted_at IS NULL AND e.is_active = 1 AND e.deleted_at IS NULL
  ORDER BY e.end_date IS NOT NULL, e.end_date DESC, e.id LIMIT 1`;

/** Starts from the few staff records, since it runs every minute. */
export const WHOEVER_WORKED_HERE = `m.id IN (SELECT was.id FROM "EMPLOYEES" ever
    CROSS JOIN members was ON was.user_id = ever.user_id AND was.gym_id = ever.gym_id)`;
const STAFF = `${WHOEVER_WORKED_HERE} AND ${STAFF_MEMBER_EXISTS}`;
const FORMER_STAFF = `${WHOEVER_WORKED_HERE} AND m.device_employee_no IS NOT NULL AND NOT ${STAFF_MEMBER_EXISTS}`;

export interface StaleCredentials {
  revocar: string[];
  /**
   * Paid ahead, or paused: the membership's window replaces the staff window, keeps the door closed until it starts, and
   * leaves the fingerprints.
   */
  reescribir: { id: string; firma: string }[];
}

/** A deletion would destroy fingerprints that the membership will need again. */
export const willNeedCredential = (member: MemberRow, today: DayString): boolean =>
  isMembershipUnexpired(member, today) || accionDeCorte(member.membershipStatus) === 'CENTINELA';

/** Otherwise the terminals get the window of the employment. An ended one doesn't stand in the way of a paid membership. */
export const membershipDecides = (member: MemberRow, employment: VigenciaProvisional, today: DayString): boolean =>
  isMembershipCurrent(member, today) || (employment.expirationDate < today && isMembershipUnexpired(member, today));

/** Equal for the same window under the same number. */
function firmaDeLaCredencial(member: MemberRow): string {
  const { beginTime, endTime } = accionDeCorte(member.membershipStatus) ? VENTANA_CENTINELA : storedWindow(member);
  return JSON.stringify([member.deviceEmployeeNo, beginTime, endTime]);
}

export function createStaffAccess({ replica, auditLog }: AccessContext, { members }: { members: MemberRows }) {
  async function resolveStaffAccess(memberId: string): Promise<VigenciaProvisional | null> {
    const employment = await replica.getOptional<Record<'startDate' | 'endDate', string | null>>(EMPLOYMENT_SQL, [
      memberId,
    ]);
    if (!employment) return null;
    const lastDay = calendarDay(employment.endDate);
    // An end that can't be read must not pass for no end.
    if (employment.endDate && !lastDay) {
      auditLog('ACCESS_CONTROL_STAFF_ACCESS_INVALID_END_DATE', { memberId, endDate: employment.endDate });
      return null;
    }
    const today = await members.today();
    const startDate = calendarDay(employment.startDate) ?? today;
    return { startDate, coverageStartDate: startDate, expirationDate: lastDay ?? staffHorizon(today) };
  }

  /** What the terminals get of somebody by their employment; null where the membership decides. */
  async function windowByEmployment(member: MemberRow): Promise<VigenciaProvisional | null> {
    const employment = await resolveStaffAccess(member.id);
    return employment && !membershipDecides(member, employment, await members.today()) ? employment : null;
  }

  return {
    resolveStaffAccess,
    windowByEmployment,

    presentStaff: () => members.where(STAFF),

    async findStaleStaffCredentials(): Promise<StaleCredentials> {
      const today = await members.today();
      const stale: StaleCredentials = { revocar: [], reescribir: [] };
      for (const member of await members.where(FORMER_STAFF)) {
        if (!willNeedCredential(member, today)) stale.revocar.push(member.id);
        else if (!isMembershipCurrent(member, today))
          stale.reescribir.push({ id: member.id, firma: firmaDeLaCredencial(member) });
      }
      return stale;
    },
  };
}

export type StaffAccess = ReturnType<typeof createStaffAccess>;
