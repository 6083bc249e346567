/*
 * Pins down when followTotal replaces an amount, against a total of 349.99: a lone payment takes
 * it unless it is typed cash, and a split comes back as entered, even with a line at 0.
 */
import { expect, test } from 'vitest';
import { followTotal, type PaymentLine } from './payment-lines';

const paid = (method: PaymentLine['method'], amount: number, isTyped = false): PaymentLine => ({
  method,
  amount,
  isTyped,
});

test.each<[string, PaymentLine[], number[]]>([
  ['a single payment that nobody typed', [paid('CASH', 100)], [349.99]],
  ['not the cash that was handed over', [paid('CASH', 500, true)], [500]],
  ['a card left alone, which nobody could correct', [paid('CARD', 100, true)], [349.99]],
  ['nothing where the cashier splits the amount', [paid('CARD', 100), paid('CASH', 0)], [100, 0]],
])('what the cart costs now is paid by %s', (_, lines, amounts) => {
  expect(followTotal(lines, 349.99).map(({ amount }) => amount)).toEqual(amounts);
});
