/*
 * Checks that typed amounts with either separator style are read into whole cents, and that
 * formatted amounts read back unchanged.
 */
import { expect, test } from 'vitest';
import { moneyText, parseMoneyText } from './money-text';

// Surplus decimals are cut, not rounded: 19.999 gives 1999. In 1.2.3 the first point decides,
// leaving 1 and 23.
test.each<[string, number | null]>([
  ['1234.5', 123450],
  ['1,234.50', 123450],
  ['$ 1,234,567', 123456700],
  ['12,50', 1250],
  ['12,5', 1250],
  ['1,234', 123400],
  ['1.500,50', 150050],
  ['12.50,', 1250],
  ['.5', 50],
  ['0.07', 7],
  ['19.999', 1999],
  ['8.', 800],
  ['1.2.3', 123],
  ['', null],
  ['.', null],
])('"%s" is %s cents', (text, cents) => {
  expect(parseMoneyText(text)).toBe(cents);
});

test('what is written out reads back as the same amount', () => {
  for (const cents of [0, 7, 99, 100, 123450, 100_000_000_01]) expect(parseMoneyText(moneyText(cents))).toBe(cents);
});
