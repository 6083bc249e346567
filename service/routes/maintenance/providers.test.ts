/*
 * Checks that a technician and their account are created together or not at all, and that a
 * machine's photo must have been uploaded before it is named. The tests share one gym, and the
 * accounts made along the way stay in it.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');

const technician = { name: 'Ramiro', phone: '(442) 031 1908', email: 'ramiro@taller.example', password: 'temporal-1' };

test('a technician is created together with the account, which a supplier may already have', async () => {
  // The supplier's account comes first, so the technician created later with that address finds it
  // in place.
  const supplier = randomUUID();
  await owner.call('POST /suppliers', { id: supplier, name: 'Aqua' });
  await owner.call(`POST /suppliers/${supplier}/access`, { email: 'mixto@aqua.example', password: 'temporal-1' });

  const create = (body: object) => owner.call('POST /maintenance-providers/with-access', { ...technician, ...body });
  expect((await create({})).body).toEqual({ accesoExistente: false });
  // Capitals in the address must not lead to a second account: this is the supplier's address in
  // another spelling.
  expect((await create({ email: 'MIXTO@aqua.example' })).body).toEqual({ accesoExistente: true });
  // The manager's address belongs to a staff user, and unlike a supplier's account it cannot be
  // shared with a technician.
  const taken = store.get<{ email: string }>('SELECT email FROM "USERS" WHERE id = ?', as('manager').userId)!;
  expect((await create({ email: taken.email, name: 'Otro' })).status).toBe(409);
  expect((await create({ email: 'servicio1@directorio.example', name: 'Otro' })).body.code).toBe('ES_DEL_DIRECTORIO');
  // A refused one leaves nothing behind.
  expect(store.all('SELECT name FROM maintenance_providers WHERE name = ?', 'Otro')).toEqual([]);
  expect((await as('cashier').call('POST /maintenance-providers/with-access', technician)).status).toBe(403);
});

test("a machine's photo must have been stored as one", async () => {
  // Both requests use the same id, which works because the refused one stores no machine.
  const machine = { id: randomUUID(), name: 'Remo', category: 'CARDIO' };
  const refused = await owner.call('POST /equipment', {
    ...machine,
    photoR2Key: 'member-photos/x',
    photoMimeType: 'image/png',
  });
  expect(refused.status).toBe(400);
  const { body } = await owner.call('POST /equipment/photo-upload-url', { mimeType: 'image/png' });
  // Without this upload the key would name a file that does not exist.
  await fetch(String(body.uploadUrl), { method: 'PUT', body: 'bytes', headers: { 'Content-Type': 'image/png' } });
  const stored = await owner.call('POST /equipment', {
    ...machine,
    photoR2Key: body.r2Key,
    photoMimeType: 'image/png',
  });
  expect(stored.status).toBe(201);
});
