/** Stored passwords. */
import { hashSync } from 'bcryptjs';
import { z } from 'zod';
import { isLongEnough, MIN_PASSWORD_LENGTH } from '@/common/rules/people/password-length';
import { userCredentials } from '@main/powersync/tables/users.tables';
import { Refusal } from './errors';
import type { RowOf } from './rows';
import type { Store } from './store';

/** Each step doubles the work of checking a password; the desk checks them too, when it is offline. */
export const HASH_ROUNDS = 10;

const TOO_SHORT = `must be longer than or equal to ${MIN_PASSWORD_LENGTH} characters`;

export const newPasswordSchema = z.string().refine(isLongEnough, TOO_SHORT);

/**
 * Throws a 400 with the schema's own wording, so both ways of checking report the same rule; after
 * it, TypeScript treats the value as a string.
 */
export function requireNewPassword(password: unknown): asserts password is string {
  if (!newPasswordSchema.safeParse(password).success) throw new Refusal(400, [`password ${TOO_SHORT}`]);
}

/**
 * Skips deleted credentials, so a user whose credential was deleted gets a new row from
 * setPassword.
 */
export const credentialOf = (store: Store, userId: string) =>
  store.get<RowOf<typeof userCredentials>>(
    'SELECT * FROM "USER_CREDENTIALS" WHERE user_id = ? AND deleted_at IS NULL',
    userId,
  );

export function setPassword(store: Store, userId: string, password: string): void {
  // bcrypt puts a random salt and the cost into the hash itself, so no other column is needed and
  // older hashes stay readable if HASH_ROUNDS changes.
  const password_hash = hashSync(password, HASH_ROUNDS);
  const credential = credentialOf(store, userId);
  if (credential) store.update(userCredentials, credential.id, { password_hash });
  else store.insert(userCredentials, { user_id: userId, password_hash });
}
