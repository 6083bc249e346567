/*
 * Checks how a cart's discount is spread over its lines and how the VAT inside the remaining
 * amounts is split. A table pins hand-computed carts, naming only the result fields that matter to
 * each case. A second test then builds thousands of pseudo-random carts and checks rules that hold
 * whatever the numbers are. Both go through `computeCartTotals` alone, so the helpers behind it
 * are tested through its result.
 */
import { expect, test } from 'vitest';
import { sumMoney, toCents } from '@/common/money/cents';
import { computeCartTotals, type PricedLine } from './cart-totals';

const taxed = (price: number, quantity = 1, taxRate = 0.16): PricedLine => ({ price, quantity, taxRate });
const exempt = (price: number, quantity = 1): PricedLine => ({ price, quantity, taxable: false });

// Each row holds a title, the arguments and the expected fields; without a third argument every
// line is eligible. In the first row 116 − 20 leaves 96, which contains 96 − 96 / 1.16 = 13.24 of
// VAT, while the exempt 100 contains none. In the row of four equal lines, 2 cents give each line
// half a cent, rounded up to 1; taking the surplus of 2 off one line brings it to −1, so it is
// raised to 0 and the next line gives up its cent.
test.each<[string, Parameters<typeof computeCartTotals>, Partial<ReturnType<typeof computeCartTotals>>]>([
  [
    'a discount on the eligible line',
    [[taxed(116), exempt(50, 2)], 20, [true, false]],
    {
      lineDiscounts: [20, 0],
      vat: 13.24,
      total: 196,
      subtotal: 182.76,
      subtotalExempt: 100,
      subtotalTaxed: 82.76,
      subtotalBeforeDiscount: 200,
      vatBreakdown: { exempt: 100, rates: [{ rate: 0.16, base: 82.76, tax: 13.24 }] },
    },
  ],
  [
    'what the eligible line cannot carry reaches the other',
    [[taxed(116), exempt(50, 2)], 150, [true, false]],
    {
      lineDiscounts: [116, 34],
      discount: 150,
      total: 66,
      vat: 0,
      vatBreakdown: { exempt: 66, rates: [{ rate: 0.16, base: 0, tax: 0 }] },
    },
  ],
  [
    'the odd cent goes to the first of equal lines',
    [[taxed(10), taxed(10), taxed(10)], 10],
    { lineDiscounts: [3.34, 3.33, 3.33], total: 20, vat: 2.76, subtotalBeforeDiscount: 25.86 },
  ],
  [
    'shares that all round up leave no line dearer than it was',
    [[taxed(25), taxed(25), taxed(25), taxed(25)], 0.02],
    { lineDiscounts: [0, 0, 0.01, 0.01], total: 99.98 },
  ],
  ['no line is eligible', [[taxed(10), taxed(30)], 4, [false, false]], { lineDiscounts: [1, 3], total: 36 }],
  ['more than the cart costs', [[taxed(58)], 100], { discount: 58, total: 0, vat: 0 }],
  ['a negative discount', [[taxed(58)], -5], { discount: 0, total: 58, vat: 8 }],
  ['a line without a rate', [[{ price: 116, quantity: 1 }], 0], { vat: 16 }],
  [
    'two rates, the lower first',
    [[taxed(116), taxed(108, 1, 0.08)], 0],
    {
      vatBreakdown: {
        exempt: 0,
        rates: [
          { rate: 0.08, base: 100, tax: 8 },
          { rate: 0.16, base: 100, tax: 16 },
        ],
      },
    },
  ],
  ['an empty cart', [[], 50], { total: 0, discount: 0, lineDiscounts: [], vatBreakdown: { exempt: 0, rates: [] } }],
])('%s', (_, args, expected) => {
  expect(computeCartTotals(...args)).toMatchObject(expected);
});

test('every cart adds up to the cent, and no line is discounted below nothing', () => {
  let state = 7;
  // Starting from a fixed state gives the same carts on each run, so a failure can be repeated.
  // The product stays below 2^53, so the arithmetic is exact. Results run from 0 to `below` − 1.
  const random = (below: number) => (state = (state * 48_271) % 2_147_483_647) % below;
  for (let round = 0; round < 20_000; round++) {
    // Equal prices with almost everything off are the hardest to split.
    const price = (1 + random(3000)) / 100;
    const isEven = random(2) === 0;
    const lines = Array.from({ length: 1 + random(12) }, () => {
      const own = isEven ? price : random(100_000) / 100;
      return random(4) === 0 ? exempt(own, 1 + random(3)) : taxed(own, 1 + random(3), [0.08, 0.16][random(2)]);
    });
    const gross = lines.map((line) => toCents(line.price) * line.quantity);
    // The added 1 lets the discount reach the whole price of the cart but not exceed it. It is
    // therefore never cut down, and the shares must add up to exactly this amount.
    const discount = random(gross.reduce((a, b) => a + b, 0) + 1) / 100;
    const totals = computeCartTotals(
      lines,
      discount,
      lines.map(() => random(3) > 0),
    );
    const { vatBreakdown, lineDiscounts } = totals;
    const parts = vatBreakdown.rates.flatMap(({ base, tax }) => [base, tax]);
    // Comparing one object shows all four results when a round fails. `over` collects the shares
    // that are negative or larger than their line's price, so it must stay empty.
    expect({
      lines: sumMoney(lineDiscounts),
      total: sumMoney([vatBreakdown.exempt, ...parts]),
      taxed: sumMoney([totals.subtotalExempt, totals.subtotalTaxed, totals.vat]),
      over: lineDiscounts.filter((share, at) => share < 0 || toCents(share) > gross[at]!),
    }).toEqual({ lines: discount, total: totals.total, taxed: totals.total, over: [] });
  }
});
