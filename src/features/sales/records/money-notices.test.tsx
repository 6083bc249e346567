/*
 * Plays two desks that change the same sale and checks what the cashier is told. A test records or
 * watches a sale, syncs rows into the test replica as another desk would have left them, and reads
 * the notices on the screen or the entries still watched. A synced sale with `is_synced: null`
 * counts as settled by the server, while `false` or 0 keeps it out of the sales queries for the
 * time being. The watch list is one store shared by the whole module and saved to disk, so it has
 * to be emptied before each test.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { renderScreen, renderScreenHook, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestReplica } from '@/common/testing/test-replica';
import { useWatchedMoney } from './money-watch';
import { watchReservations } from './public/lost-on-sale';
import { MoneyNotices } from './public/money-notices';
import { watchRenewal } from './public/renewed-twice';
import { useRecordSalePayment } from './public/sale-payments-recorder';
import type { RecordedSale } from './public/sales-local-writer';

const TWICE = 'Cobraste una venta que ya se había cobrado en otra caja';

beforeEach(() => useWatchedMoney.setState({ watched: [] }));

/** Takes the whole debt, and starts the program anew. */
async function takeDebtAndRestart(): Promise<TestReplica> {
  // The sale has 100 of its 500 paid, so the 400 recorded below settles it exactly as far as this
  // desk can know.
  const { result, replica, unmount } = await renderScreenHook(useRecordSalePayment, {
    rows: {
      sales: [
        { id: 'v', status: 'PENDING', total: 500, paid_amount: 100, remaining_amount: 400, payment_status: 'partial' },
      ],
    },
  });
  const payment = { saleId: 'v', amount: 400, paymentMethod: 'CASH', sessionId: 's', receivedById: 'u1' } as const;
  await result.current.mutateAsync(payment);
  await unmount();
  const { name } = useWatchedMoney.persist.getOptions();
  // Setting the state also writes it to storage, so the saved text is taken first and put back
  // after the reset. Otherwise `rehydrate` would load the empty list, and nothing would show that
  // the entry survives on disk.
  const onDisk = localStorage.getItem(name!)!;
  useWatchedMoney.setState({ watched: [] });
  localStorage.setItem(name!, onDisk);
  await useWatchedMoney.persist.rehydrate();
  return replica;
}

test('what was watched before an update is still watched as what it was', async () => {
  const { name } = useWatchedMoney.persist.getOptions();
  const entry = { saleId: 'v', gymId: 'g', userId: 'u1', at: new Date().toISOString() };
  // Each id is the kind that the migration should find, so the last assertion can compare kinds
  // with ids. The empty `knownRenewals` matters: the kind depends on the field being there, not on
  // its having entries.
  const watched = [
    { ...entry, id: 'payment' },
    { ...entry, id: 'cancellation', knownPayments: ['p'] },
    { ...entry, id: 'membership', knownRenewals: [] },
    { ...entry, id: 'reservation', isReservation: true },
  ];
  // The store is at version 2, so a saved version 1 makes `rehydrate` run the migration.
  localStorage.setItem(name!, JSON.stringify({ state: { watched }, version: 1 }));
  await useWatchedMoney.persist.rehydrate();
  const kept = useWatchedMoney.getState().watched;
  expect(kept).toMatchObject(watched);
  expect(kept.map(({ kind }) => kind)).toEqual(watched.map(({ id }) => id));
});

/**
 * The day serves as the id too, which keeps the payments distinct and makes their order easy to
 * read.
 */
const payment = (amount: number, at: string) => ({
  id: at,
  sale_id: 'v',
  amount,
  payment_date_time: `${at} 10:00:00Z`,
});

/**
 * In order of time the sale gets 100, 50, this desk's own 400 and then 300, which adds up to the
 * 850 paid. Up to the own payment that is 550 against a total of 500, so this desk returns 50.
 * With the sale cancelled the total counts as 0, and the whole 400 goes back, but no more than
 * that payment.
 */
const fromOtherDesk = (replica: TestReplica, changes: object = {}) =>
  replica.sync({
    // What came after this payment is for the other desk to give back.
    salePayments: [payment(100, '2026-03-01'), payment(50, '2026-03-09'), payment(300, '2999-03-09')],
    sales: [{ id: 'v', folio: 'A-7', paid_amount: 850, is_synced: null, ...changes }],
  });

/**
 * Each call mounts the notices anew over the same replica, which stands for another start of the
 * program.
 */
const start = (replica: TestReplica, options: ScreenOptions = {}) =>
  renderScreen(<MoneyNotices />, { replica, ...options });

/**
 * Without the petty cash grant the advice is to ask management for the outflow. The first case
 * below adds that grant and is told to record it directly.
 */
const CASHIER = { sales: 'on', 'sales.day_sales': 'on' } as const;

test.each([
  [
    'the debt was taken before',
    {},
    TWICE,
    'devuelve $50.00 al cliente. Si sale del cajón, regístralo como egreso',
    { ...CASHIER, 'sales.day_sales.petty_cash': 'on' },
  ],
  [
    'the sale was cancelled',
    { status: 'CANCELLED' },
    'Cobraste una venta que ya estaba anulada',
    'devuelve $400.00 al cliente. Si sale del cajón, pide a gerencia que lo registre como egreso',
    CASHIER,
  ],
] as const)(
  'when at another desk %s, the cashier hears what to give back',
  async (_, changes, title, advice, grants) => {
    const replica = await takeDebtAndRestart();
    // The screen is up before the other desk's rows arrive, so the notice has to come from a
    // change in the replica and not from the first reading.
    await start(replica, { grants });
    await fromOtherDesk(replica, changes);
    await expect.element(page.getByText(title)).toBeVisible();
    await expect.element(page.getByText(`Venta #A-7: ${advice}`)).toBeVisible();
  },
);

test('the notice comes back at every start until it is closed, though not by closing it in "Ver como"', async () => {
  const replica = await takeDebtAndRestart();
  await fromOtherDesk(replica);
  const closeNotice = async () => {
    // Hidden from assistive technology until the notices have the focus.
    await page.getByRole('button', { name: 'Cerrar aviso', includeHidden: true }).click();
    // Waits until the notice is gone, so that the next step doesn't run while it is still closing.
    await expect.element(page.getByText(TWICE)).not.toBeInTheDocument();
  };
  const first = await start(replica);
  await expect.element(page.getByText(TWICE)).toBeVisible();
  // Unmounting takes the notice off the screen without settling it: the entry stays watched, and
  // the next start shows it again.
  await first.unmount();

  const second = await start(replica);
  await expect.element(page.getByText(TWICE)).toBeVisible();
  setPreviewLabel('Caja');
  // Runs even if an assertion fails before the label is reset below, so later tests don't inherit
  // the preview.
  onTestFinished(() => setPreviewLabel(null));
  await closeNotice();
  setPreviewLabel(null);
  await second.unmount();

  // The notice was closed during the preview, where `forgetMoney` changes nothing, so it must be
  // back here. Only the closing that follows empties the list.
  const third = await start(replica);
  await expect.element(page.getByText(TWICE)).toBeVisible();
  await closeNotice();
  await third.unmount();
  expect(useWatchedMoney.getState().watched).toEqual([]);
});

test('a colleague who signs in meanwhile reads it as what happened at this computer', async () => {
  const replica = await takeDebtAndRestart();
  await fromOtherDesk(replica);
  // The payment was watched under another user, so with `u2` signed in it is not their own and the
  // title speaks of the computer. It is shown at all because this session may see the sale amounts
  // of others.
  await start(replica, { session: { user: { id: 'u2', email: '', name: 'Laura', lastName: null } } });
  await expect
    .element(page.getByText('En esta computadora se cobró una venta que ya se había cobrado en otra caja'))
    .toBeVisible();
});

test('a membership that another desk had sold to the same member is told, but not one that the cashier knew of', async () => {
  const at = (hour: string) => `2026-03-05T${hour}:00:00.000Z`;
  // The hour decides which sale was first: KNOWN at 10, OTHER at 11, OWN at 12 and LATER at 13.
  // The id is also the folio, since the notice waits until both sales have one.
  const renewal = (id: string, hour: string) => ({
    id,
    user_id: 'ana',
    folio: id,
    status: 'COMPLETED' as const,
    created_at: at(hour),
  });
  const line = (id: string) => ({ id: `line ${id}`, sale_id: id, item_type: 'MEMBERSHIP' as const });
  // The hook only hands back `watchRenewal`; it is rendered to have a replica in place. KNOWN is
  // already there when OWN is watched, so it counts as a sale that the cashier could know of.
  const { result, replica, unmount } = await renderScreenHook(() => watchRenewal, {
    rows: {
      sales: [renewal('OWN', '12')],
      saleDetails: [line('OWN')],
      salesPublic: [renewal('KNOWN', '10')],
      saleDetailsPublic: [line('KNOWN')],
    },
  });
  await result.current({ id: 'OWN', userId: 'ana' } as RecordedSale);
  await unmount();
  await start(replica);
  const notice = page.getByText('Cobraste una membresía a quien ya había pagado una en otra caja');
  // The desk that was first says nothing.
  await replica.sync({ salesPublic: [renewal('LATER', '13')], saleDetailsPublic: [line('LATER')] });
  await expect.element(notice).not.toBeInTheDocument();
  // Earlier than OWN and absent when OWN was watched, so this is the one that raises the notice.
  await replica.sync({ salesPublic: [renewal('OTHER', '11')], saleDetailsPublic: [line('OTHER')] });
  await expect.element(notice).toBeVisible();
  await expect
    .element(page.getByText('Ventas #OTHER y #OWN. Si el cliente quería una sola, anula una de las dos.'))
    .toBeVisible();
  // With one of the two cancelled nothing is left to decide, and the open notice goes away without
  // anyone closing it.
  await replica.sync({ sales: [{ id: 'OWN', status: 'CANCELLED' }] });
  await expect.element(notice).not.toBeInTheDocument();
});

test('who charged offline what another desk had cancelled or charged first is told; a later cancellation is no news', async () => {
  // The position gives the folio further down: `kept` is A-2, `gone` A-3, `second` A-4 and `first`
  // A-5.
  const ids = ['kept', 'gone', 'second', 'first'];
  const line = (id: string) => ({ item_type: 'CLASS_ENROLLMENT' as const, item_reference_id: id, description: 'Yoga' });
  const { replica } = await renderScreen(<MoneyNotices />, {
    rows: {
      sales: ids.map((id) => ({ id, status: 'COMPLETED', is_synced: false })),
      saleDetails: ids.map((id) => ({ id, sale_id: id, ...line(id) })),
      classEnrollments: ids.map((id) => ({ id, status: 'pending' })),
    },
  });
  ids.forEach(watchReservations);
  // The losses and the settled sales arrive together. The enrollment of `second` was also sold as
  // A-1, ahead of its own A-4, while that of `first` was sold again as A-6, behind its A-5.
  await replica.sync({
    classEnrollments: [{ id: 'gone', status: 'cancelled' }],
    salesPublic: [
      { id: 'before', folio: 'A-1', status: 'COMPLETED' },
      { id: 'after', folio: 'A-6', status: 'COMPLETED' },
    ],
    saleDetailsPublic: [
      { id: 'before', sale_id: 'before', ...line('second') },
      { id: 'after', sale_id: 'after', ...line('first') },
    ],
    sales: ids.map((id, at) => ({
      id,
      folio: `A-${at + 2}`,
      is_synced: null,
      updated_at: new Date().toISOString(),
    })),
  });
  const watched = () => useWatchedMoney.getState().watched.map(({ saleId }) => saleId);
  // A sale that is settled with nothing lost leaves the list, which is how `kept` and `first` go.
  // The checks read the replica asynchronously, hence the polling.
  await expect.poll(watched).toEqual(['gone', 'second']);
  // `kept` is no longer watched, so this cancellation must not raise a notice: the buyer had the
  // place when the sale was settled.
  await replica.sync({ classEnrollments: [{ id: 'kept', status: 'cancelled' }], sales: [{ id: 'kept', notes: '' }] });
  await expect.element(page.getByText(/^Venta #A-3: «Yoga» .* se canceló\. Anula la venta, o devuelve/)).toBeVisible();
  await expect.element(page.getByText(/^Venta #A-4: «Yoga» ya está en otra venta/)).toBeVisible();
  expect(page.getByText(/^Venta #A-[25]/).query()).toBeNull();
});

test('who charged a locker that another desk had sold on credit is told, but not who is still owed for theirs', async () => {
  // Both sales name the same locker, held without an end date as for a debt. Only a sale paid in
  // full can conclude that the hold is somebody else's; for `owed` it may be its own.
  const ids = ['paid', 'owed'];
  const { replica } = await renderScreen(<MoneyNotices />, {
    rows: {
      sales: ids.map((id) => ({
        id,
        status: 'COMPLETED',
        payment_status: id === 'paid' ? 'paid' : 'partial',
        is_synced: 0,
      })),
      saleDetails: ids.map((id) => ({
        id,
        sale_id: id,
        item_type: 'LOCKER_RENTAL',
        item_reference_id: 'l7',
        metadata: '{"lockerId":"l7"}',
      })),
      lockers: [{ id: 'l7', number: '7', status: 'RESERVED', reserved_until: null }],
    },
  });
  ids.forEach(watchReservations);
  await replica.sync({ sales: ids.map((id) => ({ id, folio: id, is_synced: null })) });
  await expect.element(page.getByText(/^Venta #paid: El casillero 7 ya está vendido a crédito\. Anula/)).toBeVisible();
  await expect.poll(() => useWatchedMoney.getState().watched.map(({ saleId }) => saleId)).toEqual(['paid']);
});

test('what was reserved stays watched while it cannot be read', async () => {
  const failure = vi.spyOn(console, 'error').mockReturnValue();
  const sale = { id: 'v', status: 'COMPLETED' } as const;
  const place = { id: 'd', sale_id: 'v', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'place' } as const;
  await renderScreen(<MoneyNotices />, {
    rows: { sales: [sale], saleDetails: [place] },
    unreadable: ['classEnrollments'],
  });
  // The sale has no `is_synced` value, which counts as settled, so the check runs as soon as it is
  // watched.
  watchReservations('v');
  // The failure has to be seen first. The entry is there from the start, so its length alone would
  // prove nothing before the reading was tried.
  await expect.poll(() => failure.mock.calls.flat()).toContain('No se pudo leer lo reservado:');
  expect(useWatchedMoney.getState().watched).toHaveLength(1);
});

test('a locker that was sold twice is told to whoever charged it without getting the rental', async () => {
  const ids = ['first', 'second'];
  const line = {
    item_type: 'LOCKER_RENTAL',
    item_reference_id: 'l7',
    metadata: '{"lockerId":"l7","clientId":"ana"}',
  } as const;
  const { replica } = await renderScreen(<MoneyNotices />, {
    grants: CASHIER,
    rows: {
      sales: ids.map((id) => ({ id, status: 'COMPLETED', payment_status: 'paid', is_synced: false })),
      saleDetails: ids.map((id) => ({ id, sale_id: id, ...line })),
      lockers: [{ id: 'l7', number: '7', status: 'OCCUPIED' }],
      lockerRentals: [{ id: 'r7', locker_id: 'l7', user_id: 'ana', status: 'ACTIVE' }],
    },
  });
  const watched = () => useWatchedMoney.getState().watched.map(({ saleId }) => saleId);
  ids.forEach(watchReservations);
  // Its line still names the locker.
  await replica.sync({ sales: [{ id: 'first', folio: 'A-1', is_synced: null }] });
  await expect.poll(watched).toEqual(['second']);
  // Now the line of `first` names the rental `r7`, so that rental can no longer vouch for
  // `second`. Its line still names the locker, which is occupied, and the sale is reported as
  // lost.
  await replica.sync({
    saleDetails: [{ id: 'first', item_reference_id: 'r7' }],
    sales: [{ id: 'second', folio: 'A-2', is_synced: null }],
  });
  await expect
    .element(page.getByText(/^Venta #A-2: El casillero 7 ya no está disponible\. Pide a gerencia que anule la venta/))
    .toBeVisible();
});

test('after a change of shift, only what was lost before the sale arrived is told', async () => {
  const ids = ['early', 'late', 'visit', 'given'];
  const reserved = {
    early: { item_type: 'CLASS_ENROLLMENT' },
    late: { item_type: 'CLASS_ENROLLMENT' },
    visit: { item_type: 'APPOINTMENT' },
    given: { item_type: 'APPOINTMENT' },
  } as const;
  // The sales were settled at 10:00, so a cancellation at 09:00 came before and one at 11:00
  // after. This time is written with a space and the others with a `T`; compared as text, 10:00
  // would sort before 09:00, so they have to be compared as instants.
  const arrived = { status: 'COMPLETED', payment_status: 'paid', updated_at: '2026-03-09 10:00:00Z' } as const;
  await renderScreen(<MoneyNotices />, {
    rows: {
      sales: ids.map((id, at) => ({ id, folio: `A-${at + 1}`, is_synced: null, ...arrived })),
      saleDetails: Object.entries(reserved).map(([id, line]) => ({
        id,
        sale_id: id,
        item_reference_id: id,
        description: id,
        ...line,
      })),
      classEnrollments: [
        { id: 'early', status: 'cancelled', updated_at: '2026-03-09T09:00:00.000Z' },
        { id: 'late', status: 'cancelled', updated_at: '2026-03-09T11:00:00.000Z' },
      ],
      appointments: [
        { id: 'visit', status: 'cancelled', cancelled_at: '2026-03-09T09:00:00.000Z' },
        { id: 'given', status: 'cancelled', cancelled_at: '2026-03-09T11:00:00.000Z' },
      ],
    },
  });
  // The sales are settled long before they are watched here, so the check must go by the time
  // stored with the sale and not by the moment of the check.
  ids.forEach(watchReservations);
  const watched = () => useWatchedMoney.getState().watched.map(({ saleId }) => saleId);
  await expect.poll(watched).toEqual(['early', 'visit']);
  await expect.element(page.getByText(/^Venta #A-1: «early» .* se canceló/)).toBeVisible();
  await expect.element(page.getByText(/^Venta #A-3: «visit» .* se canceló/)).toBeVisible();
});
