/**
 * The credentials with which partner applications call the integration API. Only the server holds them, and of each secret
 * only its hash: nobody can read a secret again after it was handed out.
 */
import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { PartnerScope } from '@/common/rules/partners/partner-credentials';
import type { Bookkeeper } from '../core/bookkeeper';
import { notFound, Refusal } from '../core/errors';
import { SecretAnswer } from '../core/routes';
import type { Store } from '../core/store';

/**
 * A `webhookUrl` also decides whether a signing secret is made at issue.
 */
export interface NewCredential {
  name: string;
  scopes: readonly PartnerScope[];
  webhookUrl?: string;
}

/**
 * `issueCredential` inserts by position, so a change of these columns must be made there too. A
 * table that exists already is left as it is.
 */
export function createPartnerCredentialsTable(store: Store): void {
  store.sql.exec(`CREATE TABLE IF NOT EXISTS _partner_credentials (
    id TEXT PRIMARY KEY, gym_id TEXT NOT NULL, name TEXT NOT NULL, client_id TEXT NOT NULL, scopes TEXT NOT NULL,
    webhook_url TEXT, secret_hash TEXT NOT NULL, webhook_secret_hash TEXT, created_at TEXT NOT NULL, revoked_at TEXT
  )`);
}

/**
 * There is no salt, so equal secrets give equal hashes; what is hashed here are 32 random bytes,
 * not a password that somebody chose.
 */
const hashOf = (secret: string) => createHash('sha256').update(secret).digest('hex');
/**
 * The 32 bytes become 43 characters that need no escaping in a URL; the prefix tells the two kinds
 * of secret apart.
 */
const newSecret = (prefix: string) => `${prefix}_${randomBytes(32).toString('base64url')}`;

/**
 * Leaves out both hash columns, so no answer built from these rows carries them. The aliases must
 * match the fields of `StoredCredential`.
 */
const COLUMNS = `c.id, c.name, c.gym_id AS gymId, g.name AS gymName, c.client_id AS clientId, c.scopes,
  c.webhook_url AS webhookUrl, c.created_at AS createdAt, c.revoked_at AS revokedAt`;

interface StoredCredential {
  id: string;
  name: string;
  gymId: string;
  gymName: string;
  clientId: string;
  scopes: string;
  webhookUrl: string | null;
  createdAt: string;
  revokedAt: string | null;
}

/**
 * Turns the stored JSON of the scopes into a list and derives the status, which has no column of
 * its own, from `revokedAt`.
 */
const recordOf = (row: StoredCredential) => ({
  ...row,
  scopes: JSON.parse(row.scopes) as PartnerScope[],
  status: row.revokedAt ? 'revoked' : 'active',
});

/**
 * Includes the revoked ones. The rowid settles the order of credentials created at the same
 * instant.
 */
export const credentialsOf = (store: Store, gymId: string) =>
  store
    .all<StoredCredential>(
      `SELECT ${COLUMNS} FROM _partner_credentials c JOIN "GYMS" g ON g.id = c.gym_id
       WHERE c.gym_id = ? ORDER BY c.created_at DESC, c.rowid DESC`,
      gymId,
    )
    .map(recordOf);

/**
 * Searches only the session's gym, so the id of another gym's credential is answered like one that
 * does not exist.
 */
function credentialOf({ store, session }: Bookkeeper, id: string) {
  const found = credentialsOf(store, session.gymId).find((credential) => credential.id === id);
  if (!found) throw notFound('La credencial', id);
  return found;
}

/** A revoked credential never comes back. */
function requireActive(keeper: Bookkeeper, id: string): void {
  // `credentialOf` also throws for an id outside the gym. The updates below filter by id alone and
  // therefore need this call first.
  if (credentialOf(keeper, id).revokedAt)
    throw new Refusal(409, 'La credencial ya está revocada.', { code: 'PARTNER_CREDENTIAL_REVOKED' });
}

/** The name of a revoked credential is free again: its partner returns with a new one. */
export function issueCredential(keeper: Bookkeeper, { name, scopes, webhookUrl }: NewCredential): SecretAnswer {
  const { store, clock, session } = keeper;
  // Case does not count: "Torno" blocks "TORNO" as long as the first is active.
  const isTaken = credentialsOf(store, session.gymId).some(
    (other) => !other.revokedAt && other.name.toLowerCase() === name.toLowerCase(),
  );
  if (isTaken)
    throw new Refusal(409, 'Ya existe una credencial con ese nombre.', { code: 'PARTNER_CREDENTIAL_NAME_TAKEN' });
  const id = randomUUID();
  // The plain secrets exist only in this call and its answer; the table gets their hashes.
  const clientSecret = newSecret('cs');
  const webhookSigningSecret = webhookUrl ? newSecret('whsec') : undefined;
  store.run(
    'INSERT INTO _partner_credentials VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, NULL)',
    id,
    session.gymId,
    name,
    `partner_${randomBytes(12).toString('hex')}`,
    JSON.stringify(scopes),
    webhookUrl ?? null,
    hashOf(clientSecret),
    webhookSigningSecret ? hashOf(webhookSigningSecret) : null,
    clock.iso(),
  );
  // Read back from the table, so the answer has the gym's name and the same shape as an entry of
  // the list.
  return new SecretAnswer(credentialOf(keeper, id), { clientSecret, webhookSigningSecret });
}

export function rotateClientSecret(keeper: Bookkeeper, id: string): SecretAnswer {
  requireActive(keeper, id);
  const clientSecret = newSecret('cs');
  // The new hash takes the place of the old one, so there is no time in which both secrets match.
  keeper.store.run('UPDATE _partner_credentials SET secret_hash = ? WHERE id = ?', hashOf(clientSecret), id);
  return new SecretAnswer(credentialOf(keeper, id), { clientSecret });
}

export function rotateWebhookSecret(keeper: Bookkeeper, id: string): SecretAnswer {
  requireActive(keeper, id);
  const webhookSigningSecret = newSecret('whsec');
  const hash = hashOf(webhookSigningSecret);
  keeper.store.run('UPDATE _partner_credentials SET webhook_secret_hash = ? WHERE id = ?', hash, id);
  return new SecretAnswer(credentialOf(keeper, id), { webhookSigningSecret });
}

/**
 * Only the address changes; the signing secret stays as it was.
 */
export function changeWebhookUrl(keeper: Bookkeeper, id: string, webhookUrl: string) {
  requireActive(keeper, id);
  keeper.store.run('UPDATE _partner_credentials SET webhook_url = ? WHERE id = ?', webhookUrl, id);
  return credentialOf(keeper, id);
}

/**
 * The row stays and is listed as revoked. A second call is refused, so the time of the first one
 * stands.
 */
export function revokeCredential(keeper: Bookkeeper, id: string) {
  requireActive(keeper, id);
  keeper.store.run('UPDATE _partner_credentials SET revoked_at = ? WHERE id = ?', keeper.clock.iso(), id);
  return credentialOf(keeper, id);
}
