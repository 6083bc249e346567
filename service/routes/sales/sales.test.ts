/*
 * Posts sales to a test gym and checks the answer, the stored row or the drops noted under the
 * sale's id. One gym is started for the whole file, so its sales and folios carry over from test
 * to test. The first test expects folio 1 and therefore has to run before another sale is made.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { cashPayment, saleBody, visitLine } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as, dropsOf } = await startTestGym();
const cashier = as('cashier');

test('a sale gets its folio and its balance follows its payments, also partial ones', async () => {
  const sold = saleBody(300, [cashPayment(100)], { status: 'PENDING' });
  const { body } = await cashier.call('POST /sales', sold);
  expect(body).toMatchObject({ folio: 'QRO-000001', cashierUserId: cashier.userId });
  expect(body).toMatchObject({ paidAmount: 100, remainingAmount: 200, paymentStatus: 'partial', status: 'PENDING' });
  const rest = { ...cashPayment(200), saleId: sold.id };
  await cashier.call('POST /sale-payments', rest);
  // The identical payment is sent a second time on purpose. Were it booked again, 100 + 200 + 200
  // would give 500 paid instead of 300.
  await cashier.call('POST /sale-payments', rest);
  const read = 'SELECT paid_amount, remaining_amount, payment_status, status FROM sales WHERE id = ?';
  expect(store.get(read, sold.id)).toEqual({
    paid_amount: 300,
    remaining_amount: 0,
    payment_status: 'paid',
    status: 'COMPLETED',
  });
});

test('money is never refused for what the gym does not have: the link is left out and reported', async () => {
  const sold = saleBody(90, [cashPayment(90, randomUUID())], {
    userId: randomUUID(),
    items: [visitLine(90, 'no-uuid')],
  });
  const { status, body } = await cashier.call('POST /sales', sold);
  // The userId was made up for this sale, so it comes back as null while the full 90 stays paid.
  expect([status, body.userId, body.paidAmount]).toEqual([201, null, 90]);
  // One entry for the sale as a whole, although the payment, the user and the visit line each
  // carry a made-up value.
  expect(dropsOf(sold.id)).toEqual(['SALE_DEGRADED']);

  // The product's creation may have been refused earlier: then no stock is reduced.
  const goods = saleBody(90, [cashPayment(90)], { items: [{ ...visitLine(90, randomUUID()), itemType: 'PRODUCT' }] });
  expect((await cashier.call('POST /sales', goods)).status).toBe(201);
  expect(dropsOf(goods.id)).toEqual(['SALE_DEGRADED']);
});

test('a sale keeps the time it was charged at, unless the clock that says so is ahead', async () => {
  const yesterday = new Date(Date.now() - DAY_MS).toISOString();
  const pending = saleBody(50, [], { status: 'PENDING', saleDateTime: yesterday });
  expect((await cashier.call('POST /sales', pending)).body.createdAt).toBe(yesterday);
  const ahead = saleBody(50, [], { status: 'PENDING', saleDateTime: '2099-01-01T00:00:00.000Z' });
  // ISO times sort as text, so a value below '2099' shows that the sent time was replaced,
  // whatever the exact time used.
  expect((await cashier.call('POST /sales', ahead)).body.createdAt < '2099').toBe(true);
  expect(dropsOf(ahead.id)).toEqual(['SALE_TIME_UNTRUSTED']);
});
