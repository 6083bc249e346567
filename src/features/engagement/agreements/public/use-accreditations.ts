/** Live reads of who is accredited where, and of the agreements in which someone can be accredited today. */
import { mapRead, type Read } from '@/common/async/read';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeDia } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRecord, useRows } from '@/common/replica/use-rows';
import {
  daysUntilDay,
  type ExpiryState,
  expiryState,
  verificationDaysOf,
} from '@/common/rules/agreements/verification-expiry';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { corporateAgreementMembers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAccreditation, CorporateAgreement } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { corporateAgreementKeys as keys } from '../records/agreement-keys';
import { agreementOf } from '../records/use-agreements';

/**
 * Both extra fields are worked out against today when a row is read. They are not columns, so they
 * must not be written back.
 */
interface AccreditationRow extends CorporateAccreditation {
  daysUntilExpiry: number | null;
  expiryState: ExpiryState;
}

export interface AgreementAccreditationRow extends AccreditationRow {
  memberName: string;
  memberCode: string | null;
  membershipStatus: string | null;
}

/**
 * Carries the agreement's terms along with the link, so the link can be verified again without
 * reading its agreement.
 */
export interface MemberAccreditationRow
  extends AccreditationRow, Pick<CorporateAgreement, 'benefitType' | 'verificationValidDays' | 'requiresEvidence'> {
  agreementName: string;
  agreementCode: string;
  agreementIsActive: boolean;
}

/**
 * Shared by both lists, so that a link has the same expiry state on the member's page and on the
 * agreement's. The state is derived from the days and not from the date, which keeps the two
 * fields in agreement.
 */
function accreditationOf(row: SqlRow, today: DayString): AccreditationRow {
  const link = recordOf(corporateAgreementMembers, row);
  const daysUntilExpiry = daysUntilDay(today, link.verificationExpiresAt);
  return { ...link, daysUntilExpiry, expiryState: expiryState(daysUntilExpiry) };
}

/**
 * The id settles ties between links created at the same instant. Without it their order could
 * differ between two reads, and a row could repeat on one page or be missing from the next.
 */
const NEWEST_FIRST = `ORDER BY ${expresionDeInstante('l.created_at', 'DESC')}, l.id`;

/**
 * In SQLite, CROSS JOIN keeps the written order of the tables, so the links are narrowed down
 * first and each member is then looked up by id.
 */
const LINKS_WITH_MEMBER = 'corporate_agreement_members l CROSS JOIN members m ON m.id = l.member_id';
/**
 * The unary plus keeps SQLite from using an index on `deleted_at`, which leaves the choice of
 * index to `agreement_id`. The clause needs the aliases `l` and `m` and binds one value.
 */
const OF_AGREEMENT = 'l.agreement_id = ? AND +l.deleted_at IS NULL AND +m.deleted_at IS NULL';

/** How many `useAgreementAccreditations` lists on all its pages. */
export function useAgreementLinkCount(agreementId: string): Read<number> {
  const sql = `SELECT count(*) AS total FROM ${LINKS_WITH_MEMBER} WHERE ${OF_AGREEMENT}`;
  // The extra 'count' keeps this entry apart from the pages, which start with the same key.
  const read = useRecord<{ total: number }>([...keys.members(agreementId), 'count'], sql, [agreementId]);
  return mapRead(read, (row) => row?.total ?? 0);
}

/**
 * Binds the agreement, the limit and the offset, in that order. With a limit of 20 and an offset
 * of 40 it gives rows 41 to 60.
 */
const PAGE_SQL = `SELECT l.*, ${USER_FULL_NAME_SQL} AS member_name, m.member_number, m.membership_status
  FROM ${LINKS_WITH_MEMBER} ${joinUserSql('m')} WHERE ${OF_AGREEMENT} ${NEWEST_FIRST} LIMIT ? OFFSET ?`;

/** One page, in any status. */
export function useAgreementAccreditations(agreementId: string, limit: number, offset: number) {
  const today = useTodayDateString();
  // Today is part of the key although the SQL does not use it: the transform does, so a new day
  // needs a new entry for the expiry to be worked out again.
  return useRows([...keys.members(agreementId), today, limit, offset], PAGE_SQL, [agreementId, limit, offset], {
    keepPrevious: true,
    transform: (row): AgreementAccreditationRow => ({
      ...accreditationOf(row, today),
      memberName: String(row.member_name ?? 'Socio sin nombre'),
      memberCode: row.member_number as string | null,
      membershipStatus: row.membership_status as string | null,
    }),
  });
}

/**
 * The agreement's name, code and active flag get names of their own, so they cannot be confused
 * with the link's columns from `l.*`. Inactive agreements are included, and the flag tells the
 * reader so.
 */
const OF_MEMBER_SQL = `SELECT l.*, a.name AS agreement_name, a.code AS agreement_code, a.benefit_type,
    a.verification_valid_days, a.requires_evidence, a.is_active AS agreement_is_active
  FROM corporate_agreement_members l CROSS JOIN corporate_agreements a ON a.id = l.agreement_id
  WHERE l.member_id = ? AND +l.deleted_at IS NULL AND +a.deleted_at IS NULL ${NEWEST_FIRST}`;

/** In any status. Nothing is read without a member. */
export function useMemberCorporateAgreements(memberId: string | null) {
  const today = useTodayDateString();
  return useRows([...keys.ofMember(memberId), today], OF_MEMBER_SQL, [memberId], {
    enabled: memberId !== null,
    // SQLite keeps the flags as numbers, hence the comparisons with 1. A null flag counts as
    // false.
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

/**
 * A missing limit leaves that side open, and both limits include their own day: an agreement valid
 * until 2030-05-31 is still offered on that day and no longer on 2030-06-01.
 */
const ACTIVE_SQL = `SELECT * FROM corporate_agreements WHERE deleted_at IS NULL AND is_active = 1
    AND (valid_from IS NULL OR ${expresionDeDia('valid_from', '<= ?')})
    AND (valid_until IS NULL OR ${expresionDeDia('valid_until', '>= ?')})
  ORDER BY ${sqlSpanishOrder('name')}`;

/** Switched on and valid today, by name. */
export function useActiveCorporateAgreements({ enabled = true } = {}) {
  const today = useTodayDateString();
  // Today is bound twice, once for each limit. It is also in the key, so the list is read again
  // when the day changes.
  return useRows(keys.active(today), ACTIVE_SQL, [today, today], { transform: agreementOf, enabled });
}
