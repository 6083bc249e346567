/*
 * Renders the whole reception page in a browser over a fake replica, with a fake bridge or server
 * where a test needs one, and checks what reception reads and can do. The builders and the shared
 * rows place records just inside and just outside each list's limits, relative to today, so the
 * expected counts follow from them. Tests that need another situation replace some rows, restrict
 * the grants, make tables unreadable or sync a change while the page is open. The later tests go
 * through the bridge to let a visitor in.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { installFakeBridge } from '@/common/testing/fake-bridge';
import { installFakeServer } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab, press } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { useTerminalStatusBridge } from '@/features/access-control/public/use-terminal-status-bridge';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { ReceptionPage } from './reception-page';

/**
 * Taken once, when the module loads, and in the default zone of the app, not that of the computer
 * that runs the tests.
 */
const today = todayInZone(DEFAULT_TIME_ZONE);
const inDays = (days: number) => addDaysToDay(today, days);

/**
 * The user id follows from the member's id, so 'today' belongs to 'u-today'. Fields in more are
 * spread last and win, as with user_id: null for 'past'.
 */
const member = (id: string, expiresIn: number, more: object = {}) => ({
  id,
  user_id: `u-${id}`,
  status: 'ACTIVE' as const,
  current_membership_id: 'monthly',
  // With a time of day: only its digits count.
  membership_expiration_date: `${inDays(expiresIn)}T00:00:00.000Z`,
  ...more,
});
/**
 * The concept doubles as the id, so concepts must be unique among the rows. It is pending and due
 * dueIn days from today unless more says otherwise.
 */
const expense = (concept: string, dueIn: number, more: object = {}) => ({
  id: concept,
  concept,
  branch_id: 'b1',
  amount: 100,
  date: today,
  due_date: inDays(dueIn),
  status: 'PENDING' as const,
  ...more,
});
/**
 * Runs from midnight to 23:59, so that it is in progress whatever the hour of the test, and has 10
 * of 10 places taken, so that it reads as full. The cast only satisfies the row type; 'cancelled'
 * passes through as it is.
 */
const session = (id: string, status: string, more: object = {}) => ({
  id,
  template_id: 'yoga',
  branch_id: 'b2',
  date: today,
  start_time: '00:00:00',
  end_time: '23:59:00',
  max_capacity: 10,
  current_enrollment: 10,
  status: status as 'scheduled',
  ...more,
});

/**
 * Three members are due within 7 days either way; those at 8 and -8 lie just outside, and the
 * suspended one is left out by status. The appointments are stored out of order, with a completed
 * one that must not show. Of the expenses, Garrafones and Renta fall in the window, Luz and Agua
 * before it, and Internet after it.
 */
const rows = {
  users: [
    { id: 'u-today', name: 'Ana', last_name: 'Ruiz', birth_date: `1990-${today.slice(5)}` },
    { id: 'u-week', name: 'Beto', last_name: 'Sosa' },
    { id: 'u-past', name: 'Ciro', last_name: '' },
  ],
  memberships: [{ id: 'monthly', name: 'Mensual' }],
  members: [
    member('today', 0),
    member('week', 7),
    member('past', -7, { user_id: null }),
    member('too early', 8),
    member('too late', -8),
    member('suspended', 1, { status: 'SUSPENDED' }),
  ],
  classTemplates: [{ id: 'yoga', name: 'Yoga vinyasa', instructor_id: 'i' }],
  classSessions: [session('on', 'scheduled'), session('off', 'cancelled')],
  appointments: [
    { id: 'late', date: today, start_time: '18:00:00', end_time: '19:00:00', status: 'confirmed', user_id: 'u-week' },
    { id: 'early', date: today, start_time: '09:00:00', end_time: '10:00:00', status: 'pending', user_id: 'u-today' },
    { id: 'done', date: today, start_time: '08:00:00', end_time: '09:00:00', status: 'completed', user_id: 'u-today' },
  ],
  expenses: [
    expense('Garrafones', -1),
    expense('Luz', -20),
    expense('Agua', -30),
    expense('Renta', 1),
    expense('Internet', 30),
    expense('Rechazado', 0, { status: 'REJECTED' }),
    expense('Hielo', 0, { due_date: null, created_by: 'u1', status: 'PAID', payment_method: 'CASH' }),
  ],
  equipment: [{ id: 'bike', name: 'Bicicleta 4', branch_id: 'b1', category: 'CARDIO' }],
  maintenanceOrders: [
    {
      id: 'repair',
      equipment_id: 'bike',
      type: 'CORRECTIVE',
      status: 'COMPLETED',
      completed_by: 'PROVIDER',
      completed_at: `${today}T12:00:00Z`,
      requested_at: `${today}T12:00:00Z`,
    },
  ],
  maintenanceOrderCosts: [{ id: 'repair', cost: 1000, reported_amount: 1200 }],
  taskTemplates: [
    {
      id: 't1',
      title: 'Abrir',
      recurrence_type: 'DAILY',
      assignment_type: 'USER',
      assigned_user_id: 'u1',
      start_date: '2020-01-01',
    },
  ],
} satisfies TestRows;

/**
 * The match is exact, so a name such as 'Vencimientos 3' checks the count along with the label.
 */
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
/**
 * Reads the rows as they are at that moment and doesn't wait, which is why the tests call it
 * inside expect.poll.
 */
const rowTexts = (list: string) =>
  page
    .getByRole('list', { name: list, exact: true })
    .getByRole('listitem')
    .elements()
    .map((row) => row.textContent);

// The three expiries must come in order of their day: -7, 0 and 7. The first reads 'Socio' because
// that member has no user to take a name from.
test('the tabs count what their lists show, for the day of the gym', async () => {
  await renderScreen(<ReceptionPage />, { rows });
  await expect.element(tab('Vencimientos 3')).toBeVisible();
  await expect
    .poll(() => rowTexts('Vencimientos'))
    .toEqual([
      expect.stringMatching(/^.*Socio.*Crítico.*Plan Mensual.*Hace 7 días/),
      expect.stringMatching(/Ana Ruiz.*Hoy/),
      expect.stringMatching(/Beto Sosa.*Próximo.*En 7 días/),
    ]);
  // Somebody without an account can't be written to.
  await button('Escribir aviso a Socio').click();
  // This comes from writeTo in useMemberNotice, which opens no dialog when userId is null.
  await expectText('Este socio no tiene una cuenta de usuario: no se le puede avisar desde aquí.');

  await tab('Cumpleaños 1').click();
  // The birth date is today's month and day in 1990, so the age is simply the difference of the
  // years.
  await expectText(`${Number(today.slice(0, 4)) - 1990} años`);
  await tab('Citas Hoy 2').click();
  // Sorted by start time, although the rows hold 18:00 before 09:00, and without the completed
  // one.
  await expect
    .poll(() => rowTexts('Citas de hoy'))
    .toEqual([
      expect.stringMatching(/Ana Ruiz.*Pendiente.*09:00 - 10:00/),
      expect.stringMatching(/Beto Sosa.*Confirmada/),
    ]);
  // The cancelled session is neither counted nor listed.
  await tab('Clases Hoy 1').click();
  await expect.poll(() => rowTexts('Clases de hoy')).toEqual([expect.stringMatching(/Yoga.*En progreso.*Lleno/)]);

  // One in the window, two before it, and the repair.
  await tab('Gastos 4').click();
  // Garrafones, due yesterday, and Renta, due tomorrow. Renta is listed but doesn't add to the 4
  // on the tab, which counts what is due by today.
  await expectText('Programados por pagar (2)');
  await expectText('esperado ayer');
  // Luz and Agua, 20 and 30 days late, are summed up in a line and not listed.
  await expectText('2 gastos vencidos hace más de 7 días · consúltalos en Gestión de Gastos');
  // The provider reported 1200 against an agreed cost of 1000.
  await expectText('+$200.00 sobre lo acordado');
  // Hielo is the one expense with created_by 'u1', the user of the session.
  await expect.poll(() => rowTexts('Mis gastos')).toEqual([expect.stringMatching(/Hielo.*Efectivo.*Pagado/)]);
});

// The same rows exist as in the other tests, but seven tables can't be read. Each part has to say
// so itself, since an empty list would look like a day without work.
test('a failed read is told, and never looks like a quiet day', async () => {
  // Keeps the warnings that the failed reads cause out of the test's output.
  vi.spyOn(console, 'warn').mockReturnValue();
  const { replica } = await renderScreen(<ReceptionPage />, {
    rows,
    unreadable: [
      'members',
      'appointments',
      'classSessions',
      'expenses',
      'maintenanceOrders',
      'purchaseOrders',
      'taskInstances',
    ],
  });
  // These three show without opening a tab: the orders, the default tab and the tasks.
  await expectText('No se pudo consultar los pedidos por recibir');
  await expectText('No se pudo consultar los vencimientos');
  await expectText('No se pudo consultar las tareas');
  // Birthdays fail along with the expirations because both need the members table.
  for (const [name, text] of [
    ['Cumpleaños', 'No se pudo consultar los cumpleaños'],
    ['Citas Hoy', 'No se pudo consultar las citas'],
    ['Clases Hoy', 'No se pudo consultar las clases'],
    ['Gastos', 'No se pudo consultar lo programado'],
  ] as const) {
    await openTab(name);
    await expectText(text);
  }
  // The loop ends on Gastos, so this tab is still open, and its other two reads must tell of their
  // failure too.
  await expectText('No se pudo consultar lo que llevas registrado');
  await expectText('No se pudo consultar el mantenimiento por pagar');
  // The tab has to be open before the repair, since Ana's birthday is what shows that the read
  // came back.
  await openTab('Cumpleaños');
  // From here the tables can be read again. The retry buttons are collected with elements(), which
  // accepts that none are left, where a click on a locator would wait for one and fail.
  replica.repair();
  // It may have succeeded by itself meanwhile.
  for (const retry of page.getByRole('button', { name: 'Reintentar' }).elements()) (retry as HTMLElement).click();
  await expectText('Ana Ruiz');
  // The day's tasks couldn't be made before.
  await expect.element(page.getByRole('checkbox', { name: 'Abrir' })).toBeVisible();
});

// Beto's membership ends in 7 days, well within the window, yet his row must say that it is
// frozen.
test('a frozen member is not taken for one who has to renew', async () => {
  installFakeServer({});
  const frozen = member('week', 7, { membership_status: 'FROZEN' });
  await renderScreen(<ReceptionPage />, { rows: { ...rows, members: [member('today', 0), frozen] } });
  await expect.element(page.getByRole('listitem').filter({ hasText: 'Congelada' })).toHaveTextContent('Beto Sosa');
});

// Guards the text in progress against the live list: the dialog belongs to a row that disappears
// while reception is typing.
test('a notice that is being written stays when its member has renewed meanwhile', async () => {
  installFakeServer({});
  const { replica } = await renderScreen(<ReceptionPage />, { rows: { ...rows, members: [member('today', 0)] } });
  await button('Escribir aviso a Ana Ruiz').click();
  const title = page.getByRole('dialog', { name: 'Escribir aviso' }).getByLabelText('Título');
  // Ana's membership ends today, so expiryNoticeSeed picks the template for one about to expire,
  // and its title fills the field.
  await expect.element(title).toHaveValue('Tu membresía está por vencer');
  await title.fill('Mañana cerramos');
  // An expiry 90 days away is outside the window of 7, so her row goes and the list is empty.
  await replica.sync({ members: [member('today', 90)] });
  await expect.element(page.getByText('No hay vencimientos pendientes')).toBeInTheDocument();
  // A dialog that was closed or mounted anew by the update would have lost this title.
  await expect.element(title).toHaveValue('Mañana cerramos');
});

// Two grants leave two tabs. The default tab, Vencimientos, isn't among them, so the first
// permitted one has to be selected instead.
test('each role sees only what it may use', async () => {
  const grants = { 'reception.birthdays': 'on', 'reception.appointments': 'on' } as const;
  await renderScreen(<ReceptionPage />, { rows, grants });
  await expect.element(tab('Cumpleaños 1')).toHaveAttribute('aria-selected', 'true');
  expect(page.getByRole('tab').elements()).toHaveLength(2);
  await tab('Citas Hoy 2').click();
  await expectText('Beto Sosa');
  // Without classes.appointments, the footer with its link to all appointments must be missing.
  expect(page.getByRole('tabpanel').getByRole('link').elements()).toEqual([]);
  await expectText('Alertas no disponibles');
  // None of the quick actions is granted, so the card is gone with its title, not just its
  // buttons.
  await expectNoText('Acciones Rápidas');
  await expectNoText('Pedidos por recibir');
});

// Renders the page twice, without and with members.notify_many. The first time the control is a
// disabled button that gives its reason; the second time it is a link that asks the members list
// to start the notice.
test('who may only notify one member at a time is not sent to the list for it', async () => {
  const grants = { members: 'on', 'reception.expirations': 'on', 'reception.expirations.notify': 'on' } as const;
  const { unmount } = await renderScreen(<ReceptionPage />, { rows, grants });
  await expect.element(button('Avisar a los que vencen')).toHaveAccessibleDescription(/^Tu rol avisa a uno por uno/);
  await expect.element(page.getByRole('link', { name: 'Ver todos los vencimientos' })).toBeVisible();
  // Without this, the second page would stand beside the first and the queries would find both.
  await unmount();
  await renderScreen(<ReceptionPage />, { rows, grants: { ...grants, 'members.notify_many': 'on' } });
  await expect
    .element(page.getByRole('link', { name: 'Avisar a los que vencen' }))
    .toHaveAttribute('href', expect.stringContaining('accion=avisar'));
});

// The second click of a double click must not undo the first.
test('a task is ticked, also by a double click, and reset by keyboard', async () => {
  const { replica } = await renderScreen(<ReceptionPage />, { rows });
  const task = page.getByRole('checkbox', { name: 'Abrir' });
  await task.dblClick({ delay: 250 });
  await expectText('¡Todas las tareas completadas!');
  // The array has one element, so this also checks that the double click made a single record for
  // the day.
  expect(await replica.rows('taskInstances')).toMatchObject([
    { status: 'COMPLETED', completed_by_user_id: 'u1', scheduled_date: today },
  ]);
  // Another computer has made the same task.
  const twin = { id: 'twin', template_id: 't1', title: 'Abrir', scheduled_date: today, assigned_user_id: 'u1' };
  // Same template, same day and same person under another id: a second record of one task.
  await replica.sync({ taskInstances: [{ ...twin, status: 'PENDING' }] });
  // The two records count as one task, and the completed one decides over the pending twin.
  await expectText('1/1 completadas');
  await press(task, ' ');
  await expectText('0/1 completadas');
  // Both records must go back to pending: if one stayed completed, the task would still read as
  // done.
  expect(await replica.rows('taskInstances')).toMatchObject(
    Array(2).fill({ status: 'PENDING', completed_at: null, title: 'Abrir' }),
  );
});

// Goes through a refusal, a second attempt that succeeds and a reopened dialog. The mock refuses
// first and is switched to success halfway.
test('a visitor is let in once the turnstile answers; a refusal keeps what was typed', async () => {
  const grantVisitorAccess = vi.fn(async (): Promise<unknown> => errorResult('DEVICE', 'No hay terminales activos.'));
  installFakeBridge({ accessControl: { grantVisitorAccess } });
  await renderScreen(<ReceptionPage />, { rows });
  await page.getByRole('button', { name: /^Dar Acceso/ }).click();
  const name = field('Nombre de quien entra');
  // Spaces alone are not a name, so the button stays disabled.
  await name.fill('   ');
  await expect.element(button('Abrir torniquete')).toBeDisabled();
  // The outer spaces tell the two uses apart: the field keeps them after the refusal, while the
  // call and the message get 'Luis Gas'.
  await name.fill('  Luis Gas  ');
  await userEvent.keyboard('{Enter}');
  await expectText('No hay terminales activos.');
  await expect.element(name).toHaveValue('  Luis Gas  ');

  grantVisitorAccess.mockResolvedValue(okResult({ message: 'Abierto' }));
  await press(button('Abrir torniquete'));
  await expectText('Acceso concedido a Luis Gas');
  // The reason was never touched, so this is the one the dialog starts with.
  expect(grantVisitorAccess).toHaveBeenLastCalledWith({
    visitorName: 'Luis Gas',
    actorUserId: 'u1',
    motivo: 'Proveedor o entrega',
  });
  // After a success the dialog opens empty, so the next visitor doesn't enter under the last one's
  // name.
  await page.getByRole('button', { name: /^Dar Acceso/ }).click();
  await expect.element(name).toHaveValue('');
});

// Entrada comes first in the list but is absent, and Trasera is online, so taking merely the first
// door would fail here.
test('of several doors the first that answers lets the visitor in, or the one that reception chooses', async () => {
  // Fills three fields and casts the result, so the other fields of the type are undefined.
  const presence = (deviceName: string, state: TerminalPresence['state']) =>
    ({ deviceId: `id-${deviceName}`, deviceName, state }) as TerminalPresence;
  const [front, back] = [presence('Entrada', 'ABSENT'), presence('Trasera', 'ONLINE')];
  const grantVisitorAccess = vi.fn(async () => okResult({ message: 'Abierto' }));
  const getTerminalStatus = async () => okResult([front, back]);
  const { push } = installFakeBridge({ accessControl: { grantVisitorAccess, getTerminalStatus } });
  // Sends a change of state as the desktop program would push it, while the page is open.
  const tell = (terminal: TerminalPresence, more = {}) =>
    push('access-control:terminal-status', { presence: terminal, at: '', ...more });
  // Mounts the terminal status hook beside the page, so that pushed changes reach it;
  // ReceptionPage alone is what the other tests render.
  function Frame() {
    useTerminalStatusBridge();
    return <ReceptionPage />;
  }
  await renderScreen(<Frame />, { rows });
  // Reports both doors as removed at the end, so that they don't carry over into another test.
  onTestFinished(() => [front, back].forEach((terminal) => tell(terminal, { removed: true })));

  // Stops before submitting, so that each case can look at or change the door first.
  const letIn = async (name: string) => {
    await page.getByRole('button', { name: /^Dar Acceso/ }).click();
    await field('Nombre de quien entra').fill(name);
  };
  await letIn('Luis');
  await expect.element(field('Puerta')).toHaveTextContent('Trasera');
  // The person already stands at the other one.
  tell(presence('Entrada', 'ONLINE'));
  // Entrada has just come online and precedes Trasera, but the door already shown must be the one
  // that opens.
  await userEvent.keyboard('{Enter}');
  await expectText('Acceso concedido a Luis');
  expect(grantVisitorAccess).toHaveBeenLastCalledWith(expect.objectContaining({ deviceId: 'id-Trasera' }));

  // Puts Entrada back to absent for the second visitor.
  tell(front);
  await letIn('Eva');
  await field('Puerta').click();
  // A door that doesn't answer is marked but can still be chosen, and the choice is sent as made.
  await page.getByRole('option', { name: 'Entrada (sin respuesta)' }).click();
  await press(button('Abrir torniquete'));
  await expectText('Acceso concedido a Eva');
  expect(grantVisitorAccess).toHaveBeenLastCalledWith(expect.objectContaining({ deviceId: 'id-Entrada' }));
});
