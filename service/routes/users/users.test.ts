/*
 * Checks over REST how people are found, listed, renamed and deleted, in one test gym that all the
 * tests share. Changes stay from test to test, so new people get random ids, and mostly random
 * addresses, to keep them from colliding. The store is used directly just to look up role ids and
 * to give a member a role without going through the roles route.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { memberBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { as, store } = await startTestGym();
const cashier = as('cashier');
const owner = as('owner');

test('a person is known by e-mail in any case, by the digits of the phone and by the words of the name', async () => {
  const person = {
    id: randomUUID(),
    name: 'Abril',
    lastName: 'Soto',
    email: 'abril@correo.example',
    phone: '5551234567',
  };
  const { id } = (await cashier.call('POST /users', { ...person, password: 'x'.repeat(32), address: null })).body;
  // The text becomes part of the path, so the spaces and brackets of a phone number must be
  // encoded.
  const ask = async (by: string, text: string) =>
    (await cashier.call(`GET /users/check-${by}/${encodeURIComponent(text)}`)).body;
  const known = { exists: true, isEmployee: false, user: { id, name: 'Abril' }, rolDeLaCuenta: 'ninguno' };
  expect(await ask('email', 'Abril@Correo.example')).toMatchObject(known);
  expect(await ask('phone', '(555) 123 4567')).toMatchObject(known);
  // One digit differs from the stored phone, so nobody is found. toEqual also shows that the
  // answer then has no rolDeLaCuenta.
  expect(await ask('phone', '(555) 123 4568')).toEqual({ exists: false, user: null, isEmployee: false });
  expect(await ask('email', 'gerencia@animo.example')).toMatchObject({ rolDeLaCuenta: 'personal' });
  // The search text is "soto  abr": two spaces, the last name first and only the start of the
  // first name, and it still finds Abril Soto.
  expect((await owner.call('GET /users?search=soto%20%20abr')).body.data).toMatchObject([{ id }]);
  await owner.call(`DELETE /users/${id}`);
  // A deleted person's address still counts as existing, but the answer no longer says whose it
  // was.
  expect(await ask('email', person.email)).toEqual({ exists: true, user: null, isEmployee: false, deleted: true });
});

test('without a search only the staff is listed, not whoever uses the app of members', async () => {
  const { id, userId } = (await owner.call('POST /members', memberBody())).body;
  const memberRole = store.get<{ id: string }>(`SELECT id FROM "ROLES" WHERE key = 'member'`)!.id;
  // The member's id doubles as the id of the link, which only has to be unique within user_roles.
  store.run('INSERT INTO user_roles (id, user_id, role_id, is_primary) VALUES (?, ?, ?, 1)', id, userId, memberRole);
  const listed = (await owner.call('GET /users')).body.data.map((user: { id: string }) => user.id);
  expect(listed).toContain(cashier.userId);
  expect(listed).not.toContain(userId);
});

test("nobody gets another's e-mail in other letters, which would take the place of their sign-in", async () => {
  const change = async (email: string) => (await owner.call(`PATCH /users/${cashier.userId}`, { email })).status;
  expect(await change('Recepcion@animo.example')).toBe(409);
  expect(await change('Caja@animo.example')).toBe(200);
  const person = { id: randomUUID(), name: 'Otra', lastName: 'Caja', email: 'CAJA@animo.example', address: null };
  expect((await owner.call('POST /users', { ...person, phone: null, password: 'x'.repeat(32) })).status).toBe(409);
});

test('only a mere member can be left without an e-mail, by either page', async () => {
  const register = async () =>
    (await owner.call('POST /members', { ...memberBody(), email: `${randomUUID()}@correo.example` })).body;
  // Both routes reach the same person, one by the member's id and the other by the user's. For a
  // mere member the second call finds the e-mail already cleared and must still succeed.
  const clear = async ({ id, userId }: { id: string; userId: string }) => [
    (await owner.call(`PATCH /members/${id}/person`, { email: null })).status,
    (await owner.call(`PATCH /users/${userId}`, { email: null })).status,
  ];
  expect(await clear(await register())).toEqual([200, 200]);

  // One gets an employee record but no role, the other a role but no employee record, so each
  // reason is shown to be enough by itself.
  const [employed, cashierToo] = [await register(), await register()];
  const positionId = (await owner.call('POST /employee-positions/', { name: 'Caja' })).body.id;
  const employment = { positionId, startDate: '2026-01-05', isTrainer: false };
  await owner.call('POST /employees/', { userId: employed.userId, ...employment });
  const cashierRole = String(store.get(`SELECT id FROM "ROLES" WHERE key = 'cashier'`)!.id);
  const roles = { roleIds: [cashierRole], primaryRoleId: cashierRole };
  await owner.call(`PATCH /users/${cashierToo.userId}/roles`, roles);
  expect([await clear(employed), await clear(cashierToo)]).toEqual([
    [400, 400],
    [400, 400],
  ]);
  // A different address and an empty phone are accepted for the employee, so it is only the
  // clearing of the e-mail that is refused.
  const renamed = { email: `${randomUUID()}@correo.example`, phone: null };
  expect((await owner.call(`PATCH /members/${employed.id}/person`, renamed)).status).toBe(200);
});
