/*
 * Drives the templates page in a real browser, over a replica filled with the rows that each test
 * names. The tests act through labels and buttons, then check the visible text, the replica's rows
 * or its recorded writes. Several change the replica while the editor is open, to play another
 * desk. The counts rest on 19 factory templates, plus one when the gym has a row of its own.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText } from '@/common/testing/screen-actions';
import { factoryOverrideId } from '../templates/factory-overrides';
import { AnnouncementTemplatesPage } from './announcement-templates-page';

/**
 * A template of the gym's own, not an edited factory one. The default rows hold just this, so the
 * full list counts 19 + 1 = 20.
 */
const OWN = { id: 't1', title: 'Mueve tu auto', body: 'Hola', category: 'equipo', target_role_keys: ['member'] };

const [title, body] = [page.getByLabelText('Título'), page.getByLabelText('Mensaje')];
const search = page.getByLabelText('Buscar plantillas');
const row = (text: string) => page.getByRole('listitem').filter({ hasText: text });
/**
 * The name must match exactly, so that 'Editar' doesn't also find 'Duplicar y editar'.
 */
const press = (text: string, name: string) => row(text).getByRole('button', { name, exact: true }).click();
const confirm = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();

async function choose(name: string, option: string) {
  await page.getByRole('combobox', { name }).click();
  await page.getByRole('option', { name: option }).click();
}

/**
 * Options are spread last, so a test that passes `rows` replaces the default ones entirely.
 */
const open = (options: ScreenOptions = {}) =>
  renderScreen(<AnnouncementTemplatesPage />, { rows: { announcementTemplates: [OWN] }, ...options });

/**
 * Saves with Enter from the title field, whereas other tests press Guardar.
 */
async function retitle(from: string, to: string) {
  await press(from, 'Editar');
  await title.fill(to);
  await userEvent.keyboard('{Enter}');
}

test('an edited factory template is restored and edited again, as the same row', async () => {
  // The id is derived from the gym and the factory template, so a row that carries it shows up as
  // the edited version of that template.
  const id = await factoryOverrideId('g1', 'seed-cumpleanos');
  const { replica } = await open({ rows: { announcementTemplates: [{ id, title: 'Felicidades', body: 'Hola' }] } });
  await press('Felicidades', 'Restaurar el texto original');
  await confirm('Restaurar');
  await expect.element(row('Feliz cumpleaños')).toHaveTextContent('De fábrica');
  await retitle('Feliz cumpleaños', 'Otra vez');
  await expect.element(row('Otra vez')).toHaveTextContent('Editada');
  // Restoring deletes the row and the next edit puts it back under the same id. The array must
  // match in length too, so an additional write would fail the test.
  expect(await replica.writes()).toMatchObject(['DELETE', 'PUT'].map((op) => ({ op, id })));

  await press('Otra vez', 'Editar');
  // The other desk changes only the body while the editor is open with a new title to come. Saving
  // must keep that body, so the edit may not write back the one it was opened with.
  await replica.sync({ announcementTemplates: [{ id, body: 'De otra computadora' }] });
  await title.fill('Y otra');
  await userEvent.keyboard('{Enter}');
  await expect.element(row('Y otra')).toHaveTextContent('De otra computadora');
});

// Starts from ["member"]. This desk ticks cashier while the other one replaces member with
// trainer. The result is ["trainer","cashier"]: the tick is added to the newer list, and member
// doesn't return.
test('a role that is ticked here takes back none that another desk has changed meanwhile', async () => {
  const roles = ['member', 'cashier', 'trainer'].map((key) => ({ key, name: key, is_active: true }));
  const { replica } = await open({ rows: { announcementTemplates: [OWN], roles } });
  await press('Mueve tu auto', 'Editar');
  await button('cashier').click();
  await replica.sync({ announcementTemplates: [{ id: 't1', target_role_keys: ['trainer'] }] });
  // Waits until the sync is visible in the editor; otherwise Guardar could be pressed before the
  // change had arrived.
  await expect.element(button('trainer')).toHaveAttribute('aria-pressed', 'true');
  await button('Guardar').click();
  // The click doesn't wait for the write, so the rows are polled.
  await expect
    .poll(() => replica.rows('announcementTemplates'))
    .toMatchObject([{ target_role_keys: '["trainer","cashier"]' }]);
});

test('an edit whose row the list leaves out is rewritten, not created twice', async () => {
  const id = await factoryOverrideId('g1', 'seed-cumpleanos');
  // With title and body empty, the row isn't shown and the factory text stands in its place. The
  // edit must still find the row by its id and patch it.
  const { replica } = await open({ rows: { announcementTemplates: [{ id, title: '', body: '' }] } });
  await retitle('Feliz cumpleaños', 'Felicidades');
  await expect.element(row('Felicidades')).toHaveTextContent('Editada');
  expect(await replica.writes()).toMatchObject([{ op: 'PATCH', id }]);
});

test("a copy is checked with long values, saved trimmed as the gym's own, shown, and deleted", async () => {
  const { replica } = await open({ rows: { roles: [{ key: 'rol_7', name: 'Limpieza', is_active: true }] } });
  // Typed without the ñ, the search must still find 'baños'.
  await search.fill('banos');
  await press('Revisa los baños', 'Duplicar y editar');
  // As written this is 38 characters, 20 of text and 18 of placeholder, so only the length after
  // substitution can break the limit of 50.
  await title.fill('Atención, por favor {{nombreCompleto}}');
  // Spaces alone count as an empty message, and one press of Guardar reports both errors.
  await body.fill('  ');
  await button('Guardar').click();
  await expectText('Con los datos sustituidos pasa de 50 caracteres');
  await expectText('El mensaje es obligatorio');

  // The space at each end must be gone from the saved row, as must the one after the placeholder
  // in the body.
  await title.fill(' Revisa el vapor ');
  await body.fill('Hola {{nombre}} ');
  await choose('Tema', 'Sin tema');
  // The copy arrives with the gym's own cleaning role ticked, without a click. It is saved under
  // that role's key, 'rol_7', followed by the trainer added next.
  await expect.element(button('Limpieza')).toHaveAttribute('aria-pressed', 'true');
  await button('Entrenador').click();
  await button('Guardar').click();
  await expectText('20 plantillas');
  expect(await replica.rows('announcementTemplates')).toMatchObject([
    { title: 'Revisa el vapor', body: 'Hola {{nombre}}', category: null, target_role_keys: '["rol_7","trainer"]' },
  ]);

  await press('Revisa el vapor', 'Eliminar');
  await confirm('Eliminar');
  await expectText('19 plantillas');
  expect(await replica.rows('announcementTemplates')).toEqual([]);
});

test.each([
  ['another desk deleted it', 'Esa plantilla ya no existe — alguien la borró desde otro equipo.'],
  ['the disk is full', 'No se pudo editar la plantilla localmente. El disco de este equipo está lleno.'],
])('when %s, the editor says so and keeps the text', async (fault, message) => {
  // Keeps the expected error out of the test output.
  vi.spyOn(console, 'error').mockReturnValue();
  const { replica } = await open();
  await press('Mueve tu auto', 'Editar');
  await title.fill('Mueve tu moto');
  // The fault is set only now, after the editor has opened normally, so it strikes the save and
  // not the first read.
  if (fault === 'the disk is full') replica.failWrites();
  else await replica.remove('announcementTemplates', 't1');
  await button('Guardar').click();
  await expectText(message);
  await expect.element(title).toHaveValue('Mueve tu moto');
});

test('an empty list names its filters, and clearing the search keeps the others', async () => {
  await open();
  await choose('Dirigido a', 'Limpieza');
  await choose('Tema', 'Equipo');
  await search.fill('alberca');
  // While there is a search the message names just that; once it is cleared, the message names the
  // role and the topic that remain.
  await expectText('Ninguna plantilla coincide con «alberca».');
  await page.getByText('Limpiar búsqueda').click();
  await expectText(
    'No hay avisos de equipo dirigidos a Limpieza. Prueba con «Todos los roles» o «Todos los temas», o crea',
  );
  // This button drops the remaining filters as well, so the whole list is back.
  await button('Limpiar').click();
  await expectText('20 plantillas');
});

test("a failed read leaves the factory templates and says that the gym's are missing", async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await open({ unreadable: ['announcementTemplates'] });
  await expectText('No se pudieron leer las plantillas del gimnasio.');
  // The factory templates don't depend on the failed read; only the gym's one is absent from the
  // count.
  await expectText('19 plantillas');
});

test('without the right to edit, the list is read-only', async () => {
  await open({ grants: { 'settings.announcement_templates': 'on' } });
  // Waiting for the full list first matters: on a page still loading, the buttons would be absent
  // as well and the check below would prove nothing.
  await expectText('20 plantillas');
  expect([button('Nueva plantilla').query(), button('Editar').all()]).toEqual([null, []]);
});
