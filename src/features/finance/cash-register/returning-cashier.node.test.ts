/** A cashier leaves her drawer open, a colleague's data comes, and she is back while there is no internet. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { buildInsert } from '@/common/powersync/write-builders';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { topupCartItem } from '@/features/sales/cart/public/cart-item';
import { loadCashSessionDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { closeReplica, getReplicaStatus } from '@main/powersync/local-replica';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import type { RunningService } from '../../../../service/start';
import { drawerBody, now } from '../../../../service/testing/request-bodies';
import type { SignedIn } from '../../../../service/testing/rest-client';
import { openTestDesk, signInAs, soon, startTestService, type TestDesk } from '../../../../service/testing/test-desk';
import { cashRegisterSessionsLocalService as sessions } from './session-writer';

let service: RunningService;
let folder: string;
let desk: TestDesk;
let ana: SignedIn;
/** Neither is sent other people's drawers nor has one. */
let beto: SignedIn;
let manager: SignedIn;

/**
 * Runs again in the restart test: the folder stays the same, so the second desk opens the database
 * that the first one left. The adapter reads `desk` at each call and sends the statement over the
 * bridge, as the window would.
 */
function startDesk() {
  desk = openTestDesk(service, { folder });
  registerReplicaAdapter({
    query: (sql, params = []) => desk.ask('db:powersync:query', sql, params),
    execute: (sql, params = []) => desk.ask('db:powersync:execute', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
}

beforeEach(async () => {
  service = await startTestService();
  folder = temporaryFolder();
  startDesk();
  [ana, beto, manager] = [
    await signInAs(service, 'cashier'),
    await signInAs(service, 'receptionist'),
    await signInAs(service, 'manager'),
  ];
});

/**
 * Changes that the server turned down end up in this table, so an empty answer means that no
 * upload was refused.
 */
const refused = () => desk.rows('SELECT table_name, error_message FROM upload_dead_letters');
const drawers = () => desk.rows('SELECT id FROM cash_register_sessions');

/** Resolves once their data is here and every change of this computer has reached the server. */
async function takeOver({ token, userId }: SignedIn) {
  // Both ways to the server must be up before connecting: the empty upload queue needs the one,
  // the new rows the other. Waiting for `rowsOf` as well keeps a status left by the previous user
  // from passing for this one's.
  service.set({ restUp: true, syncUp: true });
  await desk.connect(token);
  await soon(async () => {
    expect(getReplicaStatus()).toMatchObject({ hasSynced: true, rowsOf: userId });
    expect(await desk.rows('SELECT count(*) AS n FROM ps_crud')).toEqual([{ n: 0 }]);
  });
}

async function takeOverOffline({ token }: SignedIn) {
  service.set({ restUp: false, syncUp: false });
  // With the server down the connection may be rejected, which is no failure of the test; what
  // counts is the status checked next.
  await desk.connect(token).catch(() => {});
  expect(getReplicaStatus().connected).toBe(false);
}

async function open({ userId, branchId }: SignedIn): Promise<string> {
  const input = { registerId: 'MAIN-REGISTER', userId, branchId, openingBalance: 500 };
  return unwrapApiResponse(await sessions.open(input), '').data!.id;
}

/**
 * Goes through the local writer, so it works the same without a network; the sale waits in the
 * upload queue until the next takeOver.
 */
async function sell({ userId, branchId }: SignedIn, sessionId: string, price: number) {
  const items = [{ ...topupCartItem(price), itemType: 'PRODUCT' as const, name: 'Agua', id: randomUUID() }];
  const payments = [{ method: 'CASH' as const, amount: price }];
  const sale = { branchId, sessionId, cashierUserId: userId, items, totals: computeCartTotals(items, 0), payments };
  expect(await salesLocalWriter.create(sale)).toMatchObject({ success: true });
}

const expectedIn = async (sessionId: string) =>
  (await loadCashSessionDaySummary(sessionId, 'America/Mexico_City')).cashDrawer.expectedCash;

test('she goes on with it through changes of user and a restart, and its cut has every cent once', async () => {
  await takeOver(ana);
  // Its opening goes up under the colleague.
  service.set({ restUp: false });
  const drawer = await open(ana);
  await sell(ana, drawer, 100.1);
  const movement = { id: randomUUID(), sessionId: drawer, transactionType: 'CASH_OUT', amount: 30, dateTime: now() };
  await desk.write(buildInsert('cash_register_transactions', movement));
  await takeOver(beto);
  expect(await drawers()).toEqual([]);

  await takeOverOffline(ana);
  const { session, cashDrawer } = await loadCashSessionDaySummary(drawer, 'America/Mexico_City');
  expect(session).toMatchObject({ status: 'OPEN', isSynced: true });
  // 500 at the opening + 100.1 sold - 30 taken out = 570.1, read without a network after the
  // colleague's data had replaced hers.
  expect(cashDrawer.expectedCash).toBe(570.1);
  await sell(ana, drawer, 50);
  await takeOverOffline(manager);
  await takeOverOffline(ana);
  // Closing the replica and opening a desk on the same folder stands for a restart of the program,
  // again without a network.
  await closeReplica();
  startDesk();
  await takeOverOffline(ana);
  await sell(ana, drawer, 25);
  // 570.1 + 50 sold before the restart + 25 after it = 645.1. Counting exactly that at the close
  // makes the difference 0.
  expect(await expectedIn(drawer)).toBe(645.1);
  expect(await sessions.close(drawer, { actualClosingBalance: 645.1 })).toMatchObject({ success: true });

  await takeOver(ana);
  expect(await refused()).toEqual([]);
  // 100.1 + 50 + 25 = 175.1. A sale that was lost, or sent twice on one of the changes of user,
  // would show in this sum or in the discrepancy.
  const cut = { status: 'CLOSED', total_sales: 175.1, total_cash_out: 30, discrepancy: 0, adjusted_discrepancy: null };
  const read = `SELECT ${Object.keys(cut).join()} FROM cash_register_sessions`;
  expect(service.store.all(read)).toEqual([cut]);
  // The server's row is compared first, then the desk's own copy, which needs a moment until the
  // reckoned totals have come down.
  await soon(async () => expect(await desk.rows(read)).toEqual([cut]));
});

// The last value lists the expected cash of each drawer that she finds afterwards. Her drawer held
// 500 + 100 = 600: closed by the manager it is gone from her list, and with the manager's sale of
// 20 it holds 620.
test.each<[string, (drawer: string) => Promise<unknown>, cashOfOpenDrawers: number[]]>([
  ['closed', (drawer) => sessions.close(drawer, { actualClosingBalance: 600 }), []],
  ['sold into', (drawer) => sell(manager, drawer, 20), [620]],
])('a drawer that a manager has %s here meanwhile is as the manager left it', async (_what, change, cash) => {
  await takeOver(ana);
  const drawer = await open(ana);
  await sell(ana, drawer, 100);
  await takeOver(manager);
  await change(drawer);
  await takeOver(beto);
  await takeOverOffline(ana);
  // Mapping over the drawers found checks their number and their cash in one go: a drawer wrongly
  // put back would add an entry.
  expect(await Promise.all((await drawers()).map(({ id }) => expectedIn(String(id))))).toEqual(cash);

  // What was put back for her must go again once somebody else's data comes.
  await takeOver(beto);
  await soon(async () => expect(await drawers()).toEqual([]));
});

test('a drawer that the server refused meanwhile is not put back', async () => {
  await takeOver(ana);
  // The drawer opened on the server in the next step can't come down, so the check in
  // `sessions.open` finds none here and lets a second one through. The server refuses that one
  // when it is uploaded.
  service.set({ syncUp: false });
  await ana.call('POST /cash-register-sessions/open', drawerBody(ana));
  await open(ana);
  await takeOver(beto);
  expect(await refused()).toHaveLength(1);
  await takeOverOffline(ana);
  expect(await drawers()).toEqual([]);
});

test('a drawer that she left here days ago, and has closed at another desk, takes none of the new sales', async () => {
  await takeOver(ana);
  const drawer = await open(ana);
  await takeOver(beto);
  // Sent straight to the server while the desk holds the colleague's data, so this computer has no
  // word of the close.
  const { status } = await ana.call(`POST /cash-register-sessions/${drawer}/close`, { actualClosingBalance: 500 });
  expect(status).toBe(201);

  // Just Date.now is moved, by two days, and it has to stay moved until the change of user is
  // over; the mock is taken back after that.
  const later = Date.now() + 2 * DAY_MS;
  vi.spyOn(Date, 'now').mockImplementation(() => later);
  await takeOverOffline(ana);
  vi.restoreAllMocks();
  expect(await drawers()).toEqual([]);
});

// The number is how many uploads the server refuses, the last object what its row then holds.
// Paused elsewhere, her own close counts: 500 + 100 + 30 = 630. Closed elsewhere with 600, that
// count stays and her later one of 630 is refused, while the sale of 30 still gets into
// total_sales.
test.each([
  ['paused', 'pause', {}, 0, { actual_closing_balance: 630, discrepancy: 0, adjusted_discrepancy: null }],
  // As for a cashier who was here all the time: the signed cut stands, and a later sale shows in its sums.
  [
    'closed',
    'close',
    { actualClosingBalance: 600 },
    1,
    { actual_closing_balance: 600, discrepancy: 0, adjusted_discrepancy: 0 },
  ],
])('of a drawer that was %s at another desk no sale is lost', async (_what, step, body, refusals, cut) => {
  await takeOver(ana);
  const drawer = await open(ana);
  await sell(ana, drawer, 100);
  await takeOver(beto);
  // Goes to the server alone. She then sells and closes offline, on a desk that doesn't know of
  // this step.
  expect((await manager.call(`POST /cash-register-sessions/${drawer}/${step}`, body)).status).toBe(201);
  await takeOverOffline(ana);
  await sell(ana, drawer, 30);
  await sessions.close(drawer, { actualClosingBalance: 630 });
  await takeOver(ana);
  expect(await refused()).toHaveLength(refusals);
  // The columns come from the keys of `cut`, so the row read has exactly the fields that `toEqual`
  // compares.
  const columns = ['status', 'total_sales', ...Object.keys(cut)].join();
  expect(service.store.all(`SELECT ${columns} FROM cash_register_sessions`)).toEqual([
    { status: 'CLOSED', total_sales: 130, ...cut },
  ]);
});
