/**
 * Members' links to the member app. Only the server holds them: desks ask over REST.
 *
 * Who is linked: `linkedUserIds` for many people, `isLinked` for one member.
 */
import { DAY_MS } from '@/common/days/time-zones';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import type { Store } from '../core/store';

/** The name under which desks show the member app. */
export const PARTNER_NAME = 'Nubo';

const INVITATION_LIFE_MS = 7 * DAY_MS;

export interface AppLink {
  status: 'never_linked' | 'active' | 'revoked';
  linkedAt: string | null;
  nuboDisplayName: string | null;
  revokedAt: string | null;
  lastInviteAt: string | null;
  lastInviteExpiresAt: string | null;
}

const NEVER_INVITED: AppLink = {
  status: 'never_linked',
  linkedAt: null,
  nuboDisplayName: null,
  revokedAt: null,
  lastInviteAt: null,
  lastInviteExpiresAt: null,
};

export function createAppLinksTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _app_links (
    member_id TEXT PRIMARY KEY, status TEXT NOT NULL, linked_at TEXT, display_name TEXT, revoked_at TEXT,
    invited_at TEXT, invitation_expires_at TEXT
  ) WITHOUT ROWID`);
}

export const appLinkOf = (store: Store, memberId: string): AppLink =>
  store.get<AppLink>(
    `SELECT status, linked_at AS linkedAt, display_name AS nuboDisplayName, revoked_at AS revokedAt,
       invited_at AS lastInviteAt, invitation_expires_at AS lastInviteExpiresAt FROM _app_links WHERE member_id = ?`,
    memberId,
  ) ?? NEVER_INVITED;

export const isLinked = (store: Store, memberId: string): boolean => appLinkOf(store, memberId).status === 'active';

/** The users of the gym's members whose app is linked. */
export function linkedUserIds(store: Store, gymId: string): Set<string> {
  const rows = store.all<{ user_id: string }>(
    `SELECT m.user_id FROM _app_links l JOIN members m ON m.id = l.member_id
     WHERE l.status = 'active' AND m.gym_id = ? AND m.deleted_at IS NULL`,
    gymId,
  );
  return new Set(rows.map(({ user_id }) => user_id));
}

function changeLink(store: Store, memberId: string, changes: Partial<AppLink>): void {
  const link = { ...appLinkOf(store, memberId), ...changes };
  store.run(
    'INSERT OR REPLACE INTO _app_links VALUES (?, ?, ?, ?, ?, ?, ?)',
    memberId,
    link.status,
    link.linkedAt,
    link.nuboDisplayName,
    link.revokedAt,
    link.lastInviteAt,
    link.lastInviteExpiresAt,
  );
}

type Keeper = Pick<Bookkeeper, 'store' | 'clock'>;

/** A new invitation replaces the earlier one. */
export function inviteToApp({ store, clock }: Keeper, memberId: string): void {
  if (isLinked(store, memberId)) throw new Refusal(409, `Este socio ya está vinculado a ${PARTNER_NAME}.`);
  const lastInviteExpiresAt = new Date(clock.now() + INVITATION_LIFE_MS).toISOString();
  changeLink(store, memberId, { lastInviteAt: clock.iso(), lastInviteExpiresAt });
}

/** What the member does in the app. False when they have no invitation that is still valid. */
export function acceptInvitation({ store, clock }: Keeper, memberId: string, displayName: string): boolean {
  const { lastInviteExpiresAt } = appLinkOf(store, memberId);
  if (!lastInviteExpiresAt || Date.parse(lastInviteExpiresAt) <= clock.now()) return false;
  // An invitation can be used once.
  const used = { lastInviteExpiresAt: null, revokedAt: null };
  changeLink(store, memberId, { status: 'active', linkedAt: clock.iso(), nuboDisplayName: displayName, ...used });
  return true;
}

export function revokeAppLink({ store, clock }: Keeper, memberId: string): void {
  if (!isLinked(store, memberId)) throw new Refusal(409, `Este socio no está vinculado a ${PARTNER_NAME}.`);
  changeLink(store, memberId, { status: 'revoked', revokedAt: clock.iso(), nuboDisplayName: null });
}
