/** From the turnstile over the front desk's drawer to the payroll. */
import { expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { roundMoney } from '@/common/money/cents';
import { zonedDateTime } from '@/common/rules/payroll/checker-times';
import { shortPayoutCode } from '@/common/rules/payroll/wage-rules';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { employeeSchedules } from '@main/powersync/tables/staff.tables';
import { refreshCashPayable } from '../service/books/payroll';
import type { RunningService } from '../service/start';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym, openGymDesk } from './gym';

/**
 * Calendar days in the gym's default zone, whatever zone the computer is in.
 */
const TODAY = todayInZone(DEFAULT_TIME_ZONE);
const YESTERDAY = addDaysToDay(TODAY, -1);
const OPENING = 300;

/** Somebody of the first branch who began to work yesterday and is paid from the drawer. */
function hireYesterday({ store }: RunningService) {
  // The terminal knows people by their number as members, hence the join through the user. The
  // branch is the manager's, because the wage is paid at her desk.
  const found = store.get<{ id: string; name: string; number: string; gym_id: string; branch_id: string }>(
    `SELECT p.id, p.full_name AS name, p.gym_id, p.branch_id, m.device_employee_no AS number
     FROM cash_payable_employees p JOIN "EMPLOYEES" e ON e.id = p.id JOIN members m ON m.user_id = e.user_id
     WHERE p.branch_id = (SELECT branch_id FROM "USERS" WHERE email = 'gerencia@animo.example')`,
  )!;
  const now = new Date().toISOString();
  store.transaction(() => {
    // Leaves no drawer open, so the one that the test opens is the only one the desk can find.
    store.run(`UPDATE cash_register_sessions SET status = 'CLOSED' WHERE status <> 'CLOSED'`);
    store.run(`UPDATE cash_payroll_payout_reviews SET flags = '[]'`);
    // Earlier payments, shifts or schedules would change the suggested wage. The table names come
    // from this fixed list; only the id is a parameter.
    for (const table of ['employee_payments', 'cash_payroll_payouts', 'employee_attendance', 'employee_schedules'])
      store.run(`DELETE FROM ${table} WHERE employee_id = ?`, found.id);
    // The same eight hours on each weekday make yesterday a working day whenever the test runs.
    for (const day_of_week of WEEKDAYS)
      store.insert(employeeSchedules, { employee_id: found.id, day_of_week, start_time: '08:00', end_time: '16:00' });
    // Starting yesterday limits what is owed to that single shift and keeps earlier days without
    // attendance out of it.
    store.run('UPDATE "EMPLOYEES" SET start_date = ? WHERE id = ?', YESTERDAY, found.id);
    const keeper = {
      store,
      clock: { now: () => Date.now(), iso: () => now },
      session: { gymId: found.gym_id, userId: '' },
    };
    // Comes last, so that the list of payable employees is worked out from the schedule and start
    // date just written.
    refreshCashPayable(keeper, { id: found.id });
  });
  return found;
}

test('a shift clocked at the door offline is paid in part from the drawer; the owner covers the rest and reviews it', async () => {
  // Filled by `prepare` while the gym opens, hence the `!`: it is set before its first use below.
  let employee!: ReturnType<typeof hireYesterday>;
  const gym = await openGym({
    members: 20,
    as: 'gerencia',
    prints: true,
    prepare: (service) => (employee = hireYesterday(service)),
  });
  const { service, store, page, see, pressButton, goTo, press, type } = gym;
  const terminal = await gym.addTerminal(employee.branch_id);
  terminal.putPerson(employee.number, employee.name);
  await page.evaluate(() => window.api!.accessControl.startEventServer());
  // The manager pays from the cashier's drawer, which the owner will find marked.
  const cashier = await signInAs(service, 'cashier');
  const drawer = drawerBody(cashier, OPENING);
  await cashier.call('POST /cash-register-sessions/open', drawer);
  const drawersHere = () => gym.rows(`SELECT id FROM cash_register_sessions WHERE status = 'OPEN'`);
  // The drawer is opened at the service and has to reach the desk before the line is cut, or there
  // would be nothing to pay from.
  await expect.poll(drawersHere).toEqual([{ id: drawer.id }]);
  gym.goOffline();

  // The terminal's clock tells when somebody passed, so yesterday's shift is clocked with yesterday's times.
  const passAt = (hour: number) => {
    // The offset is the wanted time minus now. At noon today, 08:00 yesterday gives -28 hours, on
    // days without a clock change.
    terminal.set({ clockOffsetMs: zonedDateTime(YESTERDAY, hour, 0, DEFAULT_TIME_ZONE).getTime() - Date.now() });
    return terminal.present(employee.number);
  };
  await passAt(8);
  await pressButton('Registrar Entrada');
  await see('Hora de entrada: 08:00');
  await passAt(16);
  await pressButton('Registrar Salida');
  await see('Hora de salida: 16:00');

  await goTo('#/reception');
  await page.getByRole('tab', { name: 'Sueldos' }).click();
  await page.getByRole('button', { name: `Pagar a ${employee.name}` }).click();
  const wage = page.getByRole('dialog', { name: 'Pagar sueldo' });
  await wage.getByText('8 h', { exact: true }).first().waitFor();
  const amount = wage.getByLabel('Monto a pagar');
  // Drops the currency sign and the thousands separators: "$1,234.50" becomes 1234.5.
  const suggested = Number((await amount.inputValue()).replace(/[^\d.]/g, ''));
  expect(suggested).toBeGreaterThan(0);
  // Any positive suggestion plus 500.05 exceeds the 300 in the drawer, which forces a payment in
  // part, and it differs from the suggestion, which calls for a reason. A suggested 400 gives
  // 900.05. Rounding to cents keeps the later comparisons exact.
  const net = roundMoney(suggested + 500.05);
  await amount.fill(String(net));
  await wage.getByLabel('Motivo de la diferencia').fill('Cubrió la clase del sábado');
  // The button offers what the drawer holds, not the full net amount.
  await wage.getByRole('button', { name: 'Pagar $300.00 del cajón' }).press('Enter');
  await see('Pago registrado');
  await wage.getByRole('button', { name: 'Imprimir comprobante' }).click();
  // Read from the desk's own database, as the payout can't have reached the service while offline.
  const [{ id: payoutId }] = (await gym.rows(
    'SELECT id FROM cash_payroll_payouts WHERE employee_id = ?',
    employee.id,
  )) as [{ id: string }];
  const receipt = [`Folio: ${shortPayoutCode(payoutId)}`, 'PAGADO: $300.00'];
  await expect.poll(() => gym.printed().at(-1)).toEqual(expect.arrayContaining(receipt));
  await wage.getByRole('button', { name: 'Listo' }).click();

  gym.goOnline();
  // Nothing waiting and nothing refused means that the service has accepted the shift and the
  // payout, so its tables can be read now.
  await expect.poll(gym.unsent).toEqual({ waiting: 0, refused: 0 });
  // Compares the amount kept on the payment with the sum of its disbursements, which have to agree
  // after each part. `reviewed` comes back as 0 or 1.
  const payment = () =>
    store.get(
      `SELECT p.status, p.net_amount AS net, p.paid_amount AS paid, r.reviewed_at IS NOT NULL AS reviewed,
         (SELECT round(total(amount), 2) FROM employee_payment_disbursements d WHERE d.employee_payment_id = p.id) AS parts
       FROM employee_payments p JOIN cash_payroll_payouts o ON o.employee_payment_id = p.id
       JOIN cash_payroll_payout_reviews r ON r.id = o.id WHERE o.id = ?`,
      payoutId,
    );
  expect(payment()).toEqual({ status: 'PARTIALLY_PAID', net, paid: OPENING, parts: OPENING, reviewed: 0 });

  const owner = await openGymDesk(service, { as: 'direccion' });
  await owner.goTo('#/employees');
  await owner.page.getByRole('tab', { name: 'Nómina' }).click();
  // Entries have buttons with the same names, so the employee's name picks the right one.
  const inEntry = (name: string) =>
    owner.page.getByRole('article').filter({ hasText: employee.name }).getByRole('button', { name });
  await inEntry('Cubierto por transferencia').click();
  // A pattern, because the button's name goes on after these words.
  await owner.pressButton(/^Registrar transferencia de/);
  await owner.see('Transferencia registrada');
  await inEntry('Marcar revisado').click();
  await owner.page.getByRole('dialog').getByRole('button', { name: 'Marcar revisado' }).click();
  await owner.see('Marcado como revisado');
  // With a net amount of 900.05, the transfer adds 600.05 to the 300 from the drawer, and both
  // totals reach the net amount.
  expect(payment()).toEqual({ status: 'PAID', net, paid: net, parts: net, reviewed: 1 });

  // Nothing is left in the drawer, and its cut says so.
  await goTo('#/day-sales');
  await pressButton('Cerrar Corte');
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').and(page.locator(':focus')).waitFor();
  // The opening 300 minus the 300 paid out leaves 0. The owner's transfer never touched the
  // drawer.
  await type('0');
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await pressButton('Listo');
  // The closed drawer has to go up as well before the service's row is read.
  await expect.poll(gym.unsent).toEqual({ waiting: 0, refused: 0 });
  expect(
    store.get(
      'SELECT status, total_cash_out AS paidOut, discrepancy FROM cash_register_sessions WHERE id = ?',
      drawer.id,
    ),
  ).toEqual({ status: 'CLOSED', paidOut: OPENING, discrepancy: 0 });
}, 180_000);
