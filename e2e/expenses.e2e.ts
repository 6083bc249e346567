/*
 * Follows the cash of one drawer from $1,000.00 down to $29.40 through the real window, then
 * compares the stored session and three report pages with the same movements. The service is first
 * filled through its own requests, and everything after that is pressed and typed as the manager
 * would. Each step starts from the balance that the last one left, so their order can't change.
 * The payment of the due expense loses its first answer on purpose and is sent again, which must
 * not take the money twice.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { cashPayment, drawerBody, saleBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym } from './gym';

/**
 * Chosen here because both the preparation and the final queries need it.
 */
const drawerId = randomUUID();

/** The manager's open drawer holds $1,000, two cash sales included, and the only expense is $700 that are due today. */
const openGymWithDueExpense = () =>
  openGym({
    as: 'gerencia',
    async prepare(service) {
      const manager = await signInAs(service, 'manager');
      // The due date follows the gym's time zone, which may be on another day than the machine
      // that runs the test.
      const today = todayInZone(service.store.get<{ timezone: string }>('SELECT timezone FROM "GYMS"')!.timezone);
      // The drawer opens with $300, and the two sales add 549.90 + 150.10 = 700, which makes the
      // $1,000.
      await manager.call('POST /cash-register-sessions/open', { ...drawerBody(manager, 300), id: drawerId });
      for (const total of [549.9, 150.1])
        await manager.call('POST /sales', saleBody(total, [cashPayment(total, drawerId)], { sessionId: drawerId }));
      await manager.call('POST /expenses', {
        id: randomUUID(),
        branchId: manager.branchId,
        concept: 'Fumigación',
        amount: 700,
        category: 'SERVICES',
        date: today,
        dueDate: today,
      });
    },
  });

test('petty cash and an expense whose first answer is lost each leave the drawer once, and every report agrees', async () => {
  const { store, page, goTo, press, pressButton, see, type, focused, unsent } = await openGymWithDueExpense();
  // Reads the figure anew at each call, so that `expect.poll` can wait for it to change.
  const expectedCash = () => page.getByRole('group', { name: 'Efectivo esperado' }).textContent();
  await goTo('#/day-sales');
  await pressButton('Mostrar');

  await pressButton('Egreso');
  await see('Efectivo disponible: $1,000.00');
  await page.getByRole('combobox', { name: 'Categoría' }).click();
  await page.getByRole('option', { name: 'Insumos' }).click();
  await page.getByLabel('Monto').fill('120.50');
  await press('Tab');
  await type('Garrafones');
  await press('Enter');
  await focused('Cerrar');
  await press('Enter');
  await focused('Egreso');
  // 1,000.00 - 120.50 = 879.50.
  await expect.poll(expectedCash).toContain('$879.50');

  // Not the backend's `dropAnswer`: the browser repeats by itself a request whose kept-alive connection broke.
  await page.route('**/mark-paid', (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await pressButton('Registrar salida');
  const dialog = page.getByRole('dialog', { name: 'Registrar la salida' });
  await dialog.getByRole('radio', { name: 'Efectivo de la caja' }).click();
  // The dialog announces the balance before paying: 879.50 - 700 = 179.50.
  await see('quedan $179.50');
  // This request does reach the backend, because the route fetches the answer before it aborts.
  // The window sees a failure and can't know whether the expense was paid.
  await dialog.getByRole('button', { name: 'Registrar salida' }).click();
  await see('puede que la salida sí se haya registrado');
  // The payment arrives by sync, and what is left in the drawer would not pay the expense again.
  await see('En el cajón hay $179.50');
  // The route was good for one request, so this one gets its answer. The balance has to stay at
  // $179.50, although that is less than the $700 being paid.
  await dialog.getByRole('button', { name: 'Registrar salida' }).click();
  await see('Gasto cerrado y descontado del cajón');

  await expect.poll(expectedCash).toContain('$179.50');
  expect(await page.getByText('Gastos programados por pagar').count()).toBe(0);
  // A second payment would show as another CASH_OUT row. The LEFT JOIN keeps even a withdrawal
  // that no expense points to, so it would appear here with nulls.
  expect(
    store.all(
      `SELECT e.concept, e.status, t.amount FROM cash_register_transactions t
       LEFT JOIN "EXPENSES" e ON e.transaction_id = t.id
       WHERE t.session_id = ? AND t.transaction_type = 'CASH_OUT' ORDER BY t.amount`,
      drawerId,
    ),
  ).toEqual([
    { concept: 'Garrafones', status: 'APPROVED', amount: 120.5 },
    { concept: 'Fumigación', status: 'PAID', amount: 700 },
  ]);

  await page.getByRole('row', { name: '$150.10' }).getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Anular' }).click();
  await focused('Motivo de la anulación');
  await type('Se arrepintió');
  await pressButton('Anular venta');
  // Cancelling the sale gives its cash back: 179.50 - 150.10 = 29.40.
  await expect.poll(expectedCash).toContain('$29.40');

  await pressButton('Cerrar Corte');
  await page.getByLabel('¿Cuánto efectivo hay en el cajón?').fill('29.40');
  await press('Enter');
  await see('La caja cuadra');
  await pressButton('Cerrar corte');
  await pressButton('Listo');
  await expect.poll(unsent).toEqual({ waiting: 0, refused: 0 });
  // The session keeps the cancelled sale in `total_sales` and counts it again in `total_returns`.
  // With the opening $300 that gives 300 + 700 - 150.10 - 820.50 = 29.40, the amount counted,
  // hence no discrepancy.
  expect(store.find(cashRegisterSessions, drawerId)).toMatchObject({
    total_sales: 700,
    total_returns: 150.1,
    total_cash_out: 820.5,
    discrepancy: 0,
  });

  // The cut history keeps the cancelled sale as income and as a return; the other two leave it out.
  const reports = {
    '#/cash-cut': { 'Ingreso Bruto Total': '$700.00', 'Egresos Totales': '$970.60', 'Balance Neto': '-$270.60' },
    '#/statistics': { 'Ingresos Brutos': '$549.90', Egresos: '$820.50', 'Utilidad Neta': '-$270.60' },
    '#/dashboard': { 'Ingresos del Mes': '$550', 'Gastos registrados del Mes': '$821', 'Utilidad del Mes': '-$271' },
  };
  // All three pages arrive at the same result: 700 - 970.60 in the cut history, where the 970.60
  // are 820.50 plus the return of 150.10, and 549.90 - 820.50 in the statistics. The dashboard
  // shows the latter in whole pesos.
  for (const [route, figures] of Object.entries(reports)) {
    await goTo(route);
    for (const [name, amount] of Object.entries(figures))
      await page.getByRole('group', { name, exact: true }).first().getByText(amount, { exact: true }).waitFor();
  }
});
