/** The log of staff sign-ins and failed attempts. An entry of a sign-in has its session's id. */
import { placeholders } from '@/common/text/sql-lists';
import type { Call } from '../core/routes';
import type { Store } from '../core/store';

export const SIGN_IN_FLAGS = ['otherNetwork', 'movedNetwork', 'newDevice', 'offSchedule', 'staffBrowser'] as const;
type SignInFlag = (typeof SIGN_IN_FLAGS)[number];

export interface SignIn {
  id: string;
  user_id: string;
  started_at: string;
  outcome: 'ok' | 'inactive' | 'wrong_password';
  installation_id: string | null;
  device: string | null;
  client_type: string | null;
  app_version: string | null;
  ip: string | null;
  /** The demo's past sessions have only these in place of a session. */
  last_seen_at?: string;
  expires_at?: string;
  end_reason?: 'closed' | 'logout';
  ended_by?: string;
  last_ip?: string;
  city?: string;
  region?: string;
  country?: string;
}

export function createSignInsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _sign_ins (
    id TEXT PRIMARY KEY, user_id TEXT NOT NULL, started_at TEXT NOT NULL, outcome TEXT NOT NULL, flags TEXT NOT NULL,
    installation_id TEXT, device TEXT, client_type TEXT, app_version TEXT, ip TEXT, last_seen_at TEXT, expires_at TEXT,
    end_reason TEXT, ended_by TEXT, last_ip TEXT, city TEXT, region TEXT, country TEXT
  )`);
}

/** A person's first computer is no news. */
function isNewDevice(store: Store, { user_id, installation_id }: SignIn): boolean {
  const used = store.all(
    "SELECT DISTINCT installation_id AS id FROM _sign_ins WHERE user_id = ? AND outcome = 'ok'",
    user_id,
  );
  return used.length > 0 && !used.some(({ id }) => id === installation_id);
}

/** `known` has what this backend can't tell by itself: every client reaches it from the same computer. */
export function recordSignIn(store: Store, signIn: SignIn, known: readonly SignInFlag[] = []): void {
  const flags = [
    ...known,
    ...(isNewDevice(store, signIn) ? ['newDevice'] : []),
    ...(signIn.client_type === 'web' ? ['staffBrowser'] : []),
  ];
  const row = { ...signIn, flags: flags.join() };
  const columns = Object.keys(row);
  store.run(`INSERT INTO _sign_ins (${columns.join()}) VALUES (${placeholders(columns)})`, ...Object.values(row));
}

/** Ended by the caller, as the log will show; all tokens of these sessions are refused from then on. */
export function closeSessions({ store, session, identity }: Call, ids: readonly string[]): void {
  for (const id of ids) {
    store.run("UPDATE _sign_ins SET end_reason = 'closed', ended_by = ? WHERE id = ?", session.userId, id);
    identity.endSession(id);
  }
}
