/** Live reads of the agreements, their tiers and how many members count for them today. */
import { useMemo } from 'react';
import { combineReads, mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, type DayString, storedDay } from '@/common/days/calendar-days';
import { expresionDeDia } from '@/common/days/day-clauses';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { useRecord, useRows } from '@/common/replica/use-rows';
import {
  ACCREDITED_MEMBERS_COUNT_SQL,
  CORPORATE_MEMBER_COUNT_SQL,
  currentCorporateTier,
  type TierModel,
  tierModelOf,
} from '@/common/rules/agreements/agreement-tiers';
import { EXPIRING_SOON_DAYS } from '@/common/rules/agreements/verification-expiry';
import { sqlSpanishOrder } from '@/common/text/collation';
import type { SqlRow } from '@main/bridge/types/db.types';
import { corporateAgreements, corporateAgreementTiers } from '@main/powersync/tables/engagement.tables';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { corporateAgreementKeys as keys } from './agreement-keys';

export const agreementOf = (row: SqlRow): CorporateAgreement => recordOf(corporateAgreements, row);
const tierOf = (row: SqlRow): CorporateAgreementTier => recordOf(corporateAgreementTiers, row);

export interface CorporateAgreementListItem extends CorporateAgreement {
  /** Of the active tiers. */
  tierCount: number;
  /**
   * Worked out from the same active tiers that `tierCount` counts.
   */
  model: TierModel;
  activeMemberCount: number;
  currentTier: CorporateAgreementTier | null;
  tierIsManual: boolean;
}

/**
 * Expects the tiers of this agreement alone, already limited to the active ones, since it counts
 * what it is given and does not filter.
 */
function listItemOf(
  agreement: CorporateAgreement,
  tiers: readonly CorporateAgreementTier[],
  activeMemberCount: number,
): CorporateAgreementListItem {
  const { tier, isManual } = currentCorporateTier(agreement, tiers, activeMemberCount);
  const model = tierModelOf(tiers);
  return { ...agreement, tierCount: tiers.length, model, activeMemberCount, currentTier: tier, tierIsManual: isManual };
}

/** The active ones first, each group by name. */
export function useCorporateAgreementsList(): Read<CorporateAgreementListItem[]> {
  // Part of the key of the counts below, so a change of day starts a new read of them while
  // agreements and tiers keep theirs.
  const today = useTodayDateString();
  const agreements = useRows(
    keys.list,
    `SELECT * FROM corporate_agreements WHERE deleted_at IS NULL ORDER BY is_active DESC, ${sqlSpanishOrder('name')}`,
    [],
    { transform: agreementOf },
  );
  // One query brings the active tiers of all agreements, and they are shared out below by
  // agreement. This avoids a separate read for each line of the list.
  const tiers = useRows(
    keys.allTiers,
    'SELECT * FROM corporate_agreement_tiers WHERE deleted_at IS NULL AND is_active = 1 ORDER BY agreement_id, min_members',
    [],
    { transform: tierOf },
  );
  // Both placeholders of the count take today's date.
  const counts = useRows<{ agreementId: string; total: number }>(keys.stats(today), CORPORATE_MEMBER_COUNT_SQL, [
    today,
    today,
  ]);
  // The three reads are joined into one before the list is built, so no line is made from tiers
  // without their counts. The memo keeps the same list until one of the reads changes.
  return useMemo(
    () =>
      mapRead(combineReads({ agreements, tiers, counts }), (read) =>
        read.agreements.map((agreement) => {
          const isOwn = ({ agreementId }: { agreementId: string }) => agreementId === agreement.id;
          // An agreement without a row among the counts is shown with 0 members.
          return listItemOf(agreement, read.tiers.filter(isOwn), read.counts.find(isOwn)?.total ?? 0);
        }),
      ),
    [agreements, tiers, counts],
  );
}

export interface CorporateAgreementsSummary {
  activeAgreements: number;
  /** Active links: a member of two agreements counts twice. */
  accreditedMembers: number;
  expiringIn30Days: number;
}

/**
 * The active agreements are counted in a subquery of their own, because the join would leave out
 * those without links and repeat those with several. Without a GROUP BY the query gives one row
 * even when there are no links. In SQLite, CROSS JOIN fixes the order of the loops: agreements
 * first, then the links of each.
 */
const SUMMARY_SQL = `SELECT
    (SELECT count(*) FROM corporate_agreements WHERE deleted_at IS NULL AND is_active = 1) AS active_agreements,
    count(*) AS accredited_members,
    count(*) FILTER (WHERE ${expresionDeDia('l.verification_expires_at', 'BETWEEN ? AND ?')}) AS expiringIn30Days
  FROM corporate_agreements a CROSS JOIN corporate_agreement_members l ON l.agreement_id = a.id
  WHERE a.deleted_at IS NULL AND +l.deleted_at IS NULL AND +l.status = 'ACTIVE'`;

export function useCorporateAgreementsSummary() {
  const today = useTodayDateString();
  // BETWEEN includes both ends: a verification that expires today or on `lastDay` is counted, and
  // one that expired yesterday is not.
  const lastDay = addDaysToDay(today, EXPIRING_SOON_DAYS);
  return useRecord<CorporateAgreementsSummary>(keys.summary(today), SUMMARY_SQL, [today, lastDay]);
}

/**
 * A deleted agreement gives no row, just like an id that does not exist.
 */
export const useCorporateAgreement = (id: string) =>
  useRecord(keys.detail(id), 'SELECT * FROM corporate_agreements WHERE id = ? AND +deleted_at IS NULL', [id], {
    transform: agreementOf,
  });

/** The inactive ones too, by their minimum. */
export const useAgreementTiers = (agreementId: string) =>
  useRows(
    keys.tiers(agreementId),
    'SELECT * FROM corporate_agreement_tiers WHERE agreement_id = ? AND +deleted_at IS NULL ORDER BY min_members',
    [agreementId],
    { transform: tierOf },
  );

/**
 * The key extends that of the counts with the agreement, so each agreement and day has its own
 * entry.
 */
export function useAgreementMemberCount(agreementId: string): Read<number> {
  const today = useTodayDateString();
  const read = useRecord<{ total: number }>(
    [...keys.stats(today), agreementId],
    ACCREDITED_MEMBERS_COUNT_SQL,
    [today, today, agreementId],
    // At midnight the tier editor, which needs the count, must keep what was typed.
    { keepPrevious: true },
  );
  // No row is read as 0 members.
  return mapRead(read, (row) => row?.total ?? 0);
}

/** The first sale that was charged at another tier than the one before it. */
export interface TierChange {
  date: DayString;
  tierLabel: string | null;
  /**
   * The count stored with that sale, not today's; a missing one becomes 0.
   */
  activeMemberCount: number;
}

// Collapsed here: a large agreement has thousands of sales and a handful of changes.
const TIER_CHANGES_SQL = `SELECT * FROM (
    SELECT applied_at, corporate_tier_label AS label, corporate_active_member_count AS member_count,
      lag(corporate_tier_label) OVER by_time AS label_before, row_number() OVER by_time AS position
    FROM applied_discounts
    WHERE corporate_agreement_id = ? AND +deleted_at IS NULL
      AND (corporate_tier_label IS NOT NULL OR corporate_active_member_count IS NOT NULL)
    WINDOW by_time AS (ORDER BY ${expresionDeInstante('applied_at')}))
  WHERE position = 1 OR label IS NOT label_before ORDER BY position`;

/**
 * The query numbers the sales by time and keeps the first, plus each whose label differs from the
 * one before. Labels Base, Base, Plata leave the sales at positions 1 and 3. IS NOT also sees a
 * change to or from null, which `<>` would miss. The test for position 1 is needed because a first
 * sale with a null label would equal the null that `lag` gives it.
 */
export function useTierChanges(agreementId: string): Read<TierChange[]> {
  const zone = useGymTimeZone();
  // The zone belongs in the key although the SQL does not use it: `transform` derives the day from
  // the instant in that zone, so another zone can give other days from the same rows.
  return useRows([...keys.tierChanges(agreementId), zone], TIER_CHANGES_SQL, [agreementId], {
    transform: (row) => ({
      date: storedDay(String(row.applied_at), zone),
      tierLabel: row.label as string | null,
      activeMemberCount: Number(row.member_count) || 0,
    }),
  });
}
