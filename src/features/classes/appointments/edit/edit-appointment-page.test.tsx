/*
 * Opens the edit page on appointment a1 with prepared rows and checks what is sent on saving and
 * what the user is told. Syncing rows into the replica while the page is open plays the part of
 * another desk changing the same data. Where a save is meant to reach the server, the test
 * installs its own PATCH answer and can compare the request body with the fields that were
 * touched.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, refusal } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, press } from '@/common/testing/screen-actions';
import { appointmentRow, SPECIALIST_ROWS } from '../testing/specialist-rows';
import { EditAppointmentPage } from './edit-appointment-page';

const DAY = '2026-03-10';

beforeEach(async () => {
  // The clock stands on the day before the appointment, so its day is still ahead. Only Date is
  // faked: timers keep running, which the waiting and polling in these tests depends on.
  vi.useFakeTimers({ now: new Date('2026-03-09T18:00:00Z'), toFake: ['Date'] });
});

/**
 * The appointment is at 10:15, which is off the grid of offered times; a test passes only the
 * columns in which its case differs.
 */
const open = (appointment: object = {}) =>
  renderScreen(<EditAppointmentPage id="a1" />, {
    rows: { ...SPECIALIST_ROWS, appointments: [appointmentRow('a1', DAY, '10:15', appointment)] },
  });

const slot = (time: string) => page.getByRole('button', { name: time });
const notes = page.getByLabelText('Notas Adicionales');
const save = () => press(button('Guardar Cambios'));

test('a time off the grid stays while only the notes change, and what changes elsewhere is not taken back', async () => {
  // Kept in a variable because the answer is replaced later in the test, once the refusal has been
  // seen.
  const answers = { 'PATCH /appointments/a1': (): unknown => refusal(409, 'El horario ya está ocupado.') };
  const requests = installFakeServer(answers);
  const { replica, history } = await open();
  // Waits until the times are on the screen before typing, so the check for a lost time further
  // down really has a grid to go by.
  await expect.element(slot('11:00')).toBeEnabled();
  await notes.fill('Ayuno');
  await replica.sync({ appointments: [{ id: 'a1', status: 'confirmed', reason: 'Rodilla' }] });
  await expectText('Cita ya confirmada');
  await expect.element(notes).toHaveValue('Ayuno');
  await expect.element(page.getByLabelText('Motivo de la Cita')).toHaveValue('Rodilla');
  await expectNoText(/acaba de ocuparse/);

  await save();
  await expectText('Error: El horario ya está ocupado.');
  // Neither the date nor the time is sent, although 10:15 is not an offered time, and the reason
  // synced from elsewhere isn't sent back either.
  expect(requests[0]!.body).toEqual({ notes: 'Ayuno' });
  answers['PATCH /appointments/a1'] = ({ body }: any = {}) => ({ id: 'a1', ...body });
  await slot('11:00').click();
  // The time was chosen for the day on the screen, not for the one to which somebody else moves the appointment.
  await replica.sync({ appointments: [{ id: 'a1', status: 'pending', date: '2026-03-11' }] });
  await expectNoText('Cita ya confirmada');
  await save();
  await expect.poll(() => history.at(-1)).toBe('/appointments/a1');
  // The notes survived the refused save and go out again. The record now says 11 March, yet the
  // day sent is the 10th, on which 11:00 was picked.
  expect(requests[1]!.body).toEqual({ notes: 'Ayuno', date: DAY, startTime: '11:00' });
});

test('of a closed appointment only the texts can change', async () => {
  await open({ status: 'completed' });
  await expectText(/^Esta cita está completada\. Solo puedes editar las notas/);
  expect(slot('11:00').query()).toBeNull();
  expect(page.getByRole('checkbox').elements()).toEqual([]);
  // Typing and clearing leaves the field touched but equal to the record. Save is therefore
  // enabled, and the comparison inside it finds nothing to send.
  await notes.fill('x');
  await notes.clear();
  await save();
  await expectText('No hay cambios para guardar');
});

test('whoever changes the price is told when it is not charged: a sale keeps the former one', async () => {
  installFakeServer({ 'PATCH /appointments/a1': ({ body }) => ({ id: 'a1', ...body }) });
  const { replica } = await open();
  const price = page.getByLabelText('Precio del Servicio (MXN)');
  // A function, so the same check can be read once for the absence of the warning and polled for
  // its arrival.
  const isTold = () => page.getByText(/ya está en una venta, que conserva el precio anterior/).query() !== null;
  await price.fill('700');
  await save();
  await expectText('Cita actualizada exitosamente');
  expect(isTold()).toBe(false);

  // A sale still waiting for payment is enough for the warning, since it already holds the
  // appointment at its former price.
  await replica.sync({
    sales: [{ id: 's1', status: 'PENDING' }],
    saleDetails: [{ sale_id: 's1', item_type: 'APPOINTMENT', item_reference_id: 'a1' }],
  });
  await price.fill('800');
  await save();
  await expect.poll(isTold).toBe(true);

  // With the sale cancelled, the first warning no longer applies, and the confirmed status brings
  // up the other one.
  await replica.sync({ sales: [{ id: 's1', status: 'CANCELLED' }], appointments: [{ id: 'a1', status: 'confirmed' }] });
  await expectText('Cita ya confirmada');
  await price.fill('900');
  await save();
  await expectText('Esta cita ya está confirmada: el precio nuevo ya no se puede cobrar aquí.');
});
