import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { refusal } from '@/common/testing/fake-server';
import { recordWrites } from '@/common/testing/record-writes';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { BranchesPage } from './branches-page';

const name = field('Nombre*');

// In the default narrow window a toast lies over the dialog's buttons.
beforeEach(() => page.viewport(1366, 700));

async function create(text: string) {
  await button('Agregar sucursal').click();
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard(`${text}{Enter}`);
}

test('a retry creates the same branch, a new dialog another, and a notice stands in until the row arrives', async () => {
  const answers = [Response.json({}, { status: 503 })];
  const writes = recordWrites({ 'POST /branches': () => answers.shift() });
  const { replica } = await renderScreen(<BranchesPage />);
  await create('Norte');
  await expectText('puede que la sucursal sí se haya guardado');
  await button('Crear sucursal').click();
  await expectText('«Norte» ya está creada en el servidor.');
  const id = writes()[0]!.key!.replace('crear:branch:', '');
  expect(writes()[1]).toMatchObject({ key: `crear:branch:${id}`, body: { id } });
  await replica.sync({ branches: [{ id, name: 'Norte' }] });
  await expectText('Sucursales del gimnasio · 2');
  await expectNoText('ya está creada en el servidor');
  await create('Sur');
  await expectText('«Sur» ya está creada');
  expect(writes()[2]!.key).not.toBe(writes()[0]!.key);
});

test('deactivating asks first; changing your mind or a refusal keeps what was typed', async () => {
  const answers = [refusal(409, 'Ahora no.')];
  const writes = recordWrites({ 'PATCH /branches/b1': () => answers.shift() });
  await renderScreen(<BranchesPage />);
  await button('Editar los datos de Centro').click();
  await name.fill('Centro Viejo');
  await page.getByRole('checkbox', { name: 'Sucursal activa' }).click();
  await button('Guardar cambios').click();
  await expectText('Además es la sucursal con la que iniciaste sesión');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancelar' }).click();
  expect(writes()).toEqual([]);
  for (const outcome of ['Ahora no.', 'Se guardaron los datos de Centro Viejo.']) {
    await expectNoText('Desactivar Centro Viejo');
    await button('Guardar cambios').click();
    await button('Desactivar').click();
    await expectText(outcome);
  }
  await expectNoText('Editar sucursal');
  expect(writes()[1]!.body).toMatchObject({ name: 'Centro Viejo', isActive: false });
});

test('offline the branches show but are not saved', async () => {
  await renderScreen(<BranchesPage />, { replica: await replicaWithStatus({ hasSynced: true, connected: false }) });
  await expectText('mientras tanto puedes consultarlos');
  await button('Editar los datos de Centro').click();
  await expect.element(button('Guardar cambios')).toBeDisabled();
});

test('without the rights nothing can be added or edited', async () => {
  await renderScreen(<BranchesPage />, { grants: { settings: 'on', 'settings.branches': 'on' } });
  await expectText('Trabajas aquí');
  await expect.element(page.getByRole('button', { name: /Agregar|Editar/ })).not.toBeInTheDocument();
});

test('a list that could not be read is not shown as empty', async () => {
  await renderScreen(<BranchesPage />, { unreadable: ['branches'] });
  await expectText('No se pudieron leer las sucursales');
  await expectNoText('Todavía no hay ninguna sucursal');
});
