/** Notices to the member app. Nothing leaves this backend: a delivery is a row, which `deliveriesOf` reads. */
import {
  ANNOUNCEMENT_QUOTA_PERIOD_MS,
  ANNOUNCEMENT_WEEKLY_QUOTA,
  type AnnouncementScope,
} from '@/common/rules/notices/announcement-guard';
import type { AnnouncementAudiencePreview, SkipReason } from '@/common/rules/notices/audience';
import type { Bookkeeper } from '../core/bookkeeper';
import type { Store } from '../core/store';
import { linkedUserIds } from './app-links';

export const MAX_RECIPIENTS = 500;

export interface Announcement {
  announcementId: string;
  title: string;
  body: string;
  /** A broadcast also counts against a weekly quota of the whole gym. */
  scope: AnnouncementScope;
}

export interface Delivery extends Announcement {
  userId: string;
  sentAt: string;
}

/** By whom it reaches, not by whom it was meant for: a preview and the send that follows it count alike. */
export const scopeOf = (eligible: readonly string[]): AnnouncementScope =>
  eligible.length > 1 ? 'broadcast' : 'member';

export function createDeliveriesTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _announcement_deliveries (
    gym_id TEXT, announcement_id TEXT, user_id TEXT, scope TEXT NOT NULL, title TEXT NOT NULL, body TEXT NOT NULL,
    sent_by TEXT NOT NULL, sent_at TEXT NOT NULL, PRIMARY KEY (gym_id, announcement_id, user_id)
  )`);
}

const DELIVERIES = `SELECT announcement_id AS announcementId, user_id AS userId, scope, title, body, sent_at AS sentAt
  FROM _announcement_deliveries`;

/** Everything that members' apps have received, oldest first. */
export const deliveriesOf = (store: Store): Delivery[] => store.all<Delivery>(`${DELIVERIES} ORDER BY rowid`);

export const deliveriesOfAnnouncement = ({ store, session }: Bookkeeper, announcementId: string): Delivery[] =>
  store.all<Delivery>(`${DELIVERIES} WHERE gym_id = ? AND announcement_id = ?`, session.gymId, announcementId);

/** What counts against the quotas, newest first. */
function deliveriesOfTheWeek({ store, session, clock }: Bookkeeper): Delivery[] {
  const since = new Date(clock.now() - ANNOUNCEMENT_QUOTA_PERIOD_MS).toISOString();
  return store.all<Delivery>(
    `${DELIVERIES} WHERE gym_id = ? AND sent_at >= ? ORDER BY sent_at DESC`,
    session.gymId,
    since,
  );
}

/** When the gym may send to several members again, or null if it may now. */
function broadcastsFreeAt(deliveries: readonly Delivery[]): number | null {
  const broadcasts = new Map(
    deliveries
      .filter(({ scope }) => scope === 'broadcast')
      .map(({ announcementId, sentAt }) => [announcementId, sentAt]),
  );
  // While this one is within the period, the quota is full.
  const blocking = [...broadcasts.values()][ANNOUNCEMENT_WEEKLY_QUOTA.broadcast - 1];
  return blocking ? Date.parse(blocking) + ANNOUNCEMENT_QUOTA_PERIOD_MS : null;
}

/** A member's quota counts every notice that reached them, also those sent to many. */
export function audienceOf(keeper: Bookkeeper, userIds: readonly string[]): AnnouncementAudiencePreview {
  const { store, session } = keeper;
  const linked = linkedUserIds(store, session.gymId);
  const deliveries = deliveriesOfTheWeek(keeper);
  const received = new Map<string, string[]>();
  for (const { userId, sentAt } of deliveries) received.set(userId, [...(received.get(userId) ?? []), sentAt]);
  const isInGym = (userId: string) =>
    store.get('SELECT 1 FROM "USERS" WHERE id = ? AND gym_id = ? AND deleted_at IS NULL', userId, session.gymId);

  const candidates = [...new Set(userIds)];
  let eligible: string[] = [];
  const skipped: Record<SkipReason, number> = { NO_NUBO_LINK: 0, QUOTA_EXHAUSTED: 0, NOT_IN_GYM: 0 };
  let firstFreeAt = Infinity;
  for (const userId of candidates) {
    const blocking = received.get(userId)?.[ANNOUNCEMENT_WEEKLY_QUOTA.member - 1];
    if (!isInGym(userId)) skipped.NOT_IN_GYM++;
    else if (!linked.has(userId)) skipped.NO_NUBO_LINK++;
    else if (!blocking) eligible.push(userId);
    else {
      skipped.QUOTA_EXHAUSTED++;
      firstFreeAt = Math.min(firstFreeAt, Date.parse(blocking) + ANNOUNCEMENT_QUOTA_PERIOD_MS);
    }
  }
  const gymFreeAt = scopeOf(eligible) === 'broadcast' ? broadcastsFreeAt(deliveries) : null;
  if (gymFreeAt) {
    skipped.QUOTA_EXHAUSTED += eligible.length;
    firstFreeAt = gymFreeAt;
    eligible = [];
  }
  return {
    eligible: eligible.slice(0, MAX_RECIPIENTS),
    total: candidates.length,
    skipped,
    quotaResetsAt: firstFreeAt === Infinity ? null : new Date(firstFreeAt).toISOString(),
    truncated: eligible.length > MAX_RECIPIENTS,
  };
}

export function deliver({ store, session, clock }: Bookkeeper, notice: Announcement, userIds: readonly string[]): void {
  const { announcementId, scope, title, body } = notice;
  const sentAt = clock.iso();
  for (const userId of userIds) {
    const values = [session.gymId, announcementId, userId, scope, title, body, session.userId, sentAt];
    store.run('INSERT INTO _announcement_deliveries VALUES (?, ?, ?, ?, ?, ?, ?, ?)', ...values);
  }
}
