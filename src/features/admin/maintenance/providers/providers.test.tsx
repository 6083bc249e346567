/*
 * Drives the providers table and the dialog that adds a technician, in a real browser page.
 * Editing and display are checked against seeded replica rows, and the portal cases against a fake
 * server whose answers the test chooses. The rows cover the three portal states that decide which
 * menu entries appear: no account, an account of the gym's own, and a directory account. The last
 * test changes the server's answer between clicks, so its steps depend on their order.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { AddProviderDialog } from './provider-dialogs';
import { ProvidersTable } from './providers-table';

/**
 * Silvia's contact address differs from that of her user on purpose: the password test must tell
 * the two apart. Gustavo has both `user_id` and `directory_id`, which makes him the directory
 * case.
 */
const rows = {
  maintenanceProviders: [
    { id: 'new', name: 'Ramiro', phone: '4420311908', notes: 'Lunes' },
    { id: 'own', name: 'Silvia', phone: '4420287715', email: 'contacto@poleas.example', user_id: 'u-silvia' },
    { id: 'listed', name: 'Gustavo', phone: '5550001110', user_id: 'u-gustavo', directory_id: 'd' },
  ],
  users: [{ id: 'u-silvia', name: 'Silvia', email: 'silvia@poleas.example' }],
};

/**
 * Opens the menu by its label, which contains the technician's name, so a name must be unique
 * among the rows shown.
 */
async function choose(name: string, entry: string) {
  await button(`Acciones de ${name}`).click();
  await page.getByRole('menuitem', { name: entry }).click();
}

test('an edit writes only what changed; a directory technician keeps their own password', async () => {
  const { replica } = await renderScreen(<ProvidersTable />, { rows });
  await choose('Ramiro', 'Editar');
  // Eight digits don't count as a phone, so the form reports it as missing. The original number is
  // then put back, which leaves the notes as the only real change.
  await field('Teléfono').fill('44203119');
  await expectText('Falta el teléfono.');
  await field('Teléfono').fill('4420311908');
  await field('Notas · opcional').fill('');
  await button('Guardar cambios').click();
  await expectText('Proveedor actualizado');
  // The cleared notes must be stored as null, not as an empty string.
  const stored = (await replica.rows('maintenanceProviders')).find(({ id }) => id === 'new');
  expect(stored).toMatchObject({ notes: null, name: 'Ramiro' });

  await button('Acciones de Gustavo').click();
  await expectText('Quitar acceso al portal');
  // Edit, revoke and delete make three, so there is no entry for a new password.
  expect(page.getByRole('menuitem').all()).toHaveLength(3);
});

test('a number with an extension shows whole, not as the first ten digits', async () => {
  const phone = '442 031 1908 ext. 4';
  await renderScreen(<ProvidersTable />, {
    rows: { maintenanceProviders: [{ id: 'listed', name: 'Gustavo', phone }] },
  });
  await expectText(phone);
});

test('a new password is handed over with the address of the account, not the one to write to', async () => {
  installFakeServer({ 'POST /maintenance-providers/own/access/reset-password': () => ({ success: true }) });
  await renderScreen(<ProvidersTable />, { rows });
  await choose('Silvia', 'Nueva contraseña del portal');
  await button('Cambiar contraseña').click();
  await expectText('silvia@poleas.example');
  await expect.element(page.getByRole('dialog').getByText('contacto@poleas.example')).not.toBeInTheDocument();
});

test('a technician with access is created once, also after a lost answer, and the password is shown once', async () => {
  // The handler is looked up under this key again later, so replacing `answers[path]` changes what
  // the next click gets.
  const path = 'POST /maintenance-providers/with-access';
  const answers: Record<string, () => unknown> = {
    [path]: () => refusal(409, 'Está en el directorio', { code: 'ES_DEL_DIRECTORIO' }),
  };
  const requests = installFakeServer(answers);
  const onOpenDirectory = vi.fn<() => void>();
  const onOpenChange = vi.fn<(open: boolean) => void>();
  await renderScreen(<AddProviderDialog open onOpenChange={onOpenChange} onOpenDirectory={onOpenDirectory} />);
  await expectText('Faltan el nombre y el teléfono.');
  await field('Nombre').fill('Iván ');
  await field('Teléfono').fill('4420311908');
  await page.getByRole('switch', { name: 'Acceso al portal de proveedores' }).click();
  await expectText('Falta el correo (su usuario del portal).');
  await field('Correo').fill('Ivan@taller.example');
  await button('Agregar y dar acceso').click();
  await button('Abrir el directorio').click();
  expect(onOpenDirectory).toHaveBeenCalledOnce();

  // The request goes out but its answer is lost, so the dialog can only say that the technician
  // may have been added. The earlier offer to open the directory must be gone by then.
  answers[path] = lostAnswer;
  await button('Agregar y dar acceso').click();
  await expectText(/puede que el proveedor sí se haya agregado/);
  await expectNoText('Abrir el directorio');
  answers[path] = () => ({ accesoExistente: false });
  await button('Agregar y dar acceso').click();
  await expectText('Iván ya tiene acceso');
  // Three writes were sent: refused, unanswered and accepted. The last two must be equal, password
  // included, so that repeating after a lost answer asks for the same thing again.
  const [, second, third] = writesOf(requests);
  expect(third).toEqual(second);
  // 'Iván ' loses its trailing space and the address its capital before they are sent.
  expect(third!.body).toMatchObject({ name: 'Iván', email: 'ivan@taller.example' });
  await expectText(third!.body.password);
  await button('Listo').click();
  // Once the dialog is finished, the password must no longer be on screen.
  await expectNoText(third!.body.password);
});
