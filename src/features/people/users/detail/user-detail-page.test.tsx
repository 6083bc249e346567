/*
 * Drives the user detail page in a real browser against two fakes: a replica with database rows,
 * which supplies the person, and a server that answers the requests for roles and saves. Each test
 * installs its server before it opens the page, because the page starts reading as soon as it
 * renders. Several then change the replica or the server's answers halfway, as another computer
 * would. Besides the texts on screen they check the bodies of the requests; only saves carry one,
 * so filtering by body leaves out the reads.
 */
import { describe, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText, openTab } from '@/common/testing/screen-actions';
import { okResult } from '@main/bridge/envelope';
import { UserDetailPage } from './user-detail-page';

/**
 * The plus sign in the e-mail is there for the test of the links, where it has to arrive encoded
 * as %2B.
 */
const ana = { id: 'ana', name: 'Ana', last_name: 'Ruiz', email: 'ana+1@x.mx', phone: null };

/**
 * Adds the person to the rows of each test. A test that passes its own `users` replaces her, since
 * its rows are spread last.
 */
const open = ({ rows, ...options }: ScreenOptions = {}) =>
  renderScreen(<UserDetailPage id="ana" />, { ...options, rows: { users: [ana], ...rows } });

/**
 * The person holds a role, 'provider', that the catalogue doesn't list. No checkbox can show it,
 * so a save has to carry it along by itself.
 */
const roleAnswers = {
  'GET /permissions/roles': () => ({
    data: ['a', 'b', 'c'].map((id) => ({ role: { id, name: `Rol ${id}`, gymId: 'g1' } })),
  }),
  'GET /users/ana/roles': () => [
    { roleId: 'a', isPrimary: true },
    { roleId: 'b', isPrimary: false },
    { roleId: 'provider', isPrimary: false },
  ],
};

test('a save keeps what was typed when it fails, and sends only that', async () => {
  const answers = { ...roleAnswers, 'PATCH /users/ana': (): unknown => refusal(409, 'duplicate key (USERS.email)') };
  // The server gets this very object, so replacing one of its answers further down changes what
  // the next request receives.
  const requests = installFakeServer(answers);
  // Being a member and nothing else makes the e-mail optional; otherwise clearing it would stop
  // the save before any request.
  const { replica } = await open({ rows: { members: [{ user_id: 'ana' }] } });
  await page.getByLabelText('Apellido').fill(' Soto ');
  await page.getByLabelText('Correo electrónico').clear();
  // Arrives in the middle of editing. The untouched address must take the new value, and the last
  // name must keep what was typed.
  await replica.sync({ users: [{ id: 'ana', address: 'Calle 5', last_name: 'Otra' }] });
  await expect.element(page.getByLabelText('Dirección')).toHaveValue('Calle 5');
  await button('Guardar cambios').click();
  await expectText('Ese correo ya es de otra persona.');

  // From here on the same save succeeds, without anything being typed again.
  answers['PATCH /users/ana'] = () => ({});
  await button('Guardar cambios').click();
  await expectText('Datos del usuario actualizados');
  // The synced address isn't in the body although it changed after the page was opened, and ' Soto
  // ' has lost its blanks.
  expect(requests.at(-1)!.body).toEqual({ lastName: 'Soto', email: null });
  await expect.element(button('Guardar cambios')).toBeDisabled();
});

// Each row gives the member's number on the terminals and the calls expected: one with the
// member's id and the old full name, or none where the number is null.
test.each([
  ['someone on the terminals', '7', [[['m'], 'Ana Ruiz']]],
  ['nobody who is on none', null, []],
])('the terminals hear of the new name of %s, also after a lost answer', async (_, number, calls) => {
  const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
  installFakeBridge({ accessControl: { enqueueResync } });
  // Stands for an answer that got lost: the request fails without a status, so the page can't know
  // whether the name was stored.
  installFakeServer({ ...roleAnswers, 'PATCH /users/ana': () => Response.error() });
  const { replica } = await open({ rows: { members: [{ id: 'm', user_id: 'ana', device_employee_no: number }] } });
  await page.getByLabelText('Nombre *').fill('Guadalupe');
  await button('Guardar cambios').click();
  await expectText('No se pudo actualizar');
  // Counted while the resync is still watching the replica for the new name. Once the sync brings
  // it, one watch must end.
  const before = replica.watches().length;
  await replica.sync({ users: [{ ...ana, name: 'Guadalupe' }] });
  // Waited for before the calls are looked at. In the case without a number an empty list would
  // match right away, even if a call were still to come.
  await expect.poll(() => replica.watches().length).toBe(before - 1);
  await expect.poll(() => enqueueResync.mock.calls).toEqual(calls);
});

test('a name takes no more characters than the server stores', async () => {
  installFakeServer(roleAnswers);
  await open();
  // Types 60 letters where the column allows 50; the input must cut them instead of leaving the
  // refusal to the server.
  await page.getByLabelText('Nombre *').fill('A'.repeat(60));
  await expect.element(page.getByLabelText('Nombre *')).toHaveValue('A'.repeat(50));
});

test('staff need an e-mail, and the functions that they lack are offered with it', async () => {
  installFakeServer(roleAnswers);
  // A member who is also an employee, so the e-mail is required in spite of the membership.
  await open({ rows: { members: [{ id: 'm1', user_id: 'ana' }], employees: [{ user_id: 'ana' }] } });
  await expect.element(page.getByRole('link', { name: 'Socio Ver detalle' })).toHaveAttribute('href', '/members/m1');
  const instructor = page.getByRole('link', { name: 'Instructor' });
  // A function that the person lacks links to its form for new entries, with the e-mail filled in.
  // An unencoded plus would be read as a blank there.
  await expect.element(instructor).toHaveAttribute('href', '/classes/instructors/new?email=ana%2B1%40x.mx');
  await page.getByLabelText('Correo electrónico').clear();
  await button('Guardar cambios').click();
  await expectText('El correo es obligatorio');
});

// Starts from a (primary), b and provider. Ticking c and unticking a leaves b, provider and c, and
// the star goes to b, the first one left.
test('unticking the primary role moves the star, and a role outside the catalogue stays', async () => {
  const requests = installFakeServer({ ...roleAnswers, 'PATCH /users/ana/roles': () => [] });
  await open();
  await expectText('Aún no es socio ni forma parte del personal.');
  await page.getByRole('checkbox', { name: 'Rol c' }).click();
  await page.getByRole('checkbox', { name: 'Rol a' }).click();
  // What was chosen outlasts its tab, and isn't lost with the page either.
  await openTab('Historial');
  await page.getByRole('link', { name: 'Volver' }).click();
  await expectText('se pierden los roles que elegiste');
  await button('Seguir editando').click();
  await openTab('Datos y funciones');
  await button('Guardar roles').dblClick();
  await expectText('Roles actualizados');
  // Takes the first request with a body, which is the save. 'provider' is still in it, though the
  // form has no checkbox for it.
  expect(requests.find(({ body }) => body)!.body).toEqual({ roleIds: ['b', 'provider', 'c'], primaryRoleId: 'b' });
  // Saving mustn't throw keyboard users back to the top of the page.
  await expect.element(button('Guardar roles')).toHaveFocus();
});

// Plays two desks at once: the clicks are this one, and `holds` changes the server behind its
// back. The save has to apply the touches made here to the roles present now, not to those that
// were read when the page opened.
test('a save changes only the roles that were touched here, whatever another desk has changed since', async () => {
  // What the server has at the moment. The first role is the primary one.
  let present: string[] = [];
  // Replaces the server's roles and also returns them, so the PATCH handler can use it as its
  // answer.
  const holds = (primary: string, ...others: string[]) => (present = [primary, ...others]);
  holds('a', 'b');
  const requests = installFakeServer({
    ...roleAnswers,
    'GET /users/ana/roles': () => present.map((roleId, index) => ({ roleId, isPrimary: index === 0 })),
    'PATCH /users/ana/roles': ({ body }) => {
      const { roleIds, primaryRoleId } = body as { roleIds: string[]; primaryRoleId: string };
      return holds(primaryRoleId, ...roleIds.filter((id) => id !== primaryRoleId));
    },
  });
  const role = (id: string) => page.getByRole('checkbox', { name: `Rol ${id}` });
  const saves = () => requests.filter(({ body }) => body).map(({ body }) => body);
  await open();

  await role('c').click();
  // The other desk removes a after this page has read a and b. The save must send b and c: a was
  // never touched here, so it mustn't come back.
  holds('b');
  await button('Guardar roles').click();
  await expect.element(role('a')).not.toBeChecked();
  expect(saves()).toEqual([{ roleIds: ['b', 'c'], primaryRoleId: 'b' }]);

  await button('Primario: Rol c').click();
  // Now the other desk has added d and made it primary. Only the star was moved here, so d stays
  // among the roles while c becomes primary.
  holds('d', 'b', 'c');
  await button('Guardar roles').click();
  await expect.poll(saves).toHaveLength(2);
  expect(saves()[1]).toEqual({ roleIds: ['d', 'b', 'c'], primaryRoleId: 'c' });

  await expect.element(button('Guardar roles')).toBeDisabled();
  await role('c').click();
  // Only c is left on the server, and c was unticked here. Together that leaves no role, so
  // nothing is sent and the boxes go over to what the server has.
  holds('c');
  await button('Guardar roles').click();
  await expectText('El usuario debe tener al menos un rol');
  await expect.element(role('b')).not.toBeChecked();
  await expect.element(role('c')).toBeChecked();
  expect(saves()).toHaveLength(2);

  await role('b').click();
  // An empty list from the server isn't taken as "no roles": building on it would send b alone.
  // The save stops with a message, and the count stays at 2.
  present = [];
  await button('Guardar roles').click();
  await expectText('El servidor no dijo qué roles tiene ahora. Revísalos y vuelve a guardar.');
  expect(saves()).toHaveLength(2);
});

describe('administrators who take their own role away', () => {
  const holds = (user_id: string, role_id = 'admin') => ({ user_id, role_id });
  // Eva has the role but is an inactive employee, so she mustn't count as somebody who could give
  // it back. Luis holds no role here; a test hands it to him through `userRoles`.
  const admins = (...userRoles: object[]) => ({
    users: [
      { id: 'u1', name: 'Laura', last_name: 'Mendoza' },
      { id: 'luis', name: 'Luis' },
      { id: 'gone', name: 'Eva' },
    ],
    roles: [
      { id: 'admin', key: 'gym_admin' },
      { id: 'caja', key: 'cashier' },
    ],
    employees: [{ user_id: 'gone', is_active: false }],
    userRoles: [holds('u1'), holds('gone'), ...userRoles],
  });
  const role = (name: string) => page.getByRole('checkbox', { name });
  // A locator is looked up when it is used, so it can be defined before the dialog exists.
  const question = page.getByRole('alertdialog', { name: '¿Quitarte el rol «Administrador»?' });

  // Opens the page of u1 with both roles on a server that remembers each save. It returns a
  // function instead of a list, so that every call sees the saves made up to then.
  async function openOwnPage(options: ScreenOptions) {
    let present = ['admin', 'caja'];
    const requests = installFakeServer({
      'GET /permissions/roles': () => ({
        data: [
          { role: { id: 'admin', key: 'gym_admin', name: 'Administrador', gymId: null } },
          { role: { id: 'caja', key: 'cashier', name: 'Cajero', gymId: null } },
        ],
      }),
      'GET /users/u1/roles': () => present.map((roleId) => ({ roleId })),
      'PATCH /users/u1/roles': ({ body }) => (present = (body as { roleIds: string[] }).roleIds),
    });
    await renderScreen(<UserDetailPage id="u1" />, options);
    return () => requests.filter(({ body }) => body).map(({ body }) => body);
  }

  // The cases cover the three outcomes of reading the other administrators: none, as Eva doesn't
  // count; one, who is named; and a failed read, which must not look like none. The role can be
  // given up in all three.
  test.each([
    ['nobody else may enter with it', admins(), [], 'Nadie más tiene este rol'],
    ['a colleague has it too', admins(holds('luis')), [], 'sólo te lo puede devolver otro administrador: Luis.'],
    ["the others can't be read", admins(), ['userRoles'], 'No se pudieron leer los demás administradores'],
  ] as const)('are asked first: %s', async (_, rows, unreadable, told) => {
    const saves = await openOwnPage({ rows, unreadable });
    // Dropping only the cashier role keeps the administrator one, so this save must go through
    // without a question.
    await role('Cajero').click();
    await button('Guardar roles').click();
    await expectText('Roles actualizados');
    await expect.element(button('Guardar roles')).toBeDisabled();

    // Swaps administrator for cashier, which leaves a valid choice; unticking alone would leave no
    // role at all.
    await role('Administrador').click();
    await role('Cajero').click();
    await button('Guardar roles').click();
    await expect.element(question).toHaveTextContent(told);
    // Leaving the question must send nothing, and the choice must survive, as the next click on
    // save asks again with the same boxes.
    await userEvent.keyboard('{Escape}');
    await expect.element(question).not.toBeInTheDocument();
    expect(saves()).toHaveLength(1);
    await button('Guardar roles').click();
    // The second click may land while the dialog is fading out. It must not send another save, so
    // the count ends at 2.
    await button('Quitarme el rol').dblClick();
    await expect.poll(saves).toHaveLength(2);
    expect(saves()[1]).toEqual({ roleIds: ['caja'], primaryRoleId: 'caja' });
  });
});

test('without the present roles there is no form that could replace them', async () => {
  // The catalogue is answered but the person's own roles aren't. A form shown now would have its
  // boxes empty, and saving it could wipe the roles that are really held.
  installFakeServer({ 'GET /permissions/roles': roleAnswers['GET /permissions/roles'] });
  await open();
  await expectText('No se pudieron leer los roles');
  expect(button('Guardar roles').query()).toBeNull();
});

test('who may only look gets no save, also not by Enter, and no tab of sign-ins', async () => {
  const requests = installFakeServer(roleAnswers);
  // These grants open the page and its data without the right to edit, and the detail of members
  // but not that of employees.
  await open({
    rows: { members: [{ user_id: 'ana' }], employees: [{ user_id: 'ana' }] },
    grants: { users: 'on', 'users.detail': 'on', 'users.detail.data': 'on', 'members.detail': 'on' },
  });
  // Makes a real change first, so that an unchanged form can't be the reason why Enter sends
  // nothing.
  await page.getByLabelText('Apellido').fill('Soto');
  await userEvent.keyboard('{Enter}');
  // A member's page may be open to somebody who doesn't see the list.
  await expect.element(page.getByRole('link', { name: 'Socio Ver detalle' })).toBeVisible();
  // The person is an employee, yet the link is missing because the viewer has no right to that
  // detail.
  expect(page.getByRole('link', { name: 'Empleado' }).query()).toBeNull();
  expect(page.getByRole('button', { name: /Guardar/ }).elements()).toEqual([]);
  expect(page.getByRole('tab', { name: 'Accesos' }).query()).toBeNull();
  expect(requests.filter(({ body }) => body)).toEqual([]);
});

// The appointment and the class fall on the same day, so the order between them rests on the time:
// 18:30 comes before 09:00.
test('the history joins appointments and classes, the latest first; failed reads show as failures', async () => {
  installFakeServer(roleAnswers);
  // The second enrolment points to a session that has no row. It must still be listed, with the
  // general name 'Clase' and its enrolment date. The appointment has no service name, so its
  // reason is the title.
  const { replica } = await open({
    rows: {
      appointments: [
        {
          user_id: 'ana',
          date: '2026-03-09',
          start_time: '09:00:00',
          service_name: null,
          reason: 'Rodilla',
          service_price: 350,
          status: 'no-show',
        },
      ],
      classTemplates: [{ id: 't', name: 'Yoga' }],
      classSessions: [{ id: 's', template_id: 't', date: '2026-03-09', start_time: '18:30:00' }],
      classEnrollments: [
        { user_id: 'ana', session_id: 's', status: 'confirmed' },
        { user_id: 'ana', session_id: 'gone', enroll_date: '2026-03-01', status: 'cancelled' },
      ],
    },
  });
  await page.getByRole('tab', { name: 'Historial' }).click();
  await expect
    .poll(() =>
      page
        .getByRole('listitem')
        .elements()
        .map(({ textContent }) => textContent),
    )
    .toEqual([
      'YogaConfirmada9 mar 2026 · 18:30',
      'RodillaNo asistió9 mar 2026 · 09:00$350.00',
      'ClaseCancelada1 mar 2026',
    ]);

  // Fails one source of the history first, then the person's own row. Each failure needs its own
  // message, and neither may pass for an empty result.
  await replica.failReads('appointments');
  await expectText('No se pudieron leer las citas y clases');
  await replica.failReads('users');
  await expectText('No se pudieron leer los datos del usuario');
});
