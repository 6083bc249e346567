/** Live reads of who is accredited where, and of the agreements in which someone can be accredited today. */
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeDia } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRows } from '@/common/replica/use-rows';
import {
  daysUntilDay,
  type ExpiryState,
  expiryState,
  verificationDaysOf,
} from '@/common/rules/agreements/verification-expiry';
import type { SqlRow } from '@main/bridge/types/db.types';
import { corporateAgreementMembers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAccreditation, CorporateAgreement } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { corporateAgreementKeys as keys } from '../records/agreement-keys';
import { agreementOf } from '../records/use-agreements';

interface AccreditationRow extends CorporateAccreditation {
  daysUntilExpiry: number | null;
  expiryState: ExpiryState;
}

export interface AgreementAccreditationRow extends AccreditationRow {
  memberName: string;
  memberCode: string | null;
  membershipStatus: string | null;
}

export interface MemberAccreditationRow
  extends AccreditationRow, Pick<CorporateAgreement, 'benefitType' | 'verificationValidDays' | 'requiresEvidence'> {
  agreementName: string;
  agreementCode: string;
  agreementIsActive: boolean;
}

function accreditationOf(row: SqlRow, today: DayString): AccreditationRow {
  const link = recordOf(corporateAgreementMembers, row);
  const daysUntilExpiry = daysUntilDay(today, link.verificationExpiresAt);
  return { ...link, daysUntilExpiry, expiryState: expiryState(daysUntilExpiry) };
}

const NEWEST_FIRST = `ORDER BY ${expresionDeInstante('l.created_at', 'DESC')}, l.id`;

const OF_AGREEMENT_SQL = `SELECT l.*, ${USER_FULL_NAME_SQL} AS member_name, m.member_number, m.membership_status
  FROM corporate_agreement_members l CROSS JOIN members m ON m.id = l.member_id ${joinUserSql('m')}
  WHERE l.agreement_id = ? AND +l.deleted_at IS NULL AND +m.deleted_at IS NULL ${NEWEST_FIRST}`;

/** In any status. */
export function useAgreementAccreditations(agreementId: string) {
  const today = useTodayDateString();
  return useRows([...keys.members(agreementId), today], OF_AGREEMENT_SQL, [agreementId], {
    transform: (row): AgreementAccreditationRow => ({
      ...accreditationOf(row, today),
      memberName: String(row.member_name ?? 'Socio sin nombre'),
      memberCode: row.member_number as string | null,
      membershipStatus: row.membership_status as string | null,
    }),
  });
}

const OF_MEMBER_SQL = `SELECT l.*, a.name AS agreement_name, a.code AS agreement_code, a.benefit_type,
    a.verification_valid_days, a.requires_evidence, a.is_active AS agreement_is_active
  FROM corporate_agreement_members l CROSS JOIN corporate_agreements a ON a.id = l.agreement_id
  WHERE l.member_id = ? AND +l.deleted_at IS NULL AND +a.deleted_at IS NULL ${NEWEST_FIRST}`;

/** In any status. Nothing is read without a member. */
export function useMemberCorporateAgreements(memberId: string | null) {
  const today = useTodayDateString();
  return useRows([...keys.ofMember(memberId), today], OF_MEMBER_SQL, [memberId], {
    enabled: memberId !== null,
    transform: (row): MemberAccreditationRow => ({
      ...accreditationOf(row, today),
      agreementName: String(row.agreement_name),
      agreementCode: String(row.agreement_code),
      agreementIsActive: row.agreement_is_active === 1,
      benefitType: row.benefit_type as CorporateAgreement['benefitType'],
      verificationValidDays: verificationDaysOf(row.verification_valid_days as number | null),
      requiresEvidence: row.requires_evidence === 1,
    }),
  });
}

const ACTIVE_SQL = `SELECT * FROM corporate_agreements WHERE deleted_at IS NULL AND is_active = 1
    AND (valid_from IS NULL OR ${expresionDeDia('valid_from', '<= ?')})
    AND (valid_until IS NULL OR ${expresionDeDia('valid_until', '>= ?')})
  ORDER BY name COLLATE NOCASE`;

/** Switched on and valid today, by name. */
export function useActiveCorporateAgreements({ enabled = true } = {}) {
  const today = useTodayDateString();
  return useRows(keys.active(today), ACTIVE_SQL, [today, today], { transform: agreementOf, enabled });
}
