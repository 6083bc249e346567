/*
 * Checks that a hidden amount, a missing cost and a zero stay apart in a count's net value, in its
 * texts and in the summary of shortages.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { resumenDeFaltantes, sufijoDeValor, textoDeValor, valorNetoDelConteo } from './count-costs';

// A side with 0 units drops out before its value is looked at, so the last row nets 0 although
// both amounts are hidden. In the second row 50.1 - 30 gives 20.1.
test.each([
  [2, 30, 0, null, -30],
  [2, 30, 1, 50.1, 20.1],
  [0, 30, 1, null, null],
  [2, MASKED_AMOUNT, 1, null, MASKED_AMOUNT],
  [0, MASKED_AMOUNT, 0, MASKED_AMOUNT, 0],
])('%i short worth %j and %i over worth %j', (shrinkUnits, shrinkValue, surplusUnits, surplusValue, net) =>
  expect(valorNetoDelConteo({ shrinkUnits, shrinkValue, surplusUnits, surplusValue })).toEqual(net),
);

test('hidden, missing and zero values read differently', () => {
  expect([MASKED_AMOUNT, null, 0, -12.5].map(textoDeValor)).toEqual(['*****', 'sin costo', '$0.00', '-$12.50']);
  expect([MASKED_AMOUNT, null, 0, -12.5].map(sufijoDeValor)).toEqual([' · *****', ' · sin costo', '', ' · -$12.50']);
});

test('shortages add up by their size; those without a cost are counted apart', () => {
  const shortage = (productId: string, differenceValue: number | null) => ({ productId, differenceValue });
  // Product b has no cost, yet it counts in `productos`; a has two shortages and counts once.
  const summary = resumenDeFaltantes([shortage('a', -10.1), shortage('a', -20.2), shortage('b', null)]);
  expect(summary).toEqual({ total: 30.3, sinCosto: 1, productos: 2 });
});
