/*
 * Checks that findScanned prefers an exact code over one that differs in capitals, and takes the
 * first product when no exact one exists.
 */
import { expect, test } from 'vitest';
import { findScanned } from './count-candidates';

test('of two products whose codes differ only in their capitals, the exact one is meant', () => {
  const products = [
    { sku: 'rar-1', barcode: 'whey-2' },
    { sku: 'RAR-1', barcode: 'WHEY-2' },
  ];
  for (const code of ['RAR-1', 'WHEY-2']) expect(findScanned(products, code)).toBe(products[1]);
  expect(findScanned(products, 'Whey-2')).toBe(products[0]);
});
