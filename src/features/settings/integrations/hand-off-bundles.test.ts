/*
 * Fixes how the API's address is cut down to the root a partner needs, and what the bundles
 * contain. They are compared as whole texts, so the indentation, the order of the keys and a null
 * gym name count as well.
 */
import { expect, test } from 'vitest';
import { integrationBundle, partnerApiRoot, webhookSecretBundle } from './hand-off-bundles';

// "/v1//" first loses its slashes and then "/v1". "/desk" stays, because only the ending is cut,
// and "myapi.example" stays whole because "api" must follow a slash.
test.each([
  ['https://api.gym.example/api/v1/', 'https://api.gym.example'],
  ['https://api.gym.example/API/V1', 'https://api.gym.example'],
  ['https://api.gym.example/api', 'https://api.gym.example'],
  ['https://api.gym.example/v1//', 'https://api.gym.example'],
  ['https://api.gym.example/desk/v1/', 'https://api.gym.example/desk'],
  ['https://myapi.example//', 'https://myapi.example'],
])('%s → %s', (address, root) => {
  expect(partnerApiRoot(address)).toBe(root);
});

const credential = {
  id: 'c1',
  name: 'Nubo',
  gymId: 'g1',
  gymName: null,
  clientId: 'partner_1',
  scopes: ['read:classes'],
  webhookUrl: null,
  status: 'active',
  createdAt: '2026-03-01T12:00:00Z',
  revokedAt: null,
};

test('a bundle has what the partner needs, in its order, and a webhook secret only when there is one', () => {
  expect(integrationBundle({ ...credential, clientSecret: 's' }, 'https://h')).toBe(
    `{\n  "baseUrl": "https://h",\n  "gymId": "g1",\n  "gymName": null,\n  "clientId": "partner_1",\n  "clientSecret": "s"\n}`,
  );
  // Without the secret its key is undefined, which `JSON.stringify` leaves out.
  const withWebhooks = integrationBundle({ ...credential, clientSecret: 's', webhookSigningSecret: 'w' }, 'https://h');
  expect(Object.keys(JSON.parse(withWebhooks)).at(-1)).toBe('webhookSigningSecret');
  expect(webhookSecretBundle({ ...credential, gymName: 'Ánimo', webhookSigningSecret: 'w' })).toBe(
    `{\n  "gymId": "g1",\n  "gymName": "Ánimo",\n  "webhookSigningSecret": "w"\n}`,
  );
});
