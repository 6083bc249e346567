/** What the operator passes on to a partner, as one JSON text. */
import type { CredentialWithClientSecret, CredentialWithWebhookSecret } from './partner-credentials-service';

/** The partner adds "/integration/v1/…" to the host's root itself: with the API's own path in front, its calls end in 404. */
export const partnerApiRoot = (apiAddress: string): string =>
  apiAddress.replace(/\/+$/, '').replace(/\/(api\/v1|api|v1)$/i, '');

const asText = (bundle: object) => JSON.stringify(bundle, null, 2);

export const integrationBundle = (credential: CredentialWithClientSecret, baseUrl: string): string =>
  asText({
    baseUrl,
    gymId: credential.gymId,
    gymName: credential.gymName ?? null,
    clientId: credential.clientId,
    clientSecret: credential.clientSecret,
    webhookSigningSecret: credential.webhookSigningSecret || undefined,
  });

export const webhookSecretBundle = ({ gymId, gymName, webhookSigningSecret }: CredentialWithWebhookSecret): string =>
  asText({ gymId, gymName: gymName ?? null, webhookSigningSecret });
