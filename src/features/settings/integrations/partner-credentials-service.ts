/** The credentials of partner applications. They live on the server alone, and their secrets only in the answers here. */
import { type ApiClient, type IdempotencyKey, pathOf, withKey } from '@/common/rest/api-client';
import { toRemoteError } from '@/common/rest/api-result';
import type { PartnerScope } from '@/common/rules/partners/partner-credentials';
import { createApiClient } from '@/common/session/session';
import { type FailureEnvelope, okResult, type ResultEnvelope } from '@main/bridge/envelope';

export interface PartnerCredential {
  id: string;
  name: string;
  gymId: string;
  gymName: string | null;
  clientId: string;
  scopes: string[];
  webhookUrl: string | null;
  /** "active"; anything else is revoked. */
  status: string;
  createdAt: string;
  revokedAt: string | null;
}

/** The answer of a creation or a rotation: what it hands out is never told again. */
export interface CredentialWithClientSecret extends PartnerCredential {
  clientSecret: string;
  /**
   * Optional, as an answer may come without one. `requireSecret` checks `clientSecret` alone for
   * these answers.
   */
  webhookSigningSecret?: string | null;
}

/**
 * The signing secret is required here, while `CredentialWithClientSecret` has it as optional: this
 * is the answer to rotating that very secret.
 */
export interface CredentialWithWebhookSecret extends PartnerCredential {
  webhookSigningSecret: string;
}

export interface NewPartnerCredential {
  gymId: string;
  name: string;
  scopes: readonly PartnerScope[];
  webhookUrl?: string;
}

/** The gym is the one whose list shows the credential. */
export interface CredentialTarget {
  id: string;
  /**
   * Not sent by the calls below, which address a credential by its id. The write hooks use it to
   * find the cached list that has to be read again.
   */
  gymId: string;
}

/**
 * For these statuses the code depends on the status alone, whatever code the answer itself
 * carried.
 */
const CODES: Readonly<Record<number, string>> = { 403: 'FORBIDDEN', 409: 'VALIDATION_ERROR' };

/**
 * Reduces whatever was thrown to a few codes. A 409 becomes VALIDATION_ERROR; a 500, or a failure
 * without a status, becomes NETWORK_ERROR. The status is passed on beside the code, so callers can
 * still tell those last two apart.
 */
function partnerCredentialFailure(caught: unknown, fallback: string): FailureEnvelope<null> {
  const { code, message, status } = toRemoteError(caught, fallback);
  // The one code that is kept as it came; it still yields to the table when the status is 403 or
  // 409.
  const ownCode = code === 'PREVIEW_WRITE_BLOCKED' ? code : 'NETWORK_ERROR';
  // Without a status the lookup uses 0, which the table doesn't hold, so `ownCode` applies.
  return { success: false, data: null, error: { code: CODES[status ?? 0] ?? ownCode, message, status } };
}

/**
 * Turns a rejected request into a failure envelope, so callers check `success` instead of
 * catching.
 */
async function resultOf<T>(request: Promise<{ data: T }>, fallback: string): Promise<ResultEnvelope<T>> {
  try {
    // The `await` has to stay inside the `try`; otherwise a rejection would slip past the `catch`.
    return okResult((await request).data);
  } catch (error) {
    return partnerCredentialFailure(error, fallback);
  }
}

/** An answer without the secret it owes is as good as none: the old secret may be gone, and nobody has the new one. */
function requireSecret<T extends object>(answer: ResultEnvelope<T>, secret: keyof T): ResultEnvelope<T> {
  // Failures pass through untouched. A secret that is absent, null or empty counts as missing.
  if (!answer.success || answer.data?.[secret]) return answer;
  return { success: false, data: null, error: { code: 'NETWORK_ERROR', message: '' } };
}

const client: ApiClient = createApiClient('/admin/partner-credentials');

/**
 * The hooks pass these functions on detached from the object, as in `send: service.create`, so
 * none of them may use `this`.
 */
export const partnerCredentialsService = {
  list: (gymId: string) =>
    resultOf(client.get<PartnerCredential[]>('', { params: { gymId } }), 'Failed to list partner credentials'),

  async create({ webhookUrl, ...credential }: NewPartnerCredential, key?: IdempotencyKey) {
    // Leaves the field out altogether when the address is undefined or empty, rather than sending
    // an empty one.
    const body = { ...credential, ...(webhookUrl && { webhookUrl }) };
    const request = client.post<CredentialWithClientSecret>('', body, withKey(key));
    // Checked after `resultOf`, so a successful answer lacking its secret reaches the caller as a
    // failure, though the credential may exist by then.
    return requireSecret(await resultOf(request, 'Failed to create partner credential'), 'clientSecret');
  },

  async rotateSecret({ id }: CredentialTarget, key?: IdempotencyKey) {
    const request = client.post<CredentialWithClientSecret>(pathOf(id, '/rotate-secret'), {}, withKey(key));
    return requireSecret(await resultOf(request, 'Failed to rotate client secret'), 'clientSecret');
  },

  // No `requireSecret` here, since changing the address hands out no secret.
  update: ({ id, webhookUrl }: CredentialTarget & { webhookUrl: string }, key?: IdempotencyKey) =>
    resultOf(
      client.patch<PartnerCredential>(pathOf(id), { webhookUrl }, withKey(key)),
      'Failed to update partner credential',
    ),

  async rotateWebhookSecret({ id }: CredentialTarget, key?: IdempotencyKey) {
    const request = client.post<CredentialWithWebhookSecret>(pathOf(id, '/rotate-webhook-secret'), {}, withKey(key));
    const answer = await resultOf(request, 'Failed to rotate webhook signing secret');
    return requireSecret(answer, 'webhookSigningSecret');
  },

  revoke: ({ id }: CredentialTarget, key?: IdempotencyKey) =>
    resultOf(client.post(pathOf(id, '/revoke'), {}, withKey(key)), 'Failed to revoke partner credential'),
};
