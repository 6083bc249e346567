/*
 * Starts the whole service once and drives it over its REST routes, mostly as the gym's owner,
 * checking statuses and bodies. Where an answer can't show what was stored, the tests look into
 * the service's own store. All of them share that one service, so rows, a changed password and
 * settings carry over from one test to the next. They therefore use fresh ids, and put back the
 * clock and the connection after changing them. Faults and time are set from the outside through
 * `service.next` and `service.set`.
 */
import { createHmac, randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { gyms } from '@main/powersync/tables/gym.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { startService, type RunningService } from '../start';
import { callOpen, signIn, type SignedIn } from '../testing/rest-client';

let service: RunningService;
let owner: SignedIn;

// The sign-in goes through the running service, so it has to wait for the start.
beforeAll(async () => {
  service = await startService();
  owner = await signIn(service, 'direccion@animo.example');
});
afterAll(() => service.close());

/**
 * The table's name is put into the SQL because an identifier can't be a bound parameter. Rows
 * marked as deleted count too.
 */
const countOf = (table: string, id: string) =>
  service.store.get<{ n: number }>(`SELECT count(*) AS n FROM "${table}" WHERE id = ?`, id)!.n;

test('an idempotency key returns the stored response for the same request and refuses another request', async () => {
  const supplier = { id: randomUUID(), name: 'Lácteos San Juan' };
  const first = await owner.call('POST /suppliers', supplier, 'k1');
  // Renames the supplier between the two equal requests. If the second answer were read from the
  // table, it would say 'Otro nombre'; equality with `first` proves that the stored response came
  // back.
  await owner.call(`PATCH /suppliers/${supplier.id}`, { name: 'Otro nombre' });
  expect(await owner.call('POST /suppliers', supplier, 'k1')).toEqual(first);
  const { status, body } = await owner.call('POST /suppliers', { ...supplier, name: 'Distinto' }, 'k1');
  expect([status, body.message]).toEqual([
    409,
    'Idempotency-Key reused with a different payload. Use a new key for a new request.',
  ]);
});

// The batch names a product that doesn't exist yet, hence the 400. Had that answer been stored
// under the key, the last call would repeat it.
test('a refusal is not remembered: the same key works once its cause is fixed', async () => {
  const id = randomUUID();
  const batch = { id, productId: randomUUID(), quantity: 3, expirationDate: '2030-01-31' };
  expect((await owner.call('POST /product-batches', batch, 'k2')).status).toBe(400);
  const { store } = service;
  // The SELECT supplies the gym's id, one product row for each gym. It needs a single gym in the
  // store, so this test must run before the one that adds another.
  store.transaction(() =>
    store.run('INSERT INTO products (id, gym_id, name) SELECT ?, id, ? FROM "GYMS"', batch.productId, 'Agua'),
  );
  expect((await owner.call('POST /product-batches', batch, 'k2')).status).toBe(201);
});

// 2027 has no 29 February and 2028 does. The valid values get a 400 as well, since the bodies lack
// other properties; their patterns use a negative lookahead, which matches only when the message
// doesn't complain about the date.
test.each([
  ['POST /members', { joinDate: '2027-02-29' }, /joinDate must be a/],
  ['POST /members', { joinDate: '2028-02-29' }, /^(?!.*joinDate)/],
  ['POST /expenses', { date: '2027-04-31', dueDate: '2027-04-31' }, /date: /],
  ['POST /cash-register-transactions', { dateTime: '2027-02-31T10:00:00Z' }, /dateTime must be a/],
  ['POST /cash-register-transactions', { dateTime: '2027-02-28T24:00:00Z' }, /dateTime must be a/],
  ['POST /cash-register-transactions', { dateTime: '2027-02-28T23:59:59-06:00' }, /^(?!.*dateTime must)/],
  ['POST /class-templates', { startTime: '24:00' }, /startTime must be a/],
] as const)('%s with %o: a day or time that does not exist is refused', async (route, body, reason) => {
  const { status, body: answer } = await owner.call(route, body);
  // The message may be a string or a list; flattening and joining lets one pattern check both.
  expect([status, [answer.message].flat().join()]).toEqual([400, expect.stringMatching(reason)]);
});

// Here no key is passed, so the id alone identifies the row. The answer is a 201 with the stored
// name: the second body is ignored, not merged.
test('an id that the gym already has is accepted under a new key and changes nothing', async () => {
  const supplier = { id: randomUUID(), name: 'Primero' };
  await owner.call('POST /suppliers', supplier);
  const again = await owner.call('POST /suppliers', { ...supplier, name: 'Segundo' });
  expect([again.status, again.body.name]).toEqual([201, 'Primero']);
  expect(countOf('suppliers', supplier.id)).toBe(1);
});

// Deleting twice succeeds both times, while changing a deleted row gives 404.
test('absent properties stay, null clears, deleted rows remain marked', async () => {
  const id = randomUUID();
  await owner.call('POST /suppliers', { id, name: 'Hielo', phone: '4421112233', notes: 'Paga en efectivo' });
  const { body } = await owner.call(`PATCH /suppliers/${id}`, { notes: null });
  expect(body).toMatchObject({ name: 'Hielo', phone: '4421112233', notes: null, isActive: true });
  expect((await owner.call(`DELETE /suppliers/${id}`)).status).toBe(200);
  expect((await owner.call(`DELETE /suppliers/${id}`)).status).toBe(200);
  expect((await owner.call(`PATCH /suppliers/${id}`, { name: 'X' })).status).toBe(404);
  // The row is still in the store, with the time of its deletion in UTC.
  expect(service.store.find(suppliers, id)!.deleted_at).toMatch(/Z$/);
});

// Each case breaks one rule, and the comparison takes the whole list of messages, so a second
// complaint would fail it too. The long name has 101 characters, one more than allowed.
test.each([
  ['an undeclared property', { name: 'A', gymId: 'x' }, 'property gymId should not exist'],
  ['a number where text belongs', { name: 5 }, 'name must be a string'],
  ['a missing name', {}, 'name should not be empty'],
  ['an emptied name', { name: null }, 'name should not be empty'],
  ['text longer than the column', { name: 'x'.repeat(101) }, 'name must be shorter than or equal to 100 characters'],
  ['0 in place of false', { name: 'A', isActive: 0 }, 'isActive must be a boolean value'],
])('refuses %s', async (_, fields, message) => {
  const { status, body } = await owner.call('POST /suppliers', { id: randomUUID(), ...fields });
  expect([status, body.message]).toEqual([400, [message]]);
});

test('another gym does not exist for the caller', async () => {
  const { store } = service;
  // Written straight to the store, in one transaction; `insert` returns the new gym's id, which
  // the supplier's row needs.
  const theirs = store.transaction(() => {
    const gym_id = store.insert(gyms, { name: 'Otro gimnasio' });
    return store.insert(suppliers, { gym_id, name: 'De ellos' });
  });
  // Changing the foreign row gives 404, as for an unknown id. Creating one with its id gives 409,
  // unlike an id of the own gym, which is answered with 201.
  expect((await owner.call(`PATCH /suppliers/${theirs}`, { name: 'Mío' })).status).toBe(404);
  expect((await owner.call('POST /suppliers', { id: theirs, name: 'Mío' })).status).toBe(409);
  const product = {
    id: randomUUID(),
    name: 'A',
    sku: 'A-1',
    categoryId: randomUUID(),
    salePrice: 1,
    supplierId: theirs,
  };
  expect((await owner.call('POST /products', product)).body.code).toBe('REFERENCE_NOT_FOUND');
});

test('a session ends with its sign-out, and a token that a desk signed for itself is refused', async () => {
  const caja = await signIn(service, 'caja@animo.example');
  // Shows that the token can renew the session before the sign-out, so the 401 for the same token
  // below is due to the sign-out.
  const renewed = await callOpen(service, 'POST /auth/refresh', { refreshToken: caja.refreshToken });
  expect(renewed.body.accessToken).toBeTypeOf('string');
  await callOpen(service, 'POST /auth/logout', { token: caja.refreshToken });
  // The access token is refused as well, right after the sign-out and without waiting for its
  // expiry.
  expect((await caja.call('GET /sync-telemetry/drops')).status).toBe(401);
  expect((await callOpen(service, 'POST /auth/refresh', { refreshToken: caja.refreshToken })).status).toBe(401);

  // Builds a well-formed JWT by hand: header and content in base64url, joined by a dot and signed
  // with HMAC-SHA256. It names a real user and expires far in the future, which leaves the foreign
  // key as the reason for the refusal.
  const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
  const content = `${encode({ alg: 'HS256' })}.${encode({ sub: owner.userId, exp: 9_999_999_999 })}`;
  const local = `${content}.${createHmac('sha256', 'key of the desk').update(content).digest('base64url')}`;
  expect((await callOpen(service, 'POST /auth/validate', { token: local })).status).toBe(401);
});

test('after its period a session can no longer be renewed, and says why', async () => {
  const { refreshToken } = await signIn(service, 'caja@animo.example');
  // Moves the service's clock 31 days ahead, past the session's period, without waiting.
  service.set({ clockOffsetMs: 31 * DAY_MS });
  const { status, body } = await callOpen(service, 'POST /auth/refresh', { refreshToken });
  // Put back before the assertion, so that a failure there doesn't leave the later tests in the
  // future.
  service.set({ clockOffsetMs: 0 });
  expect([status, body.motivo]).toEqual([401, 'sesion-vencida']);
});

// The new password stays for the rest of the run, so a later sign-in of this user would need it.
// The capital letter in the address checks that sign-in ignores case.
test('a changed password holds from then on', async () => {
  const entrenador = await signIn(service, 'entrenador@animo.example');
  const change = { currentPassword: 'animo2024', newPassword: 'una-nueva-9' };
  const { body } = await entrenador.call('POST /auth/change-password', change);
  expect(body.mustChangePassword).toBe(false);
  const login = (password: string) =>
    callOpen(service, 'POST /auth/login', { email: 'Entrenador@animo.example', password });
  expect((await login('animo2024')).status).toBe(401);
  expect((await login('una-nueva-9')).body.user.name).toBe('Iván');
});

// The ids are random and belong to nobody, yet the answer is about the length: the password is
// checked before the account is looked for.
test.each([
  ['POST /auth/change-password', { currentPassword: 'animo2024' }, 'newPassword'],
  ['POST /users/:id/reset-password', { mustChangePassword: true }, 'newPassword'],
  ['POST /users', { name: 'Abril' }, 'password'],
  ['POST /suppliers/:id/access/reset-password', {}, 'newPassword'],
])('%s refuses a password that is long only with the spaces around it', async (route, body, property) => {
  const send = (password: string) => owner.call(route.replace(':id', randomUUID()), { ...body, [property]: password });
  // Eight spaces are long enough as typed but empty once trimmed; the second has nine characters,
  // of which five remain.
  for (const password of [' '.repeat(8), '  corta  '])
    expect(String((await send(password)).body.message)).toMatch(/ 8 (characters|caracteres)/);
});

// `next` spoils a single request of its route, while `set` holds until it is changed.
test('faults on demand: refused, done without a response, unreachable', async () => {
  const create = (id: string, key?: string) => owner.call('POST /suppliers', { id, name: 'Con falla' }, key);
  const [refused, lost] = [randomUUID(), randomUUID()];
  service.next({ route: 'POST /suppliers', refuse: 503 });
  expect((await create(refused)).status).toBe(503);
  expect(countOf('suppliers', refused)).toBe(0);

  // The service does the work but the caller gets no answer. Repeating with the same key returns
  // 201 and leaves one row, which is what a desk that lost its connection depends on.
  service.next({ route: 'POST /suppliers', dropAnswer: true });
  await expect(create(lost, 'k3')).rejects.toThrow('fetch failed');
  expect((await create(lost, 'k3')).status).toBe(201);
  expect(countOf('suppliers', lost)).toBe(1);

  service.set({ restUp: false });
  await expect(create(randomUUID())).rejects.toThrow('fetch failed');
  service.set({ restUp: true, clientPolicy: { minVersion: '2.0.0', nivel: 'bloquear-todo' } });
  // The policy can be read without signing in.
  expect((await callOpen(service, 'GET /health')).body.clientPolicy.nivel).toBe('bloquear-todo');
});

test('a file is read and written only through a URL signed for it', async () => {
  const bytes = Buffer.from([0xff, 0xd8, 0xff, 0x01]);
  // The size is declared before the upload, and the answer brings both the URL to write to and the
  // key to ask for the file later.
  const { body } = await owner.call('POST /members/photo-upload-url', { contentLength: bytes.length });
  const put = (url: string) => fetch(url, { method: 'PUT', headers: { 'Content-Type': 'image/jpeg' }, body: bytes });
  expect((await put(body.uploadUrl)).status).toBe(200);
  const { url } = (await owner.call('POST /storage/presigned-download-url', { r2Key: body.key })).body;
  const stored = await fetch(url);
  expect([stored.headers.get('Content-Type'), Buffer.from(await stored.arrayBuffer())]).toEqual(['image/jpeg', bytes]);
  // The URL signed for reading is refused for writing, so a signature holds for its method and not
  // just for the file.
  expect((await put(url)).status).toBe(403);
});
