/** Days given to or taken from memberships: the limits, and what the desk and the backend say to each other. */
import type { DayString } from '@/common/days/calendar-days';

/** In either direction. */
export const MAX_ADJUSTMENT_DAYS = 365;
export const MIN_PENALTY_NOTE_LENGTH = 10;
export const MAX_NOTE_LENGTH = 500;
export const MAX_OCCASION_LENGTH = 60;
/** More members than this are served page by page. */
export const MAX_MEMBERS_PER_GRANT = 200;
/** One operation stops here; launching it again serves the next members. */
export const MAX_MEMBERS_PER_BATCH = 1000;

export const BATCH_NOTICE_LIMITS = { subject: { min: 3, max: 120 }, body: { min: 10, max: 1000 } };

export const GRANT_REASONS = ['MAINTENANCE_CLOSURE', 'MEDICAL', 'COURTESY', 'BIRTHDAY', 'OTHER'] as const;
export type GrantReason = (typeof GRANT_REASONS)[number];

export type AdjustmentSkipReason = 'FROZEN' | 'NO_HISTORY' | 'NO_ELIGIBLE_ROW' | 'ALREADY_ADJUSTED' | 'NOT_IN_GYM';
export type SkipCounts = Partial<Record<AdjustmentSkipReason, number>>;

export function countSkips(skipped: readonly { reason: AdjustmentSkipReason }[], earlier: SkipCounts = {}): SkipCounts {
  const counts = { ...earlier };
  for (const { reason } of skipped) counts[reason] = (counts[reason] ?? 0) + 1;
  return counts;
}

export interface AdjustmentRequest {
  /** One for each operation that the user confirms. Its pages form one batch. */
  operationId: string;
  /** Tells this gift from an equal one on another occasion. */
  occasionTag?: string;
  /** Without these and without a branch: the whole gym. */
  memberIds?: string[];
  branchId?: string;
  days: number;
  reasonCode: GrantReason;
  reasonNote?: string;
  /** Both or neither. */
  closureStartDate?: DayString;
  closureEndDate?: DayString;
  /** Also members whose membership ended during the closure. */
  includeLapsed?: true;
  cursor?: string;
}

export interface AdjustmentPreview {
  eligible: number;
  skipped: SkipCounts;
}

export interface BulkAdjustmentPreview extends AdjustmentPreview {
  total: number;
  /** More members than one operation serves. */
  truncated: boolean;
}

export interface AdjustmentApplyResult {
  batchId: string;
  counts: { applied: number; skipped: number; failed: number };
  applied: { memberId: string; newExpirationDate: DayString; statusRestored: boolean }[];
  skipped: { reason: AdjustmentSkipReason }[];
  failed: { error: string }[];
  /** Members whom the member app did not tell. */
  notificationsSuppressed: number;
}

export interface BulkApplyPage extends AdjustmentApplyResult {
  stopReason?: 'OPERATION_CAP' | null;
  nextCursor?: string | null;
}

export interface PenaltyRequest {
  operationId: string;
  memberId: string;
  /** Days to take away, as a positive count. */
  days: number;
  reasonNote: string;
}

export interface PenaltyResult {
  memberId: string;
  /** This operation had arrived before: nothing was taken this time. */
  alreadyApplied: boolean;
  daysRemoved: number;
  newExpirationDate: DayString;
  leftExpired: boolean;
}

export type RevertOutcome = 'REVERTED' | 'RESTORED_STILL_EXPIRED' | 'SUBSCRIPTION_CANCELLED';

export interface RevertResult {
  counts: { reverted: number; alreadyReverted: number; failed: number };
  reverted: { memberId: string; outcome: RevertOutcome }[];
  failed: { error: string }[];
}

export interface BatchRevertPage extends RevertResult {
  notificationsSuppressed: number;
  /** Rows of the batch that are still to be undone. */
  pending: number;
  nextCursor?: string | null;
}

export interface BatchNotice {
  batchId: string;
  subject: string;
  body: string;
}

export interface BatchNoticeResult {
  sent: number;
  withoutEmail: number;
  failed: number;
}
