/**
 * What the member's corporate agreements give on the cart. They are read once for each member and priced while
 * rendering, so that the amount never lags behind a change of the cart.
 */
import { useMemo } from 'react';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { ACCREDITED_MEMBERS_COUNT_SQL } from '@/common/rules/agreements/agreement-tiers';
import { type MemberAgreement, resolveCorporateBenefit } from '@/common/rules/discounts/corporate-benefit';
import type { DiscountCartLine } from '@/common/rules/sales/discount-rules';
import type { SqlRow } from '@main/bridge/types/db.types';
import {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
} from '@main/powersync/tables/engagement.tables';
import { members } from '@main/powersync/tables/members.tables';
import { recordOf } from '@main/powersync/tables/rows';

/**
 * In SQLite a CROSS JOIN fixes the order of the loops: first the member's links, then each link's
 * agreement by id. Each row carries the agreement's columns along with the link's status and
 * expiry.
 */
const AGREEMENTS_SQL = `SELECT a.*, l.status, l.verification_expires_at
  FROM corporate_agreement_members l CROSS JOIN corporate_agreements a ON a.id = l.agreement_id
  WHERE l.member_id = ? AND +l.deleted_at IS NULL AND +a.deleted_at IS NULL`;

const TIERS_SQL = `SELECT * FROM corporate_agreement_tiers
  WHERE agreement_id = ? AND +is_active = 1 AND +deleted_at IS NULL ORDER BY min_members`;

/**
 * One joined row is read twice, once as the agreement and once as the member's link to it.
 */
async function withTiersAndCount(row: SqlRow, today: DayString): Promise<MemberAgreement> {
  const agreement = recordOf(corporateAgreements, row);
  const { status, verificationExpiresAt } = recordOf(corporateAgreementMembers, row);
  // The parameters are positional: the count takes the day twice before the agreement's id. The
  // `!` further down relies on that query returning a row; without one this throws, and the
  // member's whole read fails.
  const [tiers, counted] = await Promise.all([
    readRows(TIERS_SQL, [agreement.id]),
    readRow<{ total: number }>(ACCREDITED_MEMBERS_COUNT_SQL, [today, today, agreement.id]),
  ]);
  return {
    agreement,
    link: { status, verificationExpiresAt },
    tiers: tiers.map((tier) => recordOf(corporateAgreementTiers, tier)),
    count: counted!.total,
  };
}

async function readMemberAgreements(memberId: string, today: DayString): Promise<MemberAgreement[]> {
  try {
    const rows = await readRows(AGREEMENTS_SQL, [memberId]);
    // Two desks may each have accredited the member while offline.
    const firsts = rows.filter((row, at) => rows.findIndex(({ id }) => id === row.id) === at);
    // Each agreement is kept at its first position only: for ids A, B, A the third row finds index
    // 0, not 2, and is dropped. One agreement that fails to load rejects them all.
    return await Promise.all(firsts.map((row) => withTiersAndCount(row, today)));
  } catch (error) {
    // Rethrown so that the caller can tell a failed read from a member without agreements, which
    // an empty list would hide.
    console.error('[corporate-benefit] resolución degradada a «sin convenio»:', error);
    throw error;
  }
}

/** After a failed read there is neither a candidate nor a reason, and the sale can go on. */
export function useCorporateBenefit(
  memberId: string | undefined,
  lines: readonly DiscountCartLine[],
  branchId: string | null,
  pinnedTierId: string | null = null,
) {
  const today = useTodayDateString();
  // The day is part of the key, since the count depends on it. The cart and branch are not, so
  // changing them reprices without another read.
  const { data, ...read } = useReport(
    ['member-corporate-benefit', memberId, today],
    () => readMemberAgreements(memberId!, today),
    {
      tables: [corporateAgreementMembers, corporateAgreements, corporateAgreementTiers, members],
      enabled: memberId !== undefined,
    },
  );
  // While there is no data, the benefit is resolved over an empty list, so callers get the same
  // shape during loading and after a failure.
  const result = useMemo(
    () => resolveCorporateBenefit(data ?? [], { lines, branchId, today, pinnedTierId }),
    [data, lines, branchId, today, pinnedTierId],
  );
  // The raw agreements stay inside; callers get the resolved benefit plus the state of the read.
  return { ...result, ...read };
}

export type CorporateBenefit = ReturnType<typeof useCorporateBenefit>;
