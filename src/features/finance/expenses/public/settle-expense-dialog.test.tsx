/*
 * Runs the settle dialog against a local replica of the tables and a scripted server. Each test
 * seeds rows through show, changes them with replica.sync as another computer would, and then
 * checks the text, the main button or the requests that were sent. The tests cover the drawer's
 * verdict, changes that arrive while the dialog is open, the payment reference and the warnings
 * about a purchase order. Because the expense is read from the replica, a sync reaches the open
 * dialog without a new render call.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { retryRead } from '@/common/testing/screen-actions';
import type { TestRow } from '@/common/testing/test-rows';
import { expensesLocalService } from '../records/expenses-local-service';
import { button, cashOutRows, drawerRows, expenseRow, serverAnswering } from '../testing/expense-fixtures';
import { SettleExpenseDialog } from './settle-expense-dialog';
import { useExpenseDetailQuery } from './use-expenses';

/**
 * Reads the expense as a live query. Until the row has loaded data is null, which keeps the dialog
 * closed, and closing it from inside passes null as well.
 */
function Screen() {
  const [isOpen, setOpen] = useState(true);
  const { data = null } = useExpenseDetailQuery('Renta');
  return <SettleExpenseDialog expense={isOpen ? data : null} onOpenChange={setOpen} />;
}

/**
 * Seeds a single approved expense, Renta, whose fields a test may override, status included. Rows
 * given in the options replace the default drawer rows, so a test that passes its own rows has no
 * open drawer unless it adds one.
 */
const show = (expense: TestRow<'expenses'>, { rows = drawerRows(), ...options }: ScreenOptions = {}) =>
  renderScreen(<Screen />, {
    ...options,
    rows: { ...rows, expenses: [expenseRow('Renta', { status: 'APPROVED', ...expense })] },
  });

const dialog = page.getByRole('dialog', { name: 'Registrar la salida' });
/**
 * Matches the start of the name only, so Efectivo finds the option titled Efectivo de la caja.
 */
const method = (name: string) => page.getByRole('radio', { name: new RegExp(`^${name}`) });
/**
 * The field's label changes with the method, so the locator accepts the wording for a transfer and
 * for a card.
 */
const reference = page.getByRole('textbox', { name: /Clave de rastreo o|Autorización/ });
const confirm = button('Registrar salida');

// The drawer starts with 500. Even with CASH stored on the expense, the button waits for an
// explicit choice.
test('cash is not chosen in advance, and its verdict follows the drawer down to the cent', async () => {
  const requests = serverAnswering();
  const { replica } = await show({ amount: 400, payment_method: 'CASH' });
  await expect.element(confirm).toBeDisabled();
  await method('Efectivo').click();
  // 500 less 100 leaves 400, exactly the expense: equality is enough, and 0 remains.
  await replica.sync(cashOutRows(100));
  await expect.element(dialog).toHaveTextContent('En el cajón $400.00 · quedan $0.00');
  await expect.element(confirm).toBeEnabled();

  // One more cent goes out, so 399.99 no longer covers 400. The choice of cash stays, but the
  // button is disabled.
  await replica.sync(cashOutRows(0.01));
  await expect
    .element(dialog.getByRole('alert'))
    .toHaveTextContent('En el cajón hay $399.99: no alcanza para $400.00. Elige otra forma de pago.');
  await expect.element(confirm).toBeDisabled();

  // With an opening balance of 600 and 100.01 already out, 499.99 is left. The button works again
  // without choosing cash a second time.
  await replica.sync(drawerRows({ opening_balance: 600 }));
  await confirm.click();
  await expect.element(page.getByText('Gasto cerrado y descontado del cajón')).toBeVisible();
  expect(requests).toMatchObject([
    {
      path: '/Renta/mark-paid',
      key: 'expense-settle:Renta',
      body: { paymentMethod: 'CASH', sessionId: 's', paymentReference: null },
    },
  ]);
});

// The two amounts sit on either side of the limit: a drawer of 500 covers 500 and not 501. The
// verdict must come through in words alone.
test.each([
  [500, 'Alcanza el efectivo del cajón.'],
  [501, 'No alcanza el efectivo del cajón para este pago.'],
])('without the figures, an expense of %d shows no amount at all', async (amount, text) => {
  // Empty grants hide the figures, and the other user id makes the drawer a colleague's, so both
  // notices are checked while no dollar sign may appear.
  await show({ amount }, { grants: {}, rows: drawerRows({ user_id: 'u2' }) });
  await method('Efectivo').click();
  await expect.element(dialog).toHaveTextContent(text);
  await expect.element(dialog).toHaveTextContent('del turno de otra persona');
  await expect.element(dialog).not.toHaveTextContent('$');
});

// Both cases disable the cash option itself, not just the main button, and tell the reason in the
// dialog.
test.each([
  ['a paused drawer', {}, drawerRows({ status: 'PAUSED' }), 'Abre tu turno de caja'],
  ['an expense of another branch', { branch_id: 'b2' }, drawerRows(), 'es de otra sucursal'],
])('%s rules out cash', async (_case, expense, rows, why) => {
  await show(expense, { rows });
  await expect.element(dialog).toHaveTextContent(why);
  await expect.element(method('Efectivo')).toBeDisabled();
});

// The button is first enabled and then blocked by the sync, which proves that the dialog judges
// the current row and not the one it was opened with. No payment was sent from here, so PAID
// cannot be taken for one's own attempt.
test.each([
  [{ status: 'PAID', paid_at: '2026-03-09T18:00:00Z' }, 'Este gasto ya se había pagado.'],
  [{ status: 'CANCELLED' }, 'ya no se paga'],
  [{ status: 'PENDING' }, 'está pendiente de aprobación'],
] as const)('an expense that becomes %o at another computer cannot be paid here', async (change, why) => {
  const { replica } = await show({});
  await method('Efectivo').click();
  await expect.element(confirm).toBeEnabled();
  await replica.sync({ expenses: [{ id: 'Renta', ...change }] });
  await expect.element(dialog).toHaveTextContent(why);
  await expect.element(confirm).toBeDisabled();
});

test('an amount whose correction still waits for its upload is not paid: the server has the old one', async () => {
  const requests = serverAnswering();
  await show({ amount: 400 });
  // Changes the local row and leaves the upload waiting. The dialog already counts with 300, so
  // 500 leaves 200, but no request may go out while the server still holds 400.
  await expensesLocalService.update('Renta', { amount: 300 });
  await method('Efectivo').click();
  await expect.element(dialog).toHaveTextContent('quedan $200.00');
  await confirm.click();
  await expect.element(dialog).toHaveTextContent('todavía no llega al servidor');
  expect(requests).toEqual([]);
});

test('whoever pays an amount that was corrected elsewhere, before the sync has brought it, learns what went out', async () => {
  serverAnswering();
  await show({ amount: 400 });
  // Replaces the scripted server's answer with an amount of 450.50, while the replica still shows
  // 400. The difference can only be learned from the response.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ id: 'Renta', amount: 450.5 }));
  await method('Efectivo').click();
  await confirm.click();
  await expect.element(page.getByText('Se registraron $450.50, no $400.00').first()).toBeVisible();
});

test('an amount that is corrected once the payment was being entered is not recorded before it was read', async () => {
  const requests = serverAnswering();
  const { replica } = await show({ amount: 400, payment_method: 'TRANSFER' });
  // Nothing has been touched yet, so the new amount simply appears and the preselected transfer
  // stays.
  await replica.sync({ expenses: [{ id: 'Renta', amount: 450 }] });
  await expect.element(dialog).toHaveTextContent('$450.00');
  await expect.element(confirm).toBeEnabled();
  await reference.fill('BNET01');
  // Now the form is in use, so the same kind of change clears the method and asks for it again.
  await replica.sync({ expenses: [{ id: 'Renta', amount: 500 }] });
  await expect.element(page.getByText('El importe del gasto cambió').first()).toBeVisible();
  await expect.element(confirm).toBeDisabled();
  // Enter must not get past the disabled button, which is why the list of requests is still empty
  // here.
  await userEvent.keyboard('{Enter}');
  expect(requests).toEqual([]);
  // Choosing the same method again keeps the reference that was typed, and BNET01 reaches the
  // server without being entered twice.
  await method('Transferencia').click();
  await confirm.click();
  await expect.element(page.getByText('Gasto cerrado').first()).toBeVisible();
  expect(requests).toMatchObject([{ body: { paymentMethod: 'TRANSFER', paymentReference: 'BNET01' } }]);
});

test('a drawer that cannot be read pays nothing until it is read again', async () => {
  serverAnswering();
  // Makes the payments table fail to read, so the drawer's cash cannot be worked out.
  const { replica } = await show({}, { unreadable: ['salePayments'] });
  await method('Efectivo').click();
  await expect.element(dialog).toHaveTextContent('No se pudo leer el turno');
  await expect.element(confirm).toBeDisabled();
  // Repairing the table is not enough by itself; the read has to be tried again. The chosen method
  // survives the failure, so the button becomes enabled without another click.
  replica.repair();
  retryRead();
  await expect.element(confirm).toBeEnabled();
});

test('a reference belongs to its method, and the arrow keys in its field choose no other', async () => {
  const requests = serverAnswering('key reused');
  await show({ payment_method: 'TRANSFER', payment_reference: 'R-1' });
  await method('Tarjeta').click();
  // R-1 was stored for a transfer, so it is not offered as a card's authorisation. Going back to
  // the transfer restores it.
  await expect.element(reference).toHaveValue('');
  await method('Transferencia').click();
  await reference.click();
  // The field sits among the radio options, where an arrow key could move the selection. The 7
  // turns R-1 into R-17, and Enter then submits with the transfer still chosen.
  await userEvent.keyboard('{End}7{ArrowRight}{ArrowDown}{Enter}');
  await expect.element(page.getByText('Este gasto ya se había pagado.')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
  // The exact comparison also shows that a transfer carries no session.
  expect(requests[0]!.body).toEqual({ paymentMethod: 'TRANSFER', paymentReference: 'R-17', date: expect.any(String) });
});

test("the order's reference is shown and never sent", async () => {
  const requests = serverAnswering();
  await show(
    { purchase_order_id: 'o', payment_method: 'CHECK', payment_reference: '0091' },
    { rows: { purchaseOrders: [{ id: 'o', folio: 42 }] } },
  );
  await expect
    .element(dialog)
    .toHaveTextContent(/Pago del pedido P-0042.*Número de cheque que registró el pedido: 0091/);
  await confirm.click();
  // Compares the names of the keys, so the test would fail even if the reference were sent as
  // null.
  await expect.poll(() => requests.map(({ body }) => Object.keys(body))).toEqual([['paymentMethod', 'date']]);
});

test('a payment of an order tells what has become of the order since it was registered, without any costs', async () => {
  // Takes hours of two digits, since the number goes into the timestamp without padding.
  const at = (hour: number) => `2026-03-09T${hour}:00:00.000Z`;
  const { replica } = await show(
    { purchase_order_id: 'o', created_at: at(12) },
    {
      grants: {},
      rows: {
        purchaseOrders: [{ id: 'o', folio: 42, status: 'REQUESTED', declined_at: at(13) }],
        purchaseOrderLines: [
          { id: 'l', order_id: 'o', qty_requested: 10 },
          { id: 'all', order_id: 'o', qty_requested: 3, qty_received: 3 },
        ],
        purchaseOrderEvents: [{ id: 'e', order_id: 'o', kind: 'PAYMENT', data_public: '{"expenseId":"Renta"}' }],
      },
    },
  );
  // Anchored to the opening words of the warning, so other texts about the order in the dialog do
  // not match.
  const warning = dialog.getByText(/^Desde que se registró este pago/);
  await expect.element(dialog).toHaveTextContent('El proveedor dijo que no puede surtirlo');

  // Clearing the refusal leaves the adjustment as the latest news: 10 requested less 6 confirmed
  // makes 4 fewer. The line that came complete, 3 of 3, adds nothing.
  await replica.sync({
    purchaseOrders: [{ id: 'o', declined_at: null, adjusted_at: at(14) }],
    purchaseOrderLines: [{ id: 'l', qty_confirmed: 6 }],
  });
  await expect.element(warning).toHaveTextContent('el pedido quedó con 4 piezas menos.');
  // A colleague receives it while this is open.
  await replica.sync({
    purchaseOrders: [{ id: 'o', status: 'RECEIVED' }],
    purchaseOrderEvents: [{ order_id: 'o', kind: 'RECEIVED', created_at: at(16) }],
    purchaseOrderLines: [{ id: 'l', qty_received: 5 }],
  });
  // 10 requested less 5 received. The count starts from what was requested, because the payment
  // was registered before the adjustment.
  await expect.element(warning).toHaveTextContent('5 piezas menos.');
  await method('Transferencia').click();
  await expect.element(confirm).toBeEnabled();

  // Registered at 15, the payment comes after the adjustment at 14 and before the receipt at 16.
  // It is therefore measured against the 6 confirmed, and 5 received makes 1 fewer.
  await replica.sync({ expenses: [{ id: 'Renta', created_at: at(15) }] });
  await expect.element(warning).toHaveTextContent('1 pieza menos.');
  // A payment of the shipping does not depend on the number of pieces, so the warning goes away.
  await replica.sync({ purchaseOrderEvents: [{ id: 'e', data_public: '{"expenseId":"Renta","part":"SHIPPING"}' }] });
  await expect.element(warning).not.toBeInTheDocument();
  // The event now names another expense, so its SHIPPING mark says nothing about this one and the
  // warning returns.
  await replica.sync({ purchaseOrderEvents: [{ id: 'e', data_public: '{"expenseId":"other","part":"SHIPPING"}' }] });
  await expect.element(warning).toBeVisible();
  // Registered with the receipt.
  await replica.sync({ expenses: [{ id: 'Renta', created_at: '2026-03-09 16:00:00Z' }] });
  // The payment's time equals that of the receipt, though written with a space instead of the T.
  // Equal times count as nothing having changed since.
  await expect.element(warning).not.toBeInTheDocument();
});

test('whoever sees the costs of an order is told how much too much its payment would be', async () => {
  const { replica } = await show(
    { purchase_order_id: 'o', amount: 220 },
    {
      rows: {
        purchaseOrders: [{ id: 'o', folio: 42, status: 'REQUESTED' }],
        purchaseOrderCosts: [{ id: 'o', shipping_cost: 120 }],
        purchaseOrderLines: [{ id: 'l', order_id: 'o', qty_requested: 10 }],
        purchaseOrderLineCosts: [{ id: 'l', unit_cost: 10 }],
        purchaseOrderPayments: [{ id: 'Renta', purchase_order_id: 'o', amount: 220, status: 'APPROVED' }],
      },
    },
  );
  // 10 pieces at 10 plus 120 for shipping make 220, exactly the payment, so there is nothing to
  // warn about.
  await expect.element(dialog).toHaveTextContent('Pago del pedido P-0042');
  await expect.element(dialog).not.toHaveTextContent('de más');
  // Everything came, without shipping and at another price.
  await replica.sync({
    purchaseOrders: [{ id: 'o', status: 'RECEIVED' }],
    purchaseOrderCosts: [{ id: 'o', shipping_cost_confirmed: 0 }],
    purchaseOrderLines: [{ id: 'l', qty_received: 10 }],
    purchaseOrderLineCosts: [{ id: 'l', unit_cost_received: 9.5 }],
  });
  // 10 pieces at 9.50 without shipping come to 95, and 220 less 95 is 125.
  await expect.element(dialog).toHaveTextContent('quedaría pagado de más por $125.00');
});
