/*
 * Drives the supplier access and directory routes through a test gym, then reads the rows straight
 * from the store or from the next response to see what was written. The tests share one store and
 * make their changes as the owner. The first two create suppliers under random ids, so their rows
 * don't mix, while the last one works on an entry of the directory.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { suppliers } from '@main/powersync/tables/products.tables';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');

async function newSupplier(name = 'Aqua') {
  const id = randomUUID();
  await owner.call('POST /suppliers', { id, name });
  // `row` is a function, so that each call reads the columns as they are at that moment.
  return { id, row: () => store.get('SELECT user_id, directory_id FROM suppliers WHERE id = ?', id)! };
}

test('a new account gets its password once; a second supplier with the same address shares it', async () => {
  const first = await newSupplier();
  const second = await newSupplier();
  const access = { email: 'Ventas@aqua.example', password: 'temporal-1' };
  expect((await owner.call(`POST /suppliers/${first.id}/access`, access)).body).toEqual({ accesoExistente: false });
  // The address differs from the first only in case, and must lead to the account made above
  // instead of a second one.
  const again = { email: 'ventas@AQUA.example', password: 'otra-clave' };
  expect((await owner.call(`POST /suppliers/${second.id}/access`, again)).body).toEqual({ accesoExistente: true });
  expect(second.row()).toEqual(first.row());
  // Same address again, but this supplier is called Tecno Fit and not Aqua, so it may not share
  // the account: 409, and its `user_id` stays null.
  const stranger = await newSupplier('Tecno Fit');
  const refused = await owner.call(`POST /suppliers/${stranger.id}/access`, access);
  expect([refused.status, refused.body.message, stranger.row().user_id]).toEqual([
    409,
    'Con ese correo entra al portal Aqua. Usa otro.',
    null,
  ]);

  expect(
    (await owner.call(`POST /suppliers/${first.id}/access/reset-password`, { newPassword: 'temporal-2' })).status,
  ).toBe(201);
  await owner.call(`DELETE /suppliers/${first.id}/access`);
  expect(first.row().user_id).toBeNull();
});

test("a supplier takes over nobody's account, and staff keep their own password", async () => {
  const { id, row } = await newSupplier();
  const manager = store.get<{ id: string; email: string }>(
    'SELECT id, email FROM "USERS" WHERE id = ?',
    as('manager').userId,
  )!;
  const taken = await owner.call(`POST /suppliers/${id}/access`, { email: manager.email, password: 'temporal-1' });
  expect([taken.status, row().user_id]).toEqual([409, null]);

  // Links the staff account directly in the store, so that the reset below meets a supplier whose
  // user is the manager.
  store.update(suppliers, id, { user_id: manager.id });
  const reset = await owner.call(`POST /suppliers/${id}/access/reset-password`, { newPassword: 'temporal-1' });
  expect(reset.status).toBe(403);
  expect((await as('trainer').call(`DELETE /suppliers/${id}/access`)).status).toBe(403);
});

test('a supplier of the directory is added once, also after its access was taken away', async () => {
  const search = async (query: string) =>
    (await owner.call(`GET /suppliers/directory${query}`)).body as {
      id: string;
      name: string;
      alreadyAdded: boolean;
    }[];
  // `PROTEINA` here and `proteína` further down must find the same entry, so neither case nor
  // accents may count.
  const [found] = await search('?q=PROTEINA&city=leon');
  expect(found).toMatchObject({ name: 'Julián Saldaña', alreadyAdded: false });
  const add = () => owner.call(`POST /suppliers/from-directory/${found!.id}`, {});
  const { body: supplier } = await add();
  expect((await add()).body).toMatchObject({ id: supplier.id });
  expect((await search('?q=proteína'))[0]).toMatchObject({ alreadyAdded: true });
  // This clears `user_id` but leaves `directory_id`, by which the next add must find the same row.
  await owner.call(`DELETE /suppliers/${supplier.id}/access`);
  expect((await add()).body).toMatchObject({ id: supplier.id, directoryId: found!.id });
});
