/**
 * Links to the member app, of members and of the trainers who advise them there. Only the server holds them: desks ask
 * over REST.
 *
 * Who is linked: `linkedUserIds` for many members, `isLinked` for one person.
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

/** `member_id` may also be the id of an employee. `_app_advice` says whom members chose in the app as their trainer. */
export function createAppLinksTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _app_links (
    member_id TEXT PRIMARY KEY, status TEXT NOT NULL, linked_at TEXT, display_name TEXT, revoked_at TEXT,
    invited_at TEXT, invitation_expires_at TEXT
  ) WITHOUT ROWID`);
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _app_advice (
    member_id TEXT PRIMARY KEY, employee_id TEXT NOT NULL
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

/** How many members each linked trainer advises in the app. */
export const advisedMembers = (store: Store, gymId: string) =>
  store.all<{ employeeId: string; advisedMembersCount: number }>(
    `SELECT e.id AS employeeId, COUNT(m.member_id) AS advisedMembersCount
     FROM "EMPLOYEES" e JOIN _app_links l ON l.member_id = e.id AND l.status = 'active'
     LEFT JOIN _app_advice a ON a.employee_id = e.id
     LEFT JOIN _app_links m ON m.member_id = a.member_id AND m.status = 'active'
     WHERE e.gym_id = ? AND e.deleted_at IS NULL GROUP BY e.id`,
    gymId,
  );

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
export function inviteToApp({ store, clock }: Keeper, memberId: string, who = 'Este socio'): void {
  if (isLinked(store, memberId)) throw new Refusal(409, `${who} ya está vinculado a ${PARTNER_NAME}.`);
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

export function revokeAppLink({ store, clock }: Keeper, memberId: string, who = 'Este socio'): void {
  if (!isLinked(store, memberId)) throw new Refusal(409, `${who} no está vinculado a ${PARTNER_NAME}.`);
  changeLink(store, memberId, { status: 'revoked', revokedAt: clock.iso(), nuboDisplayName: null });
}
