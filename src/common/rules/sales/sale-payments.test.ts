/*
 * Checks what a sale's payments amount to: the change given back, the payments that remain without
 * it, the state of the sale and its overall method. The first table feeds the same payments to
 * both change functions, because the second takes its change from the first and the two must
 * agree.
 */
import { expect, test } from 'vitest';
import {
  aggregatePaymentMethod,
  cashReceivedAndChange,
  paymentStateOf,
  type SalePayment,
  withoutChange,
} from './sale-payments';

const cash = (amount: number): SalePayment => ({ method: 'CASH', amount });
const card = (amount: number): SalePayment => ({ method: 'CARD', amount });

// Change is the excess over the total, limited by the cash. With 400 by card and 20 in cash for
// 350, the excess is 70 but only 20 goes back, so the cash payment disappears. Cash entered as 0
// stays in the list.
test.each<
  [string, SalePayment[], total: number, change: ReturnType<typeof cashReceivedAndChange>, kept: SalePayment[]]
>([
  ['a note larger than the price', [cash(500)], 350, { cashReceived: 500, change: 150 }, [cash(350)]],
  ['cash and card', [cash(100), card(50)], 120, { cashReceived: 100, change: 30 }, [cash(70), card(50)]],
  ['cash given back whole', [cash(50), card(120)], 120, { cashReceived: 50, change: 50 }, [card(120)]],
  ['an excess by card is no change', [card(400), cash(0)], 349.99, {}, [card(400), cash(0)]],
  ['more excess than cash', [card(400), cash(20)], 350, { cashReceived: 20, change: 20 }, [card(400)]],
  ['a part paid', [cash(200)], 350, { cashReceived: 200, change: 0 }, [cash(200)]],
  ['nothing paid yet', [cash(0)], 350, {}, [cash(0)]],
  [
    'cents that floating point spoils',
    [cash(50.1), card(148.7)],
    198.8,
    { cashReceived: 50.1, change: 0 },
    [cash(50.1), card(148.7)],
  ],
])('%s', (_, payments, total, change, kept) => {
  expect(cashReceivedAndChange(payments, total)).toEqual(change);
  expect(withoutChange(payments, total)).toEqual(kept);
});

test.each<[total: number, paid: number, ...ReturnType<typeof Object.values>]>([
  [198.8, 50.1 + 148.7, 'paid', 198.8, 0],
  [0, 0, 'paid', 0, 0],
  [350, 0, 'pending', 0, 350],
  [350, 349.99, 'partial', 349.99, 0.01],
  [350, 400, 'paid', 400, 0],
])('of %d paid %d', (total, paid, ...state) => {
  // The values are compared by position, so the order of the keys in the returned object matters:
  // status, paid, remaining.
  expect(Object.values(paymentStateOf(total, paid))).toEqual(state);
});

test('one method, several or none', () => {
  expect([[card(1), card(2)], [cash(1), card(2)], []].map(aggregatePaymentMethod)).toEqual(['CARD', 'MIXED', 'CASH']);
});
