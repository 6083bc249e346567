/** Undoing one adjustment or a batch, and the e-mail to a batch's members. */
import { z } from 'zod';
import { formatDayShort } from '@/common/days/date-texts';
import {
  BATCH_NOTICE_LIMITS,
  type BatchNoticeResult,
  type BatchRevertPage,
  type RevertResult,
} from '@/common/rules/membership/adjustments';
import { members, membershipAdjustments } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { type AdjustmentRow, revertAdjustment } from '../../books/adjustments';
import { sendEmail } from '../../core/emails';
import { Refusal } from '../../core/errors';
import { readBody, requireOnly } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import { batchRows, pageAfter, suppressedNotices } from './adjustment-batches';

/**
 * Trims before measuring, so spaces alone do not reach the minimum length.
 */
const textWithin = ({ min, max }: { min: number; max: number }) => z.string().trim().min(min).max(max);

const noticeBody = z.strictObject({
  subject: textWithin(BATCH_NOTICE_LIMITS.subject),
  body: textWithin(BATCH_NOTICE_LIMITS.body),
});

const revertBody = z.strictObject({ cursor: z.string().optional() });

/**
 * Rows are looked up by batch and gym, so another gym's batch gives the same 404 as an unknown
 * one.
 */
function requireBatch(call: Call): AdjustmentRow[] {
  const rows = batchRows(call, call.params.id!);
  if (rows.length === 0) throw new Refusal(404, 'Ese lote no existe en este gimnasio.');
  return rows;
}

const notUndone = (rows: readonly AdjustmentRow[]) => rows.filter(({ reverted_at }) => !reverted_at);

/**
 * Rows already undone are passed over, which makes a repeated call harmless. A string from the
 * books is a success and tells the outcome; anything else is a failure and goes into the answer
 * without stopping the loop.
 */
function revertRows(call: Call, rows: readonly AdjustmentRow[]): RevertResult {
  const reverted: RevertResult['reverted'] = [];
  const failed: RevertResult['failed'] = [];
  for (const row of notUndone(rows)) {
    const outcome = revertAdjustment(call, row);
    if (typeof outcome === 'string') reverted.push({ memberId: row.member_id!, outcome });
    else failed.push(outcome);
  }
  // What is neither reverted nor failed was undone earlier: of 10 rows with 6 reverted and 1
  // failed, 3 remain.
  const alreadyReverted = rows.length - reverted.length - failed.length;
  return { counts: { reverted: reverted.length, alreadyReverted, failed: failed.length }, reverted, failed };
}

function revertOne(call: Call): RevertResult {
  // Called without field names: a single undoing takes everything from the path.
  requireOnly(call.body);
  return revertRows(call, [requireOwn(call, membershipAdjustments, call.params.id!) as AdjustmentRow]);
}

/**
 * Undoes one page per call, and the caller repeats it with the returned cursor. Of 120 untouched
 * rows the first call undoes 100, suppresses 50 notices and leaves 20 pending; the second undoes
 * 20, suppresses all 20 and leaves none. Rows that fail stay in the pending count.
 */
function revertBatch(call: Call): BatchRevertPage {
  const { cursor } = readBody(call.body, revertBody);
  const rows = requireBatch(call);
  const pendingBefore = notUndone(rows).length;
  const { page, nextCursor } = pageAfter(rows, ({ id }) => id, cursor);
  const result = revertRows(call, page);
  return {
    ...result,
    notificationsSuppressed: suppressedNotices(rows.length - pendingBefore, result.counts.reverted),
    pending: pendingBefore - result.counts.reverted,
    nextCursor,
  };
}

/** To those who got days and still have them. */
function notifyBatch(call: Call): BatchNoticeResult {
  const { subject, body } = readBody(call.body, noticeBody);
  // Penalties have negative days and are left out, as are grants that were undone.
  const rows = notUndone(requireBatch(call)).filter(({ days }) => days! > 0);
  let sent = 0;
  for (const row of rows) {
    const { name, email } = call.store.find(users, row.user_id!)!;
    if (!email) continue;
    // The member's present date is preferred, since later changes may have moved it past the one
    // this adjustment set.
    const expiration = call.store.find(members, row.member_id!)!.membership_expiration_date;
    const values = {
      nombre: name!,
      dias: String(row.days),
      vence: formatDayShort(expiration ?? row.new_expiration_date!),
    };
    // Replaces in a single pass, so a name that itself contains a placeholder is not filled again.
    // Other words in double braces stay as typed.
    const fill = (text: string) =>
      text.replaceAll(/\{\{(nombre|dias|vence)\}\}/g, (_, placeholder: keyof typeof values) => values[placeholder]);
    sendEmail(call, { recipient: email, subject: fill(subject), body: fill(body) });
    sent++;
  }
  // Members passed over for lack of an address are the difference: 5 rows with 3 sent give 2.
  return { sent, withoutEmail: rows.length - sent, failed: 0 };
}

export default [
  route('POST /membership-adjustments/:id/revert', 'membership_adjustments:create', revertOne),
  route('POST /membership-adjustments/batches/:id/revert', 'membership_adjustments:admin', revertBatch),
  route('POST /membership-adjustments/batches/:id/notify', 'membership_adjustments:create', notifyBatch),
];
