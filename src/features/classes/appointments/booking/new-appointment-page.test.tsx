/*
 * Drives the whole booking page in a browser, against a fake server for writes and a replica whose
 * rows the tests can change while the page is open. The helpers at the top open the page with a
 * specialist in the address, fill it in and confirm; the tests then disturb that path with a taken
 * time, a lost answer, no connection, midnight or missing rights. What is sent is read from the
 * recorded requests, what the user sees from the page.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import { appointmentRow, SPECIALIST_ROWS } from '../testing/specialist-rows';
import { NewAppointmentPage } from './new-appointment-page';

/** At the gym it is already Tuesday, on this computer still Monday. */
const TODAY = '2026-03-10';
/**
 * The date is what matters: taken from this computer's calendar it would be 2026-03-09, and the
 * checks against `TODAY` would fail.
 */
const NOW = new Date('2026-03-10T06:30:00Z');

beforeEach(async () => {
  // Only `Date` is replaced. Timers stay real, so polling and waiting for the page go on as usual.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] });
});

const slot = (time: string) => page.getByRole('button', { name: time });

/**
 * The given options come last, so a test can replace the rows or the path as a whole.
 */
const open = (options: ScreenOptions = {}) =>
  renderScreen(<NewAppointmentPage />, {
    rows: SPECIALIST_ROWS,
    path: '/appointments/new?specialistId=s1',
    ...options,
  });

/**
 * Enough for a complete form: the specialist comes from the address and the date is left at today.
 */
async function chooseAll() {
  await page.getByPlaceholder('Nombre, correo o teléfono...').fill('Ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();
  await chooseTime();
}

/**
 * The service has to come first, because the times aren't drawn until a service with a duration is
 * chosen.
 */
async function chooseTime() {
  await page.getByRole('combobox', { name: /^Servicio/ }).click();
  await page.getByRole('option', { name: /Consulta/ }).click();
  await slot('10:00').click();
}

/**
 * The first press only opens the dialog; the second one sends.
 */
async function confirm() {
  await button('Agendar Cita').click();
  await button('Confirmar y Agendar').click();
}

// Follows a time through its loss: chosen, taken by a synced row, withdrawn from the form, then
// replaced by 11:00.
test('another desk takes the chosen time first: it is withdrawn, and another one is booked for the day of the gym', async () => {
  // Answers with the body it was sent, as if the appointment had been stored unchanged.
  const requests = installFakeServer({ 'POST /appointments': ({ body }) => body });
  const { replica, history } = await open();
  await chooseAll();
  await replica.sync({ appointments: [appointmentRow('other', TODAY, '10:00')] });
  await expectText('El horario de las 10:00 acaba de ocuparse. Elige otro.');
  await expect.element(button('Agendar Cita')).toHaveAccessibleDescription('Selecciona un horario');
  await expect.element(slot('10:00')).toBeDisabled();
  await slot('11:00').click();
  await button('Agendar Cita').click();
  // The second press of the double click must not send again, which the single recorded request
  // proves.
  await button('Confirmar y Agendar').dblClick();
  await expect.poll(() => history.at(-1)).toBe('/appointments');
  expect(requests).toHaveLength(1);
  const { id, ...body } = requests[0]!.body;
  // The key is built from the appointment's id, so attempts for the same appointment share it.
  expect(requests[0]!.key).toBe(`crear:appointment:${id}`);
  // Neither `reason` nor `notes` is here: fields left empty aren't sent. The name, price and
  // duration are those of the chosen service.
  expect(body).toEqual({
    branchId: 'b1',
    specialistId: 's1',
    userId: 'ana',
    memberId: 'm1',
    date: TODAY,
    startTime: '11:00',
    duration: 30,
    serviceId: 'v1',
    serviceName: 'Consulta',
    servicePrice: 350,
    isFirstAppointment: false,
    sendReminder: true,
  });
});

// The address typed in belongs to an account already, so the dialog offers that one. It is booked
// by its `userId` and without a `memberId`, unlike the same person found by searching in the first
// test.
test('whoever is registered here comes as a client, also when they were a member already', async () => {
  const known = { id: 'ana', name: 'Ana', lastName: 'Ruiz', email: 'ana@x.mx' };
  const requests = installFakeServer({
    'GET /users/check-email/ana%40x.mx': () => ({ exists: true, user: known, isEmployee: false }),
    'POST /appointments': ({ body }) => body,
  });
  await open();
  await button('Registrar Nuevo Usuario').click();
  const dialog = page.getByRole('dialog', { name: 'Registrar Nuevo Cliente' });
  for (const [label, text] of [
    ['Nombre *', 'Ana'],
    ['Apellido *', 'Ruis'],
    ['Correo Electrónico *', 'ana@x.mx'],
    ['Teléfono *', '4425556677'],
  ] as const)
    await dialog.getByLabelText(label, { exact: true }).fill(text);
  await dialog.getByRole('button', { name: 'Registrar Usuario' }).click();
  await button('Usar cuenta existente').click();
  await chooseTime();
  await confirm();
  await expect.poll(() => writesOf(requests)).toMatchObject([{ body: { userId: 'ana' } }]);
  expect(writesOf(requests)[0]!.body).not.toHaveProperty('memberId');
});

// The plan allows 2 a month and one is booked for 20 March, so 2 - 1 = 1 is left for a day in
// March.
test('whoever books is told what the plan of that day includes, with what is booked already', async () => {
  const period = { user_id: 'ana', membership_id: 'p', start_date: '2026-03-01', expiration_date: '2026-03-31' };
  await open({
    rows: {
      ...SPECIALIST_ROWS,
      memberships: [{ id: 'p', name: 'Plus' }],
      membershipAppointmentAccess: [{ membership_id: 'p', specialty_type: 'nutriologo', monthly_limit: 2 }],
      membershipHistory: [{ ...period, status: 'ACTIVE' }],
      appointments: [appointmentRow('other', '2026-03-20', '10:00')],
    },
  });
  await chooseAll();
  await expectText('Su plan «Plus» incluye 2 citas con nutriólogo al mes');
  await expectText(/^Para esa fecha le queda 1\./);
});

// Three attempts for one appointment: the answer is lost, then the time is refused, then the key
// is refused as used with other data. The dialog stays open throughout, so each retry is a single
// press.
test('after a lost answer the same appointment is sent again; its own row takes nobody’s time', async () => {
  // The handler calls whatever is stored here at that moment, so the test can change the answer
  // between attempts.
  let answer: () => unknown = lostAnswer;
  const requests = installFakeServer({ 'POST /appointments': () => answer() });
  const { replica } = await open();
  await chooseAll();
  await confirm();
  await expectText(/puede que la cita sí se haya agendado/);
  const { id } = requests[0]!.body;
  // The row arrives with the id of the first attempt. The page leaves that id out of the taken
  // times, so 10:00 stays chosen.
  await replica.sync({ appointments: [appointmentRow(id, TODAY, '10:00')] });
  await expectNoText(/acaba de ocuparse/);

  answer = () => refusal(409, 'El horario de las 10:00 ya está ocupado.');
  await button('Confirmar y Agendar').click();
  await expectText('Error: El horario de las 10:00 ya está ocupado.');
  // Same status as the refusal before; the text alone makes the page say that the earlier attempt
  // went through.
  answer = () => refusal(409, 'Idempotency-Key reused with a different payload.');
  await button('Confirmar y Agendar').click();
  await expectText('La cita ya quedó agendada en el intento anterior, con los datos de entonces.');
  expect(new Set(requests.map(({ key }) => key))).toEqual(new Set([`crear:appointment:${id}`]));
});

test('who begins without internet is told at once that nothing can be booked, and keeps what they filled in', async () => {
  // Replacing the getter fires no event, so the return of the connection has to be announced by
  // hand further down.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  await open();
  await expectText('Sin internet no se puede agendar la cita');
  await chooseAll();
  await expect.element(button('Requiere conexión')).toBeDisabled();
  network.mockReturnValue(true);
  window.dispatchEvent(new Event('online'));
  await expectNoText('Sin internet no se puede agendar la cita');
  await expect.element(button('Agendar Cita')).toBeEnabled();
});

// Choosing a time also fixes the day at 2026-03-10. Once the clock is a day further, that day is
// past and the form asks for a date, although a time had been chosen.
test('a time chosen for today is not booked for tomorrow when the form stays open over midnight', async () => {
  await open();
  await chooseAll();
  await expect.element(button('Agendar Cita')).toBeEnabled();
  vi.setSystemTime(new Date('2026-03-11T06:30:00Z'));
  // Typing changes the form's state and so draws it again after the clock has moved.
  await page.getByLabelText('Notas Adicionales').fill('Ayuno');
  await expectText('Fecha Pasada');
  await expect.element(button('Agendar Cita')).toHaveAccessibleDescription('Selecciona una fecha');
});

// The grants leave out `classes.appointments.new.new_client`, so the form can be filled in but the
// button to register is replaced by a sentence.
test('a day whose appointments can’t be read offers no time; who may not register people is told so', async () => {
  const grants = { classes: 'on', 'classes.appointments': 'on', 'classes.appointments.new': 'on' } as const;
  const { replica } = await open({ grants });
  await expectText('No tienes permiso para registrar usuarios. Pídeselo a alguien de administración.');
  await chooseAll();
  await replica.failReads('appointments');
  await expectText('Error al Cargar Horarios');
  await expect.element(slot('10:00')).not.toBeInTheDocument();
});

// Starts with no rows at all, then syncs specialists of other kinds, so the same open list moves
// from one message to the other.
test('without a specialist, the form says whether the gym has none or only none of that kind', async () => {
  const { replica } = await open({ rows: {}, path: '/appointments/new' });
  // Ends by opening the list of specialists, where the message for an empty list is shown.
  const chooseType = async (type: string) => {
    await page.getByRole('combobox', { name: 'Tipo de Especialista' }).click();
    await page.getByRole('option', { name: type }).click();
    await page.getByRole('combobox', { name: 'Especialista', exact: true }).click();
  };
  await chooseType('Fisioterapeuta');
  await expectText(/Crea el primero en la pestaña Especialistas/);
  await replica.sync(SPECIALIST_ROWS);
  await expectText('No hay especialistas de este tipo.');
});
