/** The adjustments in the replica: those of one member, and the latest batches. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRows } from '@/common/replica/use-rows';
import type { ClosureDates } from './adjustment-texts';

interface AdjustmentFacts extends ClosureDates {
  /** Negative for a sanction. */
  days: number;
  /**
   * Null reads as OTHER in the title; a code without a label reads as "Ajuste".
   */
  reasonCode: string | null;
  reasonNote: string | null;
  createdAt: string | null;
  performedByName: string | null;
}

export interface MemberAdjustmentRow extends AdjustmentFacts {
  id: string;
  previousExpirationDate: string | null;
  newExpirationDate: string | null;
  statusRestored: number | null;
  revertedAt: string | null;
}

/**
 * The left join keeps an adjustment whose performer has no row in USERS.
 */
const WITH_PERFORMER = 'membership_adjustments a LEFT JOIN "USERS" u ON u.id = a.performed_by';

/**
 * In SQLite the unary plus keeps an index on deleted_at from being chosen for that condition. The
 * order goes through the instant expression because stored instants differ in form.
 */
const MEMBER_ADJUSTMENTS_SQL = `
  SELECT a.id, a.days, a.previous_expiration_date, a.new_expiration_date, a.reason_code, a.reason_note,
    a.closure_start_date, a.closure_end_date, a.status_restored, a.reverted_at, a.created_at,
    ${USER_FULL_NAME_SQL} AS performed_by_name
  FROM ${WITH_PERFORMER} WHERE a.member_id = ? AND +a.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('a.created_at', 'DESC')}`;

/**
 * The member's id is in the key as well as in the parameters, so each member has a separate entry.
 */
export const useMemberAdjustments = (memberId: string, enabled: boolean) =>
  useRows<MemberAdjustmentRow>(['membershipAdjustments', 'member', memberId], MEMBER_ADJUSTMENTS_SQL, [memberId], {
    enabled,
  });

/**
 * The two counts add up to socios: 12 rows with 3 reverted give 9 pendientes and 3 revertidos.
 */
export interface AdjustmentBatchRow extends AdjustmentFacts {
  batchId: string;
  socios: number;
  pendientes: number;
  revertidos: number;
}

const LATEST_BATCHES = 100;
/**
 * The maximum is taken over the converted instant, not the stored text, whose forms don't compare
 * correctly.
 */
const BATCH_CREATED_AT = `MAX(${expresionDeInstante('a.created_at')})`;

/**
 * COUNT(a.reverted_at) skips nulls, hence the two counts. MAX only picks a value from columns that
 * are expected to be equal within a batch. The limit applies after grouping, so it counts batches
 * and not members.
 */
const ADJUSTMENT_BATCHES_SQL = `
  SELECT a.batch_id, COUNT(*) AS socios, COUNT(*) - COUNT(a.reverted_at) AS pendientes,
    COUNT(a.reverted_at) AS revertidos, MAX(a.days) AS days, MAX(a.reason_code) AS reason_code,
    MAX(a.reason_note) AS reason_note, MAX(a.closure_start_date) AS closure_start_date,
    MAX(a.closure_end_date) AS closure_end_date, ${BATCH_CREATED_AT} AS created_at,
    MAX(${USER_FULL_NAME_SQL}) AS performed_by_name
  FROM ${WITH_PERFORMER} WHERE +a.deleted_at IS NULL
  GROUP BY a.batch_id ORDER BY ${BATCH_CREATED_AT} DESC LIMIT ${LATEST_BATCHES}`;

export const useAdjustmentBatches = () =>
  useRows<AdjustmentBatchRow>(['membershipAdjustments', 'batches'], ADJUSTMENT_BATCHES_SQL);
