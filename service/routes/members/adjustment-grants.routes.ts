/** Giving days to members, in one call or page by page, and taking days from one. */
import { z } from 'zod';
import {
  type AdjustmentApplyResult,
  type AdjustmentRequest,
  type BulkAdjustmentPreview,
  type BulkApplyPage,
  countSkips,
  GRANT_REASONS,
  MAX_ADJUSTMENT_DAYS,
  MAX_MEMBERS_PER_BATCH,
  MAX_MEMBERS_PER_GRANT,
  MAX_NOTE_LENGTH,
  MAX_OCCASION_LENGTH,
  MIN_PENALTY_NOTE_LENGTH,
  type PenaltyResult,
} from '@/common/rules/membership/adjustments';
import { branches } from '@main/powersync/tables/gym.tables';
import { type AdjustmentRow, deductDays, grantDays, judgeGrant } from '../../books/adjustments';
import { readBody } from '../../core/fields';
import { gymDay } from '../../core/gym-days';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import { batchRows, pageAfter, suppressedNotices } from './adjustment-batches';

const SAMPLE_SIZE = 5;

/**
 * The operation id is also the batch id of the stored rows, so a repeated call finds what the
 * earlier one did.
 */
const operation = { operationId: z.uuid(), days: z.int().min(1).max(MAX_ADJUSTMENT_DAYS) };
const note = z.string().trim().max(MAX_NOTE_LENGTH);
const memberIds = z.array(z.string().min(1)).min(1);

/**
 * The closure days come together or not at all, and lapsed members may be included only with a
 * closure. ISO dates sort as text, so a plain comparison is enough; a closure of one day, with
 * both dates equal, passes.
 */
const grant = z
  .strictObject({
    ...operation,
    reasonCode: z.enum(GRANT_REASONS),
    reasonNote: note.optional(),
    occasionTag: z.string().max(MAX_OCCASION_LENGTH).optional(),
    closureStartDate: z.iso.date().optional(),
    closureEndDate: z.iso.date().optional(),
    includeLapsed: z.literal(true).optional(),
  })
  .refine(
    ({ closureStartDate: from, closureEndDate: to, includeLapsed }) =>
      from && to ? from <= to : !from && !to && !includeLapsed,
    { path: ['closureStartDate'], error: 'a closure needs both of its days, in order' },
  );

const plainGrant = grant.safeExtend({ memberIds: memberIds.max(MAX_MEMBERS_PER_GRANT) });

/**
 * The list has no upper limit here, because the work is done page by page. With neither members
 * nor a branch, the request covers the whole gym.
 */
const bulkGrant = grant
  .safeExtend({ memberIds: memberIds.optional(), branchId: z.uuid().optional(), cursor: z.string().optional() })
  .refine((body) => !body.memberIds || !body.branchId, { path: ['branchId'], error: 'not together with memberIds' });

/**
 * Unlike a grant, a penalty is for one member and must have a note of a minimum length.
 */
const penalty = z.strictObject({
  ...operation,
  memberId: z.string().min(1),
  reasonNote: note.min(MIN_PENALTY_NOTE_LENGTH),
});

/** The ids of the members that the request is for, each once. */
function scopeOf(call: Call, request: AdjustmentRequest): string[] {
  // A member listed twice would otherwise be judged and served twice.
  if (request.memberIds) return [...new Set(request.memberIds)];
  // A branch of another gym is refused before the query. Null switches the branch condition off,
  // which is why the value is bound twice.
  const branchId = request.branchId ? requireOwn(call, branches, request.branchId).id : null;
  return call.store
    .all<{ id: string }>(
      'SELECT id FROM members WHERE gym_id = ? AND deleted_at IS NULL AND (? IS NULL OR preferred_branch_id = ?)',
      call.session.gymId,
      branchId,
      branchId,
    )
    .map(({ id }) => id);
}

/**
 * A verdict is either a string, the reason for passing the member over, or an object that holds
 * the member. Each id gets one verdict, so eligible and skipped together make up the total.
 */
function judgeScope(call: Call, request: AdjustmentRequest) {
  const verdicts = scopeOf(call, request).map((id) => judgeGrant(call, id, request));
  return {
    total: verdicts.length,
    eligible: verdicts.flatMap((verdict) => (typeof verdict === 'string' ? [] : [verdict.member.id])),
    skipped: countSkips(verdicts.flatMap((reason) => (typeof reason === 'string' ? [{ reason }] : []))),
  };
}

function preview(call: Call) {
  const { eligible, skipped } = judgeScope(call, readBody(call.body, plainGrant));
  const sample = eligible.slice(0, SAMPLE_SIZE).map((memberId) => ({ memberId }));
  return { eligible: eligible.length, skipped, sample };
}

/**
 * Judges the whole scope and ignores a cursor, so the figures are for the full operation and not
 * for a page.
 */
function previewBulk(call: Call): BulkAdjustmentPreview {
  const { total, eligible, skipped } = judgeScope(call, readBody(call.body, bulkGrant));
  return { total, eligible: eligible.length, skipped, truncated: eligible.length > MAX_MEMBERS_PER_BATCH };
}

/** Only members who get days count towards the cap, so a new launch gets past those who were served. */
function grantTo(call: Call, ids: readonly string[], request: AdjustmentRequest) {
  // Counts what earlier calls with this operation id already stored, so the cap holds over all
  // pages together.
  const servedBefore = batchRows(call, request.operationId).length;
  const applied: AdjustmentApplyResult['applied'] = [];
  const skipped: AdjustmentApplyResult['skipped'] = [];
  let isCapped = false;
  for (const memberId of ids) {
    // Judged again right before granting, not taken from a preview, since the member may have
    // changed since then.
    const verdict = judgeGrant(call, memberId, request);
    if (typeof verdict === 'string') {
      skipped.push({ reason: verdict });
      continue;
    }
    // Tested only once a further eligible member turns up. With room for two, the third eligible
    // one stops the loop and gets nothing; if the list ends after the second, the cap is not
    // reported. Members who are skipped use up no room.
    isCapped = servedBefore + applied.length >= MAX_MEMBERS_PER_BATCH;
    if (isCapped) break;
    const row = grantDays(call, verdict, request);
    applied.push({ memberId, newExpirationDate: row.new_expiration_date!, statusRestored: row.status_restored === 1 });
  }
  const result: AdjustmentApplyResult = {
    batchId: request.operationId,
    // A call is one transaction here: no member fails alone.
    counts: { applied: applied.length, skipped: skipped.length, failed: 0 },
    applied,
    skipped,
    failed: [],
    notificationsSuppressed: suppressedNotices(servedBefore, applied.length),
  };
  return { result, isCapped };
}

function apply(call: Call): AdjustmentApplyResult {
  const request = readBody(call.body, plainGrant);
  return grantTo(call, scopeOf(call, request), request).result;
}

/**
 * Sorts the ids and serves one page per call: 250 members take three calls of 100, 100 and 50. The
 * scope is read anew each time, and the cursor carries on after the last id.
 */
function applyBulk(call: Call): BulkApplyPage {
  const request = readBody(call.body, bulkGrant);
  const { page, nextCursor } = pageAfter(scopeOf(call, request), (id) => id, request.cursor);
  const { result, isCapped } = grantTo(call, page, request);
  // A capped answer carries no cursor, so the caller stops instead of asking for the next page.
  return isCapped ? { ...result, stopReason: 'OPERATION_CAP' } : { ...result, nextCursor };
}

function applyPenalty(call: Call): PenaltyResult {
  const request = readBody(call.body, penalty);
  // Finds the penalty if this operation already took days from the member. The sign matters,
  // because a grant could be stored under the same id.
  const earlier = batchRows(call, request.operationId).find(
    ({ member_id, days }) => member_id === request.memberId && days! < 0,
  );
  const row: AdjustmentRow = earlier ?? deductDays(call, request);
  // A repeated call reports 0 days removed and the date set the first time: a penalty of 5 answers
  // 5, then 0. A membership that ends today does not count as expired, since only an earlier day
  // does.
  return {
    memberId: request.memberId,
    alreadyApplied: earlier !== undefined,
    daysRemoved: earlier ? 0 : request.days,
    newExpirationDate: row.new_expiration_date!,
    leftExpired: row.new_expiration_date! < gymDay(call),
  };
}

/**
 * Granting to a list of members needs the create right; bulk grants and penalties need the admin
 * right, for previews as well.
 */
export default [
  route('POST /membership-adjustments/preview', 'membership_adjustments:create', preview),
  route('POST /membership-adjustments/apply', 'membership_adjustments:create', apply),
  route('POST /membership-adjustments/preview-bulk', 'membership_adjustments:admin', previewBulk),
  route('POST /membership-adjustments/apply-bulk', 'membership_adjustments:admin', applyBulk),
  route('POST /membership-adjustments/apply-penalty', 'membership_adjustments:admin', applyPenalty),
];
