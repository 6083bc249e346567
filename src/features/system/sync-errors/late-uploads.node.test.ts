/** Work done offline that reaches the backend late: under the next user, before its cash session or after its close. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { camelizeRow } from '@/common/powersync/rows';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { okResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { members } from '@main/powersync/tables/members.tables';
import { products } from '@main/powersync/tables/products.tables';
import { lockers } from '@main/powersync/tables/reception.tables';
import { sales } from '@main/powersync/tables/sales.tables';
import { employeeAttendance, employees } from '@main/powersync/tables/staff.tables';
import type { RunningService } from '../../../../service/start';
import { drawerBody, now } from '../../../../service/testing/request-bodies';
import type { SignedIn } from '../../../../service/testing/rest-client';
import { signInAs, soon, startTestService } from '../../../../service/testing/test-desk';
import { openUploadingDesk, type UploadingDesk } from '../../../../service/testing/uploading-desk';
import { describeServerDrop } from './describe-server-drop';
import { retryDeadLetter, type DeadLetter } from './replay-dead-letter';
import type { ServerDrop } from './sync-telemetry-client';

/**
 * Both are set anew before each test, so helpers may read them only while a test runs, not while
 * the file is being loaded.
 */
let service: RunningService;
let owner: SignedIn;

beforeEach(async () => {
  // Keeps the log lines of the service and the desks out of the test output; the calls are still
  // recorded by the spies.
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  service = await startTestService();
  owner = await signInAs(service, 'owner');
});

/**
 * Gets a new id at each call, so two payments of one sale are two rows. The session is the drawer
 * that took the money, which need not be the one where the sale was made.
 */
const payment = (saleId: string, sessionId: string, amount: number, paymentMethod = 'CASH') =>
  buildInsert('sale_payments', { id: randomUUID(), saleId, sessionId, paymentMethod, amount });

/** A sale of 100 pesos, of which `paid` are paid. */
const sale = (id: string, sessionId: string, paid: number, paymentMethod = 'CASH') => [
  buildInsert('sales', {
    id,
    sessionId,
    subtotal: 100,
    total: 100,
    paymentMethod,
    status: paid < 100 ? 'PENDING' : 'COMPLETED',
  }),
  buildInsert('sale_details', { id: randomUUID(), saleId: id, quantity: 1, unitPrice: 100, subtotal: 100, total: 100 }),
  payment(id, sessionId, paid, paymentMethod),
];

/**
 * The extra fields are spread last so that they can replace the defaults: the wage sets its own id
 * that way, because the payout must refer to the movement by it.
 */
const movement = (sessionId: string, transactionType: string, amount: number, more: object = {}) =>
  buildInsert('cash_register_transactions', {
    id: randomUUID(),
    sessionId,
    transactionType,
    amount,
    dateTime: now(),
    ...more,
  });

/** A wage of 300 pesos, paid from that drawer. */
const wage = (sessionId: string, employeeId: string) => [
  movement(sessionId, 'CASH_OUT', 300, { id: 'out', relatedPayrollPayoutId: 'wage' }),
  buildInsert('cash_payroll_payouts', {
    id: 'wage',
    employeeId,
    sessionId,
    cashTransactionId: 'out',
    totalAmount: 300,
    cashAmount: 300,
    periodStart: '2025-01-01',
    periodEnd: '2025-01-07',
    paidAt: now(),
  }),
];

/** The owner's own employee record. */
function addEmployee(): string {
  // Written straight into the service's store and not through a desk, so the record exists on the
  // server even while a desk's uploads are paused. It returns what the insert gives, which the
  // tests use as the employee's id.
  const { store } = service;
  const gym_id = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
  return store.transaction(() =>
    store.insert(employees, { gym_id, user_id: owner.userId, start_date: '2024-01-01', position: 'Dirección' }),
  );
}

/**
 * A desk closes a drawer by an ordinary update that carries the action and its payload in two
 * columns. The counted cash travels in the JSON payload; the totals and the discrepancy aren't
 * sent, and the tests read them from the session afterwards.
 */
const closing = (id: string, actualClosingBalance: number) =>
  buildUpdate(cashRegisterSessions, id, {
    status: 'CLOSED',
    pendingWorkflowAction: 'close',
    pendingWorkflowPayload: JSON.stringify({ actualClosingBalance, closingNotes: null }),
  });

/**
 * Read as the owner, whoever uploaded the changes.
 */
const serverDrops = async (): Promise<ServerDrop[]> => (await owner.call('GET /sync-telemetry/drops')).body.data;

/** Presses "Reintentar" on the oldest refused change. */
async function retryOldest(desk: UploadingDesk): Promise<void> {
  // The id is cast to a number because as text "10" would sort before "9", and the retries have to
  // follow the order in which the changes were made.
  const [letter] = await desk.rows<SqlRow>(
    `SELECT * FROM upload_dead_letters WHERE status = 'pending' ORDER BY CAST(transaction_id AS INTEGER)`,
  );
  // Lets the app's own retry code run against this desk's database. Just the two methods it needs
  // here are given, hence the cast below.
  const adapter: Pick<PowerSyncAdapter, 'query' | 'executeBatch'> = {
    query: async (sql, params = []) => okResult(await desk.rows<SqlRow>(sql, ...params)),
    executeBatch: (statements) => desk.write(...statements).then(() => okResult({ rowsAffected: 0 })),
  };
  // Registered again at each retry, so that the retry acts on the desk passed in and not on one
  // used before.
  registerReplicaAdapter(adapter as PowerSyncAdapter);
  expect(await retryDeadLetter(camelizeRow<DeadLetter>(letter!))).toMatchObject({ success: true });
  // A successful retry only puts the change back in the queue; the tests may look at the server's
  // answer after the upload has ended.
  await desk.uploaded();
}

// One cashier works at two desks, and the second one's drawer is opened while another of theirs is
// open on the server. The test follows the refused changes until both cuts are exact on both
// desks.
test('a drawer opened offline at a second desk is refused; retried later, its cut has its sales', async () => {
  const cashier = await signInAs(service, 'cashier');
  const [first, second] = [await openUploadingDesk(service, cashier), await openUploadingDesk(service, cashier)];
  const [a, b] = [drawerBody(cashier, 500), drawerBody(cashier, 200)];
  // Paused before anything is written there, so that the whole shift of the second desk goes up
  // late, after the first drawer has been opened.
  second.pauseUploads();
  await first.write(buildInsert('cash_register_sessions', a));
  await first.write(...sale('at-first', a.id, 100));
  await second.write(buildInsert('cash_register_sessions', b));
  await second.write(...sale('cash', b.id, 100));
  await second.write(...sale('card', b.id, 100, 'CARD'));
  await second.write(...sale('in-parts', b.id, 30));
  await second.write(payment('in-parts', b.id, 45.5));
  await second.write(movement(b.id, 'CASH_OUT', 20));
  // The cash that should be in the drawer: 200 at the opening, 100 from the cash sale, 30 and 45.5
  // from the sale paid in parts, less the 20 taken out, which makes 355.5. The card sale adds
  // nothing to it.
  await second.write(closing(b.id, 355.5));
  await first.uploaded();
  second.resumeUploads();
  await second.uploaded();
  // Seven writes were queued, and three of them come back as refused; the sales aren't lost with
  // the opening.
  expect(await second.deadLetters()).toHaveLength(3);

  // The first drawer is closed before the opening of the second is retried. Its count of 600 is
  // the 500 it opened with plus the cash sale of 100.
  await first.write(closing(a.id, 600));
  await first.uploaded();
  await retryOldest(second);
  // The close can be retried once the server's version of the session is here.
  await soon(async () =>
    expect(await second.rows('SELECT total_sales FROM cash_register_sessions WHERE id = ?', b.id)).toEqual([
      { total_sales: 175.5 },
    ]),
  );
  await retryOldest(second);
  await retryOldest(second);

  // Ordered by the opening balance, so the second desk's drawer, opened with 200, comes before the
  // first one's, opened with 500. The sales and payments are counted by their session to show that
  // they hang on the right drawer.
  const cuts = `SELECT status, total_sales, discrepancy, adjusted_discrepancy,
    (SELECT count(*) FROM sales WHERE session_id = cut.id) AS sales,
    (SELECT sum(amount) FROM sale_payments WHERE session_id = cut.id) AS paid
    FROM cash_register_sessions cut ORDER BY opening_balance`;
  // In the rows below, total_sales holds the cash alone, 100 + 30 + 45.5 = 175.5, while the sum of
  // the payments also has the 100 paid by card, 275.5.
  const exact = { status: 'CLOSED', discrepancy: 0, adjusted_discrepancy: null };
  for (const desk of [first, second])
    await soon(async () =>
      expect(await desk.rows(cuts)).toEqual([
        { ...exact, total_sales: 175.5, sales: 3, paid: 275.5 },
        { ...exact, total_sales: 100, sales: 1, paid: 100 },
      ]),
    );
  // The refusals themselves are expected among the drops, so they are left out; no drop with
  // another reason may remain.
  expect((await serverDrops()).filter(({ reason }) => reason !== 'TERMINAL_4XX')).toEqual([]);
});

// Three drawers are involved: the cashier's, closed before the wage paid from it arrives; the
// manager's, which gives back what the cancelled sale had received; and the owner's, which takes
// the rest of that sale offline.
test('a drawer is closed and a sale cancelled while the owner, offline, pays from the one and takes the rest of the other', async () => {
  const [cashier, manager] = [await signInAs(service, 'cashier'), await signInAs(service, 'manager')];
  const [till, office] = [await openUploadingDesk(service, cashier), await openUploadingDesk(service, owner)];
  // The different opening balances, 500, 100 and 0, also fix the order of the rows in the query at
  // the end.
  const [closed, returning, owners] = [drawerBody(cashier, 500), drawerBody(manager, 100), drawerBody(owner, 0)];
  await till.write(buildInsert('cash_register_sessions', closed));
  await till.write(...sale('owed', closed.id, 30));
  await till.uploaded();
  await manager.call('POST /cash-register-sessions/open', returning);
  await owner.call('POST /cash-register-sessions/open', owners);

  // From here on the server knows nothing of the wage or of the last 70 pesos until the uploads
  // resume, while the cancellation and the close reach it first.
  office.pauseUploads();
  await office.write(...wage(closed.id, addEmployee()));
  await office.write(payment('owed', owners.id, 70));
  expect((await manager.call('POST /sales/owed/cancel', {})).status).toBe(201);
  // The cashier counts 230, as 500 + 30 in cash less the wage of 300. The server hasn't seen the
  // wage, expects 530 and records a discrepancy of -300. When the wage arrives, that signed figure
  // stays and the adjusted one becomes 0.
  await till.write(closing(closed.id, 230));
  await till.uploaded();
  office.resumeUploads();
  await office.uploaded();

  expect(await office.deadLetters()).toEqual([]);
  const cuts = `SELECT total_sales, total_returns, discrepancy, adjusted_discrepancy FROM cash_register_sessions
    ORDER BY opening_balance DESC`;
  // A drawer that is still open has no count yet, so neither discrepancy has a value.
  const stillOpen = { discrepancy: null, adjusted_discrepancy: null };
  await soon(async () =>
    expect(await office.rows(cuts)).toEqual([
      // The count was right: what was missing was the wage.
      { total_sales: 30, total_returns: 0, discrepancy: -300, adjusted_discrepancy: 0 },
      { total_sales: 0, total_returns: 30, ...stillOpen },
      { total_sales: 70, total_returns: 0, ...stillOpen },
    ]),
  );
  // Taken from the customer, and still to be given back.
  expect(await office.rows('SELECT status, paid_amount, remaining_amount FROM sales')).toEqual([
    { status: 'CANCELLED', paid_amount: 70, remaining_amount: 0 },
  ]);
  // A wage charged to a drawer that was already closed is kept, but leaves a payout review that
  // carries this flag.
  const { flags } = service.store.get<{ flags: string }>('SELECT flags FROM cash_payroll_payout_reviews')!;
  expect(JSON.parse(flags)).toContain('turno_firmado');
});

// Covers both sides of an upload by someone with fewer permissions: records of what already
// happened are stored, while prices and payroll rules keep the server's values. The last part
// checks that each such case reaches the owner in words.
test("the owner's offline day goes up under the trainer: records are kept, prices are not, and the page says so", async () => {
  const { store } = service;
  const { branchId } = owner;
  const employeeId = addEmployee();
  const desk = await openUploadingDesk(service, owner);
  // Uploaded under the owner before the pause, so that the server holds the prices 15 and 150. The
  // changes made later are then updates to known records, and it can be seen whether the old price
  // survives.
  await desk.write(
    buildInsert('product_categories', { id: 'drinks', name: 'Bebidas' }),
    buildInsert('products', { id: 'water', categoryId: 'drinks', sku: 'W', name: 'Water', salePrice: 15 }),
    buildInsert('LOCKERS', { id: 'locker', branchId, number: '1', size: 'SMALL', monthlyRentalPrice: 150 }),
  );
  await desk.uploaded();

  desk.pauseUploads();
  const drawer = drawerBody(owner, 500);
  // Each inner list is one write, so its rows go up together. The order is that of a real day, as
  // later entries refer to earlier ones: the shift is clocked out after it was added, and the sale
  // gets its second payment after the first.
  const day = [
    [buildInsert('cash_register_sessions', drawer)],
    [
      buildInsert('USERS', { id: 'ana', name: 'Ana', lastName: 'Paz' }),
      buildInsert('members', { id: 'member', userId: 'ana', joinDate: '2025-01-10' }),
    ],
    [buildUpdate(members, 'member', { accessControlStatus: 'ACTIVE' })],
    [buildInsert('USERS', { id: 'luis', name: 'Luis', lastName: 'Mar' })],
    [
      buildInsert('GYM_ACCESS_LOGS', {
        id: 'entry',
        branchId,
        userId: 'ana',
        entryTime: now(),
        accessType: 'MEMBERSHIP',
      }),
    ],
    [
      buildInsert('employee_attendance', {
        id: 'shift',
        employeeId,
        workDate: '2025-01-10',
        clockIn: '2025-01-10T14:00:00Z',
      }),
    ],
    [buildUpdate(employeeAttendance, 'shift', { clockOut: now() })],
    [
      buildInsert('inventory_counts', { id: 'count', branchId, scope: 'FULL', startedAt: now(), submittedAt: now() }),
      buildInsert('inventory_count_lines', {
        id: 'line',
        countId: 'count',
        productId: 'water',
        countedQty: 2,
        countedAt: now(),
      }),
    ],
    sale('sale', drawer.id, 40),
    [
      payment('sale', drawer.id, 60),
      buildUpdate(sales, 'sale', { paidAmount: 100, remainingAmount: 0, paymentStatus: 'paid' }),
    ],
    [movement(drawer.id, 'CASH_IN', 50)],
    wage(drawer.id, employeeId),
    [closing(drawer.id, 350)],
    [buildUpdate(products, 'water', { name: 'Agua', salePrice: 1, taxable: false })],
    [buildUpdate(lockers, 'locker', { size: 'LARGE', monthlyRentalPrice: null })],
    [buildInsert('attendance_config', { id: 'rules', autoClockOutAfterHours: 10, holidayMultiplier: 3 })],
  ];
  for (const statements of day) await desk.write(...statements);
  // The trainer takes over after everything has been written, so the changes are the owner's, but
  // the upload is made with the trainer's permissions.
  const trainer = await signInAs(service, 'trainer');
  desk.resumeUploads(trainer);
  await desk.uploaded();

  expect(await desk.deadLetters()).toEqual([]);
  const stored = (columns: string, table: string) => store.get(`SELECT ${columns} FROM ${table}`);
  // No difference in the drawer: 500 at the opening, 40 and 60 from the sale and 50 put in, less
  // the wage of 300, makes the 350 that was counted.
  expect(stored('status, discrepancy', 'cash_register_sessions')).toEqual({ status: 'CLOSED', discrepancy: 0 });
  expect(stored('status, paid_amount', 'sales')).toEqual({ status: 'COMPLETED', paid_amount: 100 });
  // The new name is stored, but the price stays at 15 instead of 1, and the product stays taxable
  // although the change said otherwise.
  expect(stored('name, sale_price, taxable', `products WHERE id = 'water'`)).toEqual({
    name: 'Agua',
    sale_price: 15,
    taxable: 1,
  });
  // The size changes, while the rent stays at 150: clearing a price needs the permission just as
  // changing it does.
  expect(stored('size, monthly_rental_price AS price', 'LOCKERS')).toEqual({ size: 'LARGE', price: 150 });
  // The hours are taken from the new row, but the multiplier is 2 and not the 3 that was sent.
  expect(stored('auto_clock_out_after_hours AS hours, holiday_multiplier', 'attendance_config')).toEqual({
    hours: 10,
    holiday_multiplier: 2,
  });

  // Holds the trainer alone. A drop put down to the owner would read as a user who is no longer in
  // the gym, so the expected texts also prove who is named.
  const names = new Map([[trainer.userId, 'Iván']]);
  // Only the first sentence is compared, which has the name, the kind of case and the permission;
  // the advice after it may be reworded freely.
  const shown = (await serverDrops()).map((drop) => describeServerDrop(drop, names).accion.split('. ')[0]!);
  // Sorted because the order of the drops doesn't matter here. The quotation mark « comes after
  // the plain letters, so the texts that name an action directly are last.
  expect(shown.toSorted()).toEqual([
    'Iván sincronizó esta acción sin tener ese permiso',
    'Iván sincronizó un cambio de precio sin permiso para «Editar precios de renta»',
    'Iván sincronizó un cambio de precio sin permiso para «Editar producto»',
    expect.stringMatching(/^Iván sincronizó un cambio en las reglas de nómina .* para «Editar el sueldo»$/),
    'Iván sincronizó «Abrir Corte de Caja» sin tener ese permiso',
    'Iván sincronizó «Cerrar Corte» sin tener ese permiso',
    'Iván sincronizó «Cobrar una venta» sin tener ese permiso',
    'Iván sincronizó «Pagar sueldos desde caja» sin tener ese permiso',
    'Iván sincronizó «Registrar pago de una venta pendiente» sin tener ese permiso',
  ]);
});

/**
 * Looked up when called, as the ids belong to the service started for the running test.
 */
const roleOf = (key: string) => service.store.get<{ id: string }>('SELECT id FROM "ROLES" WHERE key = ?', key)!.id;

// Two ways to lose access between the sale and its upload. The rows are built while the file
// loads, before any service exists, so each holds a function that the test calls later.
test.each([
  [
    'dismissed',
    async (userId: string) => {
      // The cashier needs an employee record before it can be deactivated, and that record needs a
      // position, hence the three calls in this order.
      const positionId = (await owner.call('POST /employee-positions/', { name: 'Caja' })).body.id;
      const employment = { userId, positionId, startDate: '2025-01-06', isTrainer: false };
      const { id } = (await owner.call('POST /employees/', employment)).body;
      return owner.call(`PATCH /employees/${id}/deactivate`);
    },
  ],
  [
    'left with no staff role',
    (userId: string) => {
      // Replaces the whole list of roles, leaving the user as a plain member.
      const member = roleOf('member');
      return owner.call(`PATCH /users/${userId}/roles`, { roleIds: [member], primaryRoleId: member });
    },
  ],
])("what a cashier sold offline, %s meanwhile, waits for the next user's sign-in", async (_how, lockOut) => {
  // A copy, because its token is replaced further down.
  const cashier = { ...(await signInAs(service, 'cashier')) };
  // Grows whenever the desk asks for its options, which shows from outside that it has tried to
  // connect with the locked-out user.
  let passes = 0;
  const desk = await openUploadingDesk(service, cashier, () => ({ clientVersion: `1.0.${++passes}` }));
  desk.pauseUploads();
  const drawer = drawerBody(cashier, 500);
  await desk.write(buildInsert('cash_register_sessions', drawer));
  await desk.write(...sale('sold', drawer.id, 100));
  // Has to succeed after the sale was made and before the uploads resume; otherwise the changes
  // would go up under a cashier who still has access.
  expect(await lockOut(cashier.userId)).toMatchObject({ status: 200 });

  desk.resumeUploads();
  // Waits until the desk has tried or has lost its connection. If the next user signed in sooner,
  // the test could pass without the locked-out cashier ever having been used.
  await soon(() => expect(passes > 0 || !desk.db.connected).toBe(true));
  const next = await signInAs(service, 'receptionist');
  // The desk was opened with this object, so the new token is put into it as well as handing over
  // the next user.
  cashier.token = next.token;
  desk.resumeUploads(next);
  await desk.uploaded();
  // The changes were held back and not refused: nothing went to the dead letters, and the sale
  // keeps its drawer and its 100 pesos.
  expect(await desk.deadLetters()).toEqual([]);
  expect(service.store.all('SELECT id, session_id, paid_amount FROM sales')).toEqual([
    { id: 'sold', session_id: drawer.id, paid_amount: 100 },
  ]);
});
