/** Reception fills a class and a specialist's day in the real window, while another desk books too. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone, weekdayOf } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import type { RunningService } from '../service/start';
import { signIn } from '../service/testing/rest-client';
import { readSummary } from './desk';
import { openGym } from './gym';

/**
 * Indexed by `weekdayOf`, where 0 is Sunday, so the order must not change.
 */
const WEEKDAYS = ['Domingo', 'Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado'];
/**
 * The start of a query: callers add their own joins and conditions, which refer to the user as
 * `u`.
 */
const PERSON = `SELECT u.id, u.email, u.name || ' ' || u.last_name AS name FROM "USERS" u`;

/**
 * The address serves to find somebody in the search fields, so the queries for the two people to
 * be booked leave out users without one.
 */
interface Person {
  id: string;
  email: string;
  name: string;
}

/** A specialist whose days are free, a member whose plan covers yoga, and somebody without a membership. */
function choosePeople({ store }: RunningService) {
  // The same hours on each day of the week keep tomorrow bookable, whatever day the test runs on.
  const hours = Object.fromEntries(WEEKDAY_KEYS.map((day) => [day, { start: '09:00', end: '18:00' }]));
  const { id: specialist } = store.get<{ id: string }>('SELECT id FROM "SPECIALISTS" ORDER BY specialty LIMIT 1')!;
  store.run('UPDATE "SPECIALISTS" SET working_hours = ? WHERE id = ?', JSON.stringify(hours), specialist);
  // Cancelling the specialist's appointments frees 10:00 and 12:00, the two times that the test
  // relies on.
  store.run(`UPDATE "APPOINTMENTS" SET status = 'cancelled' WHERE specialist_id = ?`, specialist);
  // The covered member's plan must last more than five days, so that it is still valid for
  // tomorrow's class. The client is taken from an appointment without a member id and therefore
  // has to pay for the class.
  return {
    specialist,
    specialistName: store.get<Person>(`${PERSON} JOIN "SPECIALISTS" s ON s.user_id = u.id WHERE s.id = ?`, specialist)!
      .name,
    covered: store.get<Person>(
      `${PERSON} JOIN members m ON m.user_id = u.id JOIN "MEMBERSHIP_CLASS_ACCESS" a ON a.membership_id = m.current_membership_id
       WHERE m.membership_status = 'ACTIVE' AND m.membership_expiration_date > date('now', '+5 days')
         AND a.class_type = 'yoga' AND u.email IS NOT NULL LIMIT 1`,
    )!,
    client: store.get<Person>(
      `${PERSON} JOIN "APPOINTMENTS" a ON a.user_id = u.id WHERE a.member_id IS NULL AND u.email IS NOT NULL LIMIT 1`,
    )!,
  };
}

test('a weekly class is set up and filled, and an appointment moves aside for another desk before it is charged', async () => {
  // Filled in while the gym is being prepared, so it may be read only after `openGym` has
  // finished.
  let people!: ReturnType<typeof choosePeople>;
  const gym = await openGym({ members: 60, as: 'gerencia', prepare: (service) => (people = choosePeople(service)) });
  const { page, store, service, press, type, see, goTo, choose } = gym;
  const { specialist, covered, client } = people;
  const today = todayInZone(DEFAULT_TIME_ZONE);
  const tomorrow = addDaysToDay(today, 1);

  // A plain name must match in full, so that a button whose longer name contains it is not pressed
  // by mistake. A pattern decides for itself how much it matches.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });
  const findPerson = async ({ email }: Person) => {
    await page.getByPlaceholder(/ correo o teléfono/).fill(email);
    await page.getByRole('option', { name: email }).click();
  };
  // Takes over once another page has led to the till. The first Enter accepts the amount and the
  // second completes the sale. Escape then closes the summary, so that the next step finds the
  // page free.
  const charge = async (amount: string, done: string) => {
    await page.waitForURL(/#\/sales$/);
    await see('Corte Activo');
    await press('Alt+c', 'Enter');
    await page.locator('input:focus').waitFor();
    await type(amount);
    await press('Enter', 'Enter');
    await see(done);
    await readSummary(page).press('Escape');
  };

  await goTo('#/classes/templates/new');
  await page.getByLabel('Nombre de la Clase *').fill('Yoga al amanecer');
  await choose(/^Tipo de Clase/, 'Yoga');
  await choose(/^Instructor/, /./);
  // The class is held on tomorrow's weekday, so that saving it yields a session for tomorrow,
  // which is looked up further down.
  await button(WEEKDAYS[weekdayOf(tomorrow)]!).click();
  await page.getByLabel('Precio por Inscripción (MXN)').fill('150');
  await button('Guardar Clase').press('Enter');
  await see('Clase creada exitosamente');
  const { id: template } = store.get<{ id: string }>(
    `SELECT id FROM "CLASS_TEMPLATES" WHERE name = 'Yoga al amanecer'`,
  )!;
  // Edits the class twice, so the second round starts from what the first one saved.
  for (const description of ['Para empezar', 'Para empezar el día']) {
    await goTo(`#/classes/templates/${template}/edit`);
    await page.getByLabel('Descripción').fill(description);
    await button('Guardar Cambios').press('Enter');
    // The pattern ends with the id, so the address of the form, which goes on with `/edit`, does
    // not match. The wait therefore lasts until the form has been left.
    await page.waitForURL(new RegExp(`${template}$`));
    await see(description);
  }

  const session = store.get<{ id: string }>(
    'SELECT id FROM "CLASS_SESSIONS" WHERE template_id = ? AND date = ?',
    template,
    tomorrow,
  )!;
  await goTo('#/classes/schedule');
  await page.getByRole('tab', { name: 'Semana' }).click();
  // On a Sunday it is in the week to come.
  if (weekdayOf(today) === 0) await button('Siguiente').click();
  await page.locator(`[data-session="${session.id}"]`).click();
  // The plan covers yoga, so this place is confirmed at once. The client after it gets a place by
  // way of the cart, for the 150 set as the price of the class.
  await findPerson(covered);
  await button('Confirmar').click();
  await see('¡Inscripción confirmada!');
  await findPerson(client);
  await button('Agregar al carrito').click();
  await button('Ir al Punto de Venta').click();
  await charge('150', 'Inscripción a clase confirmada exitosamente');
  // Sorting by `rowid` returns the places in the order in which they were inserted: first the
  // covered member, then the client.
  const places = () =>
    store.all('SELECT user_id, status FROM "CLASS_ENROLLMENTS" WHERE session_id = ? ORDER BY rowid', session.id);
  await expect.poll(places).toEqual([
    { user_id: covered.id, status: 'confirmed' },
    { user_id: client.id, status: 'confirmed' },
  ]);

  await goTo('#/appointments');
  await page.getByRole('tab', { name: 'Especialistas' }).click();
  await page.getByRole('link', { name: `Agendar con ${people.specialistName}` }).click();
  await findPerson(client);
  await choose(/^Servicio/, /./);
  // The button is found by its label or, if it already shows a date, by the year at the end of its
  // name.
  await page
    .getByRole('button', { name: /^Fecha de la Cita|de \d{4}$/ })
    .first()
    .click();
  // From today, on which the calendar opens.
  await page.locator('td button:focus').waitFor();
  // One step to the right of today is tomorrow. The key would be lost if it came before a day had
  // the focus.
  await press('ArrowRight', 'Enter');
  const slots = page.getByRole('group', { name: 'Horarios disponibles' });
  await slots.getByRole('button', { name: '10:00' }).click();
  const second = await signIn(service, 'recepcion@animo.example');
  // The other desk books the very time that is selected here but not yet saved. The server accepts
  // it, since a selection on a screen reserves nothing.
  const taken = await second.call('POST /appointments', {
    id: randomUUID(),
    branchId: second.branchId,
    specialistId: specialist,
    userId: covered.id,
    date: tomorrow,
    startTime: '10:00',
    duration: 30,
    isFirstAppointment: false,
    sendReminder: false,
  });
  expect(taken.status).toBe(201);
  // Nothing is pressed in this window in between: the open form has to notice by itself that the
  // time is gone.
  await see('El horario de las 10:00 acaba de ocuparse. Elige otro.');
  await slots.getByRole('button', { name: '12:00' }).click();
  await button('Agendar Cita').press('Enter');
  await button('Confirmar y Agendar').click();
  // The end of the pattern matters, because a longer address below `#/appointments` would match
  // without it, before the booking is done.
  await page.waitForURL(/#\/appointments$/);

  // Read from the server, to have the id for the link in the list and the price to hand over at
  // the till.
  const booked = store.get<{ id: string; service_price: number; start_time: string }>(
    'SELECT id, service_price, start_time FROM "APPOINTMENTS" WHERE specialist_id = ? AND user_id = ? AND date = ? AND status = ?',
    specialist,
    client.id,
    tomorrow,
    'pending',
  )!;
  expect(booked.start_time).toBe('12:00');
  await page.getByRole('tab', { name: 'Lista de Citas' }).click();
  await page.locator(`a[href$="${booked.id}"]`).click();
  await button('Confirmar y cobrar').click();
  await charge(String(booked.service_price), 'Venta completada exitosamente');
  // The sale's line refers to the appointment by its id, so the join finds a row only if this very
  // appointment was charged. Its status must have moved from pending to confirmed, with the
  // service's price as the total.
  await expect
    .poll(() =>
      store.get(
        `SELECT a.status, d.total FROM "APPOINTMENTS" a JOIN sale_details d ON d.item_reference_id = a.id WHERE a.id = ?`,
        booked.id,
      ),
    )
    .toEqual({ status: 'confirmed', total: booked.service_price });
});
