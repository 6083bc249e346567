/*
 * Drives the hiring dialog in a real browser against seeded rows and a fake server, and checks
 * both what the user reads and which writes go out, in which order. The server has to be installed
 * before the dialog is opened, because the dialog may ask as soon as a field is left. Handlers are
 * found by method and path, and a test can swap one between two saves to play a server that first
 * fails and then answers. The tests with a linked account share one helper that fills in
 * everything up to the save.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import { NewEmployeeDialog } from './new-employee-dialog';

/**
 * The first two positions lead to a role through role_key, and the third has neither role nor
 * department, so it proposes nothing. Roles are named differently from positions: seeing 'Caja'
 * after choosing 'Cajero' shows that the key was followed, not the name.
 */
const rows = {
  employeePositions: [
    { id: 'p1', name: 'Gerente', default_department: 'Administración', role_key: 'manager', sort_order: 1 },
    { id: 'p2', name: 'Cajero', default_department: 'Ventas', role_key: 'cashier', sort_order: 2 },
    { id: 'p3', name: 'Limpieza', sort_order: 3 },
  ],
  roles: [
    { id: 'r1', key: 'manager', name: 'Gerente de sucursal' },
    { id: 'r2', key: 'cashier', name: 'Caja' },
  ],
} satisfies ScreenOptions['rows'];

/**
 * The options are spread last, so a test that brings its own rows replaces these altogether. The
 * dialog is held open whatever it asks for, which lets a test save twice.
 */
const open = (options: ScreenOptions = {}) =>
  renderScreen(<NewEmployeeDialog open onOpenChange={() => {}} />, { rows, ...options });

const select = (name: string) => page.getByRole('combobox', { name });

/**
 * Waits until the list is gone, so that the next choice can't find options of this one. Without
 * exact, a name also matches as part of a longer one, as 'Caja' does in 'Cajero'.
 */
async function choose(name: string, option: string) {
  await select(name).click();
  await page.getByRole('option', { name: option, exact: true }).click();
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
}

test('the week that is saved is named until its tab is open, and follows what was changed there', async () => {
  await open();
  const notice = page.getByRole('status').filter({ hasText: 'Se guardará' });
  await expect.element(notice).toHaveTextContent('Se guardará su horario: lunes a viernes de 09:00 a 18:00');
  // The button sits in the notice itself and leads to the schedule tab, where the notice isn't
  // rendered.
  await button('Cambiar horario').click();
  await expect.element(field('Entrada del Lunes')).toBeVisible();
  await expect.element(notice).not.toBeInTheDocument();
  // The default week has Monday to Friday active. These clicks switch off four of them, so only
  // Friday is left to be named, with its new start and the untouched end at 18:00.
  for (const day of ['Lunes', 'Martes', 'Miércoles', 'Jueves']) await page.getByRole('checkbox', { name: day }).click();
  await field('Entrada del Viernes').fill('14:00');
  await openTab('Información Personal');
  await expect.element(notice).toHaveTextContent('Se guardará su horario: viernes de 14:00 a 18:00');
  await openTab('Horario de Trabajo');
  // Friday was the last active day; without any, the notice must say so and not name an empty
  // week.
  await page.getByRole('checkbox', { name: 'Viernes' }).click();
  await openTab('Información Personal');
  await expect.element(notice).toHaveTextContent('Se guardará sin horario');
});

test('a corrected position takes its own proposals along, never what the user chose', async () => {
  await open();
  // The placeholders count as values here: 'Seleccionar rol' on the screen means that the field is
  // empty.
  const expectProposed = async (role: string, department: string) => {
    await expect.element(select('Rol')).toHaveTextContent(role);
    await expect.element(select('Departamento')).toHaveTextContent(department);
  };
  await choose('Puesto', 'Gerente');
  await expectProposed('Gerente de sucursal', 'Administración');
  // This position proposes nothing, so the proposals of the one before must be taken back and not
  // stay behind.
  await choose('Puesto', 'Limpieza');
  await expectProposed('Seleccionar rol', 'Seleccionar departamento');
  await choose('Puesto', 'Cajero');
  await expectProposed('Caja', 'Ventas');
  // To choose what is proposed is a choice too.
  await choose('Rol', 'Caja');
  // The department differs from the proposed one, while the role was confirmed as it stood.
  // 'Gerente' would propose other values for both, and neither may move.
  await choose('Departamento', 'Limpieza');
  await choose('Puesto', 'Gerente');
  await expectProposed('Caja', 'Limpieza');
});

/**
 * The phone is typed as ten digits but asked about in its display form, so 5551112233 appears in
 * the handlers' paths as (555)%20111%202233.
 */
const ROSA = { id: 'rosa', name: 'Rosa', lastName: 'Mar', email: null as string | null, phone: '5551112233' };
const NEEDS_EMAIL = 'Su cuenta necesita un correo';

/** Rosa is a member without an e-mail, who is found by her phone. */
async function hireRosa(typedEmail: string, store: () => unknown, grants: AccessGrants | 'all' = 'all') {
  // Returned to the test, which may replace a handler later; those declared as returning unknown
  // accept an answer of another shape. The e-mail is checked in the capitals that were typed,
  // though it is stored in lower case.
  const answers = {
    'GET /users/check-email/EVA%40x.mx': () => ({ exists: false }),
    'GET /users/check-phone/(555)%20111%202233': () => ({ exists: true, user: ROSA, rolDeLaCuenta: 'solo_socio' }),
    'GET /users/rosa': (): unknown => ROSA,
    'PATCH /users/rosa': store,
    'POST /employees/': (): unknown => ({ id: 'e9' }),
    'POST /employee-schedules/bulk-upsert': () => [],
  };
  const requests = installFakeServer(answers);
  await open({ grants });
  if (typedEmail) await field('Correo Electrónico *').fill(typedEmail);
  await page.getByPlaceholder('(555) 123 4567').fill('5551112233');
  await userEvent.tab();
  await button('Usar cuenta existente').click();
  // Also fills the role: 'Cajero' has the key cashier, which is that of r2, the role expected in
  // the hire.
  await choose('Puesto', 'Cajero');
  await field('Fecha de Inicio *').fill('2026-01-05');
  return {
    answers,
    save: () => button('Guardar Empleado').click(),
    // The week is saved by a request of its own, which is left out so that the lists hold just the
    // e-mail and the hire.
    writes: () => writesOf(requests).filter(({ name }) => !name.includes('schedules')),
  };
}

test('a new account may get a password; a linked one keeps its own, or gets one later', async () => {
  const keepsItsOwn = 'Entrará con la contraseña que ya tiene su cuenta. Si no tiene, podrás dársela después';
  const password = page.getByPlaceholder('Mínimo 8 caracteres');
  installFakeServer({ 'GET /users/check-phone/(555)%20111%202233': () => ({ exists: true, user: ROSA }) });
  await open();
  await expect.element(password).toBeVisible();
  await expectNoText(keepsItsOwn);
  await page.getByPlaceholder('(555) 123 4567').fill('5551112233');
  await userEvent.tab();
  await button('Usar cuenta existente').click();
  await expectText(keepsItsOwn);
  await expect.element(password).not.toBeInTheDocument();
});

test.each([
  [' clave 2026 ', ' clave 2026 '],
  ['   ', undefined],
])('the password "%s" is sent as typed, because the sign-in takes nothing else', async (typed, sent) => {
  const requests = installFakeServer({
    'GET /users/check-email/eva%40x.mx': () => ({ exists: false }),
    'POST /employees/': () => ({ id: 'e9' }),
    'POST /employee-schedules/bulk-upsert': () => [],
  });
  await open();
  await field('Nombre *').fill('Eva');
  await field('Correo Electrónico *').fill('eva@x.mx');
  await page.getByPlaceholder('Mínimo 8 caracteres').fill(typed);
  await choose('Puesto', 'Cajero');
  await field('Fecha de Inicio *').fill('2026-01-05');
  await button('Guardar Empleado').click();
  await expectText('Empleado creado correctamente');
  // With a new account the hire is the first write. A password of blanks is left out of the body,
  // so it reads as undefined.
  expect(writesOf(requests)[0]!.body.password).toBe(sent);
});

const STORE = { name: 'PATCH /users/rosa', body: { email: 'eva@x.mx' } };
const HIRE = { name: 'POST /employees/', body: { userId: 'rosa', roleId: 'r2' } };
/**
 * Enough to hire, but without a grant over the accounts of users, so the e-mail must not be sent.
 */
const HR_ONLY = { hr: 'on', 'hr.employees': 'on', 'hr.employees.create': 'on' } as const;

// After the title come the typed e-mail, the server's answer to storing it, the expected writes in
// order, whether the missing e-mail is told at the end, and the grants. A row without grants gets
// all of them.
test.each<[string, string, () => unknown, object[], boolean, AccessGrants?]>([
  ['is stored first', 'EVA@x.mx', () => ROSA, [STORE, HIRE], false],
  ["of somebody else doesn't stop the hire", 'EVA@x.mx', () => refusal(409, 'Taken'), [STORE, HIRE], true],
  ['that is none is asked for afterwards', '', () => ROSA, [HIRE], true],
  ['is not sent without a dot', 'eva@x', () => ROSA, [HIRE], true],
  ['is left alone by who may not change it', 'EVA@x.mx', () => ROSA, [HIRE], true, HR_ONLY],
])('the typed e-mail of a linked account without one %s', async (_, typed, store, sent, isMissing, grants) => {
  const { save, writes } = await hireRosa(typed, store, grants);
  await save();
  await expectText('Empleado creado correctamente');
  // The bodies may hold more than is listed, but the number of writes has to match, so an
  // unexpected request fails the test.
  expect(writes()).toMatchObject(sent);
  await (isMissing ? expectText : expectNoText)(NEEDS_EMAIL);
});

test('after lost answers the hire is repeated with its key, and an e-mail that arrived is not sent again', async () => {
  const { answers, save, writes } = await hireRosa('EVA@x.mx', lostAnswer);
  answers['POST /employees/'] = lostAnswer;
  await save();
  await expectText(/puede que el empleado sí se haya creado/);
  // The first request did reach the server and only its answer was lost, so the account now has
  // the e-mail.
  answers['GET /users/rosa'] = () => ({ ...ROSA, email: 'eva@x.mx' });
  answers['POST /employees/'] = () => ({ id: 'e9' });
  await save();
  await expectText('Empleado creado correctamente');
  await expectNoText(NEEDS_EMAIL);
  // Three writes are expected: the e-mail, which is skipped here, and the hire twice. The two
  // hires must be equal in all that was recorded, and an empty rest proves that the e-mail went
  // out just once.
  const [, first, second, ...rest] = writes();
  expect([second, rest]).toEqual([first, []]);
});
