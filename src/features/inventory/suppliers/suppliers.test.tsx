/*
 * Drives the suppliers' table, its dialogs and the portal's directory in a browser, through the
 * labels a user sees. Suppliers live in the replica that renderScreen fills from rows, so edits
 * and additions are checked there. Portal access and the directory go to a fake server, which
 * records the requests for writesOf to pick the writes from. Where something must not happen, the
 * tests expect an empty or single-item list of writes, not just a message.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { DirectoryDialog } from '@/features/people/provider-access/public/directory-dialog';
import { AddSupplierDialog, FUENTE_DE_PROVEEDORES, SuppliersTab } from './public/suppliers-tab';

/**
 * One supplier for each state of the portal: no account, an account of its own, and one listed in
 * the directory. The maintenance provider has an account too, with a capital in its email, for the
 * test of the shared address. Aqua's phone carries an extension to show that an edit of another
 * field leaves it alone.
 */
const rows = {
  suppliers: [
    { id: 'new', name: 'Aqua', phone: '4420908871 ext. 12', email: 'ventas@aqua.example', notes: 'Lunes' },
    { id: 'own', name: 'Café', user_id: 'u' },
    { id: 'listed', name: 'Textiles', user_id: 'u', directory_id: 'd' },
  ],
  maintenanceProviders: [{ id: 'm', name: 'Taller Paz', user_id: 'p', email: 'Taller@paz.example' }],
};

/**
 * The menu's button has the same label in each row, so the row must be found first.
 */
async function openMenu(name: string) {
  await page.getByRole('row', { name }).getByRole('button', { name: 'Abrir menú' }).click();
}
/**
 * A function, not a value, because expect.poll calls it again until the opened menu has its items.
 */
const entries = () =>
  page
    .getByRole('menuitem')
    .elements()
    .map(({ textContent }) => textContent);
const choose = (name: string) => page.getByRole('menuitem', { name }).click();

test('an edit writes only what changed, and each supplier offers what fits its portal access', async () => {
  const { replica } = await renderScreen(<SuppliersTab />, { rows });
  await openMenu('Café');
  // The whole list is compared, so the order counts and an extra entry fails the test.
  await expect.poll(entries).toEqual(['Editar', 'Nueva contraseña del portal', 'Quitar acceso al portal', 'Eliminar']);
  await choose('Editar');
  await button('Cancelar').click();
  await openMenu('Textiles');
  // A supplier from the directory gets no entry for a new password.
  await expect.poll(entries).toEqual(['Editar', 'Quitar acceso al portal', 'Eliminar']);
  await choose('Eliminar');
  await button('Cancelar').click();

  await openMenu('Aqua');
  await choose('Editar');
  await field('Notas').fill('');
  await button('Guardar Cambios').click();
  await expectText('Aqua ha sido actualizado correctamente.');
  const [aqua] = (await replica.rows('suppliers')).filter(({ id }) => id === 'new');
  // The emptied notes end as null, not as ''. The phone still has its extension, although it
  // passed through the form's phone field.
  expect(aqua).toMatchObject({ notes: null, phone: '4420908871 ext. 12' });
});

test('an edit of a supplier that another desk deleted meanwhile is refused, not queued', async () => {
  const { replica } = await renderScreen(<SuppliersTab />, { rows });
  await openMenu('Aqua');
  await choose('Editar');
  await field('Notas').fill('Martes');
  // The deletion arrives while the dialog is open with an unsaved change, so the form still holds
  // a supplier that the replica counts as deleted.
  await replica.sync({ suppliers: [{ ...rows.suppliers[0]!, deleted_at: '2026-03-09T12:00:00Z' }] });
  // Waits until the row has left the table. Saving earlier could run before the replica has taken
  // the deletion in.
  await expectNoText('ventas@aqua.example');
  await button('Guardar Cambios').click();
  await expectText('Este registro ya no existe: alguien lo eliminó desde otra computadora.');
  // The refusal must come before anything is queued, or the edit would still be uploaded later.
  expect(await replica.writes()).toEqual([]);
});

test('a new account is handed over with its password, also after a lost answer', async () => {
  // The cast widens the handler's type so that another one can take its place further down.
  const answers = { 'POST /suppliers/new/access': lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await renderScreen(<SuppliersTab />, { rows });
  await openMenu('Aqua');
  await choose('Dar acceso al portal');
  await button('Dar acceso').click();
  await expectText(/puede que el acceso sí se haya dado/);
  // Replaces the handler in the object already given to the fake server, so the second attempt
  // gets an answer.
  answers['POST /suppliers/new/access'] = () => ({ accesoExistente: false });
  await button('Dar acceso').click();
  await expectText(/Es temporal: la tendrá que cambiar al entrar/);
  const [first, second] = writesOf(requests);
  // The repeated request must equal the first, password included. A password generated anew would
  // differ from the one the server may have stored when its answer was lost.
  expect(second).toEqual(first);
  await expectText(first!.body.password);
  // Ten characters with at least one digit, and without i, l, o, I, O, 0 and 1.
  expect(first!.body.password).toMatch(/^(?=.*\d)[a-hjkmnp-zA-HJ-NP-Z2-9]{10}$/);
  await button('Listo').click();
  // Once the dialog is closed, the password is no longer on the screen.
  await expectNoText(first!.body.password);
});

test('an address with an account of the other kind needs no password', async () => {
  installFakeServer({ 'POST /suppliers/new/access': () => ({ accesoExistente: true }) });
  await renderScreen(<SuppliersTab />, { rows });
  await openMenu('Aqua');
  await choose('Dar acceso al portal');
  // An incomplete address keeps the button disabled.
  await field('Correo (su usuario)').fill('taller@paz');
  await expect.element(button('Dar acceso')).toBeDisabled();
  await field('Correo (su usuario)').fill(' TALLER@paz.example ');
  await expectText(/Es la cuenta de Taller Paz, que ya te da mantenimiento/);
  // The account already has a password, so the field for a temporary one disappears.
  await expect.element(field('Contraseña temporal')).not.toBeInTheDocument();
  await button('Dar acceso').click();
  await expectText('Aqua ya tenía cuenta en el portal: entra con su misma contraseña');
});

/**
 * Starts with the dialog open and keeps the table beneath it, where the new supplier's row and
 * menu appear after saving.
 */
function Adding() {
  const [open, setOpen] = useState(true);
  return (
    <>
      <SuppliersTab />
      <AddSupplierDialog open={open} onOpenChange={setOpen} />
    </>
  );
}

test('a new supplier needs a name and a plausible address, and gets no access before the server has it', async () => {
  // No answers are needed, since the test ends by expecting that no write was sent.
  const requests = installFakeServer({});
  const { replica } = await renderScreen(<Adding />);
  // One letter is below the minimum of two, and 'ventas@aqua' has no domain ending, so a single
  // attempt shows both messages.
  await field('Nombre*').fill('A');
  await field('Correo Electrónico').fill('ventas@aqua');
  await button('Guardar Proveedor').click();
  await expectText('El nombre debe tener al menos 2 caracteres');
  await expectText('Ingresa un correo electrónico válido');
  await field('Nombre*').fill('Aqua');
  await field('Correo Electrónico').fill('');
  await button('Guardar Proveedor').click();
  await expectText('El proveedor Aqua ha sido agregado.');
  // The email was left out of the new record and reads back as null; the replica stores true as 1.
  expect(await replica.rows('suppliers')).toMatchObject([{ name: 'Aqua', email: null, is_active: 1 }]);

  await openMenu('Aqua');
  await choose('Dar acceso al portal');
  await field('Correo (su usuario)').fill('ventas@aqua.example');
  await button('Dar acceso').click();
  // The supplier exists in the replica alone, so the refusal comes before any request.
  await expectText(/El proveedor todavía no llega al servidor/);
  expect(writesOf(requests)).toEqual([]);
});

test('the directory says why it is empty, and adds a supplier once', async () => {
  const entry = { id: 'd1', name: 'Norma', company: 'Altiplano', specialties: 'Agua', city: 'León', state: null };
  // Plays the server's memory: the POST sets it, and the next listing then marks the entry as
  // already added.
  let isAdded = false;
  const requests = installFakeServer({
    'GET /suppliers/directory': ({ query }) => (query.get('q') ? [] : [{ ...entry, alreadyAdded: isAdded }]),
    'POST /suppliers/from-directory/d1': () => {
      isAdded = true;
      return {};
    },
  });
  await renderScreen(<DirectoryDialog open onOpenChange={() => {}} tipo="productos" fuente={FUENTE_DE_PROVEEDORES} />);
  await expectText('Norma · Altiplano');
  await expectText('Agua · León');
  // Two plain DOM clicks with nothing awaited between them, so the second lands before the first
  // request has an answer. One message and one write must come of it.
  const add = button('Agregar a Norma').element() as HTMLElement;
  add.click();
  add.click();
  await expectText('En tu lista');
  expect(page.getByText('Norma ya está en tu lista, con su acceso al portal').elements()).toHaveLength(1);
  expect(writesOf(requests)).toHaveLength(1);
  // A search text makes the fake server answer with an empty list, which has its own message.
  await page.getByPlaceholder('Nombre, empresa o lo que surte').fill('zzz');
  await expectText('Nadie coincide con esa búsqueda.');
});
