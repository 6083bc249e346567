/*
 * Drives the role list and the role editor in a browser, over rows in a local replica and, where a
 * test writes, a fake server. Both screens share the editor store, so unsaved edits outlive a
 * change of route, and several tests rely on that. Most checks read what the screen says; the
 * grants and the end of a session are read from the store. One test updates replica rows with SQL
 * to stand for what sync brings.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Route, Switch } from 'wouter';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { expectText } from '@/common/testing/screen-actions';
import { RoleEditorPage } from './editor/role-editor-page';
import { RolesPage } from './list/roles-page';
import { useRoleEditorStore } from './model/editor-store';
import { ROLE_EDITOR, ROLE_ROWS, storedAccess } from './test-roles';

// The store belongs to the module, not to a rendered screen, so an open session would otherwise
// leak into the next test.
beforeEach(() => useRoleEditorStore.getState().discard());

/**
 * The key remounts the editor when the role id changes. A test that passes its own `rows` replaces
 * the default ones altogether, because `options` is spread last.
 */
const show = (path: string, options: ScreenOptions = {}) =>
  renderScreen(
    <Switch>
      <Route path="/access/:roleId">{({ roleId }) => <RoleEditorPage key={roleId} roleId={roleId} />}</Route>
      <Route path="/access" component={RolesPage} />
    </Switch>,
    { path, rows: { roles: ROLE_ROWS }, ...options },
  );

/**
 * `exact` matters only for string names; a regular expression matches by its own pattern.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Not exact, so a name also matches inside a longer one. That is why a test below takes the first
 * match.
 */
const box = (name: string) => page.getByRole('checkbox', { name });
const card = (name: string) => page.getByRole('group', { name, exact: true });
/**
 * A locator looks the heading up at each use, so this one constant follows the page from screen to
 * screen.
 */
const title = page.getByRole('heading', { level: 1 });
/**
 * Call it only while a role is open: without a session it throws.
 */
const grants = () => useRoleEditorStore.getState().session!.grants;

// The user also holds `members`, which the copied role grants, so nothing in the copy is beyond
// what they may give.
test('a base role is read-only; its copy is edited, created once, and stays in sight until sync brings it', async () => {
  // The server answers with an id, but no row for it ever reaches the replica.
  const requests = installFakeServer({ 'POST /permissions/roles': () => ({ id: 'copy' }) });
  const screen = await show('/access/base', { grants: { ...ROLE_EDITOR, members: 'on' } });
  await expectText('Es un rol base de Nubo Desk y no se edita.');
  await expect.element(button('Todo el módulo')).toBeDisabled();
  await button('Duplicar').click();

  const name = page.getByLabelText('Nombre del rol');
  await expect.element(name).toHaveValue('Cajero (copia)');
  // Differs from «Socio» only in case and accent, and still counts as the same name.
  await name.fill('sócio');
  await expectText('Ya hay otro rol que se llama «Socio»');
  await name.fill('Caja de noche');
  // The second click of the pair must not create a second role; the list of requests below holds
  // exactly one body.
  await button('Crear rol').dblClick();
  await expectText('Rol guardado');
  await expect.element(button('Guardar cambios')).toBeVisible();
  expect(screen.history.at(-1)).toBe('/access/copy');
  expect(requests.map(({ body }) => body)).toEqual([
    { name: 'Caja de noche', access: { rev: 4, grants: { members: 'on' } } },
  ]);
  // The replica has no row for 'copy', so the title and the saved state can only come from what
  // the editor kept.
  await expect.element(title).toHaveTextContent('Caja de noche');
  await expect.element(page.getByText('Guardado', { exact: true })).toBeVisible();
});

// An action such as `loans.active.lend` can be ticked only after its screen, `loans.active`, has
// been granted.
test('choosing some tabs grants nothing until one is ticked, and an action waits for its screen', async () => {
  await show('/access/new');
  await button(/^Préstamos/).click();
  await button('Sólo algunas pestañas').click();
  await expectText('Elige abajo qué pestañas verá.');
  // Picking the option only opens the choice of tabs; the grants stay empty until a box is ticked.
  expect(grants()).toEqual({});
  await expect.element(box('Nuevo préstamo')).toHaveAccessibleDescription('Primero dale «Préstamos Activos»');
  await expect.element(box('Nuevo préstamo')).toBeDisabled();
  await box('Préstamos Activos').first().click();
  await box('Nuevo préstamo').click();
  expect(grants()).toEqual({ 'loans.active': 'on', 'loans.active.lend': 'on' });
  await expectText('1 a medias');

  // Starting from another role replaces the grants instead of merging them: both loans keys go and
  // only `members` remains. The change counts as one step, so a single undo brings both back.
  await button('Cajero').click();
  await button('Reemplazar').click();
  expect(grants()).toEqual({ members: 'on' });
  await button('Deshacer').click();
  await expect.element(box('Nuevo préstamo')).toBeChecked();
});

// Two sources allow a grant: the user's own access and the role as last saved. A control outside
// both is disabled and says why.
test('an editor gives only what they have or what the role had when it was saved', async () => {
  await show('/access/tarde', { grants: ROLE_EDITOR });
  await expect.element(button('Todo el módulo')).toHaveAttribute('title', 'Sólo puedes dar lo que tú tienes');
  await button(/^Préstamos/).click();
  await expect.element(box('Nuevo préstamo')).toHaveAccessibleDescription('Sólo puedes dar lo que tú tienes');
  await expect.element(box('Nuevo préstamo')).toBeDisabled();
  // After taking the module away, the user can put it back although they don't hold it, because
  // the saved role had it.
  await button('Sin acceso').click();
  await button('Todo el módulo').click();
  expect(grants()).toEqual({ loans: 'on' });
});

// The query matches «Nuevo préstamo» in spite of its capitals and missing accent. The number after
// the module's name counts its matches.
test('a search lists the modules that it finds and shows the first', async () => {
  await show('/access/tarde');
  const search = page.getByLabelText('Buscar en los permisos');
  await search.fill('nuevo PRESTAMO');
  await expect.element(button('Préstamos 1')).toHaveAttribute('aria-current', 'true');
  expect(document.querySelector('mark')).toHaveTextContent('Nuevo préstamo');
  // The notice quotes the query without its outer spaces. With no match, the module on display
  // stays.
  await search.fill(' sauna ');
  await expectText('Nada coincide con «sauna».');
  await expect.element(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
});

// The same kind of update has two outcomes: with no edits the editor takes the new name, with
// edits it keeps them and warns.
test('what sync brings replaces the open role, but not unsaved changes; leaving them asks first', async () => {
  const { replica } = await show('/access/tarde');
  // Writes straight to the replica's table, past the editor and the server, as a change from
  // elsewhere would arrive.
  const rename = (name: string) => replica.adapter.execute('UPDATE "ROLES" SET name = ? WHERE id = ?', [name, 'tarde']);
  await expect.element(title).toHaveTextContent('Tarde');
  await rename('Vespertino');
  await expect.element(title).toHaveTextContent('Vespertino');

  await page.getByLabelText('Nombre del rol').fill('Noche');
  await rename('Otro');
  await expectText('Alguien más guardó este rol mientras lo editabas');
  // The name clash is checked against live rows: the typed name was free until another role took
  // it.
  await replica.adapter.execute('UPDATE "ROLES" SET name = ? WHERE id = ?', ['Noche', 'base']);
  await expectText('Ya hay otro rol que se llama «Noche»');
  // Discarding must both let the navigation through and empty the session, or the edits would
  // reappear with the role.
  await page.getByRole('link', { name: 'Roles' }).click();
  await expectText('Si sales ahora se pierden los cambios de «Noche».');
  await button('Descartar cambios').click();
  await expect.element(title).toHaveTextContent('Roles y permisos');
  expect(useRoleEditorStore.getState().session).toBeNull();
});

// The fake server accepts the save but the replica row is never updated, as happens between a save
// and the next sync.
test('a saved role is not put back by the row that the replica still has', async () => {
  installFakeServer({ 'PUT /permissions/roles/tarde/access': () => ({ changed: true }) });
  const { navigate } = await show('/access/tarde');
  await button('Todo el módulo').click();
  // Going to the list keeps the edits in the store; the list announces them and links back to
  // them.
  navigate('/access');
  await expectText('Tienes cambios sin guardar en «Tarde»');
  await page.getByRole('link', { name: 'Seguir editando' }).click();
  await button('Guardar cambios').click();
  await expectText('Rol guardado');
  await page.getByRole('link', { name: 'Roles' }).click();
  // Reopening the role must show the saved grants, not those of the old row.
  await card('Tarde').getByRole('link', { name: 'Editar' }).click();
  await expect.element(button('Dashboard Todo')).toBeVisible();
});

// The refusal names a key and what was wanted of it: `dashboard` with 'open' becomes «Dashboard
// (abrirla)». The unsaved state must survive so that the user can correct the role and retry.
test("the server's refusal is listed, and the edits stay", async () => {
  const missing = { code: 'ACCESO_QUE_NO_TIENES', faltantes: [{ key: 'dashboard', wants: 'open' }] };
  installFakeServer({ 'PUT /permissions/roles/tarde/access': () => refusal(403, 'No', missing) });
  await show('/access/tarde');
  await button('Todo el módulo').click();
  await button('Guardar cambios').click();
  await expect.element(page.getByRole('alert').getByRole('listitem')).toHaveTextContent('Dashboard (abrirla)');
  await expectText('Cambios sin guardar');
});

// One role has a format that can't be read, the other has permissions that aren't known. Saving or
// copying either could lose access, so both buttons are absent, not just disabled.
test.each([
  [{ v: 2 }, 'Este rol se guardó con una versión más nueva de Nubo Desk'],
  [storedAccess({ loans: 'on' }, 5), 'Este rol usa permisos que esta versión no conoce'],
])('the role %j can be neither edited nor copied', async (access, notice) => {
  await show('/access/tarde', { rows: { roles: [{ id: 'tarde', name: 'Tarde', access }] } });
  await expectText(notice);
  // `query()` doesn't wait, so this check has to follow the notice, which shows that the screen is
  // ready.
  expect([button('Guardar cambios').query(), button('Duplicar').query()]).toEqual([null, null]);
});

// This role has no stored access, only a row of the older pairs, so it counts as seeing no module.
// The text checked at the end runs module and level together because it joins two adjacent
// elements.
test('a role of the older format says what saving it removes', async () => {
  const rolePermissions = [{ role_id: 'old', module: 'lockers', access_level: 'delete' }];
  await show('/access', { rows: { roles: [{ id: 'old', name: 'Antiguo' }], rolePermissions } });
  await expectText('No ve ningún módulo · tiene permisos del formato anterior');
  await page.getByRole('link', { name: 'Editar' }).click();
  await button('Ver cuál').click();
  await expect.element(page.getByRole('status').getByRole('listitem')).toHaveTextContent('Casilleroseliminar');
});

// The first two cases make a table unreadable; the third reads well but has no such role. The
// final check keeps a failed read from passing for an empty list.
test.each([
  ['/access', ['roles'], 'No se pudieron leer los roles.'],
  ['/access/tarde', ['rolePermissions'], 'No se pudieron leer los permisos de los roles'],
  ['/access/gone', [], 'Este rol no existe'],
] as const)('%s with unreadable %j says "%s"', async (path, unreadable, text) => {
  await show(path, { unreadable });
  await expectText(text);
  expect(page.getByText('Todavía no hay roles propios').query()).toBeNull();
});

test('a failed deletion can be tried again; a successful one also ends the edits of that role', async () => {
  // Kept in a variable so that the answer can be swapped halfway, from a refusal to a success. The
  // `unknown` return type lets both shapes fit.
  const answers = { 'DELETE /permissions/roles/tarde': (): unknown => refusal(403, 'Sin permiso') };
  installFakeServer(answers);
  const { navigate } = await show('/access/tarde');
  await button('Todo el módulo').click();
  navigate('/access');
  await expect.element(card('Cajero')).toBeVisible();
  // The system role isn't listed, and the only delete button belongs to «Tarde», so the base role
  // can't be deleted.
  expect([card('Socio').query(), button('Eliminar').elements().length]).toEqual([null, 1]);

  await button('Eliminar').click();
  await button('Eliminar rol').click();
  await expectText('Sin permiso');
  answers['DELETE /permissions/roles/tarde'] = () => ({});
  // After the failure the focus is on the confirm button again, so Enter alone repeats the
  // attempt.
  await expect.element(button('Eliminar rol')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expectText('Rol «Tarde» eliminado');
  await expect.element(page.getByRole('alertdialog', { name: /¿Eliminar/ })).not.toBeInTheDocument();
  // «Tarde» had unsaved edits in the store; they must go with the role, as there is nothing left
  // to save them to.
  expect(useRoleEditorStore.getState().session).toBeNull();
});

test('before a role is deleted, whoever could not enter without it is named', async () => {
  // The roles that each person holds besides «Tarde». Only `both` keeps a way in, through the base
  // role: a system role gives none, nor does a second row of the same role, nor one that is
  // inactive or deleted.
  const holders = {
    u1: [],
    both: ['base'],
    socia: ['system'],
    twice: ['tarde'],
    former: ['off', 'gone'],
    inactive: [],
    deleted: [],
    dismissed: [],
  };
  // These people can't enter even now, so the deletion takes nothing from them. The same goes for
  // `dismissed`, whose employee row is inactive.
  const changes: Record<string, object> = { inactive: { is_active: false }, deleted: { deleted_at: '2026-01-01' } };
  await show('/access', {
    rows: {
      roles: [
        ...ROLE_ROWS,
        { id: 'off', key: 'off', is_active: false },
        { id: 'gone', key: 'gone', deleted_at: '2026-01-01' },
      ],
      users: Object.keys(holders).map((id) => ({ id, name: id, branch_id: 'b2', ...changes[id] })),
      userRoles: Object.entries(holders).flatMap(([user_id, others]) =>
        ['tarde', ...others].map((role_id) => ({ user_id, role_id })),
      ),
      employees: [{ user_id: 'dismissed', is_active: false }, { user_id: 'twice' }],
    },
  });
  await button('Eliminar').click();
  const question = page.getByRole('alertdialog');
  // Of the eight holders, `both`, `inactive`, `deleted` and `dismissed` drop out, which leaves
  // four.
  await expect.element(question).toHaveTextContent('4 personas ya no podrán entrar');
  // The signed-in user comes first although `u1` sorts last; the others follow by name. `twice`
  // appears once in spite of its two rows.
  expect(
    question
      .getByRole('listitem')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(['u1 (tú)', 'former', 'socia', 'twice']);
  // Following a person's link must close the question, or it would stay open over the next page.
  await question.getByRole('link', { name: 'socia' }).click();
  await expect.element(question).not.toBeInTheDocument();
});

// An unread table would look like zero holders and hide the consequence of deleting, so the
// question has to state the failure.
test('people that could not be read are not taken for nobody', async () => {
  await show('/access', { unreadable: ['userRoles'] });
  await button('Eliminar').click();
  await expectText('No se pudieron leer las personas que sólo tienen este rol');
});
