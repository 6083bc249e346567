/*
 * Drives the orders table in a real browser, with a fake server for the batch invoice and a local
 * replica for the changes made by hand. Batch requests are read back with writesOf, and local
 * writes with the replica's own record of them, so the tests check what was sent or stored as well
 * as the texts on screen. Calls to replica.sync play the part of another desk, and come while a
 * dialog is open or between two closings.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectText, field } from '@/common/testing/screen-actions';
import { FINISHED, rowsOfWorkOrders } from '../testing/order-rows';
import { MaintenanceOrdersTable } from './orders-table';

const BATCH = 'POST /maintenance-orders/close-batch';
/**
 * The rows are addressed below as o1 and o2, in this order. The third is finished and reviewed, so
 * its checkbox is disabled and selecting all takes only two orders.
 */
const ORDERS = rowsOfWorkOrders(
  { problem_comment: 'No frena', costs: { cost: 500 } },
  { ...FINISHED, costs: { cost: 300, reported_amount: 350 } },
  { problem_comment: 'Pagada', ...FINISHED, reviewed_at: FINISHED.completed_at },
);

const show = () => renderScreen(<MaintenanceOrdersTable onOpenOrder={() => {}} />, { rows: ORDERS });

/**
 * Moves through the open menu as a keyboard user would. The loop has no limit of its own: an entry
 * that never takes the focus ends only with the test's timeout, so the label must match an entry
 * that the arrow keys can reach.
 */
async function chooseByKeys(label: string) {
  const item = page.getByRole('menuitem', { name: label });
  await expect.element(item).toBeVisible();
  while (!(item.element() === document.activeElement)) await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Enter}');
}

test('one invoice for an open and a finished order is sent again under its id after a lost answer', async () => {
  // Kept in a variable because the test replaces the answer between the two attempts; the cast
  // widens the type so that a different function can be assigned.
  const answers = { [BATCH]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await show();
  await page.getByRole('checkbox', { name: /^Seleccionar las órdenes/ }).click();
  await expect.element(page.getByRole('checkbox', { name: 'Esta orden ya está cerrada' })).toBeDisabled();
  await button('Una factura para 2 órdenes').click();
  const total = page.getByLabelText('Total de la factura');
  // 500 agreed for the open order plus 350 reported for the finished one. The reported 350 counts
  // instead of the agreed 300, which would have given 800.
  await expect.element(total).toHaveValue('850.00');
  await expectText(/^Acordado y reportado por el técnico: \$850\.00/);
  await total.fill('900');
  await button('Cerrar y confirmar 2 órdenes').click();
  await expectText(/puede que el pago sí se haya registrado/);
  answers[BATCH] = () => refusal(409, 'Esta factura ya estaba registrada.', { code: 'FACTURA_YA_REGISTRADA' });
  await button('Cerrar y confirmar 2 órdenes').click();
  await expectText('Esta factura ya estaba registrada.');
  await expect.element(total).not.toBeInTheDocument();
  const [first, second] = writesOf(requests).map(({ body }) => body);
  expect(first).toEqual({ orderIds: ['o1', 'o2'], amount: 900, payment: 'PENDING', expenseId: expect.any(String) });
  // Equality covers expenseId too: a fresh id for the second attempt would fail here, and the
  // server could not recognise the invoice as one it already has.
  expect(second).toEqual(first);
});

test('no invoice pays for finished work that another desk has sent back', async () => {
  // The server would accept the batch, so the empty list of writes at the end is what proves that
  // nothing was sent.
  const requests = installFakeServer({ [BATCH]: () => ({ cerradas: [], confirmadas: [] }) });
  const { replica } = await show();
  await page.getByRole('checkbox', { name: /^Seleccionar las órdenes/ }).click();
  await button('Una factura para 2 órdenes').click();
  await expect.element(page.getByLabelText('Total de la factura')).toHaveValue('850.00');
  await replica.sync({ maintenanceOrders: [{ id: 'o2', status: 'IN_PROGRESS', completed_by: null }] });
  await expectText('«Caminadora 1» se reabrió: elige de nuevo las órdenes.');
  await expect.element(button('Cerrar y confirmar 2 órdenes')).toBeDisabled();
  expect(writesOf(requests)).toEqual([]);
});

test('an order closed by hand with its cost leaves one expense, in one transaction; a closed one leaves none', async () => {
  const { replica } = await show();
  const openMenu = () => button('Más acciones de la orden').click();
  await openMenu();
  await chooseByKeys('Completar');
  await expect.element(page.getByLabelText('Costo (opcional)')).toHaveValue('500.00');
  await field('¿Qué se hizo?').fill('Se ajustó');
  await button('Completar').click();
  await expectText('Mantenimiento registrado y gasto asentado');
  const writes = await replica.writes();
  // The cost is the agreed one, so that it isn't written.
  expect(writes.map(({ table, op }) => `${op} ${table}`)).toEqual(['PUT EXPENSES', 'PATCH maintenance_orders']);
  // A single transaction for both writes means that the expense can't be stored without the closed
  // order, nor the order without its expense.
  expect(new Set(writes.map(({ transaction }) => transaction)).size).toBe(1);
  expect(writes[0]!.data).toMatchObject({ amount: 500, concept: 'Mantenimiento · Caminadora 1', branch_id: 'b1' });
  expect(writes[1]!.data).toMatchObject({ status: 'COMPLETED', expense_id: writes[0]!.id });

  // Sent back, with its expense.
  const reopen = () => replica.sync({ maintenanceOrders: [{ id: 'o1', status: 'REQUESTED' }] });
  await reopen();
  await openMenu();
  await chooseByKeys('Completar');
  await button('Completar').click();
  await expectText('Esta orden ya tiene un gasto registrado. Complétala sin costo.');
  // Reopening changed only the status, so the order still has its expense_id while the form offers
  // 500 again. Emptying the cost is what lets it close a second time.
  await page.getByLabelText('Costo (opcional)').fill('');
  await button('Completar').click();
  const stored = () =>
    replica.select(
      `SELECT o.status, c.cost FROM maintenance_orders o JOIN maintenance_order_costs c ON c.id = o.id WHERE o.id = 'o1'`,
    );
  // The agreed 500 outlives a closing without cost. Polling is needed because the click returns
  // before the write is done.
  await expect.poll(stored).toEqual([{ status: 'COMPLETED', cost: 500 }]);

  await reopen();
  await openMenu();
  await chooseByKeys('Completar');
  // Arrives once the dialog is open, so the dialog has to follow the order as it changes and not
  // the copy it was opened with.
  await replica.sync({ maintenanceOrders: [{ id: 'o1', status: 'CANCELLED' }] });
  await expectText('Esta orden ya está cerrada.');
  await expect.element(button('Completar')).toBeDisabled();
});
