/** A membership from the counter to the terminals and back, under a cashier's rights. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { rolePermissions, roles } from '@main/powersync/tables/users.tables';
import { firstBranchId } from '../service/demo/demo-network';
import { VERDICTS } from '../service/devices/terminal/simulated-terminal';
import type { RunningService } from '../service/start';
import { signIn } from '../service/testing/rest-client';
import { openGym } from './gym';

/**
 * Used on both sides: store.get asks the backend, rows asks the desk's own copy.
 */
const ACCESS = `SELECT device_employee_no AS number, access_control_status AS status, access_control_reason_code AS reason
  FROM members WHERE id = ?`;
/** The reconciler sweeps 8 s after an enqueue. */
const AFTER_SWEEP = { timeout: 40_000 };

/** The demo's cashiers may not cancel a sale. */
const letCashiersCancel = ({ store }: RunningService) =>
  store.transaction(() => {
    // Two things are changed together: the grant in the role's JSON, and the role's link to the
    // permission that covers updates in the point of sale.
    const cashier = store.get<{ id: string; access: string }>(`SELECT id, access FROM roles WHERE key = 'cashier'`)!;
    const access = JSON.parse(cashier.access) as { grants: object };
    // Spread first, so the role keeps its other grants and gains or overwrites just this one.
    const grants = { ...access.grants, 'sales.day_sales.cancel_sale': 'on' };
    store.update(roles, cashier.id, { access: JSON.stringify({ ...access, grants }) });
    const pair = store.get<{ id: string }>(
      `SELECT id FROM permissions WHERE module = 'pos' AND access_level = 'update'`,
    )!;
    store.insert(rolePermissions, {
      role_id: cashier.id,
      permission_id: pair.id,
      module: 'pos',
      access_level: 'update',
    });
  });

test('a terminal that is off during a sale gets the member later, and cancelling the sale ends the access', async () => {
  const gym = await openGym({ as: 'caja', prepare: letCashiersCancel });
  const { service, store, page, press, type, see, goTo, focused, pressButton, rows, unsent } = gym;
  const manager = await signIn(service, 'gerencia@animo.example');
  // Chosen here so that the test can ask for the member on either side without looking it up.
  const id = randomUUID();
  await manager.call('POST /memberships', { id: randomUUID(), name: 'Mensual', price: 549, durationDays: 30 });
  const person = { newUserId: randomUUID(), firstName: 'Ximena', lastName: 'Núñez' };
  // The first ten characters of an ISO time are its day in UTC: 2024-03-01T18:00:00.000Z gives
  // 2024-03-01.
  await manager.call('POST /members', { id, ...person, joinDate: new Date().toISOString().slice(0, 10) });
  // The member has to reach the desk before the connection goes, or the search during the sale
  // would find nobody.
  await expect.poll(() => rows(ACCESS, id)).toHaveLength(1);
  const branchId = firstBranchId(store);
  const [entrance, sideDoor] = [await gym.addTerminal(branchId), await gym.addTerminal(branchId)];
  const verdicts = () => Promise.all([entrance.present('1001'), sideDoor.present('1001')]);
  // Runs inside the page, where the test's variables don't exist; that is why the enqueue further
  // down passes the id as an argument.
  const pending = () => page.evaluate(() => window.api!.accessControl.getResyncStatus());

  await goTo('#/day-sales');
  await pressButton('Abrir Corte de Caja');
  await see('Balance Inicial');
  await type('500');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);

  // This cuts the desk from the backend, not from the terminals, so the entrance can still be
  // written to during the sale. The side door is switched off separately.
  gym.goOffline();
  sideDoor.set({ on: false });
  await page.getByRole('button', { name: 'Agregar Membresía' }).first().click();
  await page.getByRole('list', { name: 'Planes' }).getByRole('button').first().click();
  await press('Enter');
  // The plan dialog has to be gone before the search for the member begins.
  await page.getByRole('list', { name: 'Planes' }).waitFor({ state: 'hidden' });
  await page.getByPlaceholder(/socio/i).fill('ximena');
  await page.getByRole('option').first().click();
  await see('Inscripción agregada automáticamente al carrito');
  await page.getByRole('button', { name: 'Efectivo' }).click();
  await pressButton('Completar Venta');
  // One of two: the entrance took the member, the side door didn't answer.
  await see('Datos registrados en 1/2 dispositivo(s).');
  await see('Hubo problemas al registrar en 1/2 dispositivo(s).');
  // The terminal that was on knows 1001 at once, although the backend can't be reached: the desk
  // writes to it directly.
  expect(await entrance.present('1001')).toBe(VERDICTS.fingerprint);
  await pressButton('Continuar');
  const capture = page.getByRole('dialog', { name: /huella/i });
  await capture.waitFor();
  await gym.read();
  await capture.press('Escape');

  gym.goOnline();
  // One terminal is enough for REGISTERED; the reason code records that another is still missing.
  // With a sweep 8 s after an enqueue, the 40 s limit leaves room for five such waits.
  await expect
    .poll(() => store.get(ACCESS, id), AFTER_SWEEP)
    .toEqual({ number: '1001', status: 'REGISTERED', reason: 'DEVICE_OFFLINE' });
  expect(await pending()).toMatchObject({ data: { pending: 1 } });

  sideDoor.set({ on: true });
  // Test mode has no periodic sweep.
  await page.evaluate((memberId) => window.api!.accessControl.enqueueResync([memberId]), id);
  await expect.poll(pending, AFTER_SWEEP).toMatchObject({ data: { pending: 0 } });
  expect(await verdicts()).toEqual([VERDICTS.fingerprint, VERDICTS.fingerprint]);
  const served = { number: '1001', status: 'REGISTERED', reason: null };
  // The reason is cleared only once the side door has the member too, and that change still has to
  // travel to the backend, hence the polling.
  await expect.poll(() => store.get(ACCESS, id)).toEqual(served);

  await goTo('#/day-sales');
  await pressButton(/^Acciones de la venta/);
  // The key press that follows needs an open menu, and a focused item shows that it is.
  await page.locator('[role=menuitem]:focus').waitFor();
  await page.getByRole('menuitem', { name: 'Anular' }).press('Enter');
  await focused('Motivo de la anulación');
  await type('Se arrepintió');
  await pressButton('Anular venta');
  await see('Venta anulada');
  // Cancelling leaves the person on the terminal and moves the end of validity into the past, so
  // the verdict is outOfValidity and not that of an unknown person. If the person is missing, the
  // value is undefined and the poll goes on.
  await expect.poll(() => sideDoor.state.persons['1001']?.Valid.endTime, AFTER_SWEEP).toMatch(/^2010/);
  expect(await verdicts()).toEqual([VERDICTS.outOfValidity, VERDICTS.outOfValidity]);

  // No refusals either: the rights given to the cashier in letCashiersCancel cover what the desk
  // sent.
  await expect.poll(unsent).toEqual({ waiting: 0, refused: 0 });
  // The status stays REGISTERED after the cancellation; what ended the access is the validity on
  // the terminals.
  expect(await rows(ACCESS, id)).toEqual([served]);
});
