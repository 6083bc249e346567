/** Cash figures over the real replica, which is never connected: what is written here stays here. */
import { randomUUID } from 'node:crypto';
import path from 'node:path';
import Database from 'better-sqlite3';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { sumMoney } from '@/common/money/cents';
import { buildInsert } from '@/common/powersync/write-builders';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { loadCashSessionDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import type { SqlValue } from '@main/bridge/types/db.types';
import { closeReplica } from '@main/powersync/local-replica';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { type SignedIn, signIn } from '../../../../../service/testing/rest-client';
import { openTestDesk, soon, startTestService, type TestDesk } from '../../../../../service/testing/test-desk';
import {
  loadCashSessionsRangeSummary,
  loadRangeBalance,
  loadRangeIncome,
  loadRangeSales,
} from '../public/cash-range-summary';
import { loadFinancialTrend, type TrendGranularity } from '../public/financial-trend';

type Columns = Record<string, SqlValue>;

/**
 * Six hours behind UTC on the dates used here, so a late evening at the gym already has the next
 * day's date in UTC. Figures grouped by the UTC date would fall on the wrong day.
 */
const ZONE = 'America/Mexico_City';
/** 23:30 of March 10 at the gym. */
const LATE = '2025-03-11T05:30:00.000Z';

let desk: TestDesk;
let folder: string;
let ids = 0;
/**
 * Statements that match it are answered with a read error; null lets them through.
 */
let failing: RegExp | null;

const id = () => `row-${++ids}`;
/**
 * In these builders `changes` comes last, so a test can replace any default, even the id. The
 * values are column names as stored, not the fields of the app's records.
 */
const session = (name: string, changes: Columns = {}) =>
  buildInsert('cash_register_sessions', {
    id: name,
    user_id: 'laura',
    branch_id: 'centro',
    register_id: 'MAIN-REGISTER',
    status: 'OPEN',
    opening_balance: 500,
    opened_at: LATE,
    ...changes,
  });
/**
 * Paid in full by default, but it writes no payment: a test adds those itself, and may let the two
 * disagree on purpose.
 */
const sale = (name: string, total: number, changes: Columns = {}) =>
  buildInsert('sales', {
    id: name,
    session_id: 's',
    branch_id: 'centro',
    status: 'COMPLETED',
    payment_status: 'paid',
    total,
    paid_amount: total,
    created_at: LATE,
    ...changes,
  });
/**
 * The sale it names needn't exist. Without a `payment_date_time` in `changes`, its day is that of
 * `created_at`.
 */
const payment = (saleId: string, method: string, amount: number, changes: Columns = {}) =>
  buildInsert('sale_payments', {
    id: id(),
    sale_id: saleId,
    session_id: 's',
    payment_method: method,
    amount,
    created_at: LATE,
    ...changes,
  });
const movement = (type: string, amount: number, changes: Columns = {}) =>
  buildInsert('cash_register_transactions', {
    id: id(),
    session_id: 's',
    transaction_type: type,
    amount,
    date_time: LATE,
    ...changes,
  });
/**
 * Bears no time and no session; both are known just through its sale.
 */
const line = (saleId: string, type: string, total: number, changes: Columns = {}) =>
  buildInsert('sale_details', { id: id(), sale_id: saleId, item_type: type, quantity: 1, total, ...changes });
/**
 * `changes` is required here because the date has no default, and the figures depend on it.
 */
const expense = (amount: number, changes: Columns) =>
  buildInsert('EXPENSES', { id: id(), branch_id: 'centro', concept: 'Agua', amount, status: 'PAID', ...changes });

// Nothing is expected to listen at this address, and the desk isn't connected. The adapter offers
// `query` alone, since the loaders under test just read; rows are written through the desk.
beforeEach(async () => {
  folder = temporaryFolder();
  desk = openTestDesk({ address: 'http://127.0.0.1:1', apiAddress: 'http://127.0.0.1:1/api' }, { folder });
  failing = null;
  registerReplicaAdapter({
    query: async (sql, params = []) =>
      failing?.test(sql)
        ? { success: false, error: { code: 'DB_ERROR', message: 'disk I/O error' } }
        : desk.ask('db:powersync:query', sql, params),
  } as PowerSyncAdapter);
  await desk.write(
    buildInsert('USERS', { id: 'laura', name: 'Laura' }),
    buildInsert('BRANCHES', { id: 'centro', name: 'Centro' }),
  );
});

/** How SQLite carries out the statements that are read from now on. */
function recordSteps(isWanted: (sql: string) => boolean): string[] {
  // A second, read-only connection to the desk's own file, because the plan has to come from the
  // same tables and indexes that the desk uses.
  const file = new Database(path.join(folder, 'korvane.powersync.db'), { readonly: true });
  onTestFinished(() => void file.close());
  const steps: string[] = [];
  // Takes the place of the adapter from beforeEach, so it must be called before the figures are
  // loaded. The rows still come from the desk; the returned array fills up as statements run.
  registerReplicaAdapter({
    async query(sql, params = []) {
      // EXPLAIN QUERY PLAN describes the steps without carrying out the statement. Parameters are
      // bound as in the real call.
      const plan = file.prepare<unknown[], { detail: string }>(`EXPLAIN QUERY PLAN ${sql}`).all(...params);
      if (isWanted(sql)) steps.push(...plan.map(({ detail }) => detail));
      return desk.ask('db:powersync:query', sql, params);
    },
  } as PowerSyncAdapter);
  return steps;
}

test('the drawer: cash that came, went and was given back; nothing of cards, and no cent lost', async () => {
  await desk.write(
    session('s'),
    sale('a', 1000),
    payment('a', 'CASH', 1000),
    sale('b', 250.5),
    payment('b', 'CASH', 50.1),
    payment('b', 'CASH', 200.4),
    sale('c', 99.99),
    payment('c', 'CARD', 99.99),
    payment('elsewhere', 'TRANSFER', 10),
    // Counted nowhere.
    payment('a', 'MIXED', 7),
    payment('a', 'CASH', 9, { deleted_at: LATE }),
    sale('gone', 60, { deleted_at: LATE }),
    payment('gone', 'CASH', 60),
    // Cancelled: the cash had entered the drawer, and left it as a movement.
    sale('d', 50, { status: 'CANCELLED', payment_status: 'pending' }),
    payment('d', 'CASH', 50, { deleted_at: LATE, is_reversal: 1 }),
    payment('d', 'CARD', 50, { deleted_at: LATE, is_reversal: 1 }),
    movement('RETURN', 50),
    movement('SALE_PAYMENT', 1000),
    movement('CASH_IN', 100),
    // Stored with either sign.
    movement('CASH_OUT', -200, { reason: ' ' }),
    movement('CASH_OUT', 100, { reason: 'Hielo', date_time: '2025-03-11T05:40:00.000Z' }),
    movement('CASH_OUT', 5, { deleted_at: LATE }),
  );
  const summary = await loadCashSessionDaySummary('s', ZONE);
  // 500 + 1300.5 in cash + 100 put in - 300 taken out - 50 returned = 1550.5. The SALE_PAYMENT
  // movement of 1000 tells of the same cash as the payment of sale `a` and isn't added again.
  expect(summary.cashDrawer).toEqual({
    initialAmount: 500,
    expectedCash: 1550.5,
    totalCashIn: 100,
    totalCashOut: 300,
    totalReturns: 50,
    totalPayrollOut: 0,
  });
  // Cash is 1000 + 50.1 + 200.4 and the 50 of the cancelled sale, which did enter the drawer: four
  // payments, 1300.5. The cancelled card payment isn't counted, while the transfer counts though
  // its sale isn't in the replica.
  expect(summary.paymentsByMethod).toEqual({
    CASH: { count: 4, total: 1300.5 },
    CARD: { count: 1, total: 99.99 },
    TRANSFER: { count: 1, total: 10 },
  });
  // 1300.5 + 99.99 + 10 = 1410.49 came in. The 300 taken out and the 50 returned make 350, which
  // leaves 1060.49.
  expect(summary.summary).toMatchObject({ totalIncome: 1410.49, totalExpense: 350, balance: 1060.49 });
  // Amounts lose their sign, and a reason of blanks gives way to a general text. The deleted
  // movement of 5 is missing.
  expect(summary.drawerCashOuts).toMatchObject([
    { concept: 'Salida de efectivo', amount: 200 },
    { concept: 'Hielo', amount: 100 },
  ]);
  // The session row was written without `is_synced`, and that reads as synced.
  expect(summary.session).toMatchObject({ user: { name: 'Laura' }, branch: { name: 'Centro' }, isSynced: true });
});

test('codes of a newer server: payments count in every income, and movements are named beside the expected cash', async () => {
  await desk.write(
    session('s'),
    sale('a', 100),
    payment('a', 'CASH', 40),
    payment('a', 'WALLET', 60),
    line('a', 'VISIT', 100),
    sale('b', 30),
    payment('b', 'WALLET', 30),
    line('b', 'VISIT', 30),
    movement('SAFE_DROP', -200),
    movement('SALE_PAYMENT', 40, { related_sale_id: 'a' }),
    // It enters the drawer as well.
    sale('c', 20),
    payment('c', 'CASH_USD', 20),
    movement('SALE_PAYMENT', 20, { related_sale_id: 'c' }),
  );
  const today = await loadCashSessionDaySummary('s', ZONE);
  // The 20 paid in CASH_USD is found in CASH through its SALE_PAYMENT movement: 40 + 20 = 60. The
  // movement of 40 adds nothing, as sale `a` already has that cash as a payment.
  expect(today.paymentsByMethod).toMatchObject({ CASH: { total: 60 }, WALLET: { total: 90, count: 2 } });
  // 60 in cash + 90 by WALLET = 150 of income. The drawer should hold 500 + 60 = 560; the unknown
  // SAFE_DROP isn't taken off, because nobody here can tell which way it went.
  expect([today.summary.totalIncome, today.cashDrawer.expectedCash]).toEqual([150, 560]);
  // Shown with its size and without its sign, so that a person can account for it.
  expect(today.otherMovements).toEqual([{ type: 'SAFE_DROP', total: 200 }]);

  const day = '2025-03-10' as const;
  const period = await loadCashSessionsRangeSummary({ dateFrom: day, dateTo: day, timeZone: ZONE, porDia: true });
  expect(period.financials).toMatchObject({ totalIncome: 150, byPaymentMethod: { WALLET: { income: 90, count: 2 } } });
  expect(period.financials.cobros).toContainEqual({ day, metodo: 'WALLET', income: 90, commission: 0, netIncome: 90 });
  // Here CASH stays at 40: the list goes by the code on the payment, and the 20 in CASH_USD are in
  // the total of 150 alone.
  expect(period.sessionsList).toMatchObject([{ totalIncome: 150, byPaymentMethod: { CASH: 40, WALLET: 90 } }]);
  // Sale `a` was paid in two ways, so its full 100 stands under MIXED; sale `b` stands under the
  // unknown code itself.
  expect(period.paymentMethodsByConcept.VISIT).toMatchObject({ MIXED: { total: 100 }, WALLET: { total: 30 } });
});

// Needs the real service, since who gets which rows is decided there and not in the replica.
test("cash that the manager takes in a cashier's drawer is in it, though the manager may not see those sales", async () => {
  const service = await startTestService();
  const caja = await signIn(service, 'caja@animo.example');
  const manager = await signIn(service, 'gerencia@animo.example');
  const branchId = String(service.store.get('SELECT branch_id FROM "USERS" WHERE id = ?', caja.userId)!.branch_id);
  const common = { branchId, registerId: 'MAIN-REGISTER', openedAt: new Date().toISOString() };
  const drawer = { ...common, id: randomUUID(), userId: caja.userId, openingBalance: 500 };
  // The drawer must be open on the server before the two sales name it as their session.
  await caja.call('POST /cash-register-sessions/open', drawer);
  const sell = (seller: SignedIn, total: number) => {
    const money = { subtotal: total, total };
    return seller.call('POST /sales', {
      ...money,
      id: randomUUID(),
      branchId,
      sessionId: drawer.id,
      paymentMethod: 'CASH',
      status: 'COMPLETED',
      items: [{ ...money, id: randomUUID(), itemType: 'VISIT', description: 'Visita', quantity: 1, unitPrice: total }],
      payments: [{ id: randomUUID(), paymentMethod: 'CASH', amount: total, sessionId: drawer.id }],
    });
  };
  await sell(caja, 100);
  await sell(manager, 50.1);

  await closeReplica();
  // The adapter from beforeEach looks up `desk` at each call, so assigning the new one is enough.
  // The old replica had to be closed first.
  desk = openTestDesk(service);
  await desk.connect(caja.token);
  const expected = async () => (await loadCashSessionDaySummary(drawer.id, ZONE)).cashDrawer.expectedCash;
  // 500 + 100 of her own + 50.1 taken by the manager = 650.1.
  await soon(async () => expect(await expected()).toBe(650.1));
  // Shows that the manager's payment hasn't come down with the rest, so the 50.1 above can't have
  // been read from a payment.
  expect(await desk.rows('SELECT amount FROM sale_payments')).toEqual([{ amount: 100 }]);
  // The network goes before the write, so the payment below stays unsent and the server can add
  // nothing to the drawer's rows for it.
  service.set({ restUp: false, syncUp: false });
  // Cash the server hasn't seen yet counts from the payment itself: 650.1 + 30.1 = 680.2. Each of
  // the two sources has to be used without counting a sale from both.
  await desk.write(payment('new', 'CASH', 30.1, { session_id: drawer.id, is_synced: 0 }));
  expect(await expected()).toBe(680.2);
});

test('sales by how they stand, and top-ups that earn only their commission', async () => {
  await desk.write(
    session('s'),
    sale('a', 200),
    payment('a', 'CASH', 200),
    line('a', 'TOPUP', 200, { cost_amount: 194 }),
    sale('b', 500, { status: 'PENDING', payment_status: 'partial', paid_amount: 200 }),
    sale('c', 30.1, { status: 'PENDING', payment_status: 'pending', paid_amount: 0 }),
    // Paid in full meanwhile, which the server hasn't seen.
    sale('e', 20, { status: 'PENDING' }),
    sale('f', 9, { payment_status: 'pending', paid_amount: 0 }),
    // One of its payments was undone.
    sale('g', 100, { payment_status: 'partial', paid_amount: 40 }),
    sale('d', 70, { status: 'CANCELLED', payment_status: 'pending' }),
    line('d', 'TOPUP', 70, { cost_amount: 68 }),
  );
  const { salesStats, summary, cashDrawer } = await loadCashSessionDaySummary('s', ZONE);
  // The payment decides, not the status of the sale. Completed are `a` and `e`, 200 + 20; pending
  // are `c` and `f`, 30.1 + 9; partial are `b` and `g`, 500 + 100, with 200 + 40 paid. The
  // cancelled `d` is in none of them.
  expect(salesStats).toEqual({
    completed: { count: 2, total: 220 },
    pending: { count: 2, total: 39.1 },
    partial: { count: 2, total: 600, paidAmount: 240 },
  });
  // 200 came in and the top-up cost 194, so 6 is earned. The cost of 68 on the cancelled sale
  // isn't taken off.
  expect(summary).toMatchObject({ cashIncome: 200, topupCost: 194, totalIncome: 6 });
  // The whole 200 lies in the drawer, whatever the top-up cost: 500 + 200.
  expect(cashDrawer.expectedCash).toBe(700);
  const span = { dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE };
  const { sessionsList } = await loadCashSessionsRangeSummary(span);
  // The list of a period counts in another way than the day's summary: its total of 7 includes the
  // cancelled sale, while the three groups hold 2 + 3 + 1 = 6. Don't expect the two to agree.
  expect(sessionsList[0]!.salesStats).toEqual({ totalSales: 7, completedCount: 2, pendingCount: 3, partialCount: 1 });
});

test("what left the drawer is told apart, and the expenses are those of the session's days at the gym", async () => {
  // The payout's id on the movement is what marks it as a wage; the reason is just text.
  const wage = { related_payroll_payout_id: 'w', reason: 'Sueldo' };
  const correction = { payout_id: crypto.randomUUID(), d: '2025-02-28', m_from: 0, m_to: 60 };
  await desk.write(
    // Until 00:15 of March 11 at the gym.
    session('s', { status: 'CLOSED', closed_at: '2025-03-11T06:15:00.000Z' }),
    movement('CASH_OUT', 900, wage),
    buildInsert('cash_payroll_payouts', {
      id: 'w',
      employee_id: 'ana',
      period_start: '2025-03-01',
      total_amount: 950,
      suggested_amount: 880,
      adjustments: JSON.stringify([
        { ...correction, c_from: 1000, c_to: 3000 },
        { ...correction, c_from: 0, c_to: 9, descartado: true },
      ]),
    }),
    buildInsert('cash_payable_employees', { id: 'ana', full_name: 'Ana Ruiz' }),
    movement('CASH_OUT', 80, { id: 'paid', reason: 'Agua' }),
    movement('CASH_OUT', 20, { id: 'rejected', reason: 'Dulces' }),
    expense(80, { session_id: 's', transaction_id: 'paid', date: '2025-03-10', category: 'OTHERS' }),
    expense(20, { session_id: 's', transaction_id: 'rejected', date: '2025-03-10', status: 'REJECTED' }),
    expense(10, { date: '2025-03-11' }),
    expense(5, { date: '2025-03-12' }),
    expense(5, { date: '2025-03-10', branch_id: 'norte' }),
    expense(300, { date: '2025-04-01', due_date: '2025-03-11', status: 'PENDING', concept: 'Renta' }),
    expense(300, { date: '2025-04-01', due_date: '2025-03-12', status: 'PENDING' }),
    expense(300, { date: '2025-04-01', due_date: '2025-03-10', status: 'PENDING', paid_at: LATE }),
  );
  const summary = await loadCashSessionDaySummary('s', ZONE);
  // The name is reached in two steps, from the movement to its payout and from there to the
  // employee, and is put after the reason.
  expect(summary.drawerPayroll).toMatchObject([{ concepto: 'Sueldo · Ana Ruiz', amount: 900, diferencia: 50 }]);
  // Wages are part of the cash out, 900 + 80 + 20 = 1000, and are named once more on their own.
  // 500 - 1000 = -500: a drawer that should hold less than nothing is shown as such, not as 0.
  expect(summary.cashDrawer).toMatchObject({ totalCashOut: 1000, totalPayrollOut: 900, expectedCash: -500 });
  // Water has a paid expense, so its 80 is an expense and not listed again as a cash out. The
  // expense for sweets was rejected, so those 20 stay a plain cash out. The session touches March
  // 10 and 11, which gives 80 + 10 = 90; the 12th and the other branch stay out. Of the scheduled
  // ones, one is due too late and one already has a payment time.
  expect(summary).toMatchObject({
    totalDrawerExpenses: 80,
    drawerCashOuts: [{ concept: 'Dulces', amount: 20 }],
    totalRecordedToday: 90,
    scheduledExpenses: [{ concept: 'Renta', dueDate: '2025-03-11' }],
  });
});

test('half the rows are no figure: a read that fails fails the whole', async () => {
  await desk.write(session('s'), sale('a', 100), payment('a', 'CASH', 100));
  const span = { dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE };
  // EXPENSES is quoted because the pattern has to match the table name as the statements write it.
  for (const table of ['sale_payments', 'cash_register_transactions', '"EXPENSES"']) {
    failing = new RegExp(`FROM ${table}`);
    await expect(loadCashSessionDaySummary('s', ZONE)).rejects.toThrow('disk I/O error');
  }
  // `failing` still holds the last pattern of the loop, so here it is the reading of the expenses
  // that breaks the trend.
  await expect(loadFinancialTrend({ ...span, granularity: 'daily' })).rejects.toThrow('disk I/O error');
  failing = /FROM sale_payments/;
  await expect(loadCashSessionsRangeSummary(span)).rejects.toThrow('disk I/O error');
  // Reads work again, so the error below is about the missing session and not about the disk.
  failing = null;
  await expect(loadCashSessionDaySummary('unknown', ZONE)).rejects.toThrow("Session with ID 'unknown' not found");
});

test('a period counts sessions by their opening, payments by their payment, sales by their making', async () => {
  const nextDay = '2025-03-11T20:00:00.000Z';
  // `before` opens at 23:00 of March 9 at the gym, though its UTC date is March 10. It must not be
  // among the sessions of the 10th.
  await desk.write(
    session('before', { opened_at: '2025-03-10T05:00:00.000Z' }),
    session('s'),
    // Made on the 10th and paid on the 11th in the same session.
    sale('a', 100, { payment_status: 'partial' }),
    payment('a', 'CASH', 60),
    payment('a', 'CARD', 40, { payment_date_time: nextDay, commission_amount: 1.28, net_amount: 38.72 }),
    line('a', 'PRODUCT', 100, { item_reference_id: 'water', description: 'Agua' }),
    // Paid on the 10th in a session of the day before.
    payment('a', 'CASH', 15.5, { session_id: 'before' }),
    sale('b', 30, { created_at: nextDay, payment_status: 'pending', status: 'PENDING' }),
  );
  const read = (dateFrom: string, porDia = false) =>
    loadCashSessionsRangeSummary({ dateFrom, dateTo: dateFrom, timeZone: ZONE, branchId: 'centro', porDia });
  const tenth = await read('2025-03-10', true);
  // Income is 60 + 15.5 = 75.5, by the day of the payments; the card's 40 belong to the 11th. The
  // 15.5 went into a drawer of the day before, so they are kept apart and the expected cash is 500
  // + 60 = 560. With no product stored as `water`, one list shows a stand-by name, and the other
  // takes the text on the line.
  expect(tenth).toMatchObject({
    sessions: { total: 1, open: 1 },
    financials: {
      totalIncome: 75.5,
      byPaymentMethod: { CASH: { income: 75.5, count: 2 }, CARD: { count: 0 } },
      cobros: [{ day: '2025-03-10', metodo: 'CASH', income: 75.5 }],
    },
    cashDrawer: { cashIncome: 60, cashIncomeOutsideSessions: 15.5, totalExpectedCash: 560 },
    salesStats: { totalSalesCount: 1, avgTicket: 100, partial: { count: 1 } },
    paymentMethodsByConcept: { PRODUCT: { MIXED: { count: 1, total: 100 } } },
    topProducts: [{ productName: 'Unknown Product', quantity: 1, total: 100 }],
    revenueByItem: [{ itemName: 'Agua', total: 100 }],
  });
  // A session in the list shows what it took in over its whole life, so the 40 paid by card on the
  // 11th are here, though the period's income leaves them out.
  expect(tenth.sessionsList).toMatchObject([
    { id: 's', userName: 'Laura', byPaymentMethod: { CASH: 60, CARD: 40 }, totalIncome: 100, hasPendingSales: true },
  ]);
  // The other side of the same rule: no session was opened on the 11th, yet the card payment gives
  // an income of 40, or 38.72 after the commission of 1.28.
  expect(await read('2025-03-11')).toMatchObject({
    sessions: { total: 0 },
    financials: { totalIncome: 40, totalCardCommission: 1.28, totalNetIncome: 38.72 },
    sessionsList: [],
  });
});

test('a sale on credit counts by the method that paid it, and its $0 in cash is no payment', async () => {
  // Starts each sale with the cash payment of $0 that stands for buying on credit; the payments
  // given are those that came later.
  const onCredit = (name: string, ...payments: [method: string, amount: number][]) => [
    sale(name, 100),
    payment(name, 'CASH', 0),
    ...payments.map(([method, amount]) => payment(name, method, amount)),
    line(name, 'PRODUCT', 100),
  ];
  await desk.write(
    session('s'),
    ...onCredit('unpaid'),
    ...onCredit('by card', ['CARD', 100]),
    ...onCredit('in part', ['TRANSFER', 30]),
    ...onCredit('in two ways', ['CASH', 60], ['CARD', 40]),
    sale('cancelled', 100, { status: 'CANCELLED' }),
    payment('cancelled', 'CASH', 0, { deleted_at: LATE, is_reversal: 1 }),
  );
  const span = { dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE } as const;
  const { paymentMethodsByConcept, financials } = await loadCashSessionsRangeSummary(span);
  const one = { count: 1, total: 100 };
  // Each of the four sales counts once, with its full 100. Sale `in part` is under TRANSFER with
  // 100 though 30 was paid, and the one with two real payments is under MIXED. If the $0 counted
  // as a method, the others would turn into MIXED or CASH.
  expect(paymentMethodsByConcept.PRODUCT).toEqual({
    CASH: { count: 0, total: 0 },
    CARD: one,
    TRANSFER: one,
    MIXED: one,
    UNPAID: one,
  });
  // Counts payments, not sales: CARD has the 100 and the 40, CASH just the 60 and none of the
  // zeros.
  expect(financials.byPaymentMethod).toMatchObject({ CASH: { count: 1 }, CARD: { count: 2 }, TRANSFER: { count: 1 } });
  const { paymentsByMethod } = await loadCashSessionDaySummary('s', ZONE);
  expect(paymentsByMethod.CASH).toEqual({ count: 1, total: 60 });
});

test('a period tells the cash apart that was given back, and counts nothing of a deleted sale', async () => {
  const reversed = { deleted_at: LATE, is_reversal: 1 };
  await desk.write(
    session('s'),
    sale('a', 100),
    payment('a', 'CASH', 100, { payment_date_time: LATE }),
    line('a', 'PRODUCT', 60, { item_reference_id: 'water', description: 'Agua' }),
    line('a', 'PRODUCT', 40, { item_reference_id: 'water', description: 'Agua 1 L', quantity: 2 }),
    sale('cancelled', 50, { status: 'CANCELLED', payment_status: 'pending' }),
    payment('cancelled', 'CASH', 30.1, reversed),
    payment('cancelled', 'CARD', 19.9, reversed),
    // It entered no drawer, so no figure holds it.
    payment('cancelled', 'CASH', 5, { ...reversed, session_id: null }),
    line('cancelled', 'PRODUCT', 50, { item_reference_id: 'water' }),
    sale('deleted', 7, { deleted_at: LATE }),
    payment('deleted', 'CASH', 7),
    line('deleted', 'TOPUP', 7, { cost_amount: 6 }),
  );
  expect(
    await loadCashSessionsRangeSummary({ dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE }),
  ).toMatchObject({
    financials: { totalIncome: 130.1, returnedCash: { total: 30.1, count: 1 } },
    sessionsList: [{ totalIncome: 130.1 }],
    incomeByType: [{ type: 'PRODUCT', total: 100, count: 2 }],
    topProducts: [{ quantity: 3, total: 100 }],
    revenueByItem: [{ itemName: 'Agua' }, { itemName: 'Agua 1 L' }],
  });
});

test('classes and appointments add up under their names at any price, and a deleted product keeps its name', async () => {
  // The name serves as the id of the sale and as the reference on its line, so each call sells a
  // thing with a reference of its own.
  const sold = (name: string, type: string, total: number, description: string) => [
    sale(name, total),
    line(name, type, total, { item_reference_id: name, description }),
  ];
  await desk.write(
    buildInsert('products', { id: 'water', name: 'Agua', deleted_at: LATE }),
    ...sold('water', 'PRODUCT', 600, 'Agua'),
    ...sold('session-1', 'APPOINTMENT', 500, 'Masaje'),
    ...sold('session-2', 'APPOINTMENT', 450.1, 'Masaje'),
    ...sold('place-1', 'CLASS_ENROLLMENT', 80, 'Yoga'),
    ...sold('place-2', 'CLASS_ENROLLMENT', 80, 'Yoga'),
    // Another thing under the same name.
    ...sold('session-3', 'APPOINTMENT', 90, 'Yoga'),
    ...sold('locker-1', 'LOCKER_RENTAL', 10, 'Casillero 1'),
    sale('cancelled', 500, { status: 'CANCELLED' }),
    line('cancelled', 'APPOINTMENT', 500, { item_reference_id: 'session-4', description: 'Masaje' }),
  );
  const span = { dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE };
  const { revenueByItem, topProducts, incomeByType } = await loadRangeSales(span);
  // Grouping by reference would give each appointment a row of its own. Under the name and type,
  // 500 + 450.1 = 950.1 for the two massages, while the class and the appointment called Yoga stay
  // apart. The cancelled massage adds nothing.
  expect(revenueByItem.map(({ itemName, quantity, total }) => [itemName, quantity, total])).toEqual([
    ['Masaje', 2, 950.1],
    ['Agua', 1, 600],
    ['Yoga', 2, 160],
    ['Yoga', 1, 90],
    ['Casillero 1', 1, 10],
  ]);
  // Grouping by item and grouping by type must lose nothing: both come to 1810.1 here.
  expect(sumMoney(revenueByItem.map(({ total }) => total))).toBe(sumMoney(incomeByType.map(({ total }) => total)));
  // The list of products leaves out classes, appointments and lockers, and finds the name of the
  // product although its row is marked as deleted.
  expect(topProducts).toMatchObject([{ productName: 'Agua' }]);
});

test('a cancelled sale gives back its first cash payment; the later ones stay in the income of their days', async () => {
  const [march10, march11] = ['2025-03-10', '2025-03-11'] as const;
  // The payments of `in two` are marked as deleted 0.2 seconds apart and in two notations of the
  // time. They still have to be recognised as one cancellation, or the 240 would pass for a first
  // payment of its own.
  const reversed = { deleted_at: '2025-03-12T18:00:00.900Z', is_reversal: 1 };
  const later = { payment_date_time: `${march11}T18:00:00Z`, created_at: `${march11}T18:00:00Z` };
  await desk.write(
    session('s'),
    sale('in two', 500, { status: 'CANCELLED' }),
    payment('in two', 'CASH', 250, reversed),
    payment('in two', 'CASH', 240, { ...reversed, ...later, deleted_at: '2025-03-12 18:00:01.1' }),
    payment('in two', 'CARD', 10, { ...reversed, ...later }),
    sale('mixed', 90, { status: 'CANCELLED' }),
    payment('mixed', 'CARD', 30, reversed),
    payment('mixed', 'CASH', 60, { ...reversed, ...later }),
    // The payment alone was undone, and the sale a day later.
    sale('in parts', 7, { status: 'CANCELLED' }),
    payment('in parts', 'CASH', 3, { ...reversed, deleted_at: `${march11}T19:00:00Z` }),
    payment('in parts', 'CASH', 4, { ...reversed, ...later, deleted_at: '2025-03-12 19:00:00' }),
  );
  // On the 10th 250 + 3 = 253 are given back. On the 11th it is 60 + 4 = 64: the 60 is the first
  // cash of `mixed`, as a card payment came before it, and the 4 was undone a day after the 3, so
  // it is the first of its own undoing. The 240 stays as income of the 11th.
  for (const [dateFrom, dateTo, returned, kept] of [
    [march10, march10, 253, 0],
    [march11, march11, 64, 240],
    [march10, march11, 317, 240],
  ] as const) {
    const { financials } = await loadRangeIncome({ dateFrom, dateTo, timeZone: ZONE });
    // The total income holds returned cash too, so what is kept is found by taking it off. Reading
    // both days at once must give the sums of the single days, 317 and 240.
    expect([financials.returnedCash.total, financials.totalIncome - returned]).toEqual([returned, kept]);
    const { totals } = await loadFinancialTrend({ dateFrom, dateTo, timeZone: ZONE, granularity: 'daily' });
    // The trend's gross income has no returned cash in it, so it equals the kept part directly.
    expect(totals.grossIncome).toBe(kept);
  }
});

test('a period holds each sale of its days once, also an item that was sold on all of them', async () => {
  const days = ['2025-03-08', '2025-03-09', '2025-03-10', '2025-03-11', '2025-03-12'] as const;
  // At the gym's first and last second of each day; on the first and the last it is another item.
  await desk.write(
    ...days.flatMap((day, index) =>
      [`${day}T06:00:00.000Z`, new Date(Date.parse(`${day}T05:59:59.000Z`) + DAY_MS).toISOString()].flatMap(
        (created_at, time) => {
          const name = `${day}-${time}`;
          const item = index === 0 || index === 4 ? 'towel' : 'water';
          return [
            sale(name, 10.1, { created_at }),
            payment(name, 'CASH', 10.1, { created_at }),
            line(name, 'PRODUCT', 10.1, { item_reference_id: item, description: item }),
          ];
        },
      ),
    ),
  );
  const sold = async (from: number, to: number) => {
    const span = { dateFrom: days[from]!, dateTo: days[to]!, timeZone: ZONE };
    const { revenueByItem, topProducts, paymentMethodsByConcept } = await loadRangeSales(span);
    expect(topProducts.map(({ productId }) => productId)).toEqual(revenueByItem.map(({ itemId }) => itemId));
    // Two sales a day, so a range of three days has to count 6. A sale found twice, say once by
    // each half of a split range, would show here.
    expect(paymentMethodsByConcept.PRODUCT!.CASH.count).toBe(2 * (to - from + 1));
    return revenueByItem.map(({ itemId, total }) => [itemId, total]);
  };
  // One day is 10.1 + 10.1 = 20.2, and each further day of the same item adds 20.2 to its row
  // instead of making a new one.
  expect(await sold(2, 2)).toEqual([['water', 20.2]]);
  expect(await sold(2, 3)).toEqual([['water', 40.4]]);
  // Water sold on the three middle days gives 60.6. Towels were sold on the first and last day,
  // and those two far ends still have to meet in one row of 40.4.
  expect(await sold(0, 4)).toEqual([
    ['water', 60.6],
    ['towel', 40.4],
  ]);
  // Equal sums stand in the order of their ids, whichever was sold first.
  expect(await sold(3, 4)).toEqual([
    ['towel', 20.2],
    ['water', 20.2],
  ]);
});

test("a period's movements, payments, sales and lines are read from indexes that hold all their columns", async () => {
  // The statements that mention TOPUP are left out of the record, so this test says nothing about
  // how they are read. No rows are needed, as the plan is asked for and not the figures.
  const steps = recordSteps((sql) => !sql.includes("'TOPUP'"));
  const span = { dateFrom: '2025-01-01', dateTo: '2025-12-31', timeZone: ZONE };
  await Promise.all([loadCashSessionsRangeSummary(span), loadFinancialTrend({ ...span, granularity: 'daily' })]);
  // The replica's tables stand on `ps_data__` ones, and the plan names those. A step may also
  // begin with an alias before the table.
  const ofSales = steps.filter((step) => /^(SCAN|SEARCH) (\w+\.)?ps_data__(sale|cash_register_trans)/.test(step));
  // Only the ids of sales are in no index, and the few payments that were reversed are read whole.
  expect(
    new Set(ofSales.filter((step) => !/^SEARCH .* COVERING/.test(step)).map((step) => /\w+_idx|$/.exec(step)![0])),
  ).toEqual(
    new Set([
      'ps_data__sales__sales_created_at_idx',
      'ps_data__sales__sales_deleted_at_idx',
      'ps_data__sale_payments__sale_payments_deleted_at_idx',
    ]),
  );
});

test("a drawer's figures are read from the rows of its session, not from all that the gym ever took", async () => {
  await desk.write(session('s'));
  // Recording starts after the session is written, and here no statement is left out.
  const steps = recordSteps(() => true);
  await loadCashSessionDaySummary('s', ZONE);
  const tables = /ps_data__(sale_payments|sales|cash_register_transactions)\b/;
  // A step without an index yields undefined, which the filter below keeps, so a scan of one of
  // these tables fails the test. Lookups by primary key use an automatic index and are allowed.
  const indexes = steps.filter((step) => tables.test(step)).map((step) => /INDEX (\w+)/.exec(step)?.[1]);
  expect(indexes.filter((name) => !name?.endsWith('_session_idx') && !name?.startsWith('sqlite_autoindex'))).toEqual(
    [],
  );
  // Without this, the check above would also pass if no step had been recorded.
  expect(indexes).toContain('ps_data__sale_payments__sale_payments_session_idx');
});

test('a signed cut stays as signed; what came later corrects its difference; one that waits is reckoned here', async () => {
  const signed = { status: 'CLOSED', closed_at: LATE, expected_closing_balance: 1000, actual_closing_balance: 950 };
  await desk.write(
    session('signed', { ...signed, discrepancy: -50, adjusted_discrepancy: -20, total_cash_out: 30, total_returns: 5 }),
    movement('CASH_OUT', -30, { session_id: 'signed', is_post_close_adjustment: 1 }),
    movement('CASH_OUT', 10, { session_id: 'signed', is_synced: 0 }),
    // Closed without a network, after a wage that the server hasn't seen either.
    session('s', { status: 'CLOSED', closed_at: LATE, actual_closing_balance: 380, total_cash_in: 20 }),
    payment('a', 'CASH', 60),
    movement('CASH_OUT', 200, { is_synced: 0 }),
  );
  const summary = await loadCashSessionsRangeSummary({ dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE });
  const drawers = Object.fromEntries(summary.sessionsList.map((row) => [row.id, row.cashDrawer]));
  // Signed with 950 counted against 1000, a difference of -50. The movement after the close
  // explains 30 of it, which leaves -20; the signed 1000 and -50 are still shown as they were.
  expect(drawers.signed).toMatchObject({
    expectedCash: 1000,
    discrepancy: -20,
    signedDiscrepancy: -50,
    inflowsAfterSignature: 0,
    outflowsAfterSignature: 30,
  });
  // Nothing is signed yet, so it is reckoned here: 500 + 60 in cash + 20 from the row's own
  // total_cash_in - 200 = 380, just what was counted.
  expect(drawers.s).toMatchObject({ expectedCash: 380, discrepancy: 0, signedDiscrepancy: null, cashOut: 200 });
  // 30 + 10 + 200 = 240. The 30 stands both in the session's total and in a movement, and must be
  // counted once; the unsent 10 comes on top. The counted cash is 950 + 380 = 1330.
  expect(summary.cashDrawer).toMatchObject({ totalDiscrepancy: -20, totalActualCash: 1330, totalCashOut: 240 });
  // The 240 taken out and the 5 returned make 245. The 60 of income less that gives -185.
  expect(summary.financials).toMatchObject({ totalExpense: 245, balance: -185 });
  // The short way to the balance must give the same figures as the full summary, or two screens
  // would differ.
  expect(await loadRangeBalance({ dateFrom: '2025-03-10', dateTo: '2025-03-10', timeZone: ZONE })).toEqual(
    summary.financials,
  );
});

test("the trend follows the gym's calendar, whatever the computer's", async () => {
  await desk.write(
    sale('a', 100),
    payment('a', 'CASH', 100, { session_id: null }),
    // January 1 at the gym, still the old year in Tijuana.
    payment('a', 'CARD', 50, { payment_date_time: '2025-01-01T06:30:00.000Z', commission_amount: 2 }),
    payment('a', 'CASH', 9, { deleted_at: LATE, is_reversal: 1 }),
    line('a', 'TOPUP', 10, { cost_amount: 9.6 }),
    expense(30.3, { date: '2025-03-10' }),
    expense(5, { date: '2025-03-09T10:00:00.000Z' }),
    expense(5, { date: '2025-03-10', status: 'PENDING' }),
  );
  const read = (granularity: TrendGranularity) =>
    loadFinancialTrend({ dateFrom: '2025-01-01', dateTo: '2025-12-31', timeZone: ZONE, granularity });
  const { data, totals } = await read('daily');
  // Days on which nothing happened are left out. On January 1, 50 - 2 of commission = 48. On March
  // 10 the top-up's cost comes off the gross income, 100 - 9.6 = 90.4, and the expense leaves
  // 60.1. The reversed 9 and the pending expense are in no row.
  expect(data.map((one) => [one.period, one.label, one.grossIncome, one.expense, one.netIncome])).toEqual([
    ['2025-01-01', '01/01', 50, 0, 48],
    ['2025-03-09', '09/03', 0, 5, -5],
    ['2025-03-10', '10/03', 90.4, 30.3, 60.1],
  ]);
  // The sums of the three days: 140.4 - 2 - 35.3 = 103.1.
  expect(totals).toEqual({ grossIncome: 140.4, cardCommission: 2, expense: 35.3, netIncome: 103.1 });
  const periods = async (granularity: TrendGranularity) =>
    (await read(granularity)).data.map(({ period, label }) => [period, label]);
  // Weeks begin on Monday, and the days before the year's first Monday are week 00, as January 1,
  // a Wednesday, shows. March 9 is a Sunday and March 10 a Monday, so these neighbours fall into
  // weeks 09 and 10.
  expect(await periods('weekly')).toEqual([
    ['2025-00', 'Sem 00'],
    ['2025-09', 'Sem 09'],
    ['2025-10', 'Sem 10'],
  ]);
  expect(await periods('monthly')).toEqual([
    ['2025-01', '01/2025'],
    ['2025-03', '03/2025'],
  ]);
  // One year and not two: by the computer's calendar in Tijuana the card payment would have opened
  // a 2024.
  expect(await periods('yearly')).toEqual([['2025', '2025']]);
});
