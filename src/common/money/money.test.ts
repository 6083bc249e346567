/*
 * Checks the cent arithmetic against exact integers and the display functions against fixed texts.
 * Seeded random numbers feed both the floating-point functions and a BigInt calculation of the
 * same result, and disagreements are gathered in a list. The smaller tests then pin down the
 * edges: drift in long sums, splits, values that are no amounts, and masked ones.
 */
import { expect, test } from 'vitest';
import {
  type Cents,
  divideCents,
  fixRemainderOnLargest,
  floorPesos,
  fromCents,
  maxCents,
  minCents,
  multiplyCents,
  roundMoney,
  sumCents,
  sumMoney,
  toCents,
} from './cents';
import {
  amountOrUndefined,
  formatMoney,
  formatMoneyChange,
  formatMoneyIfAny,
  hasAmountToShow,
  isMaskedAmount,
  MASKED_AMOUNT,
} from './money-display';

/** The same numbers on every run. */
function randomNumbers(seed: number) {
  // The seed must not be 0, which would repeat forever. Products stay near 10^14, below 2^53, so
  // each step is exact.
  let state = seed;
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % below;
  };
}

/** numerator / denominator in exact integers, halves away from zero. */
function exactRounded(numerator: bigint, denominator: bigint): number {
  const size = numerator < 0n ? -numerator : numerator;
  // Adding half the denominator before a truncating division rounds halves up: 5/10 gives (10 +
  // 10) / 20 = 1. Working on the size makes that away from zero for negatives too.
  const rounded = Number((2n * size + denominator) / (2n * denominator));
  // Subtracting from 0 avoids -0, which `Object.is` below would tell apart from 0.
  return numerator < 0n ? 0 - rounded : rounded;
}

test('cents agree with exact integer arithmetic, negatives and halves included', () => {
  const random = randomNumbers(20_250_310);
  const wrong: unknown[] = [];
  const check = (what: string, got: number, exact: number) => {
    // Collected instead of asserted one by one, so a failure lists all the cases with their
    // inputs.
    if (!Object.is(got, exact)) wrong.push({ what, got, exact });
  };
  for (let round = 0; round < 100_000; round++) {
    const cents = random(200_000_000) - 100_000_000;
    const rate = random(30_000);
    const divisor = 1 + random(2_000);
    // Counted in tenths of a cent and ending in 5, so it always lies halfway: 12 cents gives 125,
    // which is 0.125 pesos, or 12.5 cents, and must become 13.
    const half = cents * 10 + 5;
    check(`${cents} there and back`, toCents(fromCents(cents)), cents);
    check(
      `${cents} × ${rate / 10_000}`,
      multiplyCents(cents, rate / 10_000),
      exactRounded(BigInt(cents * rate), 10_000n),
    );
    // Dividing by `divisor / 100` equals multiplying by 100 and dividing by `divisor`, which keeps
    // the exact side in integers.
    check(
      `${cents} ÷ ${divisor / 100}`,
      divideCents(cents, divisor / 100),
      exactRounded(BigInt(cents * 100), BigInt(divisor)),
    );
    check(`${half / 1000} pesos`, toCents(half / 1000), exactRounded(BigInt(half), 10n));
  }
  expect(wrong).toEqual([]);
});

test('a long sum of pesos never drifts from the cent', () => {
  const random = randomNumbers(7);
  const cents = Array.from({ length: 100_000 }, () => random(500_000) - 100_000);
  expect(sumMoney(cents.map(fromCents))).toBe(sumCents(cents) / 100);
  // Added as plain numbers, these give 0.6000000000000001.
  expect(sumMoney([0.1, 0.2, 0.3])).toBe(0.6);
  expect(sumMoney([0.005, 0.005, -0.005])).toBe(0.01);
});

test('the parts of a split add up: the first of the largest takes the difference', () => {
  const even: Cents[] = [334, 333, 333];
  // `toBe` checks that a split without a difference returns the same array, not a copy.
  expect(fixRemainderOnLargest(even, 1000)).toBe(even);
  expect(fixRemainderOnLargest([333, 333, 333], 1000)).toEqual([334, 333, 333]);
  // The parts add up to 110, so the difference of -3 goes to the first 50 only.
  expect(fixRemainderOnLargest([10, 50, 50], 107)).toEqual([10, 47, 50]);
  expect(fixRemainderOnLargest([], 5)).toEqual([]);
});

test('numbers that are no amounts count as nothing', () => {
  expect([toCents(NaN), toCents(Infinity), multiplyCents(5, NaN), divideCents(5, 0), roundMoney(-0.001)]).toEqual([
    0, 0, 0, 0, 0,
  ]);
  // The amount is rounded to cents before it is floored: 99.999 becomes 100, while 99.99 stays at
  // 99.
  expect([99.99, 100.4, 99.999, 0, -5].map(floorPesos)).toEqual([99, 100, 100, 0, 0]);
  expect([maxCents(2, -3), minCents(2, -3)]).toEqual([2, -3]);
});

test('amounts as screens show them', () => {
  expect([1234.5, -235, 1.005, -0.001, null, undefined, MASKED_AMOUNT].map((amount) => formatMoney(amount))).toEqual([
    '$1,234.50',
    '-$235.00',
    '$1.01',
    '$0.00',
    '$0.00',
    '$0.00',
    '*****',
  ]);
  // The minus of a change is the long sign, not the hyphen that `formatMoney` puts before a
  // negative amount.
  expect([5, 0, -5].map(formatMoneyChange)).toEqual(['+$5.00', '$0.00', '−$5.00']);
  expect([null, 0].map(formatMoneyIfAny)).toEqual(['—', '$0.00']);
  expect([MASKED_AMOUNT, 0.5, 0, -1, null].map(hasAmountToShow)).toEqual([true, true, false, false, false]);
  expect([MASKED_AMOUNT, 0].map(amountOrUndefined)).toEqual([undefined, 0]);
  // The clone is another object, so only the check by field can recognize it.
  expect(isMaskedAmount(structuredClone(MASKED_AMOUNT))).toBe(true);
});
