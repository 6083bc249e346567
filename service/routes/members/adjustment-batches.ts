/** What granting and undoing a batch of adjustments share. */
import type { AdjustmentRow } from '../../books/adjustments';
import type { Bookkeeper } from '../../core/bookkeeper';

const PAGE_SIZE = 100;
/** The member app tells only the first members of a batch of their new date. */
const MAX_AUTOMATIC_NOTICES = 50;

export const batchRows = ({ store, session }: Bookkeeper, batchId: string) =>
  store.all<AdjustmentRow>(
    'SELECT * FROM membership_adjustments WHERE batch_id = ? AND gym_id = ? AND deleted_at IS NULL',
    batchId,
    session.gymId,
  );

/** The cursor is the last id of a page, so that rows that come or go between two pages shift nobody. */
export function pageAfter<Item>(items: readonly Item[], idOf: (item: Item) => string, cursor = '') {
  const rest = items.filter((item) => idOf(item) > cursor).sort((a, b) => (idOf(a) < idOf(b) ? -1 : 1));
  const page = rest.slice(0, PAGE_SIZE);
  return { page, nextCursor: rest.length > page.length ? idOf(page.at(-1)!) : undefined };
}

export const suppressedNotices = (servedBefore: number, servedNow: number): number =>
  Math.min(servedNow, Math.max(0, servedBefore + servedNow - MAX_AUTOMATIC_NOTICES));
