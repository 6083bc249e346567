/** Sales made without a network, brought to the gym's books by the real sync client, and what comes back of them. */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { fromCents, sumCents, toCents } from '@/common/money/cents';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { type CartItem, topupCartItem } from '@/features/sales/cart/public/cart-item';
import { loadCashSessionDaySummary } from '@/features/sales/drawer/public/cash-day-summary';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { Random } from '../../../../service/demo/random';
import type { RunningService } from '../../../../service/start';
import { signIn, type SignedIn } from '../../../../service/testing/rest-client';
import { openTestDesk, soon, startTestService, type TestDesk } from '../../../../service/testing/test-desk';
import type { SaleRequest } from './public/sale-request';
import { salesLocalWriter } from './public/sales-local-writer';

/**
 * Decides which calendar day an instant belongs to, for the dates of the membership and for the
 * drawer's summary.
 */
const ZONE = 'America/Mexico_City';

/**
 * Set anew before each test, so neither test sees the other's sales or drawer.
 */
let service: RunningService;
let desk: TestDesk;
let manager: SignedIn;
let branchId: string;
let sessionId: string;

// The order matters: the desk belongs to the service, the adapter asks the desk, and the drawer
// needs the manager's token and the branch. The desk isn't connected here. Each test does that
// after its sales, which is what makes them offline sales.
beforeEach(async () => {
  service = await startTestService();
  desk = openTestDesk(service);
  // Code that reads or writes the replica now works on this desk's database. The cast hides that
  // these two methods are all there is; another one would be undefined.
  registerReplicaAdapter({
    query: (sql, params = []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
  manager = await signIn(service, 'gerencia@animo.example');
  branchId = String(service.store.get('SELECT id FROM "BRANCHES" ORDER BY name')!.id);
  // The 500 of opening balance come back in the expected cash of both tests.
  sessionId = randomUUID();
  const drawer = { id: sessionId, registerId: 'MAIN-REGISTER', userId: manager.userId, branchId, openingBalance: 500 };
  await manager.call('POST /cash-register-sessions/open', { ...drawer, openedAt: new Date().toISOString() });
});

/**
 * Sells through the app's own local writer. `more` can replace any field but the totals, which are
 * computed from the items and set last. A refusal throws, so a test can't go on with a sale that
 * was never stored.
 */
async function sell(items: CartItem[], payments: SaleRequest['payments'], more: Partial<SaleRequest> = {}) {
  const request = { branchId, sessionId, cashierUserId: manager.userId, items, payments, ...more };
  const answer = await salesLocalWriter.create({ ...request, totals: computeCartTotals(items, 0) });
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data;
}

/**
 * A top-up line serves as the template and is turned into a product with 16% tax; `more` comes
 * last and may change that again, as the membership below does.
 */
const item = (price: number, more: Partial<CartItem> = {}): CartItem => ({
  ...topupCartItem(price),
  itemType: 'PRODUCT',
  taxRate: 0.16,
  taxable: true,
  ...more,
});

/**
 * An empty queue alone isn't enough, since a refused upload could have left it too: there must be
 * no dead letters, and every sale must have its folio. The 60 s leave room for 500 sales.
 */
const allArrived = () =>
  soon(async () => {
    expect(await desk.rows('SELECT count(*) AS waiting FROM ps_crud')).toEqual([{ waiting: 0 }]);
    expect(await desk.rows('SELECT error_message FROM upload_dead_letters')).toEqual([]);
    expect(await desk.rows('SELECT count(*) AS nameless FROM sales WHERE folio IS NULL')).toEqual([{ nameless: 0 }]);
  }, 60_000);

test(
  '500 sales of a day without internet: stock, drawer and takings are right to the cent',
  { timeout: 90_000 },
  async () => {
    // A fixed seed, so that a failure can be repeated with the same course of sales.
    const random = new Random(7);
    const categoryId = randomUUID();
    await manager.call('POST /product-categories', { id: categoryId, name: 'Barra' });
    // `left` is the test's own count of the stock. Each sold line lowers it, with no floor at
    // zero, and the server's stock must equal it at the end.
    const shelf = [10.15, 33.33, 58, 7.9, 149.99].map((price) => ({ id: randomUUID(), price, left: 300 }));
    for (const { id, price, left } of shelf) {
      const product = { id, categoryId, name: `De ${price}`, sku: id, salePrice: price, currentStock: left };
      expect((await manager.call('POST /products', product)).status).toBe(201);
    }

    // The test's own books, in cents, to compare with what the server stored.
    const taken: Record<PaymentMethod, number[]> = { CASH: [], CARD: [], TRANSFER: [] };
    for (let sale = 0; sale < 500; sale++) {
      // Shuffled and then cut, so no product appears twice in one sale.
      const lines = random.shuffled(shelf).slice(0, random.int(1, 3));
      const items = lines.map((product) => {
        const quantity = random.int(1, 2);
        product.left -= quantity;
        return item(product.price, { id: product.id, name: 'Algo', quantity });
      });
      // In whole cents, so that the card's part and the rest add up to the total exactly.
      const total = toCents(computeCartTotals(items, 0).total);
      // About three sales in ten are paid partly by card. If the card covers everything, `inCash`
      // is 0 and the second payment is left out.
      const byCard = random.chance(0.3) ? random.int(1, total) : 0;
      const inCash = total - byCard;
      // Cash is listed twice to make it twice as likely as a transfer.
      const rest = random.pick(['CASH', 'CASH', 'TRANSFER'] as const);
      // Cash is handed over in whole notes.
      const handedOver = rest === 'CASH' ? Math.ceil(inCash / 5000) * 5000 : inCash;
      // The cash payment carries what was handed over: for 5867 cents, two notes of 5000, so 100
      // pesos. The writer and the server have to book 58.67 of it.
      await sell(items, [
        ...(byCard > 0 ? [{ method: 'CARD' as const, amount: fromCents(byCard) }] : []),
        ...(inCash > 0 ? [{ method: rest, amount: fromCents(handedOver) }] : []),
      ]);
      taken.CARD.push(byCard);
      // Books what was due, not the notes handed over: change is no takings.
      taken[rest].push(inCash);
    }
    const cash = fromCents(sumCents(taken.CASH));

    // Up to here the sales exist on the desk alone; now the whole queue goes up.
    await desk.connect(manager.token);
    await allArrived();
    const { store } = service;
    // Rounded in SQL, because a sum of hundreds of floating-point amounts can miss the cent by a
    // trace.
    const takings =
      'SELECT payment_method AS method, round(sum(amount), 2) AS sum FROM sale_payments GROUP BY 1 ORDER BY 1';
    expect(store.all(takings)).toEqual([
      { method: 'CARD', sum: fromCents(sumCents(taken.CARD)) },
      { method: 'CASH', sum: cash },
      { method: 'TRANSFER', sum: fromCents(sumCents(taken.TRANSFER)) },
    ]);
    expect(store.all('SELECT id, current_stock AS "left" FROM products ORDER BY id')).toEqual(
      shelf.map(({ id, left }) => ({ id, left })).toSorted((a, b) => (a.id < b.id ? -1 : 1)),
    );
    // 500 different folios of which the last is 500 show that none was skipped or given twice.
    // Everything sold is taxed, so total less tax must equal the taxed subtotal.
    const sales = `SELECT count(DISTINCT folio) AS folios, max(folio) AS last, sum(payment_status = 'paid') AS paid,
    sum(abs(total - vat - subtotal_taxed) > 0.001) AS wrong FROM sales`;
    expect(store.get(sales)).toEqual({ folios: 500, last: 'QRO-000500', paid: 500, wrong: 0 });

    const { cashDrawer } = await loadCashSessionDaySummary(sessionId, ZONE);
    expect(cashDrawer.expectedCash).toBe(fromCents(toCents(500) + toCents(cash)));
    // Counts exactly what the desk expects, so a discrepancy of 0 from the server proves that both
    // reckon the same drawer.
    const count = { actualClosingBalance: cashDrawer.expectedCash, closingNotes: null };
    expect((await manager.call(`POST /cash-register-sessions/${sessionId}/close`, count)).body).toMatchObject({
      discrepancy: 0,
      totalSales: cash,
    });
  },
);

// The sale is charged in the past but uploaded now, so every date that comes back must be that of
// the charge and not that of the upload.
test('a membership charged two days ago counts from then, here too; cancelled, the member is back where they were', async () => {
  const [planId, memberId, userId] = [randomUUID(), randomUUID(), randomUUID()];
  const today = todayInZone(ZONE);
  await manager.call('POST /memberships', { id: planId, name: 'Mensual', price: 549, durationDays: 30 });
  const member = { id: memberId, newUserId: userId, firstName: 'Ximena', lastName: 'Robles', joinDate: today };
  await manager.call('POST /members', member);

  const charged = new Date(Date.now() - 2 * DAY_MS);
  // Shifted as a calendar day in the gym's zone, while `charged` is an instant; the period starts
  // on a day, the sale at a moment.
  const chargedOn = addDaysToDay(today, -2);
  const membershipData = { membershipId: planId, membershipName: 'Mensual', durationDays: 30 };
  const items = [item(549, { itemType: 'MEMBERSHIP', membershipData })];
  // 600 handed over for 549, so the stored payment must read 549, without the 51 of change.
  const { id } = await sell(items, [{ method: 'CASH', amount: 600 }], {
    userId,
    cobradaEl: charged.toISOString(),
    abreLaPuertaEl: chargedOn,
  });
  await desk.connect(manager.token);
  await allArrived();
  const createdAt = expresionDeInstante('created_at', 'AS created_at');
  // Reads the desk's replica, not the server's store, so it shows what came back through the sync.
  // The member is simply the first row of its table.
  const seenHere = async () => ({
    sale: (await desk.rows(`SELECT status, ${createdAt} FROM sales WHERE id = ?`, id))[0],
    payment: (await desk.rows(`SELECT amount, ${createdAt}, is_reversal FROM sale_payments WHERE sale_id = ?`, id))[0],
    period: (await desk.rows('SELECT start_date, status FROM "MEMBERSHIP_HISTORY" WHERE sale_id = ?', id))[0],
    member: (await desk.rows('SELECT membership_status, membership_expiration_date FROM members'))[0],
  });
  // The same instant is expected on sale and payment, before and after the cancellation. The 30
  // days run from the day of the charge, so the membership ends 28 days from today.
  const created_at = charged.toISOString();
  await soon(async () =>
    expect(await seenHere()).toEqual({
      sale: { status: 'COMPLETED', created_at },
      payment: { amount: 549, created_at, is_reversal: 0 },
      period: { start_date: chargedOn, status: 'ACTIVE' },
      member: { membership_status: 'ACTIVE', membership_expiration_date: addDaysToDay(chargedOn, 30) },
    }),
  );

  // Cancelled on the server directly, so the desk can learn of it through the sync alone.
  expect((await manager.call(`POST /sales/${id}/cancel`, { reason: 'Cobro de otro socio' })).status).toBe(201);
  // The rows stay and change their marks: the payment keeps its amount and time but counts as
  // reversed, and the member loses the expiry date that the sale had given.
  await soon(async () =>
    expect(await seenHere()).toEqual({
      sale: { status: 'CANCELLED', created_at },
      payment: { amount: 549, created_at, is_reversal: 1 },
      period: { start_date: chargedOn, status: 'CANCELLED' },
      member: { membership_status: 'EXPIRED', membership_expiration_date: null },
    }),
  );
  // 500 at opening, 549 in and 549 out again leave 500, with the 549 shown as returned.
  expect((await loadCashSessionDaySummary(sessionId, ZONE)).cashDrawer).toMatchObject({
    expectedCash: 500,
    totalReturns: 549,
  });
});
