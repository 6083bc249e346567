/*
 * Runs the receive dialog against a fake server and checks both what it shows and the exact bodies
 * it sends. `Screen` reads the order through its hook as a page would, so rows synced during a
 * test reach the open dialog. `show` lays out an order, a drawer and two products, which a test
 * can override. `installFakeServer` returns the log of requests and takes its answers from a map,
 * keyed by method and path, that a test may change between two presses.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { usePedido } from '../records/use-orders';
import { drawerWith, orderRows, type OrderRowsOptions } from '../testing/order-rows';
import { RecibirPedidoDialog } from './receive-order-dialog';

const RECEIVE = 'POST /purchase-orders/o/receive';

/**
 * Closing hands the dialog a null order, which unmounts it; that is how a test can tell a finished
 * receipt by the dialog's absence.
 */
function Screen() {
  const [isOpen, setOpen] = useState(true);
  const { pedido } = usePedido('o', 'show');
  return <RecibirPedidoDialog pedido={isOpen ? pedido : null} onOpenChange={setOpen} />;
}

/**
 * The name serves as the id too, and as that of the order line in the requests. Yogur alone has
 * `consumption_days`, and its expiry date is the one a test fills in. Every catalogue cost is 100,
 * the figure a changed cost is compared with.
 */
const products = (...names: string[]) => ({
  products: names.map((id) => ({ id, name: id, consumption_days: id === 'Yogur' ? 3 : null })),
  productCosts: names.map((id) => ({ id, cost: 100 })),
});

/**
 * The order of the spreads matters: a table given by the test replaces the default one whole.
 * `products('Agua', 'Yogur')` therefore takes the place of Agua and Té instead of adding to them.
 */
const show = (order: OrderRowsOptions = {}, { rows, ...options }: ScreenOptions = {}) =>
  renderScreen(<Screen />, {
    ...options,
    rows: { ...orderRows(order), ...drawerWith(5000), ...products('Agua', 'Té'), ...rows },
  });

const dialog = page.getByRole('dialog');

test('an order that arrived as confirmed is received with one press and without any cost', async () => {
  const requests = installFakeServer({ [RECEIVE]: () => ({}) });
  await show();
  await expect.element(dialog).toHaveTextContent('Aqua confirmó 1 producto, 10 piezas.');
  // 10 pieces at $100.00 make $1,000.00, and with $50.00 of shipping $1,050.00 is owed.
  await expect
    .element(dialog)
    .toHaveTextContent('Llegan 10 piezas por $1,000.00 + envío $50.00 · falta pagar $1,050.00');
  await button('Recibir').click();
  await expectText('Entraron 10 piezas al inventario.');
  await expect.element(dialog).not.toBeInTheDocument();
  // What arrived as confirmed is sent as a quantity only: neither cost nor shipping is in the
  // body, so the client claims no change to them.
  expect(writesOf(requests).map(({ body }) => body)).toEqual([{ lines: [{ lineId: 'Agua', qtyReceived: 10 }] }]);
});

test('differences paid from the drawer go as one request, repeated unchanged after a lost answer', async () => {
  // Kept in a variable so that the second press can get another answer than the first. The cast
  // widens the type to allow that assignment.
  const answers = { [RECEIVE]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  const lines = [
    { name: 'Agua', quantity: 10, cost: 100 },
    { name: 'Yogur', quantity: 6, cost: 20 },
  ];
  const { replica } = await show({ lines }, { rows: products('Agua', 'Yogur') });
  await button('Hubo diferencias Faltó algo o llegó dañado').click();
  await expectText('Todo coincide con lo confirmado.');
  // Text that is no number blocks receiving and names the product, instead of counting as zero.
  await field('Llegó de Agua').fill('ocho');
  await expectText('Corrige el dato de «Agua».');
  await expect.element(button('Recibir')).toBeDisabled();
  await field('Llegó de Agua').fill('8');
  await field('Costo de Agua').fill('110');
  // 10 + 6 pieces were confirmed and 8 + 6 are entered, so 2 of 16 are missing; only Agua differs.
  await expectText('Faltan 2 de 16 piezas · 1 producto distinto.');
  await field('Caducidad de Yogur').fill('2020-01-01');
  await expectText('Esa caducidad ya pasó.');
  await field('Caducidad de Yogur').fill('2099-01-31');
  await page.getByRole('checkbox', { name: 'Actualizar el costo del catálogo' }).click();
  await expectText('Agua: $100.00 → $110.00, como lo cobró el proveedor');
  await field('Envío que cobró').fill('0');
  await page.getByLabelText('Factura o remisión').fill(' F-9 ');

  await button('Recibir y pagar').click();
  // 8 × $110.00 + 6 × $20.00 = $1,000.00. The shipping was set to 0, so the header leaves it out
  // and the amount is proposed as 1000.00.
  await expect.element(dialog).toHaveTextContent('Llegó por $1,000.00; pagado $0.00.');
  await expect.element(field('Importe')).toHaveValue('1000.00');
  await expect.element(field('Importe')).toHaveFocus();
  await page.getByRole('radio', { name: /^Efectivo/ }).click();
  await button('Recibir y pagar').click();
  // Without an answer nobody knows whether the order was received, so the dialog stays open and
  // says so.
  await expectText('puede que el pedido sí se haya recibido');

  // It was: the order and its payment arrive by sync before the second press.
  await replica.sync({
    purchaseOrders: [{ id: 'o', status: 'RECEIVED' }],
    purchaseOrderPayments: [
      { id: 'e', purchase_order_id: 'o', amount: 1000, status: 'PAID', created_at: '2026-03-09' },
    ],
  });
  // The synced payment shows in the header but must not change what the second press sends: worked
  // out again, the amount owed would now be zero.
  await expect.element(dialog).toHaveTextContent('pagado $1,000.00.');
  answers[RECEIVE] = () => ({});
  await button('Recibir y pagar').click();
  await expectText('Entraron 14 piezas al inventario y quedó registrado el pago.');

  const [first, second] = writesOf(requests);
  // Equality covers the `expenseId` as well. A new id on the repeat would make it a second payment
  // instead of the same one.
  expect(second).toEqual(first);
  // Only differences are sent: Yogur has no cost because it kept its own, while shipping of 0 is
  // present because it differs from the order's 50. The invoice number has lost its outer blanks.
  expect(first!.body).toEqual({
    lines: [
      { lineId: 'Agua', qtyReceived: 8, unitCostReceived: 110 },
      { lineId: 'Yogur', qtyReceived: 6, expiryDate: '2099-01-31' },
    ],
    updateCatalogCost: true,
    invoiceNumber: 'F-9',
    shippingCost: 0,
    payment: { expenseId: expect.any(String), method: 'CASH', amount: 1000, sessionId: 's' },
  });
});

test('more than was confirmed is received only after a question, paid or not', async () => {
  const requests = installFakeServer({ [RECEIVE]: () => ({}) });
  await show();
  await button('Hubo diferencias Faltó algo o llegó dañado').click();
  await field('Llegó de Agua').fill('100');
  const question = page.getByRole('alertdialog');
  // The question comes on the way to the payment step too, before any amount is proposed.
  // "Corregir" keeps the 100 that was typed, so the next press asks again.
  await button('Recibir y pagar').click();
  await expect.element(question).toHaveTextContent('Agua: escribiste 100, confirmó 10');
  await button('Corregir').click();
  await button('Recibir').click();
  await button('Corregir').click();
  expect(requests).toEqual([]);

  // Still above the 10 confirmed, so it asks once more; after the yes, 12 is sent as typed and not
  // cut down to 10.
  await field('Llegó de Agua').fill('12');
  await button('Recibir').click();
  await button('Sí, llegó más').click();
  await expectText('Entraron 12 piezas al inventario.');
  expect(writesOf(requests).map(({ body }) => body)).toEqual([{ lines: [{ lineId: 'Agua', qtyReceived: 12 }] }]);
});

test('what arrived differently is found by its codes, those of the order and those it has now', async () => {
  const lines = [
    { name: 'Agua', quantity: 10, cost: 100 },
    { name: 'Té', quantity: 4, cost: 5 },
  ];
  const { replica } = await show({ lines });
  // Agua gets its codes on the order line and Té in the catalogue, so each product can be found
  // through one source only.
  await replica.sync({
    purchaseOrderLines: [{ id: 'Agua', product_sku: 'BEB-1', product_barcode: '7501234567890' }],
    products: [{ id: 'Té', sku: 'TE-9', barcode: '7509876543210' }],
  });
  await button('Hubo diferencias Faltó algo o llegó dañado').click();
  // The codes with letters are typed in lower case although stored in capitals. Checking that the
  // other line is gone proves that the list was really filtered.
  for (const [code, found, other] of [
    ['7501234567890', 'Agua', 'Té'],
    ['beb-1', 'Agua', 'Té'],
    ['7509876543210', 'Té', 'Agua'],
    ['te-9', 'Té', 'Agua'],
  ] as const) {
    await field('Busca el producto que llegó distinto').fill(code);
    await expect.element(field(`Llegó de ${found}`)).toBeVisible();
    await expect.element(field(`Llegó de ${other}`)).not.toBeInTheDocument();
  }
});

test('a product that was deleted meanwhile is named: it is owed, but enters no stock', async () => {
  installFakeServer({ [RECEIVE]: () => ({}) });
  // Vaso is missing from the products that `show` lays out, which stands for its deletion. It is
  // still owed, 10 × $100.00 + 4 × $5.00 = $1,020.00, but only Agua's 10 pieces enter the stock.
  const lines = [
    { name: 'Agua', quantity: 10, cost: 100 },
    { name: 'Vaso', quantity: 4, cost: 5 },
  ];
  await show({ lines });
  await expectText('«Vaso» ya no está en el catálogo: lo que llegó no entra al inventario, pero sí se debe.');
  await expect.element(dialog).toHaveTextContent('Llegan 14 piezas por $1,020.00');
  await expectNoText('Actualizar el costo del catálogo');
  await button('Recibir').click();
  await expectText('Entraron 10 piezas al inventario.');
});

test('a double click between the two steps sends nothing', async () => {
  const requests = installFakeServer({ [RECEIVE]: () => ({}) });
  // Both steps fill the window, so their buttons are in the same place.
  await page.viewport(1366, 480);
  await show();
  await button('Recibir y pagar').click();
  await page.getByRole('radio', { name: /^Transferencia/ }).click();
  // Its right end is where "Recibir" appears.
  await button('Volver a lo que llegó').dblClick({ position: { x: 140, y: 15 } });
  // The first click opens the payment step; the second lands on that step's button with a click
  // count of 2, which `press` ignores. The visible amount field shows that the step is still open.
  await button('Recibir y pagar').dblClick();
  await expect.element(field('Importe')).toBeVisible();
  await button('Recibir y pagar').click();
  await expectText('quedó registrado el pago');
  // The one request belongs to the single click at the end.
  expect(writesOf(requests).length).toBe(1);
});

test("who can't see costs captures only those that are missing", async () => {
  const requests = installFakeServer({ [RECEIVE]: () => ({}) });
  // Té has no cost on the order, so it must be typed before receiving is possible, even by a user
  // from whom Agua's cost is hidden.
  const lines = [
    { name: 'Agua', quantity: 10, cost: 100 },
    { name: 'Té', quantity: 4, cost: null },
  ];
  await show({ lines, withCosts: false });
  await expectText('1 producto llega sin precio');
  await expect.element(field('Costo de Agua')).not.toBeInTheDocument();
  await expect.element(button('Recibir')).toBeDisabled();
  await expectNoText('Cobró envío');
  await expect.element(button('Recibir y pagar')).not.toBeInTheDocument();
  await field('Costo de Té').fill('7.50');
  await button('Recibir').click();
  await expectText('Entraron 14 piezas');
  // Agua goes without a cost, as the user never saw one to confirm or change.
  expect(writesOf(requests)[0]!.body.lines).toEqual([
    { lineId: 'Agua', qtyReceived: 10 },
    { lineId: 'Té', qtyReceived: 4, unitCostReceived: 7.5 },
  ]);
});

test('an order that a colleague has received meanwhile is not received again', async () => {
  // A refusal, unlike a lost answer, settles that this press received nothing. The status synced
  // afterwards is therefore a colleague's receipt and blocks the button, where after a lost answer
  // the repeat stays possible.
  installFakeServer({ [RECEIVE]: () => refusal(409, 'No.') });
  const { replica } = await show();
  await button('Recibir').click();
  await expectText('No.');
  await replica.sync({ purchaseOrders: [{ id: 'o', status: 'RECEIVED' }] });
  await expectText('Este pedido ya se recibió.');
  await expect.element(button('Recibir')).toBeDisabled();
});
