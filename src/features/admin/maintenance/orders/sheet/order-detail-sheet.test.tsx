/*
 * Drives the order sheet and the confirm dialog in a real browser, against a local replica of the
 * tables and a fake server. A test seeds rows, renders a screen, acts through the page as a user
 * would, and then checks texts, recorded requests or replica writes. Changes from another desk
 * arrive through `replica.sync`, while refusals and lost answers come from the handlers given to
 * `installFakeServer`. The replica does not follow from the fake server's answers, so a test that
 * needs a server-side effect has to sync the matching row itself.
 */
import { useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, press } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { ConfirmOrderDialog } from '../../public/confirm-order-dialog';
import { useMaintenanceOrder } from '../../public/orders';
import { leerVisto } from '../records/order-visits';
import { AT, FINISHED, rowsOfWorkOrders, type TestWorkOrder } from '../testing/order-rows';
import { OrderDetailSheet } from './order-detail-sheet';

// Browser storage outlives a single test, so without this a value stored by one test would still
// be there for the next.
beforeEach(async () => {
  localStorage.clear();
});

/**
 * Plays the part of the page that owns the open order: it starts on 'o1', and a request to change
 * the open state closes the sheet, whatever value comes with it.
 */
function Screen() {
  const [id, setId] = useState<string | null>('o1');
  return (
    <OrderDetailSheet
      orderId={id}
      onOpenChange={() => setId(null)}
      cifraDeCostos="resources.maintenance.orders.costs"
    />
  );
}

/**
 * The 1500 in the open session covers both amounts of COSTS, 1000 and 1200, so paying in cash is
 * possible until a test lowers the balance.
 */
const DRAWER: TestRows = {
  cashRegisterSessions: [{ id: 's', user_id: 'u1', branch_id: 'b1', status: 'OPEN', opening_balance: 1500 }],
};

/**
 * Rows are merged by table, later ones winning: a table named in `rows` replaces the default one
 * whole instead of adding to it. The remaining options, such as grants and session, go through
 * untouched.
 */
async function show(order: TestWorkOrder, { rows, ...options }: ScreenOptions = {}) {
  const screen = await renderScreen(<Screen />, {
    ...options,
    rows: { ...rowsOfWorkOrders(order), ...DRAWER, ...rows },
  });
  // Waits for the equipment's name, which appears once the order has been read, so the tests start
  // from a loaded sheet.
  await expectText('Caminadora 1');
  return screen;
}

/**
 * Locators look the element up at the time of use, so this one constant serves all the tests and
 * also a dialog that closes and opens again.
 */
const dialog = page.getByRole('dialog', { name: 'Confirmar la orden' });
const CONFIRM = 'POST /maintenance-orders/o1/confirm';
/**
 * The two amounts differ on purpose: 1200 reported less 1000 agreed gives the "+$200.00" that the
 * dialog shows.
 */
const COSTS = { cost: 1000, reported_amount: 1200 };

test('a payment whose answer was lost is sent again for the same expense, and is then known to be reviewed', async () => {
  // This object is changed in place further down to alter the server's answer midway. The cast
  // widens the handler's type so that other handlers fit the same key.
  const answers = { [CONFIRM]: lostAnswer as () => unknown };
  const requests = installFakeServer(answers);
  const { replica } = await show({ ...FINISHED, costs: COSTS });
  await button('Confirmar').click();
  await expect.element(dialog.getByLabelText('Costo final')).toHaveValue('1,000.00');
  await expect.element(dialog).toHaveTextContent('+$200.00 vs. lo acordado');
  await button('Usar lo reportado ($1,200.00)').click();
  await page.getByRole('radio', { name: /^Pagado en efectivo/ }).click();
  // The field has the focus when the dialog opens.
  await dialog.getByLabelText('Costo final').click();
  // Enter in the amount field must not pay: no write may be recorded until the button itself is
  // pressed.
  await userEvent.keyboard('{Enter}');
  expect(writesOf(requests)).toEqual([]);

  // The request goes out but its answer does not come back, so the dialog stays open, warns that
  // the payment may have been registered and allows another try.
  await button('Confirmar y pagar $1,200.00').click();
  await expectText(/puede que el pago sí se haya registrado/);
  // The payment did arrive: the drawer no longer holds that much.
  await replica.sync({ cashRegisterSessions: [{ id: 's', opening_balance: 300 }] });
  // On the second try the server knows the order as reviewed. This refusal closes the dialog,
  // since there is nothing left to repeat.
  answers[CONFIRM] = () => refusal(409, 'Esta orden ya se había revisado.', { code: 'YA_REVISADA' });
  await button('Confirmar y pagar $1,200.00').click();
  await expectText('Esta orden ya se había revisado.');
  await expect.element(dialog).not.toBeInTheDocument();
  // Both tries must carry the same body. The drawer has gone from 1500 to 300 in between, less
  // than the 1200 to pay, yet the retry stays a cash payment from session 's' with the same
  // `expenseId`, by which both can be known as one expense.
  const [first, second] = writesOf(requests).map(({ body }) => body);
  expect(first).toEqual({ payment: 'CASH', cost: 1200, sessionId: 's', expenseId: expect.any(String) });
  expect(second).toEqual(first);

  // The replica never received a `reviewed_at`, so the order can still be confirmed here. With 300
  // in the drawer against an agreed cost of 1000, the dialog now starts from a pending expense,
  // and lowering the cost to 250.5 does not turn it into cash.
  await button('Confirmar').click();
  answers[CONFIRM] = () => ({});
  await dialog.getByLabelText('Costo final').fill('250.5');
  await button('Confirmar y registrar gasto').click();
  await expectText('Orden confirmada; el gasto queda pendiente de aprobación');
  const third = writesOf(requests)[2]!.body;
  expect(third).toMatchObject({ payment: 'PENDING', cost: 250.5 });
  // Opening the dialog anew starts another expense; an id is kept for retries within one opening.
  expect(third.expenseId).not.toBe(first.expenseId);
});

// The agreed cost is 1000, so the two rows sit on either side of the limit: a drawer with exactly
// 1000 is enough to pay, and one with 999 leads to a pending expense.
test.each([
  [1000, 'Pagar $1,000.00'],
  [999, 'Registrar gasto pendiente'],
])('with %d in the drawer the reception proposes to "%s", also once the drawer changes', async (cash, action) => {
  const drawer = { ...DRAWER.cashRegisterSessions![0], opening_balance: cash };
  const { replica } = await renderScreen(<Reception />, {
    rows: { ...rowsOfWorkOrders({ ...FINISHED, costs: COSTS }), cashRegisterSessions: [drawer] },
  });
  await expect.element(button(action)).toBeEnabled();
  // The balance rises to 5000 while the dialog is open. The 999 case must keep its pending
  // expense, because a proposal that switched by itself could change what the user is about to
  // press.
  await replica.sync({ cashRegisterSessions: [{ id: 's', opening_balance: 5000 }] });
  await expectText(/Revisa que el equipo funcione antes de pagar/);
  await expect.element(button(action)).toBeEnabled();
});

/**
 * Shows the dialog without the sheet. It renders nothing until the order has been read, and then
 * stays open because its close handler does nothing.
 */
function Reception() {
  const { data: order } = useMaintenanceOrder('o1');
  return order && <ConfirmOrderDialog order={order} open onOpenChange={() => {}} desde="recepcion" />;
}

test('an order that another desk reviews meanwhile, or with changes still to upload, is not paid', async () => {
  // No handler is needed, as the test ends by checking that not one write was sent.
  const requests = installFakeServer({});
  const { replica } = await show({ ...FINISHED, costs: COSTS });
  await button('Confirmar').click();
  // Writing through the adapter makes this a local change that has yet to be uploaded, unlike
  // `sync`, which brings in rows as the server has them. Confirming is held back while such a
  // change waits.
  await replica.adapter.execute(`UPDATE maintenance_orders SET resolution_notes = 'x' WHERE id = 'o1'`, []);
  await button('Confirmar y registrar gasto').click();
  await expectText(/Lo último de este equipo todavía no llega al servidor/);
  // Now the review arrives while the dialog is open: it stays in view, says why, and disables its
  // button.
  await replica.sync({ maintenanceOrders: [{ id: 'o1', reviewed_at: AT }] });
  await expectText('Esta orden ya se revisó.');
  await expect.element(button('Confirmar y registrar gasto')).toBeDisabled();
  expect(writesOf(requests)).toEqual([]);
});

test('an order that another desk has just paid is not reopened, whoever hears of it first', async () => {
  const REOPEN = 'POST /maintenance-orders/o1/reopen';
  const message = 'Esta orden ya se había revisado (Eva): ya no se puede reabrir.';
  // The first half of the test, in which the server knows of the review before this replica does:
  // the refusal's own message is shown and the dialog closes.
  const requests = installFakeServer({ [REOPEN]: () => refusal(409, message, { code: 'YA_REVISADA' }) });
  const { replica } = await show(FINISHED);
  const reopening = page.getByRole('dialog', { name: 'Reabrir la orden' });
  await button('Reabrir').click();
  await field('¿Qué falta?').fill('Sigue patinando');
  await reopening.getByRole('button', { name: 'Reabrir' }).click();
  await expectText(message);
  await expect.element(reopening).not.toBeInTheDocument();

  // The second half is the reverse. The local row is still unreviewed, so the dialog opens again,
  // and the review then reaches it through the replica before anything is sent.
  await button('Reabrir').click();
  await field('¿Qué falta?').fill('Sigue patinando');
  await replica.sync({ maintenanceOrders: [{ id: 'o1', reviewed_at: AT }] });
  await expectText('Esta orden ya se revisó.');
  await expect.element(reopening.getByRole('button', { name: 'Reabrir' })).toBeDisabled();
  // The one write is the refused attempt from the first half; the disabled button added none.
  expect(writesOf(requests)).toHaveLength(1);
});

// An expense can come to nothing by its status, in two ways, or by being deleted with its status
// left alone. Each has its own wording in the notice.
test.each([
  ['se rechazó', { status: 'REJECTED' as const }],
  ['se canceló', { status: 'CANCELLED' as const }],
  ['se eliminó', { deleted_at: AT }],
])('a reviewed order tells that its expense paid nobody: it %s', async (outcome, change) => {
  const { replica } = await show(
    { ...FINISHED, reviewed_at: AT, expense_id: 'x' },
    { rows: { expenses: [{ id: 'x', concept: 'Banda', amount: 300, category: 'MAINTENANCE', date: '2026-03-09' }] } },
  );
  // Checked before the change arrives, so that the text found afterwards is known to come from the
  // change and not from the reviewed order as such.
  await expectNoText(/^El gasto de esta orden/);
  await replica.sync({ expenses: [{ id: 'x', ...change }] });
  await expectText(`El gasto de esta orden ${outcome}`);
  await expectText(/registra el pago de nuevo en «Gastos»/);
});

test('whoever sees no costs is told by the server what is paid, and reads no amount in the sheet', async () => {
  // The server's 900.50 differs from the 1000 in the seeded rows, so the amount found in the
  // dialog proves where it was taken from. It comes as text and may be null, as the reported
  // amount is here.
  installFakeServer({ 'GET /maintenance-orders/o1/cobro': () => ({ agreedCost: '900.50', reportedAmount: null }) });
  await show(
    { ...FINISHED, costs: COSTS },
    {
      grants: {
        resources: 'on',
        'resources.maintenance': 'on',
        'resources.maintenance.orders': 'on',
        'resources.maintenance.orders.costs': 'mask',
        'resources.maintenance.orders.pay_later': 'on',
      },
      session: { permissions: [{ module: 'expenses', accessLevel: 'create', description: null }] },
      rows: {
        maintenanceOrderEvents: [
          { id: 'e', order_id: 'o1', kind: 'COMPLETED', actor_kind: 'PROVIDER', created_at: AT },
        ],
        maintenanceOrderEventAmounts: [{ id: 'e', amount: 1200 }],
      },
    },
  );
  // The log is masked too: the COMPLETED event has an amount of 1200 in the rows, and the sheet
  // must not show it.
  await expectText('Cobro reportado: *****');
  expect(page.getByTestId('hoja-de-orden').element().textContent).not.toContain('$');
  // The session may create expenses but has no permission on maintenance. That is enough to
  // confirm an order, but not to write to the technician.
  await expectNoText('Mensaje para el técnico');
  await button('Confirmar').click();
  await expect.element(dialog.getByLabelText('Costo final')).toHaveValue('900.50');
  // `elements()` does not wait, which is fine here because the line above has already waited for
  // the amount to be filled in.
  expect(page.getByRole('radio').elements()).toHaveLength(1);
});

test('a request of the technician is answered once, and a new message counts as seen', async () => {
  const requests = installFakeServer({
    'POST /maintenance-orders/o1/hold-response': () => ({}),
    'POST /maintenance-orders/o1/comments': lostAnswer,
  });
  // Builds an event of the technician by default. `more` is spread last, so it can replace any of
  // these fields, as the STAFF answer below does.
  const event = (id: string, kind: string, created_at: string, more = {}) => ({
    id,
    order_id: 'o1',
    kind,
    actor_kind: 'PROVIDER',
    created_at,
    ...more,
  });
  const { replica } = await show(
    { status: 'IN_PROGRESS', on_hold_at: AT, on_hold_reason: 'PARTS' },
    { rows: { maintenanceOrderEvents: [event('1', 'ON_HOLD', AT, { body: '¿La pido?' })] } },
  );
  await expectText('Pide: refacción');
  await button('No aprobar').click();
  // The panel's button and the dialog's have the same name, and the dialog's comes last in the
  // page. A refusal without a note cannot be sent.
  await expect.element(button('No aprobar').last()).toBeDisabled();
  await field('Mensaje para el técnico').last().fill(' Muy cara ');
  await button('No aprobar').last().click();
  await expectText('Respuesta enviada al técnico');
  // The note is sent trimmed: ' Muy cara ' goes out as 'Muy cara'.
  expect(requests.map(({ body }) => body)).toEqual([{ decision: 'REJECTED', note: 'Muy cara' }]);

  // Taken before the new events arrive, to compare with the mark that the sheet sets once they are
  // in.
  const seen = leerVisto('u1', 'o1')!;
  // The order's row keeps its `on_hold_at`, so it is the HOLD_REJECTED event alone that takes the
  // request out of view.
  await replica.sync({
    maintenanceOrderEvents: [
      event('2', 'HOLD_REJECTED', '2026-03-09 18:01:00Z', { actor_kind: 'STAFF' }),
      event('3', 'COMMENT', '2026-03-09 18:02:00Z', { body: 'Entendido' }),
    ],
  });
  await expectNoText('Pide: refacción');
  await expectText('Entendido');
  // The mark is set in an effect after the render, so the text can be on screen a moment earlier;
  // hence the polling.
  await expect.poll(() => leerVisto('u1', 'o1')! > seen).toBe(true);

  // The answered dialog may still be fading out.
  const composer = page.getByTestId('hoja-de-orden').getByLabelText('Mensaje para el técnico');
  await composer.fill('¿Cuándo vienes?');
  // The answer to this message is lost, so the text has to stay in the field. Escape then asks
  // before closing the sheet, and going on with the editing must bring the same text back.
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expectText(/puede que el mensaje sí se haya enviado/);
  await press(composer, '{Escape}');
  await press(button('Seguir editando'));
  await expect.element(composer).toHaveValue('¿Cuándo vienes?');
});

test('a message that was sent from here comes into sight below a long log', async () => {
  installFakeServer({ 'POST /maintenance-orders/o1/comments': () => ({}) });
  // The id doubles as the minute of `created_at`, so it has to be two digits below 60, and a
  // higher id means a later message.
  const message = (id: string, body: string) => ({
    id,
    order_id: 'o1',
    kind: 'COMMENT',
    actor_kind: 'STAFF',
    body,
    created_at: `2026-03-09 18:${id}:00Z`,
  });
  // The indexes 0 to 19 become the minutes 10 to 29, which leaves '50' free as the newest message.
  const earlier = Array.from({ length: 20 }, (_, index) => message(String(index + 10), `Mensaje ${index}`));
  const { replica } = await show({}, { rows: { maintenanceOrderEvents: earlier } });
  await field('Mensaje para el técnico').fill('Falta la factura');
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(field('Mensaje para el técnico')).toHaveValue('');
  // The fake server's answer adds no event. The message enters the log with this sync, and that is
  // the moment the sheet has to scroll.
  await replica.sync({ maintenanceOrderEvents: [message('50', 'Falta la factura')] });
  await expect.element(page.getByText('Falta la factura')).toBeInViewport();
});

test('a failed read keeps the order in view; without a technician it can be assigned offline', async () => {
  // No fake server is installed, so the assignment has to succeed on the local replica alone.
  const { replica } = await show({ provider_id: null });
  await page.getByRole('combobox', { name: 'Proveedor' }).click();
  await page.getByRole('option', { name: 'Arturo' }).click();
  await button('Asignar').click();
  await expectText('Asignada a Arturo: le llega a su portal');
  await expectText('Proveedor: Arturo · con portal');
  // Reads fail after the assignment, so the version kept in view must be the one with Arturo and
  // not the order as first opened.
  await replica.failReads('maintenanceOrders');
  await expectText(/ves la versión anterior mientras se reintenta/);
  await expectText('Proveedor: Arturo · con portal');
});

/**
 * An order to which its technician has responded in several ways: accepted, given a day and put on
 * hold. These are the traces that a replacement has to remove.
 */
const ANSWERED: TestWorkOrder = {
  accepted_at: AT,
  scheduled_for: '2026-03-11',
  on_hold_at: AT,
  on_hold_reason: 'PARTS',
  costs: { cost: 800 },
};
const technician = page.getByRole('combobox', { name: 'Proveedor' });

test('a technician who ignores the order can be replaced; the new one has answered nothing yet', async () => {
  const { replica } = await show(ANSWERED);
  await expectText(/^Visita: mié 11/);
  // Opened by keyboard, to check that the focus moves on to the choice of technician.
  await press(button('Cambiar de proveedor'), '{Enter}');
  await expect.element(technician).toHaveFocus();
  await expectText('Arturo dejará de verla en su portal. El costo acordado sigue en $800.00.');
  await expect.element(button('Asignar')).toBeDisabled();
  await button('Cancelar').click();
  await expect.element(technician).not.toBeInTheDocument();
  // Opening the change and cancelling it leaves no trace in the replica.
  expect(await replica.writes()).toEqual([]);

  await button('Cambiar de proveedor').click();
  await technician.click();
  // Waits for the list to open, since the count on the next line is taken at once. Arturo must be
  // missing from it, being the technician in charge.
  await expect.element(page.getByRole('option', { name: 'Silvia' })).toBeVisible();
  expect(page.getByRole('option').elements()).toHaveLength(1);
  await page.getByRole('option', { name: 'Silvia' }).click();
  // Enter goes on to the button, not to the message below.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Asignar')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expectText('Asignada a Silvia');
  await expectText('No usa el portal: avísale tú.');
  await expectText('Proveedor: Silvia · sin portal (se le avisa por WhatsApp)');
  // The appointment and the hold were Arturo's, so neither may remain under Silvia.
  await expectNoText(/^Visita|En espera/);
  await expect.element(technician).not.toBeInTheDocument();
});

test('another desk that changes the technician or closes the order ends the change that was begun here', async () => {
  const { replica } = await show({});
  await button('Cambiar de proveedor').click();
  await expect.element(technician).toBeVisible();
  // Another desk gives the order to Silvia, which is what the user here was about to decide, so
  // the open choice disappears without a click.
  await replica.sync({ maintenanceOrders: [{ id: 'o1', provider_id: 'w' }] });
  await expectText(/^Proveedor: Silvia/);
  await expect.element(technician).not.toBeInTheDocument();
  await button('Cambiar de proveedor').click();
  await expectText('Silvia no usa el portal: avísale tú que ya no la atiende.');
  // Closing the order goes further than a new technician: the choice goes away, and so does the
  // button that opens it.
  await replica.sync({ maintenanceOrders: [{ id: 'o1', status: 'CANCELLED' }] });
  await expect.element(technician).not.toBeInTheDocument();
  await expect.element(button('Cambiar de proveedor')).not.toBeInTheDocument();
});
