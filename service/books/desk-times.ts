/**
 * When something happened that a desk recorded. Its clock may be wrong; the stored rows keep what it wrote, and this decides
 * what came first: a sale, or the count of its goods.
 */
import { DAY_MS } from '@/common/days/time-zones';
import type { Bookkeeper } from '../core/bookkeeper';
import type { Call } from '../core/routes';
import type { Store } from '../core/store';

/** As long as a request may take: what a slow line delays is no wrong clock. */
const MAX_DELAY_MS = 30_000;
/** More says nothing about the moment of the record. */
const MAX_CLOCK_ERROR_MS = 30 * DAY_MS;

export function createDeskTimesTable(store: Store): void {
  store.sql.exec(
    'CREATE TABLE IF NOT EXISTS _desk_times (record_id TEXT PRIMARY KEY, happened_at TEXT NOT NULL) WITHOUT ROWID',
  );
}

/** Corrects a time of the desk that makes this request. Without its present time, or with a plausible one, it stands. */
export function noteDeskTime({ store, clock, header }: Call, recordId: string, recordedAt: string): void {
  const deskNow = Date.parse(header('X-Client-Time') ?? '');
  const recorded = Date.parse(recordedAt);
  const error = Math.abs(clock.now() - deskNow);
  if (!(error > MAX_DELAY_MS && error <= MAX_CLOCK_ERROR_MS)) return;
  // A record from later than now: the clock has been set back since, so its present error isn't that of the record.
  if (!(recorded <= deskNow)) return;
  const happenedAt = new Date(clock.now() - (deskNow - recorded)).toISOString();
  store.run('INSERT OR REPLACE INTO _desk_times VALUES (?, ?)', recordId, happenedAt);
}

/** `recordedAt` for a record whose desk had the right time. */
export const happenedAt = ({ store }: Bookkeeper, recordId: string, recordedAt: string): string =>
  store.get<{ at: string }>('SELECT happened_at AS at FROM _desk_times WHERE record_id = ?', recordId)?.at ??
  recordedAt;

/** The same in SQL. */
export const happenedAtSql = (recordId: string, recordedAt: string): string =>
  `coalesce((SELECT happened_at FROM _desk_times WHERE record_id = ${recordId}), ${recordedAt})`;
