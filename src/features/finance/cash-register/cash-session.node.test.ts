/** A cashier's day as the window writes it, taken to the gym's service by the real sync client. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { topupCartItem } from '@/features/sales/cart/public/cart-item';
import { loadCashSessionDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { salesRemoteService } from '@/features/sales/records/public/sales-remote-service';
import { cancelSale } from '@/features/sales/records/public/use-cancel-sale';
import { errorResult, okResult, unwrapApiResponse } from '@main/bridge/envelope';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import type { RunningService } from '../../../../service/start';
import { openTestDesk, signInAs, soon, startTestService, type TestDesk } from '../../../../service/testing/test-desk';
import { cashRegisterSessionsLocalService as sessions, type OpenCashSessionInput } from './session-writer';

let service: RunningService;
let desk: TestDesk;
let cashier: { token: string; userId: string };
let branchId: string;
/**
 * Read by the adapter at the time of each query, so a test can make reads fail halfway through and
 * mend them again. Writes aren't affected.
 */
let readFails: boolean;

// Each test gets its own service and desk, so sessions and sales don't carry over. The service
// comes first, because both the desk and the sign-in need it.
beforeEach(async () => {
  service = await startTestService();
  desk = openTestDesk(service);
  readFails = false;
  // Registers the desk as the replica behind the writers under test, so that their SQL runs
  // against its database through the named channels instead of a mock.
  registerReplicaAdapter({
    query: async (sql, params = []) =>
      readFails ? errorResult('DB_ERROR', 'disk I/O error') : desk.ask('db:powersync:query', sql, params),
    execute: (sql, params = []) => desk.ask('db:powersync:execute', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
  cashier = await signInAs(service, 'cashier');
  branchId = String(service.store.get('SELECT id FROM "BRANCHES" ORDER BY name')!.id);
});

/**
 * Reads `cashier` and `branchId` when called, so a test may swap the cashier beforehand. The
 * opening balance has a fraction on purpose to be useful: it runs through the sums checked below.
 */
const open = (changes: Partial<OpenCashSessionInput> = {}) =>
  sessions.open({ registerId: 'MAIN-REGISTER', userId: cashier.userId, branchId, openingBalance: 500.1, ...changes });
const opened = async () => unwrapApiResponse(await open(), '').data!.id;
/**
 * Gives null when the session did open, so a test that expects a refusal fails on its next check.
 */
const refusalOf = async (changes?: Partial<OpenCashSessionInput>) => {
  const answer = await open(changes);
  return answer.success ? null : answer.error;
};

/**
 * Payments may come to more than the price; the surplus is change from the drawer. The check
 * inside makes a sale that couldn't be written fail at once, not later as a wrong sum.
 */
async function sell(sessionId: string, price: number, ...payments: [method: PaymentMethod, amount: number][]) {
  // Borrows the shape of a top-up line and turns it into a product. The overriding fields must
  // stand after the spread, or the top-up's own would win.
  const items = [{ ...topupCartItem(price), itemType: 'PRODUCT' as const, name: 'Agua', id: randomUUID() }];
  const sale = { branchId, sessionId, cashierUserId: cashier.userId, items, totals: computeCartTotals(items, 0) };
  const paid = payments.map(([method, amount]) => ({ method, amount }));
  expect(await salesLocalWriter.create({ ...sale, payments: paid })).toMatchObject({ success: true });
}

/**
 * Looks into the service's own store, not the desk's copy, so it shows what has really arrived.
 */
const sessionOnServer = (id: string) =>
  service.store.get(
    `SELECT status, total_sales, total_cash_out, transaction_count, expected_closing_balance, actual_closing_balance,
       discrepancy, closing_notes FROM cash_register_sessions WHERE id = ?`,
    id,
  );
/**
 * Counts PowerSync's queue of local writes that still have to be uploaded.
 */
const waiting = async () => (await desk.rows('SELECT count(*) AS n FROM ps_crud'))[0]!.n;
/**
 * Writes that the server turned down end up here. An empty queue alone doesn't prove acceptance,
 * which is why the tests check both together.
 */
const refused = () => desk.rows('SELECT table_name, error_message FROM upload_dead_letters');

// Both runs make the same turn and expect the same figures. They differ in whether the desk is
// connected from the start or only after the session has been closed.
test.each(['with a network', 'without one until the evening'])(
  'a whole turn %s: what the desk expects in the drawer is what the server signs',
  async (when) => {
    if (when === 'with a network') await desk.connect(cashier.token);
    const id = await opened();
    await sell(id, 350, ['CASH', 500]);
    // 150 is paid for 120, so 30 goes back as change: the drawer keeps 70 of the 100 in cash, and
    // the card counts with its full 50.
    await sell(id, 120, ['CASH', 100], ['CARD', 50]);
    await sell(id, 198.8, ['CASH', 50.1], ['CASH', 148.7]);
    await sell(id, 33.33, ['TRANSFER', 33.33]);
    await desk.write({
      sql: `INSERT INTO cash_register_transactions (id, session_id, transaction_type, amount, date_time, created_at)
        VALUES (?, ?, 'CASH_OUT', 99.99, ?, ?)`,
      params: [randomUUID(), id, new Date().toISOString(), new Date().toISOString()],
    });
    const { cashDrawer, summary } = await loadCashSessionDaySummary(id, 'America/Mexico_City');
    // The opening 500.10 plus cash of 350, 70 and 198.80 makes 1118.90; less the 99.99 taken out,
    // that leaves 1018.91. Card and transfer don't enter the drawer.
    expect(cashDrawer.expectedCash).toBe(1018.91);
    expect(summary).toMatchObject({ cashIncome: 618.8, cardIncome: 50, transferIncome: 33.33 });
    expect(await sessions.close(id, { actualClosingBalance: 1000, closingNotes: 'Faltante' })).toMatchObject({
      success: true,
      data: { status: 'CLOSED', actualClosingBalance: 1000 },
    });

    await desk.connect(cashier.token);
    await soon(async () => expect([await waiting(), await refused()]).toEqual([0, []]), 10_000);
    // `total_sales` holds the cash income of 618.80, without the card's 50 or the transfer's
    // 33.33. The discrepancy is counted minus expected: 1000 − 1018.91 = −18.91, negative when
    // money is missing.
    expect(sessionOnServer(id)).toEqual({
      status: 'CLOSED',
      total_sales: 618.8,
      total_cash_out: 99.99,
      transaction_count: 5,
      expected_closing_balance: 1018.91,
      actual_closing_balance: 1000,
      discrepancy: -18.91,
      closing_notes: 'Faltante',
    });
    // The desk's copy must end with the same figures as the server. It is polled, since rows may
    // still be on their way back when the queue is already empty.
    await soon(async () =>
      expect(await desk.rows('SELECT discrepancy, total_sales FROM cash_register_sessions')).toEqual([
        { discrepancy: -18.91, total_sales: 618.8 },
      ]),
    );
  },
);

test('one drawer, one person: a second session is refused, also while nobody can tell', async () => {
  const first = await open({ openingNotes: '' });
  expect(first).toMatchObject({ success: true, data: { status: 'OPEN', openingNotes: null, isSynced: false } });
  // Another register doesn't help: the rule goes by person. The message then names the terminal of
  // the open session, whereas a refusal at the same register leaves it out.
  const refusal = await refusalOf({ registerId: 'OTHER' });
  expect(refusal?.code).toBe('BUSINESS_RULE_VIOLATION');
  expect(refusal?.message).toMatch(
    /^Ya tienes un corte de caja abierto en esta sucursal desde el \d\d\/\d\d\/\d{4} \d\d:\d\d \(terminal «MAIN-REGISTER»\)\. Ciérralo/,
  );
  expect((await refusalOf())?.message).not.toContain('terminal');
  // If the open sessions can't be read, opening is refused instead of risking a second one.
  // Another user is tried, so that the refusal can't come from the session that is already open.
  readFails = true;
  expect(await open({ userId: 'someone else' })).toMatchObject({ success: false, error: { code: 'NETWORK_ERROR' } });
  readFails = false;
  // Only the first session has left a row; the refused attempts wrote nothing.
  expect(await desk.rows('SELECT count(*) AS n FROM cash_register_sessions')).toEqual([{ n: 1 }]);
});

test('paused and resumed without a network, each step arrives; a session that another desk opened first wins', async () => {
  const id = await opened();
  // The three steps are taken before the desk connects and wait in the queue. The last one
  // decides, so the server must end at PAUSED.
  for (const step of ['pause', 'resume', 'pause'] as const)
    expect(await sessions[step](id)).toMatchObject({ success: true });
  expect(await sessions.pause('unknown')).toMatchObject({
    error: { message: 'Failed to pause session locally: row missing after workflow update' },
  });
  await desk.connect(cashier.token);
  await soon(async () => expect([await waiting(), await refused()]).toEqual([0, []]));
  expect(sessionOnServer(id)).toMatchObject({ status: 'PAUSED' });

  // The paused session still isn't closed on the server. The desk writes this new one locally all
  // the same, and the server turns it down, which shows as a dead letter rather than as an error
  // from the call.
  await open();
  await soon(async () =>
    expect(await refused()).toEqual([
      { table_name: 'cash_register_sessions', error_message: expect.stringContaining('sin cerrar') },
    ]),
  );
});

test('the cash of a cancelled sale leaves the drawer that is open here, though the server hears of it late', async () => {
  const owner = await signInAs(service, 'owner');
  // `open` and `sell` use this variable, so the sessions and the sale now belong to the owner, who
  // also makes the cancelling call.
  cashier = owner;
  await desk.connect(owner.token);
  const morning = await opened();
  await sell(morning, 100, ['CASH', 100]);
  // The sale has to be on the server before it can be cancelled there.
  await soon(async () => expect(await waiting()).toBe(0));
  const [sale] = await desk.rows('SELECT id FROM sales');

  // Holds the server's handling of the close back for 300 ms, so the desk is already in its
  // evening session while the server may still take the morning's for open.
  service.next({ route: 'POST /cash-register-sessions/:id/close', delayMs: 300 });
  // 500.10 at opening plus the sale's 100 makes 600.10, so the morning closes without a
  // difference. The last check relies on this: a return booked to the morning would show there.
  await sessions.close(morning, { actualClosingBalance: 600.1 });
  const evening = await opened();
  // Stands in for the window's remote call with a real request to the test service, so the return
  // is booked by the server and not by the mock.
  vi.spyOn(salesRemoteService, 'cancel').mockImplementation(async (id) => {
    expect((await owner.call(`POST /sales/${id}/cancel`, {})).status).toBe(201);
    return okResult(null);
  });
  await cancelSale({ id: String(sale!.id) });
  const returns = `SELECT session_id, amount FROM cash_register_transactions WHERE transaction_type = 'RETURN'`;
  // Exactly one return is expected, with the full 100, in the session that is open now and not in
  // the one that made the sale.
  expect(service.store.all(returns)).toEqual([{ session_id: evening, amount: 100 }]);
  expect(sessionOnServer(morning)).toMatchObject({ status: 'CLOSED', discrepancy: 0 });
});
