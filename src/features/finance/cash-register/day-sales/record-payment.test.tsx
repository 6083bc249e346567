/*
 * Runs the payment dialog in a browser against a test replica and checks what it asks for, refuses
 * and writes. Tests start from openDialog, with a sale of 500 of which 400 is owed, then use sync
 * to bring in rows as if another desk had changed them. The cashier's part is played by keyboard
 * and clicks. Results are read from the screen and from the replica: no writes where a payment is
 * refused, rows in salePayments where it is taken. The sale given as a prop never changes, so
 * whatever the dialog learns after opening comes from the replica.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useAuthStore } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRows } from '@/common/testing/test-rows';
import { salePaymentsLocalRecorder } from '@/features/sales/records/public/sale-payments-recorder';
import { okResult } from '@main/bridge/envelope';
import { RecordPaymentDialog } from '../public/record-payment-dialog';

/**
 * Has to agree with the sales row in openDialog, or the dialog would see a change of balance
 * before the test makes one.
 */
const SALE = { id: 'v', total: 500, paidAmount: 100, remainingAmount: 400, paymentStatus: 'partial' } as const;

/**
 * Keeps `open` in state so that the dialog can really close. Several tests take its disappearance
 * as the sign that the payment went through.
 */
function Screen() {
  const [open, setOpen] = useState(true);
  const dialog = { open, onOpenChange: setOpen, sale: SALE };
  return <RecordPaymentDialog {...dialog} sessionId="s" drawerOwner={null} receivedById="u1" />;
}

async function openDialog() {
  const screen = await renderScreen(<Screen />, {
    rows: {
      sales: [
        { id: 'v', status: 'PENDING', total: 500, paid_amount: 100, remaining_amount: 400, payment_status: 'partial' },
      ],
    },
  });
  // Later steps type with userEvent.keyboard, which sends keys to whatever has the focus. Without
  // this wait the first ones could miss the amount field.
  await expect.element(screen.getByLabelText('Monto a Pagar')).toHaveFocus();
  return screen;
}

/**
 * The total stays 500, so paid and remaining move together: owing(40) is a sale with 460 paid and
 * 40 left.
 */
const owing = (rest: number) => ({ sales: [{ id: 'v', paid_amount: 500 - rest, remaining_amount: rest }] });

// The amount follows the balance only until the user touches the form: 400 becomes 40 by itself,
// but after the reference is typed a new balance leaves it alone.
test('what a colleague takes before the user does anything is not asked for, and a cancelled sale is not paid', async () => {
  const screen = await openDialog();
  const amount = screen.getByLabelText('Monto a Pagar');
  await expect.element(amount).toHaveValue('400.00');
  await screen.replica.sync(owing(40));
  await expect.element(amount).toHaveValue('40.00');
  // Counts as the user's first act, although it isn't the amount field that is filled.
  await screen.getByLabelText('Referencia').fill('A-77');
  // The colleague's payment is undone.
  await screen.replica.sync(owing(400));
  // Waiting for the button to offer 400 proves that the new balance has arrived. Without it the
  // next check could pass merely because the amount had not been updated yet.
  await expect.element(screen.getByRole('button', { name: 'Pagar Todo ($400.00)' })).toBeVisible();
  await expect.element(amount).toHaveValue('40.00');
  await screen.replica.sync({ sales: [{ id: 'v', status: 'CANCELLED' }] });
  await expect.element(screen.getByRole('button', { name: 'Registrar Pago' })).toBeDisabled();
});

/**
 * Shares its name with the component above; types and values have separate namespaces, so the two
 * don't clash.
 */
type Screen = Awaited<ReturnType<typeof openDialog>>;

// Each act suggests that the cashier has already dealt with the customer for 400. When the balance
// then falls to 40, the dialog has to object and must not quietly change the amount.
test.each<[string, (screen: Screen) => Promise<void>]>([
  ['the whole balance was typed', () => userEvent.keyboard('400')],
  [
    'the card was chosen',
    async (screen) => {
      await screen.getByRole('combobox', { name: 'Método de Pago' }).click();
      await screen.getByRole('option', { name: 'Tarjeta' }).click();
    },
  ],
  ['a reference was typed', (screen) => screen.getByLabelText('Referencia').fill('A-77')],
])('an amount that may have been charged already is refused, never lowered: %s', async (_, act) => {
  const screen = await openDialog();
  await act(screen);
  await screen.replica.sync(owing(40));
  await expect.element(screen.getByText('El monto no puede exceder $40.00')).toBeVisible();
  // Compared as a number, because the field may read 400 or 400.00 depending on whether it was
  // typed in or prefilled.
  expect(Number(screen.getByLabelText('Monto a Pagar').element().getAttribute('value'))).toBe(400);
  // Enter tries to submit in spite of the message; the empty list of writes below shows that
  // nothing was recorded.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Registrar Pago' })).toBeDisabled();
  expect(await screen.replica.writes()).toEqual([]);
  // Taking the new balance needs this deliberate click, after which the payment recorded is 40 and
  // not 400.
  await screen.getByRole('button', { name: 'Pagar Todo ($40.00)' }).click();
  await screen.getByRole('button', { name: 'Registrar Pago' }).click();
  await expect.element(screen.getByRole('dialog', { name: 'Registrar Pago' })).not.toBeInTheDocument();
  expect(await screen.replica.rows('salePayments')).toMatchObject([{ amount: 40 }]);
});

// 400.01 is one cent over the balance, the smallest excess there is. For the double Enter,
// toMatchObject on an array also compares its length, so a second payment row would fail the test.
test('too much is refused, and a second Enter does not pay twice', async () => {
  const screen = await openDialog();
  await userEvent.keyboard('400.01{Enter}');
  await expect.element(screen.getByText('El monto no puede exceder $400.00')).toBeVisible();
  await screen.getByLabelText('Monto a Pagar').fill('150');
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Registrar Pago' })).not.toBeInTheDocument();
  expect(await screen.replica.rows('salePayments')).toMatchObject([{ amount: 150, session_id: 's' }]);
});

// The last column is the list of expected calls: one call, whose only argument is the list
// ['ana']. Paying 399 of 400 leaves 1 owed and queues nothing, and neither does a product that is
// paid in full.
test.each([
  ['the rest of a membership', 'MEMBERSHIP', '400', [[['ana']]]],
  ['part of a membership', 'MEMBERSHIP', '399', []],
  ['the rest of a product', 'PRODUCT', '400', []],
] as const)('only a paid membership is queued for the terminals: %s', async (_, itemType, amount, calls) => {
  const screen = await openDialog();
  // The sale points to the user 'ana-user' while the expected call names the member 'ana', so the
  // test also covers the step from user to member.
  await screen.replica.sync({
    sales: [{ id: 'v', user_id: 'ana-user' }],
    members: [{ id: 'ana', user_id: 'ana-user' }],
    saleDetails: [{ id: 'line', sale_id: 'v', item_type: itemType }],
  });
  const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
  // Spreads the existing api, so that the rest of the bridge stays in place while accessControl is
  // replaced.
  vi.stubGlobal('api', { ...window.api, accessControl: { enqueueResync } });
  // Registered before the payment, so that the stub is removed even if a later check fails. `void`
  // keeps the callback from returning anything.
  onTestFinished(() => void vi.unstubAllGlobals());
  await userEvent.keyboard(`${amount}{Enter}`);
  await expect.element(screen.getByRole('dialog', { name: 'Registrar Pago' })).not.toBeInTheDocument();
  // Polled, because the call may come after the dialog has closed.
  await expect.poll(() => enqueueResync.mock.calls).toEqual(calls);
});

test('a sale that has left the replica is not paid, and the cashier reads why in Spanish', async () => {
  const screen = await openDialog();
  // Only the replica loses the sale; the dialog still holds it as a prop and can try to pay it.
  await screen.replica.remove('sales', 'v');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Esta venta ya no está en esta computadora').first()).toBeVisible();
  expect(await screen.replica.writes()).toEqual([]);
});

/**
 * One line with nothing reserved and one for each kind of reservation, all still good to be paid.
 * The locker line comes last because a later test picks it by position, and its reference is the
 * locker's own id.
 */
const RESERVED: TestRows = {
  saleDetails: [
    { id: 'tea', sale_id: 'v', description: 'Té' },
    { id: 'class', sale_id: 'v', description: 'Yoga', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'place' },
    { id: 'talk', sale_id: 'v', description: 'Consulta', item_type: 'APPOINTMENT', item_reference_id: 'talk' },
    {
      id: 'locker',
      sale_id: 'v',
      description: 'Casillero 12',
      item_type: 'LOCKER_RENTAL',
      item_reference_id: 'l12',
      metadata: { lockerId: 'l12' },
    },
  ],
  classSessions: [{ id: 'monday', template_id: 'yoga' }],
  classEnrollments: [{ id: 'place', session_id: 'monday', user_id: 'ana', status: 'pending' }],
  appointments: [{ id: 'talk', user_id: 'ana', status: 'completed' }],
  lockers: [{ id: 'l12', number: '12', status: 'AVAILABLE' }],
};

// Each case syncs one change over RESERVED and expects one message. In the last, the appointment
// 'talk' also appears in a completed sale of the public tables, which stands for another desk's
// sale.
test.each<[string, TestRows, string]>([
  [
    'a cancelled class place',
    { classEnrollments: [{ id: 'place', status: 'cancelled' }] },
    '«Yoga» ya no se puede cobrar: la inscripción o la clase se canceló.',
  ],
  [
    'a cancelled appointment',
    { appointments: [{ id: 'talk', status: 'cancelled' }] },
    '«Consulta» ya no se puede cobrar: la cita se canceló.',
  ],
  [
    'a locker that somebody else rents',
    { lockers: [{ id: 'l12', status: 'OCCUPIED' }] },
    'El casillero 12 ya no está disponible.',
  ],
  [
    'what another desk sold too',
    {
      salesPublic: [{ id: 'w', status: 'COMPLETED' }],
      saleDetailsPublic: [{ id: 'x', sale_id: 'w', item_type: 'APPOINTMENT', item_reference_id: 'talk' }],
    },
    '«Consulta» ya está en otra venta: no la cobres dos veces.',
  ],
])('nobody pays off what they no longer have: %s', async (_, change, text) => {
  const screen = await openDialog();
  const submit = screen.getByRole('button', { name: 'Registrar Pago' });
  await screen.replica.sync(RESERVED);
  // Being enabled here shows that the reservations alone don't block the payment, so the refusal
  // below comes from the change.
  await expect.element(submit).toBeEnabled();
  await screen.replica.sync(change);
  await expect.element(screen.getByText(text)).toBeVisible();
  await expect.element(screen.getByText(/cobra lo demás en una nueva/)).toBeVisible();
  await expect.element(submit).toBeDisabled();
  // Calls the recorder without going through the dialog, whose button is disabled by now. The rule
  // has to hold at the point of writing too, with the same text plus the way out.
  const payment = { saleId: 'v', amount: 400, paymentMethod: 'CASH', sessionId: 's', receivedById: 'u1' } as const;
  expect(await salePaymentsLocalRecorder.create(payment)).toMatchObject({
    success: false,
    error: { message: `${text} Hay que anular esta venta y cobrar lo demás en una nueva.` },
  });
  expect(await screen.replica.writes()).toEqual([]);
});

test('the way out names the branch that lists the debt, and whom a cashier has to ask', async () => {
  const screen = await openDialog();
  await screen.replica.sync({
    ...RESERVED,
    branches: [{ id: 'north', name: 'Norte' }],
    sales: [{ id: 'v', branch_id: 'north' }],
    appointments: [{ id: 'talk', user_id: 'ana', status: 'cancelled' }],
  });
  await expect.element(screen.getByText(/^Anula esta venta en «Ventas del Corte» de Norte/)).toBeVisible();
  // Leaves the right to record payments but not the one to cancel sales, so the advice turns from
  // cancelling it to asking someone who can.
  useAuthStore.setState({ isSuperAdmin: false, accessGrants: { 'sales.day_sales.record_payment': 'on' } });
  await expect.element(screen.getByText(/^Pide a quien pueda anular ventas/)).toBeVisible();
});

// Here the line refers to 'rental' and no longer to the locker 'l12' itself. That tells an
// occupied locker that this sale rented from one that somebody else took.
test('the locker that the sale itself rented is no reason to refuse its payment', async () => {
  const screen = await openDialog();
  const [locker] = RESERVED.saleDetails!.slice(-1);
  await screen.replica.sync({
    saleDetails: [{ ...locker!, item_reference_id: 'rental' }],
    lockers: [{ id: 'l12', number: '12', status: 'OCCUPIED' }],
  });
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Registrar Pago' })).not.toBeInTheDocument();
  expect(await screen.replica.rows('salePayments')).toMatchObject([{ amount: 400 }]);
});
