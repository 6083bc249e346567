/*
 * Takes credentials through issue, change, rotation and revocation over the admin routes. The
 * tests share one gym, so the list grows as they run and is compared before and after, not
 * expected to be empty. Two tests also go past the routes: one searches the raw database for
 * secrets, the other moves a credential to another gym.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');
const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
const PATH = '/admin/partner-credentials';
const HOOKS = 'https://nubo.example/hooks';

/**
 * The random name keeps calls from meeting the rule against repeated names. The changes are spread
 * last so that a case can replace a default, also with a bad value.
 */
const issue = (changes: object = {}, key?: string) =>
  owner.call(`POST ${PATH}`, { gymId, name: crypto.randomUUID(), scopes: ['read:classes'], ...changes }, key);
const list = async () => (await owner.call(`GET ${PATH}?gymId=${gymId}`)).body as { id: string; status: string }[];

/** The whole database, as somebody who copies its file would read it. */
const everythingStored = () => store.sql.serialize().toString('latin1');

test('every secret is handed out once and stored nowhere, not even for a repeated request', async () => {
  const key = crypto.randomUUID();
  const body = { name: 'Nubo', webhookUrl: HOOKS };
  const { status, body: issued } = await issue(body, key);
  expect([status, issued]).toMatchObject([201, { name: 'Nubo', gymId, status: 'active', revokedAt: null }]);
  const { clientSecret, webhookSigningSecret, ...record } = issued;
  expect(await list()).toContainEqual(record);
  // The same key and body again give the record of the first request without its two secrets.
  // Treated as a new request, it would be refused, because the name Nubo is taken.
  expect((await issue(body, key)).body).toEqual(record);

  const rotated = (await owner.call(`POST ${PATH}/${record.id}/rotate-secret`, {})).body;
  const signing = (await owner.call(`POST ${PATH}/${record.id}/rotate-webhook-secret`, {})).body;
  const secrets = [clientSecret, webhookSigningSecret, rotated.clientSecret, signing.webhookSigningSecret];
  // The four values must differ: if a rotation handed out the old secret again, the set would hold
  // 3.
  expect(new Set(secrets.map((secret: string) => secret.length > 30 && secret)).size).toBe(4);
  const stored = everythingStored();
  // The client id is stored in the open and has to be found. This proves that the search works on
  // the raw bytes, without which the next check would mean nothing.
  expect(stored).toContain(record.clientId);
  expect(secrets.filter((secret) => stored.includes(secret))).toEqual([]);
});

test('a revoked credential takes no further change, and its name is free again', async () => {
  const { id } = (await issue({ name: 'Báscula' })).body;
  // The two names differ by the case of their first letter alone, which is not enough to tell them
  // apart.
  expect(await issue({ name: 'báscula' })).toMatchObject({
    status: 409,
    body: { message: 'Ya existe una credencial con ese nombre.' },
  });
  expect((await owner.call(`PATCH ${PATH}/${id}`, { webhookUrl: HOOKS })).body).toMatchObject({ webhookUrl: HOOKS });
  await owner.call(`POST ${PATH}/${id}/revoke`, {});
  expect((await list()).find((credential) => credential.id === id)).toMatchObject({ status: 'revoked' });
  // A second revocation is refused too, not quietly accepted.
  for (const step of ['rotate-secret', 'rotate-webhook-secret', 'revoke'])
    expect((await owner.call(`POST ${PATH}/${id}/${step}`, {})).status).toBe(409);
  expect((await owner.call(`PATCH ${PATH}/${id}`, { webhookUrl: HOOKS })).status).toBe(409);
  expect((await issue({ name: 'Báscula' })).status).toBe(201);
});

test.for([
  ['an unknown scope', { scopes: ['read:payroll'] }, 400],
  ['no scope', { scopes: [] }, 400],
  ['a blank name', { name: ' ' }, 400],
  ['an address that is none', { webhookUrl: 'ftp://nubo.example' }, 400],
  ['an unknown field', { clientSecret: 'mine' }, 400],
  ['another gym', { gymId: 'other' }, 403],
] as const)('%s is refused', async ([, changes, status]) => {
  const before = await list();
  // The case of the other gym has a well-formed body, so it passes the schema and is stopped by
  // the gym check, with 403 and not 400.
  expect((await issue(changes)).status).toBe(status);
  expect(await list()).toEqual(before);
});

test('"settings:admin" alone opens nothing, and a credential of another gym is not found', async () => {
  const { id } = (await issue()).body;
  // Holds another settings grant than the one these routes ask for, so even an existing id gives
  // 403.
  const printerAdmin = withGrants('settings.workstation');
  expect((await printerAdmin.call(`GET ${PATH}?gymId=${gymId}`)).status).toBe(403);
  expect((await printerAdmin.call(`POST ${PATH}/${id}/rotate-secret`, {})).status).toBe(403);
  // Moved by SQL, because the route refuses to issue a credential for another gym. The owner has
  // the right, so the 404 comes from the row's gym.
  store.run('UPDATE _partner_credentials SET gym_id = ? WHERE id = ?', 'other', id);
  expect((await owner.call(`POST ${PATH}/${id}/rotate-secret`, {})).status).toBe(404);
});
