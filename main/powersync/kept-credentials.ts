/**
 * The sync sends a computer only the credential of its present user, and takes the last one's away. These copies let the
 * earlier users sign in without internet too. The name keeps the window out: it matches the guard of `USER_CREDENTIALS`.
 */
import type { PowerSyncDatabase } from '@powersync/node';

type Writer = Pick<PowerSyncDatabase, 'execute'>;

/** `id` is the user's, `data` the password's hash: the columns that a repaired replica takes over. */
export const KEPT_CREDENTIALS = 'kept_user_credentials';

/** Beside the sync client's tables, which the server's rows fill. */
export const prepareKeptCredentials = (db: Writer) =>
  db.execute(`CREATE TABLE IF NOT EXISTS ${KEPT_CREDENTIALS} (id TEXT PRIMARY KEY, data TEXT NOT NULL)`);

/** Before a colleague's sync. */
export const keepCredentials = (db: Writer) =>
  db.execute(`INSERT OR REPLACE INTO ${KEPT_CREDENTIALS} (id, data)
    SELECT user_id, password_hash FROM "USER_CREDENTIALS"
    WHERE deleted_at IS NULL AND user_id IS NOT NULL AND password_hash IS NOT NULL`);

/** For a change of gym. */
export const forgetCredentials = (db: Writer) => db.execute(`DELETE FROM ${KEPT_CREDENTIALS}`);

/**
 * Who must choose a new password got another one from an administrator, and the old one is worth nothing any more. Look at
 * every change of the users: as soon as they have chosen, nothing tells of it.
 */
export const forgetReplacedPasswords = (db: Writer) =>
  db.execute(`DELETE FROM ${KEPT_CREDENTIALS}
    WHERE EXISTS (SELECT 1 FROM "USERS" u WHERE u.id = ${KEPT_CREDENTIALS}.id AND +u.must_change_password = 1)`);
