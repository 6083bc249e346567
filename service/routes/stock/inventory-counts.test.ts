/*
 * Checks how physical counts, sales and approvals change the stock when they reach the service in
 * a different order than they happened. Helpers create a product, sell it and count it at times
 * given in minutes before now, and the tests then read the stock and the outcome of each line from
 * the store. What matters is when something took place, so a larger number of minutes means
 * earlier. The gym is shared, but each test adds products of its own and so starts from a known
 * stock.
 */
import { randomUUID } from 'node:crypto';
import { beforeAll, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { saleBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const cashier = as('cashier');
const owner = as('owner');
const { branchId } = cashier;
const categoryId = randomUUID();

// Every product below refers to this category, so it has to exist before the first test runs.
beforeAll(() => owner.call('POST /product-categories', { id: categoryId, name: 'Botanas' }));

/**
 * A negative number gives a time in the future, which the header for a fast clock relies on.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString();

/**
 * The id doubles as the SKU to keep it unique. The initial stock is dated back ten hours;
 * otherwise it would be later than the counts, which are dated an hour or so ago.
 */
async function addProduct(currentStock: number, cost: number | null = 20): Promise<string> {
  const id = randomUUID();
  await owner.call('POST /products', { id, name: 'Barra', sku: id, categoryId, salePrice: 45, currentStock, cost });
  // Stock that is there already when the shelf is counted.
  store.transaction(() =>
    store.run('UPDATE inventory_adjustments SET date_time = ? WHERE product_id = ?', minutesAgo(600), id),
  );
  return id;
}

/** The header of a desk whose clock shows this many minutes more than it should. */
const clockAhead = (minutes: number) => ({ 'X-Client-Time': minutesAgo(-minutes) });

/**
 * The headers let a sale come from a desk with another clock. The helper itself checks that the
 * sale is accepted, so the callers only look at the stock.
 */
const sell = async (productId: string, quantity: number, paymentDateTime: string, headers = {}) => {
  const item = { id: randomUUID(), itemType: 'PRODUCT', itemReferenceId: productId, description: 'Barra', quantity };
  const money = { unitPrice: 45, subtotal: 45 * quantity, taxRate: 0.16, total: 45 * quantity };
  const payment = { id: randomUUID(), paymentMethod: 'CARD', amount: 45 * quantity, paymentDateTime };
  const sale = saleBody(45 * quantity, [payment], { items: [{ ...item, ...money }], paymentMethod: 'CARD' });
  expect((await cashier.call('POST /sales', sale, sale.id, headers)).status).toBe(201);
  return sale.id;
};

/**
 * A quantity of null stands for a product that wasn't found; countedQty is then left out, as the
 * route refuses both together.
 */
const lineOf = (productId: string, countedQty: number | null, countedAt = minutesAgo(60)) => ({
  id: randomUUID(),
  productId,
  notFound: countedQty === null,
  ...(countedQty !== null && { countedQty }),
  countedAt,
});

const count = (...lines: ReturnType<typeof lineOf>[]) => countWith({}, ...lines);

async function countWith(headers: Record<string, string>, ...lines: ReturnType<typeof lineOf>[]) {
  const body = {
    id: randomUUID(),
    branchId,
    scope: 'SPOT',
    startedAt: minutesAgo(90),
    submittedAt: minutesAgo(50),
    lines,
  };
  const answer = await cashier.call('POST /inventory-counts', body, body.id, headers);
  expect(answer.status).toBe(201);
  return answer.body;
}

/**
 * Decides as the owner, because a cashier may not. The status isn't checked here, so refusals can
 * be tested with it too.
 */
const resolve = (countId: string, ...decisions: object[]) =>
  owner.call(`POST /inventory-counts/${countId}/resolve`, { decisions });

const stockOf = (id: string) => store.get('SELECT current_stock FROM products WHERE id = ?', id)!.current_stock;
const lineRow = (id: string) =>
  store.get(
    'SELECT status, expected_qty_server AS expected, difference_qty AS difference FROM inventory_count_lines WHERE id = ?',
    id,
  );

// One piece is adjusted at once up to a value of 50, while 50.01 has to wait. Two pieces wait
// although they are worth only 40, so the number limits it as well, and so does an unknown cost. A
// line that waits or wasn't found leaves the stock at 8.
test.each([
  ['agrees', 8, 20, 'MATCHED', 8],
  ['is one short', 7, 20, 'AUTO_ADJUSTED', 7],
  ['is one over', 9, 50, 'AUTO_ADJUSTED', 9],
  ['is one short of something expensive', 7, 50.01, 'PENDING_APPROVAL', 8],
  ['is two short', 6, 20, 'PENDING_APPROVAL', 8],
  ['is one short of something without a cost', 7, null, 'PENDING_APPROVAL', 8],
  ['found nothing on the shelf', 0, 1, 'PENDING_APPROVAL', 8],
  ['did not find the product', null, 20, 'NOT_FOUND', 8],
])('of 8 pieces, a count that %s', async (_, counted, cost, status, stock) => {
  const product = await addProduct(8, cost);
  const line = lineOf(product, counted);
  await count(line);
  expect(lineRow(line.id)).toMatchObject({ status });
  expect(stockOf(product)).toBe(stock);
});

test('what was sold after the count is no difference, nor what was sold before it and arrived later', async () => {
  const product = await addProduct(10);
  // Of 10 pieces, 3 were sold before the count at minute 60 and 2 after it. The shelf should have
  // held 7 then, which is what was counted, and the stock now is 5.
  await sell(product, 3, minutesAgo(70));
  await sell(product, 2, minutesAgo(30));
  const line = lineOf(product, 7);
  await count(line);
  expect(lineRow(line.id)).toEqual({ status: 'MATCHED', expected: 7, difference: 0 });
  expect(stockOf(product)).toBe(5);
});

test('a sale that arrives after a count found its goods gone takes them out of the stock once', async () => {
  const product = await addProduct(10);
  await count(lineOf(product, 9, minutesAgo(60)));
  // Dated before the count that already missed this piece, so the stock stays at 9. The next sale
  // is later than the count and takes it to 7.
  const saleId = await sell(product, 1, minutesAgo(70));
  expect(stockOf(product)).toBe(9);
  await sell(product, 2, minutesAgo(50));
  expect(stockOf(product)).toBe(7);
  // Counted before the sale of 2, so 9 is the right expectation although the stock says 7.
  // Cancelling the early sale afterwards returns its one piece, which makes 8.
  const later = lineOf(product, 9, minutesAgo(55));
  await count(later);
  expect(lineRow(later.id)).toEqual({ status: 'MATCHED', expected: 9, difference: 0 });
  await owner.call(`POST /sales/${saleId}/cancel`, {});
  expect(stockOf(product)).toBe(8);
});

test.each([
  ['slow', -1.5],
  ['fast', 1.5],
  ['an hour off', -60],
  ['right', 0],
])('the order of sales and counts is theirs, though the clock of one desk is %s', async (_, ahead) => {
  const wrong = clockAhead(ahead);
  // The time that the wrong clock showed at that moment: with a clock 1.5 minutes fast, minute 70
  // is written as 68.5.
  const at = (minutes: number) => minutesAgo(minutes - ahead);
  // One sale a minute before the count, one a minute after it; either the count or the sales come from that desk.
  const counted = await addProduct(10);
  await sell(counted, 1, minutesAgo(70));
  await sell(counted, 2, minutesAgo(68));
  // Without a correction the count from the fast clock would seem to be at minute 67.5, after both
  // sales, and 7 pieces would be expected instead of 9.
  const line = lineOf(counted, 9, at(69));
  await countWith(wrong, line);
  expect(lineRow(line.id)).toEqual({ status: 'MATCHED', expected: 9, difference: 0 });
  expect(stockOf(counted)).toBe(7);

  const sold = await addProduct(10);
  // Now the count has the right clock and the sales the wrong one. The count takes the stock to 9,
  // the sale before it changes nothing, and the one after it leaves 7.
  await count(lineOf(sold, 9, minutesAgo(69)));
  await sell(sold, 1, at(70), wrong);
  await sell(sold, 2, at(68), wrong);
  expect(stockOf(sold)).toBe(7);
  // The correction serves the order only; the line keeps the time that the desk wrote.
  expect(store.get('SELECT max(counted_at) AS at FROM inventory_count_lines WHERE product_id = ?', counted)).toEqual({
    at: line.countedAt,
  });
});

// In these cases the header must not shift the sale. A clock set back 80 minutes would put the
// present before a sale made 70 minutes ago, and 0.3 minutes may simply be the time that the
// request took.
test.each([
  ['no present time', {}],
  ['a present time that is none', { 'X-Client-Time': 'ayer' }],
  ['a clock that is years ahead', clockAhead(3_000_000)],
  ['a clock that was set back after the sale', clockAhead(-80)],
  ['a request that took long', clockAhead(-0.3)],
])('a sale with %s counts with the time that its desk wrote', async (_, headers) => {
  const product = await addProduct(10);
  // The count lies between the two sales, with 0.1 minutes to each. Shifting the sales by 0.3
  // would move the first one past the count and leave 7 pieces instead of 8.
  await count(lineOf(product, 9, minutesAgo(69.9)));
  await sell(product, 1, minutesAgo(70), headers);
  await sell(product, 1, minutesAgo(69.8), headers);
  expect(stockOf(product)).toBe(8);
});

test('a repeated upload is the same one, whatever time it is by then', async () => {
  const product = await addProduct(10);
  const body = { id: randomUUID(), branchId, scope: 'SPOT', startedAt: minutesAgo(90), submittedAt: minutesAgo(50) };
  // The body, its line and their ids are the same each time; only the clock in the header differs.
  // A second upload must neither change the answer nor take the piece out again.
  const upload = (ahead: number) =>
    cashier.call('POST /inventory-counts', { ...body, lines: [line] }, body.id, clockAhead(ahead));
  const line = lineOf(product, 9);
  const first = await upload(-2);
  expect(await upload(-1)).toEqual(first);
  expect(stockOf(product)).toBe(9);
});

test('a count that arrives, or is approved, after a later one does not undo it', async () => {
  const product = await addProduct(10);
  // Four short, so it waits for approval while a later count corrects the stock to 9.
  const waiting = lineOf(product, 6, minutesAgo(60));
  const { id } = await count(waiting);
  await count(lineOf(product, 9, minutesAgo(40)));
  const late = lineOf(product, 10, minutesAgo(50));
  await count(late);
  // The decision is accepted and closes the count, but the line is voided because a newer count of
  // the product exists. The same happens to the count that arrives late.
  expect((await resolve(id, { lineId: waiting.id, decision: 'APPROVE' })).body.status).toBe('APPLIED');
  expect([waiting, late].map((line) => lineRow(line.id)!.status)).toEqual(['VOIDED', 'VOIDED']);
  expect(stockOf(product)).toBe(9);
});

test('two counts that miss the same pieces take them out of the stock once', async () => {
  const product = await addProduct(10);
  const [first, second] = [lineOf(product, 6, minutesAgo(60)), lineOf(product, 6, minutesAgo(40))];
  const counts = [await count(first), await count(second)];
  expect((await resolve(counts[0].id, { lineId: first.id, decision: 'APPROVE' })).body.status).toBe('APPLIED');
  await resolve(counts[1].id, { lineId: second.id, decision: 'APPROVE' });
  // The first approval takes out 4 pieces. The second line is then measured against 6, not 10, so
  // its difference becomes 0 and approving it moves nothing.
  expect([first, second].map(({ id }) => lineRow(id)!.difference)).toEqual([-4, 0]);
  expect(stockOf(product)).toBe(6);
});

test('each difference is decided once; only an approved one moves stock, and the totals follow', async () => {
  const products = [await addProduct(10, 30), await addProduct(10, 30), await addProduct(10, null)];
  const lines = [lineOf(products[0]!, 5), lineOf(products[1]!, 14), lineOf(products[2]!, 7)];
  // The lines differ by -5, +4 and -3, and a fourth by -1, which is adjusted at once. That makes 9
  // missing and 4 extra.
  const { id, ...sent } = await count(...lines, lineOf(await addProduct(3), 2));
  expect(sent).toMatchObject({
    status: 'PENDING_REVIEW',
    linesTotal: 4,
    linesAdjusted: 1,
    linesPending: 3,
    shrinkUnits: 9,
    surplusUnits: 4,
  });
  const values = () => store.get('SELECT shrink_value, surplus_value FROM inventory_count_costs WHERE id = ?', id);
  // 5 pieces at 30 and 1 at the default cost of 20 make 170; the 3 without a cost add nothing. The
  // surplus is 4 at 30.
  expect(values()).toEqual({ shrink_value: 170, surplus_value: 120 });

  const [approved, rejected, recounted] = lines.map((line) => line.id);
  expect((await cashier.call(`POST /inventory-counts/${id}/resolve`, { decisions: [] })).status).toBe(403);
  expect((await resolve(id, { lineId: rejected, decision: 'REJECT', resolutionNote: 'No.' })).status).toBe(400);
  const some = [
    { lineId: approved, decision: 'APPROVE' },
    { lineId: recounted, decision: 'RECOUNT' },
  ];
  expect((await resolve(id, ...some)).body).toMatchObject({ status: 'PENDING_REVIEW', linesPending: 1 });
  // One of the two lines is already decided, so the request fails as a whole: the other line can
  // still be rejected below.
  expect((await resolve(id, { lineId: rejected, decision: 'RECOUNT' }, some[0]!)).status).toBe(409);
  const last = { lineId: rejected, decision: 'REJECT', resolutionNote: 'Estaba en la bodega.' };
  // The recounted line no longer adds to the missing pieces, which leaves 5 and 1, and the
  // rejected one was the whole surplus. The shrink value stays at 170 because the recounted
  // product had no cost.
  expect((await resolve(id, last)).body).toMatchObject({
    status: 'APPLIED',
    resolvedByUserId: owner.userId,
    linesAdjusted: 2,
    linesRejected: 1,
    shrinkUnits: 6,
    surplusUnits: 0,
  });
  expect(products.map(stockOf)).toEqual([5, 10, 10]);
  expect(values()).toEqual({ shrink_value: 170, surplus_value: null });
});

test('a product that was deleted meanwhile voids its own line only', async () => {
  const [deleted, other] = [await addProduct(4), await addProduct(4)];
  await owner.call(`DELETE /products/${deleted}`);
  const lines = [lineOf(deleted, 3), lineOf(other, 3)];
  await count(...lines);
  // The count itself is accepted, and the other product's missing piece is adjusted as usual,
  // while the deleted one keeps its stock of 4.
  expect(lines.map(({ id }) => lineRow(id)!.status)).toEqual(['VOIDED', 'AUTO_ADJUSTED']);
  expect([stockOf(deleted), stockOf(other)]).toEqual([4, 3]);
});

test('a gym has one set of counting rules: two desks may each save the first one while offline', async () => {
  const save = async (id: string) => (await owner.call('POST /inventory-count-policies', { id })).status;
  const first = randomUUID();
  // Saving the same id again is a repeat and succeeds; a different id would be a second set of
  // rules and gets 409.
  expect([await save(first), await save(first), await save(randomUUID())]).toEqual([201, 201, 409]);
});
