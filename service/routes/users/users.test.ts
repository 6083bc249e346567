import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { as } = await startTestGym();
const cashier = as('cashier');
const owner = as('owner');

test('a person is known by e-mail in any case and by the digits of the phone', async () => {
  const person = {
    id: randomUUID(),
    name: 'Abril',
    lastName: 'Soto',
    email: 'abril@correo.example',
    phone: '5551234567',
  };
  const { id } = (await cashier.call('POST /users', { ...person, password: 'x'.repeat(32), address: null })).body;
  const ask = async (by: string, text: string) =>
    (await cashier.call(`GET /users/check-${by}/${encodeURIComponent(text)}`)).body;
  const known = { exists: true, isEmployee: false, user: { id, name: 'Abril' }, rolDeLaCuenta: 'ninguno' };
  expect(await ask('email', 'Abril@Correo.example')).toMatchObject(known);
  expect(await ask('phone', '(555) 123 4567')).toMatchObject(known);
  expect(await ask('phone', '(555) 123 4568')).toEqual({ exists: false, user: null, isEmployee: false });
  expect(await ask('email', 'gerencia@animo.example')).toMatchObject({ rolDeLaCuenta: 'personal' });
  await owner.call(`DELETE /users/${id}`);
  expect(await ask('email', person.email)).toEqual({ exists: true, user: null, isEmployee: false, deleted: true });
});

test("nobody gets another's e-mail in other letters, which would take the place of their sign-in", async () => {
  const change = async (email: string) => (await owner.call(`PATCH /users/${cashier.userId}`, { email })).status;
  expect(await change('Recepcion@animo.example')).toBe(409);
  expect(await change('Caja@animo.example')).toBe(200);
  const person = { id: randomUUID(), name: 'Otra', lastName: 'Caja', email: 'CAJA@animo.example', address: null };
  expect((await owner.call('POST /users', { ...person, phone: null, password: 'x'.repeat(32) })).status).toBe(409);
});
