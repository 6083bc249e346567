/*
 * Drives the dialog in a browser against a fake server, and checks both what the user reads and
 * the bodies that were sent. The shared order owes 1050, 1000 in goods and 50 in shipping, and the
 * drawer holds 500. Tests change the entries of their answers object between presses to play a
 * lost answer, a refusal and a success in turn. The main concern is that a repeated payment keeps
 * its id and a new payment gets another.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectText, field, fileOf } from '@/common/testing/screen-actions';
import { usePedido } from '../records/use-orders';
import { drawerWith, orderRows, type OrderRowsOptions, paymentRow } from '../testing/order-rows';
import { RegistrarPagoDialog } from './register-payment-dialog';

const PAY = 'POST /purchase-orders/o/payments';

/**
 * Plays the host: the dialog closes by receiving a null order, and the extra button opens it again
 * within the same screen.
 */
function Screen() {
  const [isOpen, setOpen] = useState(true);
  const { pedido } = usePedido('o', 'show');
  return (
    <>
      <button onClick={() => setOpen(true)}>open again</button>
      <RegistrarPagoDialog pedido={isOpen ? pedido : null} onOpenChange={setOpen} />
    </>
  );
}

/**
 * Rows given in the options replace the standard tables of the same name, since they are spread
 * last.
 */
const show = (order: OrderRowsOptions = {}, options: ScreenOptions = {}) =>
  renderScreen(<Screen />, { ...options, rows: { ...orderRows(order), ...drawerWith(500), ...options.rows } });

const dialog = page.getByRole('dialog', { name: 'Registrar pago · P-0007' });
/**
 * Matches the start of the name, because a radio's name may go on after its title.
 */
const method = (name: string) => page.getByRole('radio', { name: new RegExp(`^${name}`) });
const send = button('Registrar pago');

// Three presses: the first gets no answer, the second is refused as already registered, and the
// third is a different payment. The first two must carry the same body.
test('a payment whose answer was lost is sent again under its id, and is then known to be registered', async () => {
  const answers = { [PAY]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  await show();
  await expect.element(dialog).toHaveTextContent('Aqua · se debe $1,050.00, pagado $0.00.');
  await expect.element(send).toBeDisabled();
  await button('Envío $50.00').click();
  await expectText('Se registra como el pago del envío');
  // A barcode that is scanned into the amount is taken back out.
  const amount = (field('Importe').element() as HTMLInputElement).value;
  // A text other than the shortcut's clears the part; putting the shortcut's own text back must
  // restore it, which the part in the first body proves.
  await field('Importe').fill('7501055310883');
  await field('Importe').fill(amount);
  await method('Transferencia').click();
  await page.getByLabelText('Clave de rastreo o referencia').fill(' BNET01 ');
  await send.click();
  await expectText('No hubo respuesta del servidor: puede que el pago sí se haya registrado');

  // The server did register the first attempt, so it refuses the repeated id.
  answers[PAY] = () => refusal(409, 'Este pago ya estaba registrado.', { code: 'PAGO_YA_REGISTRADO' });
  await send.click();
  await expectText('Revisa los pagos del pedido antes de registrar otro.');
  await expectText('El pago que se quedó sin respuesta sí se registró');
  // One more press doesn't pay the same again.
  await expectText('Elige cómo se paga.');
  // The means of payment was cleared along with the change of id, so the same payment can't go out
  // again by pressing once more.
  await expect.element(send).toBeDisabled();
  answers[PAY] = () => ({ payments: { falta: 1000 } });
  await button('Productos $1,000.00').click();
  await method('Transferencia').click();
  await send.click();
  await expectText('Falta $1,000.00.');
  await expect.element(dialog).not.toBeInTheDocument();

  const [first, second, third] = writesOf(requests).map(({ body }) => body);
  // The reference was typed with spaces around it and is sent trimmed. toEqual also shows that no
  // session or receipt is sent with a transfer.
  expect(first).toEqual({
    expenseId: expect.any(String),
    method: 'TRANSFER',
    amount: 50,
    reference: 'BNET01',
    part: 'SHIPPING',
  });
  expect(second).toEqual(first);
  expect(third).toMatchObject({ amount: 1000, part: 'PRODUCTS' });
  // Reusing the id would make the server take a new payment for the old one.
  expect(third.expenseId).not.toBe(first.expenseId);
});

// The amount starts at the whole debt of 1050, and the drawer holds 500, so 550 is lacking.
test('cash leaves the drawer only if it holds enough, and names its session', async () => {
  const requests = installFakeServer({ [PAY]: () => ({}) });
  await show();
  await method('Efectivo').click();
  await expectText('No alcanza el cajón: faltan $550.00.');
  await expect.element(send).toBeDisabled();
  // A comma doesn't work as a decimal sign, so this is no amount at all, rather than 12.5 or 125.
  await field('Importe').fill('12,5');
  await expectText('Escribe un importe mayor a 0');
  await field('Importe').fill('500');
  // Enter in the amount field submits the form, like its button.
  await userEvent.keyboard('{Enter}');
  // The answer carries no figures, so the dialog works out the rest itself: 1050 - 500 = 550.
  await expectText('Falta $550.00.');
  expect(writesOf(requests).map(({ body }) => body)).toMatchObject([{ method: 'CASH', amount: 500, sessionId: 's' }]);
});

test('a receipt stays with the means that take one', async () => {
  const requests = installFakeServer({
    'POST /purchase-orders/o/attachments/upload-url': () => ({ uploadUrl: 'http://127.0.0.1:4600/file', r2Key: 'k' }),
    'PUT /file': () => ({}),
    [PAY]: () => ({}),
  });
  // Without shipping there are no parts to choose from, and one button fills in the whole 1000.
  await show({ costs: { shipping_cost: 0 } });
  await button('Todo lo que falta ($1,000.00)').click();
  await method('Transferencia').click();
  const choose = () =>
    userEvent.upload(document.querySelector('input[type=file]')!, fileOf('pago.pdf', 'application/pdf'));
  await choose();
  await expectText('pago.pdf');
  // Cash takes no receipt, so the file is dropped here and doesn't come back with the card.
  await method('Efectivo').click();
  await method('Tarjeta').click();
  await expect.element(button('Adjuntar foto o PDF')).toBeVisible();
  await choose();
  // Card and check both take a receipt, so this change keeps the file.
  await method('Cheque').click();
  await expectText('pago.pdf');
  await send.click();
  await expectText('El pedido queda pagado.');
  expect(writesOf(requests).at(-1)!.body).toMatchObject({
    method: 'CHECK',
    receipt: { r2Key: 'k', mimeType: 'application/pdf' },
  });
});

// Covers a viewer whose order comes without costs: the query fails, is retried, and is repeated
// after a refusal, after a payment and on opening again.
test("who can't see costs is told by the server what is owed, anew each time", async () => {
  const figures = {
    aPagar: 800,
    productos: 800,
    envio: 0,
    registrado: { productos: 0, envio: 0, sinParte: 0 },
    limite: 500,
    resumen: { pagado: 0, pendiente: 0, falta: 800 },
    faltanPrecios: false,
  };
  const answers = { 'GET /purchase-orders/o/cobro': lostAnswer as () => unknown, [PAY]: () => ({}) as unknown };
  const requests = installFakeServer(answers);
  // The payment of 30 in the local rows must not be counted: the dialog shows 0 paid, as the
  // server says.
  await show({ withCosts: false }, { rows: { purchaseOrderPayments: [paymentRow({ id: 'e1', amount: 30 })] } });
  await expectText('No se pudo consultar lo que falta pagar.');
  answers['GET /purchase-orders/o/cobro'] = () => figures;
  await button('Reintentar').click();
  await expect.element(dialog).toHaveTextContent('se debe $800.00, pagado $0.00');
  await method('Queda por pagar').click();
  // The field starts at the 800 owed, which is above the limit of 500.
  await expectText('Puedes registrar hasta $500.00');
  await field('Importe').fill('500');
  // The order has changed meanwhile.
  answers['GET /purchase-orders/o/cobro'] = () => ({ ...figures, aPagar: 810 });
  answers[PAY] = () => refusal(409, 'No.');
  // The refusal makes the dialog ask for the figures again, and the new total of 810 appears while
  // it stays open.
  await send.click();
  await expect.element(dialog).toHaveTextContent('se debe $810.00');
  answers[PAY] = () => ({});
  // What is owed is asked once more after the payment. Neither its outcome nor the next opening waits for that answer.
  answers['GET /purchase-orders/o/cobro'] = () => new Promise(() => {});
  await send.click();
  await expectText('Pago registrado como pendiente');
  await expect.element(dialog).not.toBeInTheDocument();
  // The exact list of keys shows that part, reference, receipt and session are absent rather than
  // empty.
  expect(Object.keys(writesOf(requests).at(-1)!.body)).toEqual(['expenseId', 'method', 'amount']);

  // 800 less the pending 500 leaves 300.
  answers['GET /purchase-orders/o/cobro'] = () => ({ ...figures, resumen: { pagado: 0, pendiente: 500, falta: 300 } });
  await button('open again').click();
  await expect.element(dialog).toHaveTextContent('pagado $0.00, pendiente $500.00.');
  await expect.element(field('Importe')).toHaveFocus();
});

// The reason shown depends on the order's branch in one case and on the user's grants in the
// other; both keep the button disabled.
test.each([
  ['another branch pays no cash here', { order: { branch_id: 'b2' } }, 'all', 'Este pedido es de otra sucursal'],
  ['nobody pays without a right to expenses', {}, {}, 'Pagar un pedido requiere permiso de gastos.'],
] as const)('%s', async (_case, order, grants, why) => {
  installFakeServer({});
  await show(order, { grants });
  await expectText(why);
  await expect.element(send).toBeDisabled();
});
