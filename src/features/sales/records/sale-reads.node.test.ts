/*
 * Runs the sale queries against a real local replica and checks what their row mappers make of the
 * answers. A shared fixture is written anew before each test through a desk that is never
 * connected; single tests add the rows for their own case. Reading takes two steps: a query
 * builder gives SQL and parameters, the desk runs them, and a mapper turns the rows into records.
 * The cases turn on which of two tables a sale sits in, who may be named on it, and which payments
 * count.
 */
import { beforeEach, expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { buildInsert } from '@/common/powersync/write-builders';
import type { SqlValue } from '@main/bridge/types/db.types';
import { openTestDesk, type TestDesk } from '../../../../service/testing/test-desk';
import { oneSaleQuery, saleListEntryOf, saleListQuery, saleWithDetailsOf, unpaidSalesQuery } from './sale-reads';

/**
 * Sales and payments share this instant, and that is what marks a payment as taken at checkout.
 */
const AT = '2025-03-09T18:00:00.000Z';
/**
 * A live cash payment of 100.1 on 'sold' unless told otherwise. The changes are spread last, so
 * they can replace any default, the sale included.
 */
const payment = (id: string, changes: Record<string, SqlValue>) =>
  buildInsert('sale_payments', {
    id,
    sale_id: 'sold',
    payment_method: 'CASH',
    amount: 100.1,
    created_at: AT,
    ...changes,
  });

let desk: TestDesk;

beforeEach(async () => {
  // Never connected: what is written here stays here.
  desk = openTestDesk({ address: 'http://127.0.0.1:1', apiAddress: 'http://127.0.0.1:1/api' });
  const sale = { branch_id: 'b', created_at: AT, status: 'COMPLETED' };
  // The rows are chosen for their edges. 'sold' is in both sales tables, 'of others' only in the
  // public one. Laura has no member row, and the cashier 'gone' has no user row. Of the payments,
  // p1 writes the shared instant in another format, p3 is deleted without being a reversal, p4 is
  // deleted as a reversal, and 'credit' is worth nothing.
  await desk.write(
    buildInsert('BRANCHES', { id: 'b', name: 'Centro' }),
    buildInsert('products', { id: 'water', name: 'Agua', sku: 'AG-1' }),
    buildInsert('USERS', { id: 'laura', name: 'Laura', last_name: 'Mendoza' }),
    buildInsert('USERS', { id: 'ana', name: 'Ana', last_name: null }),
    buildInsert('members', { id: 'm', user_id: 'ana' }),
    buildInsert('sales', {
      ...sale,
      id: 'sold',
      total: 350.2,
      cashier_user_id: 'laura',
      user_id: 'ana',
      session_id: 's',
    }),
    buildInsert('sales', {
      ...sale,
      id: 'staff',
      total: 20,
      cashier_user_id: 'gone',
      user_id: 'laura',
      session_id: 's',
    }),
    buildInsert('sales', { ...sale, id: 'deleted', total: 20, session_id: 's', deleted_at: AT }),
    buildInsert('sales_public', { ...sale, id: 'sold', notes: 'without amounts' }),
    buildInsert('sales_public', { ...sale, id: 'of others', cashier_user_id: 'laura' }),
    buildInsert('sale_details', { id: 'd1', sale_id: 'sold', item_reference_id: 'water', quantity: 3, created_at: AT }),
    buildInsert('sale_details', { id: 'd2', sale_id: 'sold', description: 'Visita', quantity: 1, created_at: AT }),
    buildInsert('sale_details', { id: 'd3', sale_id: 'sold', quantity: 9, created_at: AT, deleted_at: AT }),
    payment('p1', { created_at: '2025-03-09 18:00:00Z' }),
    payment('p2', { created_at: '2025-03-10T18:00:00.000Z', amount: 50 }),
    payment('p3', { deleted_at: AT }),
    payment('p4', { deleted_at: AT, is_reversal: 1 }),
    payment('credit', { amount: 0 }),
  );
});

const readOne = async (id: string) => {
  const { sql, params } = oneSaleQuery(id);
  const rows = await desk.rows(sql, ...params);
  // The query yields one row at most, so an unknown id leaves an empty list and gives undefined.
  return rows.map(saleWithDetailsOf)[0];
};

test('one sale comes with its people, lines and payments', async () => {
  const sale = await readOne('sold');
  // The null notes prove that the row from sales won: the public copy of the same sale carries a
  // text there. No tax rate was written for the lines, so 0.16 is a default. The deleted line d3
  // must not appear.
  expect(sale).toMatchObject({
    total: 350.2,
    change: null,
    notes: null,
    vendedor: 'Laura Mendoza',
    user: { name: 'Ana', lastName: null },
    branchName: 'Centro',
    saleDetails: [
      { id: 'd1', sku: 'AG-1', quantity: 3, taxRate: 0.16 },
      { id: 'd2', sku: null, description: 'Visita' },
    ],
  });
  // p1 and p4 fall on the same instant, so the id settles their order; p2 comes a day later and is
  // therefore not from the checkout. p3 and the payment of 0 are filtered out by the query, while
  // the reversal p4 stays and shows as cancelled.
  expect(sale!.paymentHistory.map((one) => [one.id, one.amount, one.atCheckout, one.cancelled])).toEqual([
    ['p1', 100.1, true, false],
    ['p4', 100.1, true, true],
    ['p2', 50, false, false],
  ]);
  expect(await readOne('unknown')).toBeUndefined();
});

test("someone else's sale shows no amount until it comes down whole", async () => {
  // The public branch of the union selects NULL for the amounts and 0 for amounts_visible, which
  // the mapper turns into the mask. The cashier is still joined by id.
  expect(await readOne('of others')).toMatchObject({
    total: MASKED_AMOUNT,
    change: MASKED_AMOUNT,
    vendedor: 'Laura Mendoza',
    saleDetails: [],
  });
  // Now the union finds two rows with this id, and the one with visible amounts sorts first.
  await desk.write(buildInsert('sales', { id: 'of others', total: 99, created_at: AT }));
  expect(await readOne('of others')).toMatchObject({ total: 99 });
});

test('who owes a sale is named, also when they are no member', async () => {
  await desk.write(buildInsert('sales', { id: 'owed', status: 'PENDING', user_id: 'laura', created_at: AT }));
  // The buyer is joined for a pending sale or for a live member. Laura is no member, so she is
  // named on 'owed' but not on 'staff', which is completed.
  expect(await readOne('owed')).toMatchObject({ user: { name: 'Laura', lastName: 'Mendoza' } });
  expect(await readOne('staff')).toMatchObject({ user: null });
});

test('the list of a session', async () => {
  const { sql, params } = saleListQuery({ clause: 's.session_id = ?', params: ['s'] });
  const rows = await desk.rows(sql, ...params);
  // The deleted sale of the same session stays out. itemCount counts live lines, not pieces: d1
  // holds 3 and d2 holds 1, which makes 2.
  expect(rows.map(saleListEntryOf)).toMatchObject([
    { id: 'sold', itemCount: 2, total: 350.2, vendedor: 'Laura Mendoza' },
    // A buyer who is no member has no name here.
    { id: 'staff', itemCount: 0, vendedor: '', user: null },
  ]);
});

// Per case: title, status, payment status, the payments after the first, and the method expected
// in the lists. The sale's own method is CASH throughout, so CARD or null can only come from
// looking at its payments. Two live ones, CASH and CARD, are joined with a comma and read as
// MIXED.
test.each([
  ['nothing was paid for', 'PENDING', 'pending', [], null],
  ['was paid later by card', 'COMPLETED', 'paid', [{ payment_method: 'CARD' }], 'CARD'],
  ['was paid in two ways', 'COMPLETED', 'paid', [{}, { payment_method: 'CARD' }], 'MIXED'],
  [
    'was paid again after a payment was undone',
    'COMPLETED',
    'paid',
    [{ deleted_at: AT, is_reversal: 1 }, { payment_method: 'CARD' }],
    'CARD',
  ],
  ['was cancelled', 'CANCELLED', 'pending', [{ payment_method: 'CARD', deleted_at: AT, is_reversal: 1 }], 'CARD'],
  ['was cancelled unpaid', 'CANCELLED', 'pending', [], null],
] as const)(
  'the lists tell how a sale on credit is paid: one that %s',
  async (_, status, payment_status, payments, method) => {
    // Its own session id keeps the fixture's sales out of the first list. The first payment is
    // CASH for 0 and must not count as a method, or the sale paid later by card would read as
    // MIXED. A cancelled sale has that payment reversed too.
    await desk.write(
      buildInsert('sales', {
        id: 'owed',
        branch_id: 'b',
        session_id: 'owed',
        payment_method: 'CASH',
        created_at: AT,
        status,
        payment_status,
      }),
      payment('start', {
        sale_id: 'owed',
        amount: 0,
        ...(status === 'CANCELLED' && { deleted_at: AT, is_reversal: 1 }),
      }),
      ...payments.map((changes, at) => payment(`later ${at}`, { sale_id: 'owed', ...changes })),
    );
    // The gym only filters the public half of the unpaid query, so this sale is found there
    // without a gym_id.
    const lists = [saleListQuery({ clause: "s.session_id = 'owed'", params: [] }), unpaidSalesQuery('g', 'b')];
    const rows = await Promise.all(lists.map(({ sql, params }) => desk.rows(sql, ...params)));
    const found = rows.flat().map(saleListEntryOf);
    // Only the pending sale is in both lists, hence two results; the others show up in the
    // session's list alone.
    expect(found.map(({ paymentMethod }) => paymentMethod)).toEqual(status === 'PENDING' ? [method, method] : [method]);
  },
);

test.each([
  ['on credit', 'PENDING', 'partial', true],
  ['paid, and its payment undone', 'COMPLETED', 'pending', true],
  ['paid', 'COMPLETED', 'paid', false],
  ['cancelled', 'CANCELLED', 'pending', false],
] as const)('whoever sold it, a sale is owed or not: %s', async (_, status, payment_status, isOwed) => {
  const sale = { gym_id: 'g', branch_id: 'b', created_at: AT, status, payment_status };
  // 'own' is in both tables and its public copy must give way to the whole one; 'of a colleague'
  // is known from the public table only.
  await desk.write(
    buildInsert('sales', { ...sale, id: 'own' }),
    buildInsert('sales_public', { ...sale, id: 'own' }),
    buildInsert('sales_public', { ...sale, id: 'of a colleague' }),
  );
  const { sql, params } = unpaidSalesQuery('g', 'b');
  const ids = (await desk.rows(sql, ...params)).map(({ id }) => id);
  // Compared as sets because both sales carry the same instant, so their order says nothing.
  expect(new Set(ids)).toEqual(new Set(isOwed ? ['own', 'of a colleague'] : []));
});
