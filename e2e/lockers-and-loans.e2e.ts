/** What the front desk rents, lends and has repaired, with the money that moves for it. */
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { playTechnician, type TechnicianStep } from '../service/demo/technician-steps';
import { openGym } from './gym';

/**
 * The day is taken in the gym's default time zone, since the rental dates below are calendar days
 * and the computer's own zone may differ.
 */
const today = todayInZone(DEFAULT_TIME_ZONE);

/**
 * Signs in a manager with an open drawer holding 2000 and picks a member whose records can't
 * disturb the figures. It returns the gym's tools together with that member and a way to choose
 * them in a form.
 */
async function openFrontDesk() {
  const gym = await openGym({
    members: 60,
    as: 'gerencia',
    // With the demo drawers closed, the one opened below is the only open one, which the last
    // query of the test relies on.
    prepare: ({ store }) =>
      store.transaction(() => store.sql.exec(`UPDATE cash_register_sessions SET status = 'CLOSED'`)),
  });
  const { store, page, see, type, press, goTo, pressButton } = gym;
  // The member is active and known to the terminals by number, is no employee, and has neither
  // loans nor unpaid sales. A loan found for them later can therefore only be the one the test
  // makes, and no debt adds to the alert at the door.
  const member = store.get<{ user: string; name: string; number: string; branch: string }>(
    `SELECT m.user_id AS user, u.name || ' ' || u.last_name AS name, m.device_employee_no AS number, u.branch_id AS branch
     FROM members m JOIN "USERS" u ON u.id = m.user_id
     WHERE m.membership_status = 'ACTIVE' AND m.device_employee_no IS NOT NULL
       AND u.id NOT IN (SELECT user_id FROM "EMPLOYEES") AND u.id NOT IN (SELECT user_id FROM member_loans)
       AND u.id NOT IN (SELECT user_id FROM sales WHERE remaining_amount > 0 AND user_id IS NOT NULL)`,
  )!;
  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('2000');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);

  // The same search field serves the locker and the loan; the full name narrows it down before the
  // first match is taken.
  const pickMember = async () => {
    await page.getByPlaceholder(/^Buscar usuario/).fill(member.name);
    await page.getByRole('option', { name: member.name }).first().click();
  };
  return { ...gym, member, pickMember };
}

// Three errands share one drawer: a locker rental with its renewal, a loan returned from the alert
// at the door, and a repair paid in cash. Twice the server does the work but its answer is lost,
// and the money must still move once. The closing query lists the drawer's movements in order, so
// a payment made twice in any errand shows up there.
test('a locker is rented and renewed once, a towel comes back at the door, and a repair is paid once', async () => {
  const desk = await openFrontDesk();
  const { store, page, member, see, type, press, goTo, pickMember, choose } = desk;
  // Waits until the desk has uploaded everything and nothing was refused, before the store is
  // read.
  const sent = () => expect.poll(desk.unsent).toEqual({ waiting: 0, refused: 0 });

  await goTo('#/lockers');
  const free = page.getByRole('button', { name: /^C-\d+ Disponible$/ }).first();
  // The button's text joins the locker's number and its state, with or without a space, so "C-5
  // Disponible" leaves "C-5".
  const number = (await free.textContent())!.replace(/ ?Disponible/, '');
  await free.click();
  await choose('Período de Renta', /^Semanal/);
  await pickMember();
  await page.getByRole('button', { name: 'Agregar al Carrito' }).click();
  await page.waitForURL(/#\/sales$/);
  await see(`Renta Casillero #${number} - Semanal`);
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  await type('500');
  await press('Enter', 'Enter');
  await see('Renta de casillero procesada exitosamente');
  await page.getByRole('button', { name: 'Continuar' }).click();
  await sent();
  const rental = () =>
    store.get(
      `SELECT l.status, r.end_date AS until FROM "LOCKERS" l JOIN "LOCKER_RENTALS" r ON r.locker_id = l.id
       WHERE l.number = ? AND r.user_id = ?`,
      number,
      member.user,
    );
  // A weekly rental made today ends seven days later.
  expect(rental()).toEqual({ status: 'OCCUPIED', until: addDaysToDay(today, 7) });

  await goTo('#/lockers');
  await page.getByRole('button', { name: `${number} Por vencer` }).click();
  // The request reaches the server and is carried out, and only the reply is thrown away. With
  // `times: 1` the second press gets its answer.
  await page.route('**/renew', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  const renew = page.getByRole('button', { name: 'Renovar renta' });
  await renew.click();
  await see(/puede que la renta sí se haya renovado y cobrado/);
  // At once it would be the second half of a double click.
  await desk.read();
  await renew.click();
  await see('Renta renovada exitosamente');
  // Pressing twice adds one week, 7 + 7 = 14 days; a second renewal would have ended the rental
  // after 21.
  expect(rental()).toEqual({ status: 'OCCUPIED', until: addDaysToDay(today, 14) });
  const renewals = store.all(`SELECT id FROM sale_details WHERE description LIKE 'Renovación Casillero%'`);
  expect(renewals).toHaveLength(1);

  const terminal = await desk.addTerminal(member.branch);
  // The terminal's events need a listener before the member is presented at the door.
  await page.evaluate(() => window.api!.accessControl.startEventServer());
  await goTo('#/loans');
  await page.getByRole('button', { name: 'Nuevo Préstamo' }).click();
  await pickMember();
  await choose(/^Artículo/, /^Toalla/);
  await page.getByRole('button', { name: 'Registrar Préstamo' }).click();
  await see('Préstamo registrado correctamente');
  await page.getByRole('row', { name: member.name }).waitFor();
  // The terminal must know the person under the same number that the member's record carries, or
  // the event could not be matched to the loan.
  terminal.putPerson(member.number, member.name);
  await terminal.present(member.number);
  const alert = page.getByRole('dialog', { name: /Alerta/ });
  await alert.getByText('Préstamos Pendientes').waitFor();
  await alert.getByRole('button', { name: 'Ver Detalles' }).click();
  await alert.getByRole('button', { name: 'Registrar devolución' }).click();
  await page.getByRole('button', { name: 'Registrar Devolución' }).click();
  // The loan is marked inside the alert that was already open, without presenting the member
  // again.
  await alert.getByText('Devuelto', { exact: true }).waitFor();
  await alert.getByRole('button', { name: 'Cerrar' }).click();
  expect(store.get('SELECT status FROM member_loans WHERE user_id = ?', member.user)).toEqual({ status: 'RETURNED' });

  // The repair is requested and assigned offline, so it exists only on this desk until the upload
  // further down.
  desk.goOffline();
  await goTo('#/maintenance');
  const row = page
    .getByRole('row')
    .filter({ has: page.getByRole('button', { name: /^Acciones de/ }) })
    .first();
  // The label starts with "Acciones de ", which is 12 characters long, and the rest is the
  // machine's name.
  const machine = (await row.getByRole('button', { name: /^Acciones de/ }).getAttribute('aria-label'))!.slice(12);
  await row.getByRole('button', { name: /^Acciones de/ }).click();
  await page.getByRole('menuitem', { name: 'Solicitar mantenimiento' }).click();
  await choose(/^Proveedor/, /con portal/);
  await page.getByLabel('¿Qué pasa con el equipo?').fill('No enciende');
  await page.getByRole('button', { name: 'Registrar y asignar' }).click();
  await see(/^Asignada a/);
  desk.goOnline();
  // The order can be looked up on the server only after its upload has finished.
  await sent();
  const order = store.get<{ id: string }>(
    `SELECT id FROM maintenance_orders WHERE problem_comment = 'No enciende' ORDER BY rowid DESC`,
  )!;
  // The technician's steps are played straight into the backend's store, in the order of a real
  // job including a pause, and reach the desk by sync.
  const steps: TechnicianStep[] = ['see', 'accept', 'start', 'hold', 'resume', 'finish'];
  for (const step of steps) playTechnician(store, order.id, step);

  const waiting = page.getByRole('region', { name: 'Requieren tu atención' });
  await waiting.getByRole('button', { name: machine }).filter({ hasText: 'Por revisar' }).click();
  await page.getByRole('button', { name: 'Confirmar', exact: true }).click();
  await page.getByRole('radio', { name: /Pagado en efectivo de la caja/ }).click();
  // As with the renewal, the confirmation is carried out and its reply dropped. This time the page
  // learns the result from the synced order, so no second press is needed.
  await page.route('**/confirm', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await page.getByRole('button', { name: 'Confirmar y pagar $1,200.00' }).click();
  await see(/No hubo respuesta del servidor/);
  // The order has come back by sync: it can't be paid again.
  await see('Esta orden ya se revisó.');
  const movements = store.all(
    `SELECT t.transaction_type AS type FROM cash_register_transactions t
     JOIN cash_register_sessions s ON s.id = t.session_id WHERE s.status = 'OPEN' ORDER BY t.rowid`,
  );
  // The rental and its renewal each paid once, and the repair took cash out once, although two of
  // the three replies were lost.
  expect(movements.map((movement) => movement.type)).toEqual(['SALE_PAYMENT', 'SALE_PAYMENT', 'CASH_OUT']);
}, 180_000);
