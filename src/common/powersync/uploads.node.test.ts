/** The real sync client's queue, uploaded to the local backend, which validates every request. */
import { randomUUID } from 'node:crypto';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { SqlValue } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { ColumnDefinition } from '@main/powersync/tables/define-table';
import { maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import { allTables, tableByName } from '@main/powersync/tables/replica-schema';
import { propertyOf, writeOptionsOf } from '@main/powersync/tables/rows';
import { employeeAttendance, employees } from '@main/powersync/tables/staff.tables';
import { NEVER_SENT_KEYS } from '@main/powersync/tables/uploaded-columns';
import { Clock } from '../../../service/core/clock';
import { ObjectStorage } from '../../../service/core/object-storage';
import { startService, type RunningService } from '../../../service/start';
import { signInAs } from '../../../service/testing/test-desk';
import { openUploadingDesk } from '../../../service/testing/uploading-desk';
import { parseDeadLetterOps } from './dead-letters';
import { INLINE_CHILD_PARENT } from './inline-children';
import { saleOf, salesOnRecord } from './testing/sale-of';
import { buildInsert, buildUpdate } from './write-builders';

/**
 * Reassigned before each test, so the helpers below read it when they are called; a copy kept at
 * module level would still point at a closed service.
 */
let service: RunningService;

beforeEach(async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  service = await startService();
  // Registered right after the start, so the service is closed whether the test passes or fails,
  // and no rows carry over into the next one.
  onTestFinished(() => service.close());
});

/**
 * `changed` gets the desk's session and returns the parts to replace, which is how the tests below
 * fake a crash, another address or a disconnection without touching the sync client.
 */
async function openOwnersDesk(changed?: Parameters<typeof openUploadingDesk>[2]) {
  return openUploadingDesk(service, await signInAs(service, 'owner'), changed);
}

/**
 * Reads the server's store and not the desk's replica, so a row seen here has really been
 * uploaded.
 */
const stored = (sql: string) => service.store.all(sql);

test(
  '500 sales made without the service arrive once each, with answers lost and a desk that stops in between',
  { timeout: 60_000 },
  async () => {
    let stops = 3;
    const desk = await openOwnersDesk((session) => ({
      nextTransaction: async () => {
        const transaction = await session.nextTransaction();
        // Rejecting here imitates a desk that stops after its requests went out but before the
        // queue forgot them, so the same transaction is sent again. With `stops` at 3 the calls
        // leave 2, 1 and 0 and reject; the fourth leaves -1 and completes.
        const complete = () => (--stops >= 0 ? Promise.reject(new Error('stopped')) : transaction!.complete());
        // An empty queue gives no transaction, and that has to pass through unchanged. The real
        // `complete` is called on the original object, not on this copy.
        return transaction && { ...transaction, complete };
      },
    }));
    // The sales are written while REST is down, so all of them pile up in the queue before the
    // first one can be answered.
    service.set({ restUp: false });
    for (let i = 0; i < 500; i++) await desk.write(...saleOf(randomUUID()));
    // The faults are set before the service comes back, so they strike the first sales: two get no
    // answer and another gets a 503. All of these must be retried under the same ids.
    service.next({ route: 'POST /sales', times: 2, dropAnswer: true });
    service.next({ route: 'POST /sales', refuse: 503 });
    service.set({ restUp: true });
    await desk.uploaded();
    // A sale pays 58, so 500 of them make 29,000. A retry stored twice would raise the counts or
    // the sum, and a lost one would lower them.
    expect(stored(salesOnRecord)).toEqual([{ sales: 500, folios: 500, lines: 500, paid: 29_000 }]);
    expect(await desk.deadLetters()).toEqual([]);
  },
);

test('paid sales wait in the queue while the network answers in the server’s place, and then arrive once each', async () => {
  const page = '<!doctype html><title>Acceso a la red</title>';
  const html = { 'Content-Type': 'text/html' };
  // Seven answers that a login page of a network might give. The redirect is the most deceptive,
  // as following it ends in a 200 with valid JSON. The 403 and 404 look like refusals, yet must
  // not turn a paid sale into a dead letter.
  const answers: ((response: ServerResponse) => void)[] = [
    (response) => response.writeHead(302, { Location: '/sign-in' }).end(),
    (response) => response.writeHead(200, html).end(page),
    (response) => response.writeHead(200).end(page),
    (response) => response.writeHead(403, html).end(page),
    (response) => response.writeHead(404, html).end(page),
    (response) => response.writeHead(200).end(),
    (response) => response.writeHead(200).end('Inicia sesión para navegar'),
  ];
  const portal = createServer(({ url }, response) => {
    // The page behind the redirect takes nothing from the list, so one upload attempt uses up one
    // answer.
    if (url === '/sign-in') response.writeHead(200, { 'Content-Type': 'application/json' }).end('{}');
    else (answers.shift() ?? (() => response.destroy()))(response);
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens; the
  // address below can't be read earlier.
  await new Promise<void>((resolve) => portal.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void portal.close());
  const address = `http://127.0.0.1:${(portal.address() as AddressInfo).port}`;

  // While answers remain the desk is sent to the portal; after the last one the override is empty
  // and its usual address applies again.
  const desk = await openOwnersDesk(() => (answers.length > 0 ? { apiUrl: address } : {}));
  // One sale more than there are false answers, so even if each answer cost a different sale, the
  // totals below would show it.
  for (let i = 0; i < 8; i++) await desk.write(...saleOf(randomUUID()));
  await desk.uploaded();
  // Proves that the seven answers were really given; otherwise the test could pass without meeting
  // the portal.
  expect(answers).toEqual([]);
  expect(stored(salesOnRecord)).toEqual([{ sales: 8, folios: 8, lines: 8, paid: 464 }]);
  expect(await desk.deadLetters()).toEqual([]);
});

test('a transaction refused halfway waits as a dead letter, from which it can be sent again without doing anything twice', async () => {
  const desk = await openOwnersDesk();
  const sale = randomUUID();
  // Only the next supplier request is refused, so the second supplier, written below, gets
  // through.
  service.next({ route: 'POST /suppliers', refuse: 422 });
  // One write is one transaction: the sale's requests go first and succeed, and then the supplier
  // is refused. That leaves the transaction half done on the server.
  await desk.write(...saleOf(sale), buildInsert('suppliers', { id: randomUUID(), name: 'Aguas' }));
  await desk.write(buildInsert('suppliers', { id: randomUUID(), name: 'Behind it' }));
  await desk.uploaded();
  // A refusal that retrying can't cure must not block the queue: the later transaction has
  // arrived, the refused supplier has not.
  expect(stored('SELECT name FROM suppliers')).toEqual([{ name: 'Behind it' }]);
  const [letter, ...others] = await desk.deadLetters();
  expect(others).toEqual([]);
  expect(letter!.error_message).toContain('→ 422');

  const ops = parseDeadLetterOps(letter!.ops_json);
  // The letter keeps the whole transaction in its order, including the sale that the server
  // already has, so sending it again repeats the sale too.
  expect(ops.map(({ table }) => table)).toEqual(['sales', 'sale_details', 'sale_payments', 'suppliers']);
  // Writes the operations back under their old ids, which is what lets the server recognise the
  // sale. The placeholders are one for the id and one more per column: two columns give `?, ?, ?`.
  await desk.write(
    ...ops.map(({ table, id, opData = {} }) => ({
      sql: `INSERT OR REPLACE INTO ${table} (id, ${Object.keys(opData).join(', ')})
            VALUES (?${', ?'.repeat(Object.keys(opData).length)})`,
      params: [id, ...Object.values(opData)] as string[],
    })),
  );
  await desk.uploaded();
  expect(stored('SELECT name FROM suppliers ORDER BY name')).toEqual([{ name: 'Aguas' }, { name: 'Behind it' }]);
  // Still one sale with one payment of 58, although it was sent twice.
  expect(stored(salesOnRecord)).toEqual([{ sales: 1, folios: 1, lines: 1, paid: 58 }]);
});

test('an upload without an answer ends when the desk disconnects', async () => {
  const ending = new AbortController();
  let ended = 0;
  const desk = await openOwnersDesk((session) => ({
    signal: ending.signal,
    // Being asked for a transaction after the abort means that the upload loop has moved on, so
    // the request that was hanging has ended.
    nextTransaction: async () => {
      if (ending.signal.aborted) ended++;
      return session.nextTransaction();
    },
  }));
  // Far longer than the waits below last, so the answer can't arrive in time and end the upload by
  // itself.
  service.next({ route: 'POST /suppliers', delayMs: 60_000 });
  await desk.write(buildInsert('suppliers', { id: randomUUID(), name: 'Aguas' }));
  // The row is in the store while its answer is still held back, so the abort hits a request that
  // the server has already carried out.
  await vi.waitFor(() => expect(stored('SELECT name FROM suppliers')).toHaveLength(1));
  ending.abort();
  await vi.waitFor(() => expect(ended).toBeGreaterThan(0));
  // Without an answer the desk can't know that the supplier was stored, so the operation stays in
  // the queue to be sent again.
  expect(await desk.rows('SELECT count(*) AS n FROM ps_crud')).toEqual([{ n: 1 }]);
});

/** The terminals' columns of a member, and the wage behind a cash-out. */
const NOT_OF_A_SCREEN = /^(access_control|device|last_synced|related_payroll)_/;

/** What only the server's actions write: an expense's approval, its payment and its drawer. */
const OF_AN_ACTION = /^EXPENSES\.(authorized|approved|paid|receipt|expense|petty_cash|session|transaction)_/;

/** Rows that come with others, or are the server's but for a few columns. */
const WRITTEN_IN_OTHER_WAYS = new Set([
  ...Object.keys(INLINE_CHILD_PARENT),
  'CLASS_SESSIONS',
  // Only the REST API writes these.
  'CLASS_TEMPLATES',
  'GYM_ACCESS_LOGS',
  'attendance_config',
  'cash_payroll_payouts',
  'employee_attendance',
  'gym_challenge_winners',
  'inventory_counts',
  'maintenance_order_costs',
  'product_costs',
]);

test(
  'every column that a screen may write or empty arrives so, but for those that the server sets itself',
  { timeout: 60_000 },
  async () => {
    // Only a super administrator may write every table.
    const desk = await openUploadingDesk(service, await signInAs(service, 'support'));
    // Ids by table name. Rows made to be pointed at are kept here, and later replaced by the row
    // that the desk itself uploaded for that table.
    const rows = new Map<string, string>();

    /** A photo must be there before its record. */
    const storedPhoto = (key: string) => {
      const objects = new ObjectStorage(service.store, new Clock());
      objects.put(rowIn('GYMS'), key, 'image/png', Buffer.from('bytes'));
      return key;
    };
    /** A row to point at; the first one that is there, else one made for it. */
    const rowIn = (name: string): string => {
      const known = rows.get(name) ?? service.store.get<{ id: string }>(`SELECT id FROM "${name}"`)?.id;
      if (known) return known;
      const table = tableByName(name)!;
      // Only what the table demands is filled in. A required reference leads back here through
      // `valueFor`, so required references that form a circle, with no row there yet, would never
      // end.
      const required = Object.entries(table.columns).filter(([, { notNull, generated }]) => notNull && !generated);
      const row = Object.fromEntries(required.map(([column, its]) => [column, valueFor(column, its, 0)]));
      // Goes straight into the server's store, since this row is only scenery and its upload isn't
      // under test.
      const id = service.store.transaction(() => service.store.insert(table, row));
      rows.set(name, id);
      return id;
    };
    // Version 0 is for the insert and 1 for the update. Where a column allows it the two differ,
    // so that an update that never arrived shows. The order of the checks matters: special columns
    // come before the general rules for their kind.
    const valueFor = (column: string, definition: ColumnDefinition, version: number) => {
      const { references, values, kind, format } = definition;
      // A closed order takes no more changes.
      if (definition === maintenanceOrders.columns.status) return ['REQUESTED', 'IN_PROGRESS'][version]!;
      if (references) return rowIn(references.table);
      if (column === 'branch_id') return rowIn('BRANCHES');
      // Of a sale, whose other amounts are all the same: what it costs without VAT, and the VAT.
      if (column === 'total') return 2 * (version + 2);
      if (column === 'prizes') return JSON.stringify([{ rank: 1, label: `x${version}` }]);
      if (column === 'photo_r2_key') return storedPhoto(`equipment-photos/x${version}`);
      if (column === 'r2_key') return storedPhoto(`maintenance-orders/${rowIn('maintenance_orders')}/x${version}`);
      // A challenge that has begun keeps its terms.
      if (column === 'starts_at') return `2999-01-1${version}T10:00:00.000Z`;
      if (column === 'ends_at') return `2999-02-1${version}T10:00:00.000Z`;
      // The remainder keeps the index inside short lists: a list of one value gives that value for
      // both versions.
      if (values) return values[version % values.length]!;
      if (kind === 'boolean') return version;
      if (kind !== 'text') return version + 2;
      const day = `2025-01-1${version}`;
      if (format === 'instant') return `${day}T10:00:00.000Z`;
      if (format === 'time of day') return `0${version}:30`;
      return format === 'json' ? `[${version}]` : format ? day : `x${version}`;
    };

    // One list per step of the loop below, holding the columns whose stored value isn't the one
    // that the desk wrote.
    const lost: [inserted: string[], updated: string[], emptied: string[]] = [[], [], []];
    for (const table of allTables.filter(
      ({ writtenBy, name }) => writtenBy === 'desk' && !WRITTEN_IN_OTHER_WAYS.has(name),
    )) {
      // Leaves the columns that a screen may send. `related_payroll_payout_id`, for example, is
      // dropped by its prefix, whatever its table, while the pattern for actions applies to
      // EXPENSES alone.
      const written = Object.entries(table.columns).filter(
        ([column, { serverOwned, deskOnly }]) =>
          !(
            serverOwned ||
            deskOnly ||
            column === 'id' ||
            NEVER_SENT_KEYS.has(column) ||
            NOT_OF_A_SCREEN.test(column)
          ) && !OF_AN_ACTION.test(`${table.name}.${column}`),
      );
      const filled = (version: number) =>
        written.map(([column, its]): [string, SqlValue] => [column, valueFor(column, its, version)]);
      // Only clearable columns are emptied. A table without any still gets an update, which then
      // carries just its stamps.
      const emptied = written.flatMap(([column, its]): [string, SqlValue][] => (its.clearable ? [[column, null]] : []));
      const recordOf = (values: [string, SqlValue][]): object =>
        Object.fromEntries(values.map(([column, value]) => [propertyOf(column), value]));
      // A person has one open drawer: not also the one that rows before this table were made to point at.
      if (table.name === 'cash_register_sessions')
        service.store.run("UPDATE cash_register_sessions SET status = 'CLOSED'");
      const id = randomUUID();
      // The amounts must agree with the sale's own: 6 less a discount of 2 is 4, which is the
      // `total` of version 0 and what the card pays.
      const sold = { quantity: 1, unitPrice: 6, subtotal: 6, discount: 2, total: 4 };
      const ofSale = [
        buildInsert('sale_details', { id: randomUUID(), saleId: id, ...sold }),
        buildInsert('sale_payments', { id: randomUUID(), saleId: id, paymentMethod: 'CARD', amount: 4 }),
      ];
      // Insert, change, empty: each step works on the row that the step before has left.
      for (const [step, values] of [filled(0), filled(1), emptied].entries()) {
        const record = recordOf(values);
        if (step === 0)
          await desk.write(
            buildInsert(table.name, { id, ...record }, writeOptionsOf(table)),
            ...(table.name === 'sales' ? ofSale : []),
          );
        else await desk.write(buildUpdate(table, id, record));
        // Waits at each step, so that the row read next shows this step alone and a loss is put
        // down to the right one.
        await desk.uploaded();
        const row = service.store.find(table, id);
        // If the row never arrived, `row` is missing and all the columns of the step count as
        // lost.
        for (const [column, value] of values) if (row?.[column] !== value) lost[step]!.push(`${table.name}.${column}`);
      }
      rows.set(table.name, id);
    }
    expect(await desk.deadLetters()).toEqual([]);
    // These differ from what the desk sent already at the insert, and so again at the update.
    const setByTheServer = [
      'members.regulations_accepted_at',
      'members.contract_accepted_at',
      'cash_register_sessions.actual_closing_balance',
      'cash_register_sessions.closed_at',
      'cash_register_sessions.reconciled_at',
      'cash_register_sessions.closing_notes',
      'cash_register_sessions.reconciliation_notes',
      'maintenance_order_attachments.uploaded_by_kind',
    ];
    // These take the desk's value at the insert and keep it: the update's value doesn't replace
    // it.
    const setOnce = [
      'products.current_stock',
      'sale_payments.is_reversal',
      'cash_register_sessions.status',
      'LOCKERS.status',
      'maintenance_orders.priority',
    ];
    // Sorted on both sides, so the order of tables and columns doesn't matter. A new column that
    // fails to arrive breaks the test until it is listed above.
    const [inserted, updated, emptied] = lost.map((columns) => columns.toSorted());
    expect(inserted).toEqual(setByTheServer.toSorted());
    expect(updated).toEqual([...setByTheServer, ...setOnce].toSorted());
    expect(emptied).toEqual([]);
  },
);

test('rows that come with others, and steps with a request of their own, arrive too', async () => {
  const owner = await signInAs(service, 'owner');
  const desk = await openUploadingDesk(service, owner);
  const { store } = service;
  const { gym_id, branchId } = store.get<{ gym_id: string; branchId: string }>(
    'SELECT id AS branchId, gym_id FROM BRANCHES',
  )!;
  // The wage and the shift below need an employee. It is put directly into the server's store and
  // tied to the owner's user.
  const trainer = { id: 'trainer', gym_id, user_id: owner.userId, start_date: '2024-01-01', position: 'Entrenador' };
  store.transaction(() => store.insert(employees, trainer));
  const at = '2025-01-10T10:00:00.000Z';
  // A cost has no id of its own: it takes that of the product or order it belongs to.
  const setCost = (table: string, id: string, cost: number) => buildInsert(table, { id, cost });

  const agua = { id: 'agua', categoryId: 'bebidas', sku: 'A1', name: 'Agua', salePrice: 15 };
  // Ordered by dependence: the product names the category, and the cost shares the product's id.
  await desk.write(
    buildInsert('product_categories', { id: 'bebidas', name: 'Bebidas' }),
    buildInsert('products', agua),
    setCost('product_costs', 'agua', 7.5),
  );
  const count = { id: 'count', branchId, scope: 'FULL', status: 'SUBMITTED', startedAt: at, submittedAt: at };
  const line = { id: 'line', countId: 'count', branchId, productId: 'agua', countedQty: 2, countedAt: at };
  await desk.write(buildInsert('inventory_counts', count), buildInsert('inventory_count_lines', line));
  const order = { id: 'order', equipmentId: 'mill', type: 'CORRECTIVE', status: 'REQUESTED', requestedAt: at };
  await desk.write(
    buildInsert('equipment', { id: 'mill', branchId, name: 'Caminadora', category: 'CARDIO' }),
    buildInsert('maintenance_orders', order),
    setCost('maintenance_order_costs', 'order', 900),
  );

  const drawer = { id: 'drawer', registerId: 'MAIN-REGISTER', userId: owner.userId, branchId, openingBalance: 500 };
  // The cash-out and the wage name each other, so neither is complete alone; they are written
  // together below, after the drawer they come from.
  const cashOut = { id: 'out', transactionType: 'CASH_OUT', amount: 300, relatedPayrollPayoutId: 'wage', dateTime: at };
  const wage = { id: 'wage', employeeId: 'trainer', cashTransactionId: 'out', totalAmount: 300, cashAmount: 300 };
  const period = { periodStart: '2025-01-01', periodEnd: '2025-01-07', paidAt: at };
  await desk.write(buildInsert('cash_register_sessions', { ...drawer, openedAt: at }));
  await desk.write(
    buildInsert('cash_register_transactions', { ...cashOut, sessionId: 'drawer' }),
    buildInsert('cash_payroll_payouts', { ...wage, ...period, sessionId: 'drawer' }),
  );
  // The drawer opened with 500 and paid out 300, so a count of 200 leaves a discrepancy of 0.
  const pendingWorkflowPayload = '{"actualClosingBalance":200,"closingNotes":null}';
  const closing = { status: 'CLOSED', pendingWorkflowAction: 'close', pendingWorkflowPayload } as const;
  // Written after the cash-out, since the queue keeps this order and the expected cash depends on
  // the 300 having left the drawer.
  await desk.write(buildUpdate(cashRegisterSessions, 'drawer', closing));

  const shift = { id: 'shift', employeeId: 'trainer', workDate: '2025-01-10', clockIn: at };
  await desk.write(buildInsert('employee_attendance', shift));
  // A second transaction for the same shift: from 10:00 to 18:00 is 8 hours, the 480 minutes
  // expected below.
  await desk.write(buildUpdate(employeeAttendance, 'shift', { clockOut: '2025-01-10T18:00:00.000Z' }));
  const visit = { id: 'visit', branchId, visitorName: 'Eva', entryTime: at, accessType: 'GUEST' };
  await desk.write(buildInsert('GYM_ACCESS_LOGS', visit));
  await desk.uploaded();

  expect(await desk.deadLetters()).toEqual([]);
  expect(stored('SELECT * FROM _drops')).toEqual([]);
  // The subqueries without a sum rely on their tables holding a single row. The cash-out is stored
  // as a positive amount, hence `paid` is 300.
  const arrived = `SELECT (SELECT cost FROM product_costs) AS cost, (SELECT cost FROM maintenance_order_costs) AS repair,
    (SELECT counted_qty FROM inventory_count_lines) AS counted, (SELECT visitor_name FROM GYM_ACCESS_LOGS) AS visitor,
    (SELECT minutes_worked FROM employee_attendance) AS minutes, (SELECT sum(amount) FROM cash_register_transactions)
    AS paid, status, discrepancy FROM cash_register_sessions`;
  expect(stored(arrived)).toEqual([
    { cost: 7.5, repair: 900, counted: 2, visitor: 'Eva', minutes: 480, paid: 300, status: 'CLOSED', discrepancy: 0 },
  ]);
});
