/** The credentials of the partner applications that may call the integration API for this gym. */
import { z } from 'zod';
import { isWebhookUrl, LONGEST_PARTNER_NAME, PARTNER_SCOPES } from '@/common/rules/partners/partner-credentials';
import {
  changeWebhookUrl,
  credentialsOf,
  issueCredential,
  revokeCredential,
  rotateClientSecret,
  rotateWebhookSecret,
} from '../../books/partner-credentials';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { type Call, route } from '../../core/routes';

// Not a pair: whoever sets up this computer's printer holds "settings:admin" too.
const RIGHT = 'settings.integrations';

const webhookUrl = z.string().refine(isWebhookUrl, 'webhookUrl must be an http(s) URL');
/**
 * The name is trimmed before its length is checked, so blanks alone are refused. Repeated scopes
 * are found by size: the same scope twice gives a set of 1 against a list of 2.
 */
const newCredential = z.strictObject({
  gymId: z.string(),
  name: z.string().trim().min(1).max(LONGEST_PARTNER_NAME),
  scopes: z
    .array(z.enum(PARTNER_SCOPES))
    .min(1)
    .refine((scopes) => new Set(scopes).size === scopes.length, 'scopes must not repeat'),
  webhookUrl: webhookUrl.optional(),
});
const address = z.strictObject({ webhookUrl });
/**
 * An object without keys passes, and one with a field is refused.
 */
const nothing = z.strictObject({});

/**
 * For the routes where the client names a gym. A list request without gymId arrives here as null
 * and is refused like one for another gym.
 */
function requireOwnGym({ session }: Call, gymId: string | null): void {
  if (gymId !== session.gymId)
    throw new Refusal(403, 'Tu sesión es de otro gimnasio.', { code: 'PARTNER_CREDENTIAL_OTHER_GYM' });
}

/** A step that takes no data. */
function step(name: string, act: (call: Call, id: string) => unknown) {
  return route(`POST /admin/partner-credentials/:id/${name}`, RIGHT, (call) => {
    // Read for its refusal alone, and before act, so that a request with unexpected data does not
    // rotate or revoke anything.
    readBody(call.body, nothing);
    return act(call, call.params.id!);
  });
}

export default [
  route('GET /admin/partner-credentials', RIGHT, (call) => {
    requireOwnGym(call, call.query.get('gymId'));
    return credentialsOf(call.store, call.session.gymId);
  }),

  route('POST /admin/partner-credentials', RIGHT, (call) => {
    // The gymId is checked and then left out of what is passed on, so issueCredential has the gym
    // from the call's session and not from the body.
    const { gymId, ...credential } = readBody(call.body, newCredential);
    requireOwnGym(call, gymId);
    return issueCredential(call, credential);
  }),

  route('PATCH /admin/partner-credentials/:id', RIGHT, (call) =>
    changeWebhookUrl(call, call.params.id!, readBody(call.body, address).webhookUrl),
  ),

  step('rotate-secret', rotateClientSecret),
  step('rotate-webhook-secret', rotateWebhookSecret),
  step('revoke', revokeCredential),
];
