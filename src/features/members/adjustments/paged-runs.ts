/** A large grant and the undo of a batch, one page after the other. A failed page keeps what the earlier ones did. */
import {
  type AdjustmentApplyResult,
  type AdjustmentRequest,
  countSkips,
  type SkipCounts,
} from '@/common/rules/membership/adjustments';
import { membershipAdjustmentsClient } from './membership-adjustments-client';

/**
 * What a grant and an undo have in common. Both runs build it through withPage, so a field added
 * here needs a starting value in NOTHING_YET unless it is optional.
 */
interface RunTotals {
  /** Those that were answered. */
  pages: number;
  failed: number;
  notificationsSuppressed: number;
  /**
   * Message of the first failure met in the whole run; later pages do not replace it.
   */
  primerError?: string;
  /** Why the run ended early; null when it finished. */
  detenidoPor: string | null;
}

export interface BulkGrantTotals extends RunTotals {
  applied: number;
  skipped: number;
  skippedPorMotivo: SkipCounts;
  /** Those who got days. */
  members: AdjustmentApplyResult['applied'];
  /**
   * Copied from the latest page rather than accumulated, and null when that page gives none.
   */
  stopReason: 'OPERATION_CAP' | null;
}

export interface UndoTotals extends RunTotals {
  reverted: number;
  alreadyReverted: number;
  pending: number;
}

export interface RunWatcher<Totals> {
  /** With the members whose date this page moved. */
  onPage: (totals: Totals, changed: readonly { memberId: string }[]) => void;
  /** Asked between pages, so that the page in flight is always counted. */
  shouldStop: () => boolean;
}

/**
 * Both runs spread this into an object of their own, so the shared constant is not changed.
 */
const NOTHING_YET: RunTotals = { pages: 0, failed: 0, notificationsSuppressed: 0, detenidoPor: null };

interface AnyPage {
  counts: { failed: number };
  failed: { error: string }[];
  notificationsSuppressed: number;
}

/**
 * Returns new totals instead of changing the old ones, so an object already handed to onPage keeps
 * its numbers. With 2 pages and 3 failures so far, a page with 1 failure gives 3 and 4.
 */
const withPage = (totals: RunTotals, page: AnyPage): RunTotals => ({
  pages: totals.pages + 1,
  failed: totals.failed + page.counts.failed,
  notificationsSuppressed: totals.notificationsSuppressed + page.notificationsSuppressed,
  primerError: totals.primerError ?? page.failed[0]?.error,
  detenidoPor: null,
});

export async function runBulkGrant(
  request: AdjustmentRequest,
  { onPage, shouldStop }: RunWatcher<BulkGrantTotals>,
): Promise<BulkGrantTotals> {
  let totals: BulkGrantTotals = {
    ...NOTHING_YET,
    applied: 0,
    skipped: 0,
    skippedPorMotivo: { FROZEN: 0, NO_HISTORY: 0, NO_ELIGIBLE_ROW: 0, ALREADY_ADJUSTED: 0, NOT_IN_GYM: 0 },
    members: [],
    stopReason: null,
  };
  // A request that carries a cursor starts from there. The loop has no condition: it ends only by
  // a return or a thrown error.
  for (let { cursor } = request; ;) {
    const answer = await membershipAdjustmentsClient.applyBulk({ ...request, cursor });
    // An unsuccessful answer is returned, not thrown. It adds nothing to the totals, and onPage is
    // not called for it.
    if (!answer.success) return { ...totals, detenidoPor: answer.error.message };
    const page = answer.data;
    totals = {
      ...withPage(totals, page),
      applied: totals.applied + page.counts.applied,
      skipped: totals.skipped + page.counts.skipped,
      skippedPorMotivo: countSkips(page.skipped, totals.skippedPorMotivo),
      members: [...totals.members, ...page.applied],
      stopReason: page.stopReason ?? null,
    };
    // Called before either exit below, so that the last page is reported too.
    onPage(totals, page.applied);
    // Comes before shouldStop: a stop asked for during the last page still counts as a finished
    // run, with detenidoPor null.
    if (!page.nextCursor) return totals;
    if (shouldStop()) return { ...totals, detenidoPor: 'Lo detuviste. Los socios ya atendidos conservan sus días.' };
    cursor = page.nextCursor;
  }
}

export async function runBatchUndo(
  batchId: string,
  { onPage }: Pick<RunWatcher<UndoTotals>, 'onPage'>,
): Promise<UndoTotals> {
  let totals: UndoTotals = { ...NOTHING_YET, reverted: 0, alreadyReverted: 0, pending: 0 };
  for (let cursor: string | undefined; ;) {
    const answer = await membershipAdjustmentsClient.revertBatch(batchId, cursor);
    if (!answer.success) {
      const { code, message } = answer.error;
      return {
        ...totals,
        detenidoPor: code === 'NETWORK_ERROR' ? 'Se interrumpió la conexión con el servidor.' : message,
      };
    }
    const page = answer.data;
    // The counts add up, but pending is replaced by the newest page's figure: 40 and then 15
    // leaves 15, not 55.
    totals = {
      ...withPage(totals, page),
      reverted: totals.reverted + page.counts.reverted,
      alreadyReverted: totals.alreadyReverted + page.counts.alreadyReverted,
      pending: page.pending,
    };
    onPage(totals, page.reverted);
    if (!page.nextCursor) return totals;
    cursor = page.nextCursor;
  }
}
