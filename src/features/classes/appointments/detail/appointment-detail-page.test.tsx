/*
 * Renders the appointment detail page in a browser over made-up rows and follows what its buttons
 * do to the cart, the requests and the texts. A test opens the page, acts through its buttons and
 * then uses replica.sync to play the server or another desk, because a new status reaches the page
 * only that way. Writes go to a fake server, which is installed before the page opens in the tests
 * that need one. The cart store and sessionStorage outlive a test and are therefore emptied before
 * each.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { MINUTE_MS } from '@/common/days/time-zones';
import { installFakeServer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText } from '@/common/testing/screen-actions';
import { keepFocusAfterRemovals } from '@/common/ui/focus-after-removal';
import { UNREAD_MS } from '@/common/ui/held-enter';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { appointmentRow, SPECIALIST_ROWS } from '../testing/specialist-rows';
import { AppointmentDetailPage } from './appointment-detail-page';

// A line left in the cart by one test would make the next one report that the appointment is
// already there.
beforeEach(async () => {
  sessionStorage.clear();
  usePosCartStore.setState({ items: [], lastCheckoutTime: null });
});

/**
 * The first argument changes fields of the appointment a1. The options are spread last and only
 * one level deep: a test that passes rows replaces them all, and must then list the specialists
 * and a1 again.
 */
const open = (appointment: object = {}, options: ScreenOptions = {}) =>
  renderScreen(
    <main>
      <AppointmentDetailPage id="a1" />
    </main>,
    {
      rows: {
        ...SPECIALIST_ROWS,
        taxRates: [{ id: 't1', rate: 0.08, branch_id: 'b1', is_default: true, valid_from: '2020-01-01' }],
        appointments: [appointmentRow('a1', '2026-03-09', '10:00', appointment)],
      },
      ...options,
    },
  );

/**
 * Reads the store at the moment of the call, so it can be handed to expect.poll as it is.
 */
const items = () => usePosCartStore.getState().items;

// Three clicks on the same button: the first adds a line and goes to the till, the second finds
// that line and changes nothing, the third comes too late for it and puts a new one in its place.
test('the cart gets one line for an appointment; one that nobody charged in time is replaced', async () => {
  const { history } = await open();
  await button('Confirmar y cobrar').click();
  // Waiting for the navigation makes sure that the line has been added before the cart is read.
  await expect.poll(() => history.at(-1)).toBe('/sales');
  const [line] = items();
  expect(line).toMatchObject({
    name: 'Cita: Consulta - Rosa Mar',
    itemType: 'APPOINTMENT',
    price: 350,
    taxRate: 0.08,
    appointmentData: { appointmentId: 'a1', appointmentTime: '10:00', clientId: 'ana', memberId: 'm1', branchId: 'b1' },
  });
  // The till learns through sessionStorage whom to select, so the stored text is checked as well
  // as the cart.
  expect(JSON.parse(sessionStorage.getItem('pos_preselected_member')!)).toEqual({
    memberId: 'm1',
    userId: 'ana',
    memberName: 'Ana Ruiz',
    needsMembership: false,
  });
  await button('Confirmar y cobrar').click();
  await expectText('Esta cita ya está en el carrito.');
  // Comparing with the whole first line shows that it was neither doubled nor rebuilt.
  expect(items()).toEqual([line]);

  // Moves the clock on by 31 minutes, after which the waiting line is expected to be replaced.
  // Real time is restored when the test ends, also if it fails.
  vi.setSystemTime(Date.now() + 31 * MINUTE_MS);
  onTestFinished(() => void vi.useRealTimers());
  await button('Confirmar y cobrar').click();
  // One false means exactly one line with another id. A kept line would give [true], an added one
  // two entries.
  await expect.poll(() => items().map(({ id }) => id === line!.id)).toEqual([false]);
});

// Both rows are booked without a member_id, so the membership has to be found through the user:
// ana leads to m1, while rosa has none and stays null.
test.each([
  ['a member, also when it was booked without their membership', 'ana', 'm1'],
  ['a client', 'rosa', null],
])('the till gets whoever comes as %s', async (_, userId, memberId) => {
  await open({ user_id: userId, member_id: null });
  await button('Confirmar y cobrar').click();
  // Until the button has done its work the entry is missing; the empty object lets the poll go on
  // instead of failing in JSON.parse.
  await expect
    .poll(() => JSON.parse(sessionStorage.getItem('pos_preselected_member') ?? '{}'))
    .toMatchObject({ userId, memberId });
});

// A sale holds the appointment even while unpaid, and gives it back when it is cancelled. After
// that the same button fills the cart, and cancelling the appointment empties it.
test('an appointment on a sale that is not paid yet is not charged again; a cancelled one leaves the cart', async () => {
  installFakeServer({ 'POST /appointments/a1/cancel': () => ({}) });
  const { replica } = await open();
  await replica.sync({
    sales: [{ id: 'v1', status: 'PENDING' }],
    saleDetails: [{ sale_id: 'v1', item_type: 'APPOINTMENT', item_reference_id: 'a1' }],
  });
  await button('Confirmar y cobrar').click();
  await expectText('Esta cita ya está en una venta.');
  expect(items()).toEqual([]);

  // Only the sale changes; its detail still points to a1. So it is the status of the sale that
  // decides whether the appointment can be charged.
  await replica.sync({ sales: [{ id: 'v1', status: 'CANCELLED' }] });
  await button('Confirmar y cobrar').click();
  await expect.poll(items).toHaveLength(1);
  await button('Cancelar Cita').click();
  // The page and the dialog both have a button of this name, so the second click is looked up
  // inside the dialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancelar Cita' }).click();
  await expect.poll(items).toEqual([]);
});

/**
 * Must match the title in the actions word for word, since it serves both as the expected
 * description and as a selector.
 */
const LOSES_CHARGE = 'Confirma sin cobrar: después ya no se puede cobrar aquí.';

// Follows one open question through four states of the payment: no sale, a sale on credit, a
// partial payment, and a read that fails. The warning about confirming ends with the sale, the
// notice about money starts with the payment.
test('who confirms is warned while money is lost by it, and who cancels while money was taken', async () => {
  const { replica } = await open();
  await expect.element(button('Confirmar cita')).toHaveAccessibleDescription(LOSES_CHARGE);
  const ask = () => button('Cancelar Cita').click();
  const question = page.getByRole('alertdialog', { name: 'Cancelar Cita' });
  await ask();
  // The button is held back while the sale is being read. Once it is enabled the read is over, and
  // the missing notice below means that nothing was paid, not that nothing is known yet.
  await expect.element(question.getByRole('button', { name: 'Cancelar Cita' })).toBeEnabled();
  await expectNoText('Ya tiene un pago en caja');
  // Another desk sells it meanwhile, on credit.
  await replica.sync({
    salesPublic: [{ id: 'v1', status: 'PENDING', payment_status: 'pending' }],
    saleDetailsPublic: [{ sale_id: 'v1', item_type: 'APPOINTMENT', item_reference_id: 'a1' }],
  });
  // The sale alone is enough to end the warning: what is on a sale is paid there, so confirming
  // loses nothing.
  await expect.poll(() => document.querySelector(`[title="${LOSES_CHARGE}"]`)).toBeNull();
  await expectNoText('Ya tiene un pago en caja');
  // From pending to partial, some money has been taken, and the notice appears in the question
  // that is already open.
  await replica.sync({ salesPublic: [{ id: 'v1', payment_status: 'partial' }] });
  await expectText('Ya tiene un pago en caja');
  await replica.failReads('saleDetailsPublic');
  await expectText('No se pudieron leer los pagos');
});

// A completed appointment goes through three states: without a sale nothing is offered, with a
// cancelled sale it can be charged again, and with a new sale the offer ends.
test('an attended appointment whose sale was cancelled can be charged again', async () => {
  const { replica } = await open({ status: 'completed' });
  await expectText('No hay acciones disponibles para esta cita');
  // Shared by both sale details. Their own ids, l1 and l2, keep the second from overwriting the
  // first.
  const line = { item_type: 'APPOINTMENT', item_reference_id: 'a1' } as const;
  await replica.sync({
    salesPublic: [{ id: 'v1', status: 'CANCELLED' }],
    saleDetailsPublic: [{ ...line, id: 'l1', sale_id: 'v1' }],
  });
  await button('Cobrar de nuevo').click();
  await expect.poll(items).toHaveLength(1);
  // The new sale v2 outweighs the cancelled v1, which is still there, so the appointment is no
  // longer owed.
  await replica.sync({ sales: [{ id: 'v2' }], saleDetails: [{ ...line, id: 'l2', sale_id: 'v2' }] });
  await expectText('No hay acciones disponibles para esta cita');
});

// The grants cover appointments but not selling. The charge button then explains itself, while
// confirming, which has no need of the till, stays enabled.
test('without the point of sale an appointment is still confirmed, but not charged', async () => {
  await open({}, { grants: { classes: 'on', 'classes.appointments.detail.manage': 'on' } });
  await expect
    .element(button('Confirmar y cobrar'))
    .toHaveAccessibleDescription(/hace falta el permiso de Punto de Venta/);
  await expect.element(button('Confirmar cita')).toBeEnabled();
});

// Guards the place of the focus after the confirm button is gone. If it moved to the next button,
// the second Enter would complete the appointment.
test('Enter pressed twice confirms an appointment and does not complete it', async () => {
  const confirm = 'POST /appointments/a1/confirm';
  const requests = installFakeServer({ [confirm]: () => ({}) });
  // The call installs the handling of focus and returns its removal, which runs when the test ends
  // so that other tests aren't affected.
  onTestFinished(keepFocusAfterRemovals());
  const { replica } = await open();
  await expect.element(button('Confirmar cita')).toBeEnabled();
  (button('Confirmar cita').element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  // The new status takes the focused button off the page, which is the moment that this test is
  // about.
  await replica.sync({ appointments: [appointmentRow('a1', '2026-03-09', '10:00', { status: 'confirmed' })] });
  await expect.element(button('Confirmar cita')).not.toBeInTheDocument();
  // Focus that is simply lost falls back to the body. Waiting until it rests elsewhere makes the
  // second Enter meet the final state.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await userEvent.keyboard('{Enter}');
  expect(writesOf(requests).map(({ name }) => name)).toEqual([confirm]);
});

// Clicks in both gaps after a confirmation: before the new status arrives, and just after it, when
// another button lies under the pointer. Neither may send a request, yet the keyboard must still
// reach the button.
test('a slow double click confirms an appointment and presses no button that has moved up, which the next Tab reaches', async () => {
  const [confirm, complete] = ['POST /appointments/a1/confirm', 'POST /appointments/a1/complete'];
  const requests = installFakeServer({ [confirm]: () => ({}), [complete]: () => ({}) });
  const writes = () => writesOf(requests).map(({ name }) => name);
  const { replica } = await open();
  await expect.element(button('Confirmar cita')).toBeEnabled();
  // Faked only once the page is ready. From here the pause of UNREAD_MS stands still until the
  // test advances it, so the clicks below fall within it however slow the machine is.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // A plain click waits until the button is enabled and so would outlast the pause; force clicks
  // at once, as an impatient hand does.
  const clickAtOnce = (name: string) => button(name).click({ force: true });
  await clickAtOnce('Confirmar cita');
  await expectText('Cita confirmada');
  // The server has answered but the status is still pending, so the button is there and must
  // ignore this click.
  await clickAtOnce('Confirmar cita');
  await replica.sync({ appointments: [appointmentRow('a1', '2026-03-09', '10:00', { status: 'confirmed' })] });
  await expect.element(button('Confirmar cita')).not.toBeInTheDocument();
  // Now the status is confirmed but still unread, and the button is only marked as disabled. The
  // list of writes shows that the click did nothing.
  await clickAtOnce('Marcar Completada');
  expect(writes()).toEqual([confirm]);
  // A really disabled button would be skipped by Tab; one with aria-disabled takes the focus.
  await userEvent.tab();
  await expect.element(button('Marcar Completada')).toHaveFocus();
  // Ends the pause, after which a normal click goes through and the second write appears.
  await vi.advanceTimersByTimeAsync(UNREAD_MS);
  await button('Marcar Completada').click();
  await expect.poll(writes).toEqual([confirm, complete]);
});

// Checks the count of the monthly allowance. Of the limit of 2 in March, the paid appointment, the
// cancelled one, the later booking and the one in April take nothing, so 2 are left for a1. The
// steps below then change one of these at a time.
test('the plan of the day says how many appointments are left, and a charged or cancelled one leaves it whole', async () => {
  const { replica } = await open(
    {},
    {
      rows: {
        ...SPECIALIST_ROWS,
        memberships: [
          { id: 'basic', name: 'Básico' },
          { id: 'plus', name: 'Plus' },
        ],
        membershipAppointmentAccess: [
          { id: 'x', membership_id: 'basic', specialty_type: 'nutriologo', monthly_limit: 2 },
          { id: 'y', membership_id: 'plus', specialty_type: 'nutriologo' },
        ],
        // Renewed early, with another plan.
        membershipHistory: [
          ['basic', '2026-03-01', '2026-03-31'] as const,
          ['plus', '2026-04-01', '2026-04-30'] as const,
        ].map(([membership_id, start_date, expiration_date]) => ({
          id: membership_id,
          user_id: 'ana',
          membership_id,
          start_date,
          expiration_date,
          status: 'ACTIVE' as const,
        })),
        appointments: [
          appointmentRow('a1', '2026-03-09', '10:00', { created_at: '2026-03-02 18:00:00Z' }),
          appointmentRow('paid', '2026-03-05', '10:00', { status: 'completed' }),
          appointmentRow('off', '2026-03-06', '10:00', { status: 'cancelled' }),
          // Booked later than the one shown, which therefore comes first.
          appointmentRow('later', '2026-03-20', '10:00', { created_at: '2026-03-04 18:00:00Z' }),
          appointmentRow('next', '2026-04-02', '10:00', { status: 'confirmed' }),
        ],
        salesPublic: [{ id: 'v', status: 'COMPLETED' }],
        saleDetailsPublic: [{ sale_id: 'v', item_type: 'APPOINTMENT', item_reference_id: 'paid' }],
      },
    },
  );
  await expectText('Su plan «Básico» incluye 2 citas con nutriólogo al mes');
  await expectText(/^Para esa fecha le quedan 2\. «Confirmar cita» usa una sin cobrarla/);
  // Once confirmed, the later booking does take one: 2 - 1 = 1.
  await replica.sync({ appointments: [{ id: 'later', status: 'confirmed' }] });
  await expectText(/^Para esa fecha le queda 1\./);
  // With its sale cancelled, the completed appointment is no longer paid and falls to the plan as
  // well: 2 - 2 = 0, so a1 has to be charged.
  await replica.sync({ salesPublic: [{ id: 'v', status: 'CANCELLED' }] });
  await expectText(/ya no le queda ninguna: esta se cobra/);
  // The date of the appointment selects the plan, not today: on 9 April the renewal with Plus
  // applies, whose access has no monthly limit.
  await replica.sync({ appointments: [{ id: 'a1', date: '2026-04-09' }] });
  await expectText('Su plan «Plus» incluye citas con nutriólogo sin límite');
  // A suspended member has no plan to count on, although the membership dates still cover the day.
  await replica.sync({ members: [{ id: 'm1', status: 'SUSPENDED' }] });
  await expectNoText(/^Su plan/);
});

// Runs an appointment without a price through refusal, confirmation elsewhere, cancellation and a
// failed read. The buttons must follow the synced status and not the mere answer of a request.
test('the actions follow the status, which the server and other desks change', async () => {
  const requests = installFakeServer({
    'POST /appointments/a1/confirm': () => refusal(409, 'La cita ya está cancelada.'),
    'POST /appointments/a1/cancel': () => ({}),
  });
  const { replica } = await open({ service_price: null });
  // With a price of null there is no charge button, and therefore no warning on the confirm button
  // either.
  expect(button('Confirmar y cobrar').query()).toBeNull();
  await expect.element(button('Confirmar cita')).not.toHaveAttribute('title');
  await expectText('Esta cita no tiene importe: no pasa por caja.');
  await expect
    .element(button('Marcar Completada'))
    .toHaveAccessibleDescription('Confirma la cita antes de darla por atendida');
  // The refusal carries its own text, which must reach the user instead of the general failure
  // message.
  await button('Confirmar cita').click();
  await expectText('La cita ya está cancelada.');
  // The confirmation sent from here was refused, so this status comes from elsewhere, and the page
  // takes it all the same.
  await replica.sync({ appointments: [{ id: 'a1', status: 'confirmed' }] });
  await expect.element(button('Confirmar cita')).not.toBeInTheDocument();
  await button('Cancelar Cita').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancelar Cita' }).click();
  await expectText('Cita cancelada exitosamente');
  // A reason that nobody gave is no empty text.
  expect(requests.at(-1)).toMatchObject({ name: 'POST /appointments/a1/cancel', body: undefined });
  // The successful answer alone doesn't close the appointment on screen; the synced status does.
  await replica.sync({ appointments: [{ id: 'a1', status: 'cancelled' }] });
  await expectText('No hay acciones disponibles para esta cita');

  // A failed read gets a message of its own, unlike the missing appointment in the next test.
  await replica.failReads('appointments');
  await expectText('No se pudieron leer los datos de la cita');
});

// The only row has another id while the page asks for a1. The read succeeds and finds nothing,
// which must be told as not found.
test('an appointment that doesn’t exist is told from one that can’t be read', async () => {
  await open({ id: 'other' });
  await expectText('Cita no encontrada');
});
