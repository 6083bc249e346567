/*
 * Pins how stored and typed settings are read. Stored values are repaired without complaint, by
 * clamping or by falling back to a default, whereas a typed amount that can't be used gets a
 * message.
 */
import { expect, test } from 'vitest';
import { normalizeExpensePolicy, parsePolicyAmount } from './expense-policy';

// The same stored value is read both ways: "2.9" is cut to 2 days but stays 2.9 as a threshold.
test.each([
  [400, 365, 400],
  [-3, 0, null],
  [0, 0, 0],
  ['2.9', 2, 2.9],
  ['muchos', 7, null],
  ['', 7, null],
  [null, 7, null],
])('a stored %j is %d days, and as a threshold %j', (stored, days, threshold) => {
  expect(normalizeExpensePolicy({ receptionLookbackDays: stored, purchaseApprovalThreshold: stored })).toEqual({
    receptionLookbackDays: days,
    receptionLookaheadDays: 7,
    purchaseApprovalThreshold: threshold,
  });
});

// A string outcome is the error shown to the user; null means no threshold.
test.each([
  [' ', null],
  ['$1,500.50', 1500.5],
  ['10.005', 'Escribe el monto con hasta dos decimales.'],
  ['-20', 'El monto no puede ser negativo.'],
  ['1.500,50', 'El monto no se entiende: usa punto para los decimales (19.90), no coma.'],
  ['10,000,000,000', 'Ese monto es demasiado grande.'],
])('the threshold %j reads as %j', (text, outcome) => {
  const parsed = parsePolicyAmount(text);
  expect(parsed.ok ? parsed.valor : parsed.error).toBe(outcome);
});
