/*
 * Checks how findSales searches, sorts and pages a list of sales, and what saleStanding works out
 * from a sale and its payments. Both are called directly, with nothing rendered. The small
 * factories fill in a paid sale of 100 or a payment at checkout, and each case overrides only what
 * it is about. Their casts let fields be left out, so code that starts to read a further field
 * finds undefined here.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { SaleListEntry, SaleWithDetails } from '@/features/sales/records/public/use-sales';
import { findSales } from './find-sales';
import { saleStanding } from './sale-standing';

/**
 * The id also makes the folio and the hour: '2' gives QRO-000002 at 12:00 UTC. Ids therefore have
 * to be single digits, and a higher one is a later sale.
 */
const sale = (id: string, changes: object) =>
  ({
    id,
    folio: `QRO-00000${id}`,
    status: 'COMPLETED',
    paymentStatus: 'paid',
    total: 100,
    paidAmount: 100,
    remainingAmount: 0,
    createdAt: `2026-03-10T1${id}:00:00.000Z`,
    user: null,
    vendedor: 'Mariana Soto',
    ...changes,
  }) as SaleListEntry;

const sales = [
  sale('1', { user: { name: 'Íñigo', lastName: 'Muñoz' }, total: 90.5, remainingAmount: 40, paymentStatus: 'partial' }),
  sale('2', { total: MASKED_AMOUNT, remainingAmount: MASKED_AMOUNT, vendedor: 'Paola' }),
  sale('3', { status: 'CANCELLED', total: 350, remainingAmount: 350, folio: null }),
];

// By total, the masked sale 2 comes lowest, then 90.5 and 350. By what is owed, descending, sale 1
// leads with 40; the cancelled sale 3 counts as owing nothing despite its 350, yet stays above the
// masked one. "inigo" finds "Íñigo", so case and accents don't matter, and "mariana" matches the
// seller.
test.each([
  ['', [{ id: 'total', desc: false }], ['2', '1', '3']],
  ['', [{ id: 'porCobrar', desc: true }], ['1', '3', '2']],
  ['', [{ id: 'paymentStatus', desc: false }], ['3', '2', '1']],
  ['', [{ id: 'createdAt', desc: true }], ['3', '2', '1']],
  ['inigo', [], ['1']],
  ['mariana', [], ['1', '3']],
  ['qro-000002', [], ['2']],
])('sales found by "%s" in the order %j', (globalFilter, sorting, ids) => {
  // All matches fit on one page of 10, which is why the total must equal the number of ids.
  const { rows, total } = findSales(sales, { page: 1, pageSize: 10, globalFilter, sorting });
  expect([rows.map(({ id }) => id), total]).toEqual([ids, ids.length]);
});

// Both cancelled sales have no paid amount that counts, so only the mask can put sale 2 first.
test('a masked amount sorts lowest also when its sale is cancelled', () => {
  const cancelled = [sale('1', { status: 'CANCELLED' }), sale('2', { status: 'CANCELLED', paidAmount: MASKED_AMOUNT })];
  const sorting = [{ id: 'pagado', desc: false }];
  const { rows } = findSales(cancelled, { page: 1, pageSize: 10, globalFilter: '', sorting });
  expect(rows.map(({ id }) => id)).toEqual(['2', '1']);
});

// Pages count from 1: with two rows to a page, the second holds only the third sale, while the
// total remains 3.
test('a page holds its own rows and the count of all', () => {
  const { rows, total } = findSales(sales, { page: 2, pageSize: 2, globalFilter: '', sorting: [] });
  expect([rows.map(({ id }) => id), total]).toEqual([['3'], 3]);
});

const payment = (amount: number, changes: object = {}) => ({ amount, atCheckout: true, cancelled: false, ...changes });
/**
 * What remains follows from the 500: 400 paid leaves 100, and 700 paid gives -200.
 */
const detail = (paymentStatus: string, paidAmount: number, ...paymentHistory: object[]) =>
  ({
    ...sale('1', { total: 500, paymentStatus, paidAmount, remainingAmount: 500 - paidAmount }),
    paymentHistory,
  }) as never as SaleWithDetails;

// With payments of others, the 200 in the history falls short of the 500 paid, so lacksPayments is
// true and the payment reads "Anticipo" although the sale is paid. A cancelled 50 isn't counted as
// kept, so 200 against 200 lacks nothing.
test.each([
  ['paid at once', detail('paid', 500, payment(500)), ['Pago'], false],
  [
    'paid on account',
    detail('partial', 400, payment(300), payment(100, { atCheckout: false })),
    ['Anticipo', 'Abono'],
    false,
  ],
  ['with payments of others', detail('paid', 500, payment(200)), ['Anticipo'], true],
  [
    'with a cancelled payment',
    detail('partial', 200, payment(200), payment(50, { cancelled: true })),
    ['Anticipo', 'Anticipo'],
    false,
  ],
])('a sale %s', (_, read, labels, lacksPayments) => {
  const standing = saleStanding(read, true);
  expect(standing.sale.paymentHistory.map(standing.labelOf)).toEqual(labels);
  expect(standing.lacksPayments).toBe(lacksPayments);
  expect(standing.owes).toBe(read.paymentStatus !== 'paid');
});

test('of the cash payments cancelled with their sale only the first left the drawer', () => {
  const cash = (amount: number, deletedAt: string) =>
    payment(amount, { paymentMethod: 'CASH', sessionId: 's', cancelled: true, deletedAt });
  // The payment of 0 doesn't use up the first place. The 100 was cancelled 20 ms after the 300,
  // since .12 means .120, and is left out; the 50, cancelled an hour earlier, counts by itself.
  const history = [
    cash(0, '2026-03-10T18:00:00.100Z'),
    cash(300, '2026-03-10T18:00:00.100Z'),
    cash(100, '2026-03-10 18:00:00.12Z'),
    cash(50, '2026-03-10T17:00:00.000Z'),
  ];
  const { cashGivenBack } = saleStanding(detail('pending', 0, ...history), true);
  expect(cashGivenBack.map(({ amount }) => amount)).toEqual([300, 50]);
});

// Two desks kept 700 for a sale of 500, so 200 goes back. Once a sale is cancelled nothing is due
// for it, so the whole 80 kept is excess, whereas a payment cancelled along with it was never
// kept.
test.each([
  ['paid once', detail('paid', 500, payment(500)), 0],
  ['paid at two desks', detail('paid', 700, payment(300), payment(200), payment(200)), 200],
  ['cancelled', { ...detail('pending', 0, payment(500, { cancelled: true })), status: 'CANCELLED' as const }, 0],
  ['paid after it was cancelled', { ...detail('pending', 80, payment(80)), status: 'CANCELLED' as const }, 80],
])('of a sale %s, what must go back to the customer', (_, read, excess) => {
  expect(saleStanding(read, true).excess).toBe(excess);
  expect(saleStanding(read, false).excess).toBe(0);
});

test("someone else's sale shows no amount, and nobody takes a payment for it from here", () => {
  const standing = saleStanding(detail('partial', 200, payment(200)), false);
  // The masked total leaves nothing to reckon progress from, hence null. `show` masks even the
  // plain 200 passed to it, because isHidden decides and not the argument.
  expect([standing.isHidden, standing.show(200), standing.progress, standing.lacksPayments]).toEqual([
    true,
    '*****',
    null,
    false,
  ]);
});
