/** "Ver como" in the frame: from the role editor through the menu, the route guard and the side panel. */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { uploadToR2 } from '@/common/files/upload-to-r2';
import { openExternal } from '@/common/links/outside-links';
import { handOffToPos } from '@/common/pos-hand-off';
import { previewBlockedMessage } from '@/common/preview/preview-writes';
import { getPowerSyncAdapter } from '@/common/replica/adapter';
import { restConCodigo } from '@/common/server/rest-calls';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { toast } from '@/common/ui/feedback/toast';
import { useRoleEditorStore } from '@/features/settings/roles/model/editor-store';
import { ROLE_EDITOR, ROLE_ROWS } from '@/features/settings/roles/test-roles';
import { RouteSwitch } from '../routing/route-switch';
import { SignedInFrame } from './signed-in-frame';

// The editor's store is a module-level one that the tests of this file share, so a draft left by
// one test would be the starting point of the next.
beforeEach(async () => {
  useRoleEditorStore.getState().discard();
});

/**
 * The signed-in user's own grants. They are given apart from the rows in `ROLE_ROWS`, because
 * "Editar aquí" compares the two: a page that the previewed role can't open is still shown if
 * these grants open it.
 */
const VIEWER: AccessGrants = { ...ROLE_EDITOR, loans: 'on', members: 'on', 'finance.expenses': 'on' };

/**
 * The exact match keeps a name such as "Guardar rol" from also finding a button with a longer one.
 * For a regular expression `exact` has no effect.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Locators look for their element at each use, so they can be made here, before anything is
 * rendered.
 */
const strip = page.getByRole('region', { name: 'Vista previa de un rol' });
const panel = page.getByRole('complementary', { name: 'Lo que no está a la vista' });
const menu = page.getByRole('navigation', { name: 'Menú principal' });
/**
 * Reads the links that are there at the moment of the call and waits for nothing. Where the menu
 * may still be changing, the caller has to poll it.
 */
const menuLinks = () =>
  menu
    .getByRole('link')
    .elements()
    .map((link) => link.textContent);

/**
 * Renders the whole frame at a role's editor and presses the preview button. With `mayEditRoles`
 * false only the permission list is emptied; the grants stay the same, so a difference in the
 * outcome comes from that right alone.
 */
async function previewRole(path: string, mayEditRoles = true) {
  // Two answers come back in later checks: the id `created` becomes the new role's address, and
  // `changed: false` leads to the message that the role was already so.
  const requests = installFakeServer({
    'GET /health': () => ({}),
    'POST /permissions/roles': () => ({ id: 'created' }),
    'PUT /permissions/roles/tarde/access': () => ({ changed: false }),
  });
  const screen = await renderScreen(
    <SignedInFrame>
      <RouteSwitch />
    </SignedInFrame>,
    {
      path,
      rows: { roles: ROLE_ROWS },
      grants: VIEWER,
      session: { permissions: mayEditRoles ? [{ module: 'roles', accessLevel: 'update', description: null }] : [] },
    },
  );
  await button('Ver como empleado').click();
  // The filter runs at each call, so `writes()` counts what was sent up to then: everything but
  // the GET requests.
  return { ...screen, writes: () => requests.filter(({ name }) => !name.startsWith('GET')) };
}

test('a preview opens where the role begins, refuses every write with one toast, and ends in the editor', async () => {
  const { history, writes } = await previewRole('/access/base');
  await expect.element(strip).toHaveTextContent('Estás viendo como: «Cajero»');
  // The base role's strip has no switch for editing, while the tests with `/access/tarde` and
  // `/access/new` find one there.
  expect([history.at(-1), menuLinks(), strip.getByRole('switch').query()]).toEqual(['/members', ['Socios'], null]);

  // Neither of these two goes through the server. The refusal shows in what they leave behind:
  // nothing in the session storage, and `false` from the link.
  handOffToPos('pos_silent_entry', '1');
  expect([openExternal('tel:4420000000', 'Llamar'), sessionStorage.getItem('pos_silent_entry')]).toEqual([false, null]);
  // One write for each way out: a REST call, a statement on the local replica and a file upload.
  // All three resolve with an error in their result; a rejected promise would end the test here.
  const answers = [
    await restConCodigo('post', '/suppliers', {}, 'Falló'),
    await (await getPowerSyncAdapter()).execute('DELETE FROM "ROLES"', []),
    await uploadToR2({ uploadUrl: 'https://storage.invalid/file', blob: new Blob(['x']), mimeType: 'text/plain' }),
  ];
  for (const answer of answers) expect(answer).toMatchObject({ error: { code: 'PREVIEW_WRITE_BLOCKED' } });
  // Five actions have been refused by now, and the locator has to find a single toast for them.
  const toasts = page.getByRole('dialog').filter({ hasText: 'Estás viendo la app como «Cajero»' });
  await expect.element(toasts).toHaveTextContent('los cambios no se guardan');
  expect(writes()).toEqual([]);

  // What screens do with the failure that they get.
  toast.error(previewBlockedMessage());
  // `toast.loading` runs first and gives the id, so the error takes the place of the progress
  // toast. The preview's message is only its description here, where the call above has it as the
  // title.
  toast.error('No se pudo imprimir', { id: toast.loading('Imprimiendo'), description: previewBlockedMessage() });
  await expectText('No se pudo imprimir');
  // A toast that is fading out is still in the document, so those with the ending mark are left
  // out. Of the two errors and the earlier refusal one toast remains, of the warning kind.
  const shown = document.querySelectorAll<HTMLElement>('[data-toasts] > [data-type]:not([data-ending-style])');
  expect([...shown].map(({ dataset }) => dataset.type)).toEqual(['warning']);

  await button('Salir').click();
  await expectText('Rol base · sólo lectura');
  expect(strip.query()).toBeNull();
});

test('without the right to edit roles no preview starts', async () => {
  const { history } = await previewRole('/access/tarde', false);
  await expectText('No se pudo abrir «Ver como empleado»');
  // A single entry means that nothing navigated: the user is still in the editor.
  expect(history).toEqual(['/access/tarde']);
});

test('"Editar aquí" shows the viewer\'s own screens, and every choice reaches the preview at once', async () => {
  const { navigate, writes } = await previewRole('/access/tarde');
  const editHere = strip.getByRole('switch', { name: 'Editar aquí' });
  // With the switch off the page is judged by the role alone, hence the denial. The same address
  // then opens under a notice once the switch is on.
  navigate('/admin/finance');
  await expectText('Acceso Denegado');

  await editHere.click();
  await expectText('Con este rol, «Gestión Financiera» no se abre');
  await expect.element(panel.getByRole('checkbox', { name: 'Corte de Caja' })).toBeDisabled();
  // The change is made in the page, and both the notice above it and the checkbox in the side
  // panel must follow, without a save in between.
  await page.getByRole('main').getByRole('button', { name: '«Gastos»: No lo ve. tocar para mostrar' }).click();
  await expect.element(page.getByText('no se abre')).not.toBeInTheDocument();
  await expect.element(panel.getByRole('checkbox', { name: 'Gastos', exact: true })).toBeChecked();

  // The panel is about the page shown, not about the list above it.
  navigate('/members/m1');
  await expect.element(panel).toHaveTextContent('En «Detalle del socio»');
  navigate('/admin/finance');

  // The double click must count as one change. If its second half switched the entry back,
  // "Préstamos" would still be among the links that are read with the switch off.
  await menu.getByRole('button', { name: '«Préstamos»: Lo ve. tocar para ocultar' }).dblClick();
  await editHere.click();
  await expect.poll(menuLinks).toEqual(['Gestión Financiera']);
  expect(panel.query()).toBeNull();

  await editHere.click();
  // Two steps were taken, "Gastos" shown and "Préstamos" hidden, so two clicks on undo use up the
  // history and disable the button. Here each click of the pair counts.
  await button('Deshacer').dblClick();
  await expect.element(button('Deshacer')).toBeDisabled();
  await button('Guardar rol').click();
  await expectText('Sin cambios: el rol ya estaba así');
  // The array has to match in length too, so this is the only write of the whole test. It carries
  // `loans: 'on'`, the value from before the hiding that was undone.
  expect(writes()).toMatchObject([{ body: { rev: 4, grants: { loans: 'on' } } }]);
});

test('a new role saved from the strip needs a name, and then gets its own address', async () => {
  const { history } = await previewRole('/access/new');
  // Clicks the switch once, so it expects a preview in which editing is still off. A second call
  // needs a newly started preview.
  const saveFromStrip = async () => {
    await strip.getByRole('switch').click();
    await button('Guardar rol').click();
  };
  // Without a name the save is refused and the user is back in the editor, where the name field
  // can be filled. That is why the preview is started again before the second try.
  await saveFromStrip();
  await expectText('Revisa el aviso en el editor del rol.');
  await page.getByRole('textbox', { name: 'Nombre del rol' }).fill('Noche');
  await button('Ver como empleado').click();
  await saveFromStrip();
  await expectText('Rol guardado');
  await expect.poll(() => history.at(-1)).toBe('/access/created');
});
