/** Who is calling: sign-ins, their tokens and the tokens' claims. */
import { randomBytes, randomUUID } from 'node:crypto';
import { SYNC_CLAIM_PAIRS, syncClaimsOf } from '@/common/access/sync-claims';
import type { Reader } from '../sync/buckets';
import type { Clock } from './clock';
import { Refusal, unauthorized } from './errors';
import { hasStaffRole, staffRolesOf } from './staff-roles';
import type { Store } from './store';
import { readToken, signToken, type Claims } from './tokens';

const HOUR = 3600;
/** The desk renews when less than an hour is left. */
const ACCESS_SECONDS = 12 * HOUR;
/** How long after the password was typed a session can still be renewed. */
const SESSION_SECONDS = 30 * 24 * HOUR;
const AUDIENCE = 'nubo-api';

export interface Session extends Reader {
  sessionId: string;
  /** Seconds since the epoch. */
  expiresAt: number;
}

export interface Device {
  clientType?: string | null;
  appVersion?: string | null;
  installationId?: string | null;
  deviceName?: string | null;
}

interface SessionRow {
  id: string;
  user_id: string;
  renewable_until: number;
  ended_at: string | null;
}

interface StaffRights extends Pick<Reader, 'rights'> {
  roleId: string | null;
  isSuperAdmin: boolean;
}

export class Identity {
  readonly #store: Store;
  readonly #clock: Clock;
  readonly #key: string;

  constructor(store: Store, clock: Clock) {
    this.#store = store;
    this.#clock = clock;
    this.#key = store.setting('token-key', () => randomBytes(32).toString('base64url'));
    store.sql.exec(`CREATE TABLE IF NOT EXISTS _sessions (
      id TEXT PRIMARY KEY, user_id TEXT NOT NULL, started_at TEXT NOT NULL, last_seen_at TEXT NOT NULL,
      renewable_until INTEGER NOT NULL, ended_at TEXT,
      client_type TEXT, app_version TEXT, installation_id TEXT, device_name TEXT
    )`);
    store.sql.exec('CREATE TABLE IF NOT EXISTS _dismissed_staff (user_id TEXT PRIMARY KEY) WITHOUT ROWID');
  }

  /** Their account stays, for the member app. */
  refuseStaff(userId: string): void {
    this.#store.run('INSERT OR IGNORE INTO _dismissed_staff VALUES (?)', userId);
  }

  readmitStaff(userId: string): void {
    this.#store.run('DELETE FROM _dismissed_staff WHERE user_id = ?', userId);
  }

  /** Neither dismissed, nor deactivated, nor deleted. */
  isAdmitted(userId: string): boolean {
    return this.#admitted(userId) !== undefined;
  }

  rightsOf(userId: string): StaffRights {
    const roles = staffRolesOf(this.#store, userId);
    const pairs = roles.flatMap((role) => role.pairs);
    const isSuperAdmin = roles.some(({ key }) => key === 'super_admin');
    return {
      roleId: roles[0]?.roleId ?? null,
      isSuperAdmin,
      rights: syncClaimsOf(isSuperAdmin ? Object.values(SYNC_CLAIM_PAIRS) : pairs),
    };
  }

  /** A new session for a person whose password was right. */
  open(userId: string, device: Device = {}) {
    if (!this.rightsOf(userId).roleId) throw new Refusal(403, 'Este usuario no tiene acceso al escritorio.');
    const now = this.#clock.iso();
    const session = { id: randomUUID(), user_id: userId, renewable_until: this.#clock.seconds() + SESSION_SECONDS };
    this.#store.run(
      'INSERT INTO _sessions VALUES (?, ?, ?, ?, ?, NULL, ?, ?, ?, ?)',
      session.id,
      userId,
      now,
      now,
      session.renewable_until,
      device.clientType ?? null,
      device.appVersion ?? null,
      device.installationId ?? null,
      device.deviceName ?? null,
    );
    return this.#tokens(session);
  }

  /** A new pair of tokens for a session that may still be renewed. */
  renew(refreshToken: string) {
    const claims = readToken(refreshToken, this.#key);
    const session = claims?.use === 'refresh' ? this.#session(claims) : undefined;
    if (!session || session.ended_at) throw unauthorized();
    if (session.renewable_until <= this.#clock.seconds()) throw unauthorized({ motivo: 'sesion-vencida' });
    this.#store.run('UPDATE _sessions SET last_seen_at = ? WHERE id = ?', this.#clock.iso(), session.id);
    return { ...this.#tokens(session), expiresIn: ACCESS_SECONDS };
  }

  openSessionsOf(userId: string): string[] {
    return this.#store
      .all<{ id: string }>('SELECT id FROM _sessions WHERE user_id = ? AND ended_at IS NULL', userId)
      .map(({ id }) => id);
  }

  /** Ends the session that the token belongs to; all its tokens are refused from then on. */
  end(token: string): void {
    const session = this.#session(readToken(token, this.#key) ?? {});
    if (session) this.endSession(session.id);
  }

  endSession(id: string): void {
    this.#store.run('UPDATE _sessions SET ended_at = ? WHERE id = ?', this.#clock.iso(), id);
  }

  /** The session of an access token; refuses what is expired, ended, or was signed by a desk for itself. */
  read(token: string | undefined): Session {
    const reader = this.readTokenAlone(token);
    const session = this.#session({ sid: reader.sessionId });
    const user = session && this.#staffMember(session.user_id);
    // A person who moved to another gym needs a token for that one.
    if (!session || session.ended_at || !user || user.gym_id !== reader.gymId) throw unauthorized();
    return reader;
  }

  /**
   * As a real sync service does it, which knows neither sessions nor people: a session that was closed, and the rights of a
   * former role, go on until the desk comes with a new token or this one expires.
   */
  readTokenAlone(token: string | undefined): Session {
    const claims = token ? readToken(token, this.#key) : null;
    if (claims?.aud !== AUDIENCE || (claims.exp as number) <= this.#clock.seconds()) throw unauthorized();
    return {
      userId: claims.sub as string,
      gymId: claims.gym_id as string,
      branchId: (claims.branch_id as string | null) ?? null,
      sessionId: claims.sid as string,
      expiresAt: claims.exp as number,
      rights: Object.fromEntries(Object.keys(SYNC_CLAIM_PAIRS).flatMap((name) => (claims[name] ? [[name, true]] : []))),
    };
  }

  #session(claims: Claims): SessionRow | undefined {
    return this.#store.get<SessionRow>('SELECT * FROM _sessions WHERE id = ?', String(claims.sid));
  }

  #admitted(id: string) {
    return this.#store.get<{ id: string; email: string | null; gym_id: string; branch_id: string | null }>(
      `SELECT id, email, gym_id, branch_id FROM "USERS" WHERE id = ? AND is_active = 1 AND deleted_at IS NULL
       AND id NOT IN (SELECT user_id FROM _dismissed_staff)`,
      id,
    );
  }

  /**
   * Whoever lost their last staff role is signed out like a deactivated person: a 403 would drop what their desk still has
   * to send, which after a 401 waits for the next user.
   */
  #staffMember(id: string) {
    return hasStaffRole(this.#store, id) ? this.#admitted(id) : undefined;
  }

  #tokens(session: Pick<SessionRow, 'id' | 'user_id' | 'renewable_until'>) {
    const user = this.#staffMember(session.user_id);
    if (!user) throw unauthorized();
    const { roleId, isSuperAdmin, rights } = this.rightsOf(user.id);
    const now = this.#clock.seconds();
    const common = { sub: user.id, user_id: user.id, sid: session.id, iat: now };
    const access = {
      ...common,
      aud: AUDIENCE,
      email: user.email,
      gym_id: user.gym_id,
      branch_id: user.branch_id,
      roleId,
      ...(isSuperAdmin && { is_super_admin: true }),
      ...rights,
      exp: now + ACCESS_SECONDS,
      sid_exp: session.renewable_until,
    };
    const refresh = { ...common, use: 'refresh', exp: session.renewable_until, jti: randomUUID() };
    return { accessToken: signToken(access, this.#key), refreshToken: signToken(refresh, this.#key) };
  }
}
