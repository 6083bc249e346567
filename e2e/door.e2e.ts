/** From the counter to the turnstile in the real window, with a simulated terminal and reader. */
import { expect, test } from 'vitest';
import { templateOf } from '../service/devices/simulated-reader';
import { VERDICTS } from '../service/devices/terminal/simulated-terminal';
import { openGym } from './gym';

/**
 * A row of `PEOPLE`. `id` is the user's, which the access log is compared with at the end, and
 * `number` is what a terminal knows the person by.
 */
interface Person {
  id: string;
  name: string;
  number: string;
}

/**
 * Stops before any condition, so that each query appends its own WHERE on `u` and `m`. The inner
 * join leaves out users who are not members.
 */
const PEOPLE = `SELECT u.id, u.name || ' ' || u.last_name AS name, m.device_employee_no AS number
  FROM members m JOIN "USERS" u ON u.id = m.user_id`;

/**
 * Signs in as the cashier, adds two terminals to that user's branch and opens the register through
 * the interface. What it returns extends the gym's own helpers with the steps of the front desk.
 */
async function openFrontDesk() {
  const gym = await openGym({
    members: 60,
    as: 'caja',
    // The register is opened by hand below, which has to start without an open session.
    prepare: ({ store }) =>
      store.transaction(() => store.sql.exec(`UPDATE cash_register_sessions SET status = 'CLOSED'`)),
  });
  const { store, page, press, type, see, focused, goTo, pressButton, choose } = gym;
  const cashier = store.get<{ id: string; branch_id: string }>(
    `SELECT id, branch_id FROM "USERS" WHERE email = 'caja@animo.example'`,
  )!;
  // Both belong to one branch, so a registration has to reach two devices, while separate counts
  // of openings show which turnstile moved.
  const [main, side] = [await gym.addTerminal(cashier.branch_id), await gym.addTerminal(cashier.branch_id)];
  await page.evaluate(() =>
    Promise.all([window.api!.accessControl.startEventServer(), window.api!.fingerprint.restartService()]),
  );

  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('500');
  await press('Enter');
  // The `#/` in the pattern keeps `#/day-sales`, where this began, from matching.
  await page.waitForURL(/#\/sales$/);

  async function registerZoraida() {
    await goTo('#/members/new');
    const typed = {
      'Correo Electrónico': 'zoraida@correo.mx',
      Teléfono: '4429990011',
      Nombre: 'Zoraida',
      Apellido: 'Núñez Peña',
      'Fecha de Nacimiento': '05061990',
    };
    // The keys of `typed` are the accessible names of the fields. The text goes in key by key, as
    // a person types it, the date of birth as bare digits.
    for (const [label, text] of Object.entries(typed))
      await page.getByRole('textbox', { name: label }).pressSequentially(text);
    await choose('Género', 'Femenino');
    await page.getByRole('combobox', { name: 'Colonia' }).fill('cent');
    await page.getByRole('option', { name: /cent/i }).first().click();
    await pressButton(/Siguiente|Continuar/);
    await focused('Nombre completo');
    await page.getByRole('button', { name: 'Siguiente' }).click();
    await page.getByRole('checkbox', { name: /^Declaro/ }).press('Space');
    await page.getByRole('button', { name: 'Siguiente' }).click();
    await page.getByRole('button', { name: 'Registrar Socio' }).click();
    await focused('Ir al Punto de Venta');
    await press('Enter');
  }

  // Pays for what is in the cart. It waits for a focused input, since `type` names no field and
  // the digits would otherwise go wherever the focus is. One amount serves both sales, the
  // membership and the visit of $90.00.
  async function chargeInCash() {
    await press('Alt+c', 'Enter');
    await page.locator('input:focus').waitFor();
    await type('9000');
    await press('Enter', 'Enter');
  }

  return { ...gym, cashier, main, side, registerZoraida, chargeInCash };
}

// The arrivals build on each other, because the counts in `openings` add up: [1, 0] after the
// fingerprint at `main`, [1, 1] after the cashier opens `side`, and [2, 1] after the visit.
test('a new member walks in, an expired one is let in by hand, a forged post opens nothing, a visit opens once', async () => {
  const desk = await openFrontDesk();
  const { store, page, network, main, side, cashier, press, see, pressButton } = desk;
  // The second of margin keeps the first entry inside the query at the end, which leaves out
  // whatever the gym's prepared data logged earlier.
  const began = new Date(Date.now() - 1000).toISOString();
  const openings = () => [main.doorOpenings.length, side.doorOpenings.length];

  await desk.registerZoraida();
  await page.getByRole('button', { name: 'Agregar Membresía' }).first().click();
  const plans = page.getByRole('list', { name: 'Planes' });
  await plans.getByRole('button').first().click();
  await press('Enter');
  await plans.waitFor({ state: 'hidden' });
  await see('Inscripción agregada automáticamente al carrito');
  await desk.chargeInCash();
  await see('Datos registrados en 2/2 dispositivo(s).');
  const [zoraida] = (await desk.rows(`${PEOPLE} WHERE u.name = 'Zoraida'`)) as unknown as [Person];

  await pressButton('Continuar');
  await page.getByRole('button', { name: 'Capturar Huella' }).click();
  await expect.poll(() => network.reader.isWaiting).toBe(true);
  // Three touches of the same finger make up one capture. They start once the reader is waiting
  // for them.
  for (let touches = 0; touches < 3; touches++) network.reader.touch('zoraida');
  await page.getByRole('button', { name: 'Registrar en Dispositivo' }).click();
  await page.getByRole('dialog', { name: /Captura de Huella/ }).waitFor({ state: 'hidden' });

  // The door needs no internet.
  await expect.poll(desk.unsent).toEqual({ waiting: 0, refused: 0 });
  // Everything sold so far has been sent by now, so what waits when the connection returns comes
  // from the entries below.
  desk.goOffline();
  expect(await main.presentFinger(templateOf('zoraida'))).toBe(VERDICTS.fingerprint);
  await page.locator('[data-toasts]').getByText('Zoraida Núñez Peña', { exact: true }).waitFor();
  await expect.poll(openings).toEqual([1, 0]);

  // An employee may be a member too, so those are left out. The terminal needs a device number to
  // present.
  const expired = store.get<Person>(
    `${PEOPLE} WHERE m.membership_status = 'EXPIRED' AND m.device_employee_no IS NOT NULL
     AND u.id NOT IN (SELECT user_id FROM "EMPLOYEES")`,
  )!;
  // The validity ended in 2020, so the terminal itself refuses, and the turnstile opens through
  // the cashier's two presses. Using `side` shows that the command goes to the terminal where the
  // person stands.
  side.putPerson(expired.number, expired.name, '2020-01-01', '2020-02-01');
  expect(await side.present(expired.number)).toBe(VERDICTS.outOfValidity);
  const alert = page.getByRole('dialog', { name: 'Alerta de Acceso' });
  await alert.getByText('Membresía vencida').waitFor();
  await pressButton('Dar acceso');
  await pressButton('Abrir torniquete');
  await see(`Acceso concedido a ${expired.name}`);
  await alert.waitFor({ state: 'hidden' });
  await expect.poll(openings).toEqual([1, 1]);

  const processed = () =>
    page.evaluate(() => window.api!.accessControl.getEventServerStatus().then((answer) => answer.data));
  await network.postFrom('192.168.1.77', {
    ipAddress: main.address,
    AccessControllerEvent: { majorEventType: 5, subEventType: VERDICTS.fingerprint, employeeNoString: zoraida.number },
  });
  // The third event is the post from another address, after the fingerprint and the expired
  // member. Waiting for the count proves that it was handled before the visit begins.
  await expect.poll(processed).toMatchObject({ totalEventsProcessed: 3 });

  // A terminal takes one command at a time, so the visit's would come after a forged one.
  await press('Alt+v');
  await see('$90.00');
  await desk.chargeInCash();
  await pressButton('Continuar');
  await page.getByRole('button', { name: /^1 Entrada/ }).click();
  await see('Torniquete activado');
  // No polling is needed after the message above. An opening caused by the forged post would make
  // the first count 3.
  expect(openings()).toEqual([2, 1]);

  desk.goOnline();
  await expect.poll(desk.unsent).toEqual({ waiting: 0, refused: 0 });
  // The exact list also proves that the forged post left no entry. A visitor has no user, hence
  // the `coalesce`, and `operator` is null where the fingerprint alone opened.
  expect(
    store.all(
      `SELECT coalesce(user_id, visitor_name) AS who, access_type AS type, verified_by AS operator, notes
       FROM "GYM_ACCESS_LOGS" WHERE julianday(created_at) >= julianday(?) ORDER BY rowid`,
      began,
    ),
  ).toEqual([
    { who: zoraida.id, type: 'MEMBERSHIP', operator: null, notes: null },
    { who: expired.id, type: 'MEMBERSHIP', operator: cashier.id, notes: 'El lector no reconoció su huella' },
    { who: 'Visita pagada', type: 'DAY_PASS', operator: cashier.id, notes: null },
  ]);
});
