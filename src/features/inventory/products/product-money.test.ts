/*
 * Pins down the arithmetic and the reading rules behind a product's money: its cost, tax, typed
 * price and profit. The cost helpers tell a hidden cost from a missing one, and figures derived
 * from costs carry that difference along. The tax and price helpers work on plain values, so the
 * cases need no database or session.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import {
  faltaCosto,
  leerCosto,
  margenPorcentual,
  totalConCostos,
  valorDeExistencias,
} from '@/features/inventory/records/public/product-costs';
import {
  leerPrecioEscrito,
  margenSobreCosto,
  precioSinImpuesto,
  resolverImpuestoDelProducto,
} from './public/product-tax';

// A hidden cost wins over the number that came with it and isn't counted as missing. A stored 0
// reads as 0 but counts as missing, so three pieces are worth null, not 0.
test.each([
  ['hidden, although a value came along', { cost: 5, cost_visible: 0 }, MASKED_AMOUNT, false, MASKED_AMOUNT],
  ['as text', { cost: '12.5', cost_visible: '1' }, 12.5, false, 37.5],
  ['none', { cost: null, cost_visible: 1 }, null, true, null],
  ['unreadable', { cost: 'abc', cost_visible: 1 }, null, true, null],
  ['0, as old rows have it', { cost: 0, cost_visible: 1 }, 0, true, null],
])('a cost that is %s', (_, row, cost, isMissing, valueOfThree) => {
  expect(leerCosto(row)).toEqual(cost);
  expect(faltaCosto(leerCosto(row))).toBe(isMissing);
  expect(valorDeExistencias(3, leerCosto(row))).toEqual(valueOfThree);
});

test('figures made of costs hide with them and say what they leave out', () => {
  // Negative stock is worth nothing: -5 pieces at 10 give 0, not -50.
  expect(valorDeExistencias(-5, 10)).toBe(0);
  // The margin is a share of the sale price: (100 - 120) / 100 is -20 %.
  expect(margenPorcentual({ cost: 120, salePrice: 100 })).toBe(-20);
  expect(margenPorcentual({ cost: MASKED_AMOUNT, salePrice: 100 })).toBe(MASKED_AMOUNT);
  expect(totalConCostos([10, null, 5.5])).toEqual({ total: 15.5, sinCosto: 1 });
  // One hidden cost hides the whole total, yet sinCosto counts just the null.
  expect(totalConCostos([10, MASKED_AMOUNT, null])).toEqual({ total: MASKED_AMOUNT, sinCosto: 1 });
});

// INHERIT leaves the rate null, to be settled elsewhere. An exempt product is not taxable, whereas
// an unreadable or negative custom rate stays taxable at 0. A typed 12.5 is a percentage, stored
// as 0.125.
test.each<[...Parameters<typeof resolverImpuestoDelProducto>, taxable: boolean, taxRate: number | null]>([
  ['INHERIT', 'exempt', null, true, null],
  ['CUSTOM', 'exempt', null, false, 0],
  ['CUSTOM', 'border', null, true, 0.08],
  ['CUSTOM', 'other', '12.5', true, 0.125],
  ['CUSTOM', 'other', -3, true, 0],
  ['CUSTOM', 'other', 'x', true, 0],
])('%s %s %s is stored', (mode, custom, rate, taxable, taxRate) => {
  expect(resolverImpuestoDelProducto(mode, custom, rate)).toEqual({ taxMode: mode, taxable, taxRate });
});

// A blank text is null, meaning no price, while NaN marks one that can't be read. A comma passes
// just as a thousands separator, so 1,23 is refused instead of becoming 123 or 1.23.
test.each([
  ['1,234.50', 1234.5],
  ['$ 25', 25],
  ['.5', 0.5],
  ['001', 1],
  [' ', null],
  ...['1,23', '25,', '0,500', '1.', 'abc', '-'].map((text): [string, number] => [text, NaN]),
])('the price typed as %j', (text, price) => {
  expect(leerPrecioEscrito(text)).toBe(price);
});

test('price, tax and profit add up', () => {
  // 100 / 1.16 is 86.2068…, rounded to cents.
  expect(precioSinImpuesto(100, 0.16)).toBe(86.21);
  expect(precioSinImpuesto(-5, 0.16)).toBe(0);
  // Price and cost both include tax: 116 / 1.16 = 100 and 58 / 1.16 = 50, which leaves 50 of
  // profit, or 50 % of the net price. The tax due is 16 - 8 = 8.
  expect(margenSobreCosto(116, 58, 0.16)).toEqual({ importe: 50, margen: 50, ivaAlSat: 8 });
  expect(margenSobreCosto(50, 58, 0)).toMatchObject({ importe: -8, margen: -16 });
  // Without a cost there is no profit to state, so the answer is null.
  expect(margenSobreCosto(116, 0, 0.16)).toBeNull();
});
