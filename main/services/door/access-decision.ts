/** The desk's own opinion of a person at the door. It explains and repairs; what the terminal decided is what happened. */
import { calendarDay, type DayString, esDiaValido } from '@/common/days/calendar-days';
import type { VigenciaProvisional } from '@/common/rules/membership/membership-coverage';
import { daysUntilExpiry } from '@/common/rules/membership/membership-verdict';
import type { DenialReason } from '@main/bridge/types/door.types';
import type { AccessContext } from '../access/access-context';
import type { MemberAccess } from '../member-access/member-access';
import { coversToday } from '../member-access/validity-window';
import type { AccessMember } from './access-member';

export interface AccessDecision {
  accessGranted: boolean;
  denialReason?: DenialReason;
  grantedBy: 'MEMBERSHIP' | 'EMPLOYMENT' | null;
}

/** Null when the membership grants. Stricter than the lists: only "ACTIVE" passes, and unreadable data denies. */
function membershipDenial(member: AccessMember, today: DayString): DenialReason | null {
  if (member.membershipStatus !== 'ACTIVE') return 'MEMBERSHIP_INACTIVE';
  if (!member.membershipExpirationDate) return 'MEMBERSHIP_EXPIRED';
  if ((calendarDay(member.membershipCoverageStartDate) ?? today) > today) return 'MEMBERSHIP_NOT_STARTED';
  const daysLeft = daysUntilExpiry(member.membershipExpirationDate, today);
  if (daysLeft === null) return 'INVALID_MEMBERSHIP_DATA';
  return daysLeft < 0 ? 'MEMBERSHIP_EXPIRED' : null;
}

export function createAccessDecision(
  { auditLog }: AccessContext,
  memberAccess: Pick<MemberAccess, 'resolveStaffAccess'>,
) {
  function isStaffWindowCurrent(memberId: string, window: VigenciaProvisional, today: DayString): boolean {
    const { startDate, expirationDate } = window;
    if (esDiaValido(startDate) && esDiaValido(expirationDate)) return coversToday(window, today);
    auditLog('ACCESS_EVENT_INVALID_STAFF_WINDOW', { memberId, startDate, expirationDate });
    return false;
  }

  /** @param today the gym's */
  return async function resolveAccessDecision(member: AccessMember, today: DayString): Promise<AccessDecision> {
    const { id: memberId, membershipExpirationDate } = member;
    const denialReason = membershipDenial(member, today);
    if (!denialReason) return { accessGranted: true, grantedBy: 'MEMBERSHIP' };
    if (denialReason === 'INVALID_MEMBERSHIP_DATA')
      auditLog('ACCESS_EVENT_INVALID_EXPIRATION', { memberId, membershipExpirationDate });

    const window = await memberAccess.resolveStaffAccess(memberId);
    if (!window || !isStaffWindowCurrent(memberId, window, today))
      return { accessGranted: false, denialReason, grantedBy: null };
    auditLog('ACCESS_EVENT_STAFF_ACCESS_GRANTED', {
      memberId,
      validFrom: window.startDate,
      validTo: window.expirationDate,
      membershipDenialReason: denialReason,
      message: 'Acceso concedido por relación laboral (sin membresía)',
    });
    return { accessGranted: true, grantedBy: 'EMPLOYMENT' };
  };
}
