/*
 * Drives the whole page in a browser against a fake server and a test replica. The two are
 * separate on purpose: a successful request changes no row, so a new branch is listed only after
 * `replica.sync`. The helpers open the dialog and submit it with Enter, and the tests then look at
 * the texts shown and the requests recorded.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { BranchesPage } from './branches-page';

const name = field('Nombre*');

async function create(text: string) {
  await button('Agregar sucursal').click();
  // Typing has to wait until the dialog has opened and given the field its focus.
  await expect.element(name).toHaveFocus();
  await name.fill(text);
  await userEvent.keyboard('{Enter}');
}

test('a retry creates the same branch, and a notice stands in until its row arrives', async () => {
  // Only the first attempt gets the 503. After it the list is empty, `shift` gives undefined, and
  // the second attempt goes through.
  const answers = [Response.json({}, { status: 503 })];
  const requests = installFakeServer({ 'POST /branches': () => answers.shift() });
  const { replica } = await renderScreen(<BranchesPage />);
  await create('Norte');
  await expectText('puede que la sucursal sí se haya guardado');
  // The dialog is still open after the failure, so Enter submits the same opening again.
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expectText('«Norte» ya está creada en el servidor.');
  // The key is 'crear:branch:' followed by the id, so removing the prefix leaves the id that the
  // page chose.
  const id = requests[0]!.key!.replace('crear:branch:', '');
  expect(requests[1]).toMatchObject({ key: `crear:branch:${id}`, body: { id } });
  await replica.sync({ branches: [{ id, name: 'Norte' }] });
  // The replica already held Centro, so Norte makes two.
  await expectText('Sucursales del gimnasio · 2');
  await expectNoText('ya está creada en el servidor');
});

test('each opening of the dialog creates another branch', async () => {
  const requests = installFakeServer({ 'POST /branches': () => ({}) });
  await renderScreen(<BranchesPage />);
  for (const text of ['Norte', 'Sur']) {
    await create(text);
    await expectText(`«${text}» ya está creada`);
  }
  // The key contains the id, which is drawn anew with each opening.
  expect(requests[1]!.key).not.toBe(requests[0]!.key);
});

async function askToDeactivate(answer: unknown) {
  const requests = installFakeServer({ 'PATCH /branches/b1': () => answer });
  await renderScreen(<BranchesPage />);
  await button('Editar los datos de Centro').click();
  // Centro is active, so one click unticks the box.
  await page.getByRole('checkbox', { name: 'Sucursal activa' }).click();
  await name.fill('Centro Viejo');
  await userEvent.keyboard('{Enter}');
  // This text also proves that b1 is taken for the session's own branch.
  await expectText('Además es la sucursal con la que iniciaste sesión');
  return requests;
}

test('a branch is deactivated after a question', async () => {
  const requests = await askToDeactivate({});
  await button('Desactivar').click();
  await expectText('Se guardaron los datos de Centro Viejo.');
  await expectNoText('Editar sucursal');
  // One request with the two changed fields; the untouched contact data stays out of it.
  expect(requests.map(({ body }) => body)).toEqual([{ name: 'Centro Viejo', isActive: false }]);
});

// The number is how many requests the choice may send: cancelling sends none, while confirming
// sends one that is refused.
test.for([
  ['Cancelar', 0],
  ['Desactivar', 1],
] as const)('"%s" that saves nothing keeps what was typed', async ([choice, sent]) => {
  const requests = await askToDeactivate(refusal(409, 'Ahora no.'));
  await page.getByRole('alertdialog').getByRole('button', { name: choice }).click();
  if (sent) await expectText('Ahora no.');
  // The question must be gone while the form beneath it stays.
  await expectNoText('Desactivar Centro Viejo');
  await expect.element(name).toHaveValue('Centro Viejo');
  expect(requests).toHaveLength(sent);
});

test('offline the branches show but are not saved', async () => {
  // `hasSynced` has to be true, because the page reports a lost connection only after a first
  // sync.
  await renderScreen(<BranchesPage />, { replica: await replicaWithStatus({ hasSynced: true, connected: false }) });
  await expectText('mientras tanto puedes consultarlos');
  await button('Editar los datos de Centro').click();
  await expect.element(button('Guardar cambios')).toBeDisabled();
});

test('without the rights nothing can be added or edited', async () => {
  // Reading is granted, but neither 'settings.branches.create' nor 'settings.branches.edit'.
  await renderScreen(<BranchesPage />, { grants: { settings: 'on', 'settings.branches': 'on' } });
  // Waits for the table first: before it is drawn, the absence of buttons would prove nothing.
  await expectText('Trabajas aquí');
  await expect.element(page.getByRole('button', { name: /Agregar|Editar/ })).not.toBeInTheDocument();
});

test('a list that could not be read is not shown as empty', async () => {
  await renderScreen(<BranchesPage />, { unreadable: ['branches'] });
  await expectText('No se pudieron leer las sucursales');
  await expectNoText('Todavía no hay ninguna sucursal');
});
