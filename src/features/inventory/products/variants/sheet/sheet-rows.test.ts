/*
 * Feeds rows through the sheet's validation and follows the result into the requirements and the
 * sentence of the save bar. The functions under test work on plain values, so nothing is mocked
 * and the tests don't depend on their order. Rows come from one helper that makes them valid by
 * default, and each case then changes only what it is about. The last two tests cover how typed
 * texts are read and what stored variants have in common.
 */
import { expect, test } from 'vitest';
import {
  type DuenosDeCodigos,
  duenosDeCodigos,
  leerEnteroDeFila,
  requisitosDeLaHoja,
  skuEfectivo,
  textoDeLoQueFaltaEnLaHoja,
  validarHojaDeVariantes,
} from './sheet-rows';
import { baseDeSkuComun, type FilaDeLaHoja, filaNueva, precioMasRepetido } from './sheet-values';

/**
 * The name replaces the random key, so a result can be looked up by it. Changes are spread last
 * but leave the key alone: a row renamed to ' FRÉSA ' is still found under 'Mango'.
 */
const row = (variantName: string, changes: Partial<FilaDeLaHoja> = {}): FilaDeLaHoja => ({
  ...filaNueva('100', variantName),
  clave: variantName,
  ...changes,
});

const NOBODY: DuenosDeCodigos = { skus: new Map(), codigos: new Map() };
/**
 * 'own' is among the sheet's ids, so OWN-1 and 1 count as free. The other product's codes are held
 * as ABC-1 and AB12, without their blanks.
 */
const OWNERS = duenosDeCodigos(
  [
    { id: 'own', name: 'Propio', sku: 'OWN-1', barcode: '1', variantGroupId: 'g' },
    { id: 'x', name: 'Otro', sku: ' ABC-1 ', barcode: 'AB 12', variantGroupId: null },
  ],
  new Set(['own']),
);

/**
 * The neighbour that the duplicate cases collide with: 'fre-1' meets its SKU in upper case, and '
 * 7 7' its barcode without blanks.
 */
const OTHER = row('Fresa', { sku: 'FRE-1', barcode: '77' });

test.each<[Partial<FilaDeLaHoja>, Record<string, string> | undefined]>([
  [{}, undefined],
  [{ variantName: ' FRÉSA ' }, { variantName: 'Está repetida' }],
  [{ variantName: ' ' }, { variantName: 'Falta el nombre', sku: 'Falta el SKU (o pon un SKU base)' }],
  [{ sku: 'AB' }, { sku: 'Mínimo 3 caracteres' }],
  [{ sku: 'A'.repeat(50) }, undefined],
  [{ sku: 'A'.repeat(51) }, { sku: 'Máximo 50 caracteres' }],
  [{ sku: 'fre-1' }, { sku: 'Repetido en la tabla' }],
  [{ sku: 'ABC-1' }, { sku: 'Ya es de «Otro»' }],
  [{ sku: 'abc-1' }, undefined],
  [{ sku: 'OWN-1', barcode: '1' }, undefined],
  [{ barcode: ' 7 7' }, { barcode: 'Repetido en la tabla' }],
  [{ barcode: 'A B12' }, { barcode: 'Ya es de «Otro»' }],
  [{ price: '' }, { price: 'Falta el precio' }],
  [{ price: '119,50' }, { price: 'Usa punto para los centavos (119.50)' }],
  [{ price: '0.004' }, { price: 'Debe ser mayor a 0' }],
  [{ price: '$ 1,250.00', cost: '0' }, undefined],
  [{ cost: '-5' }, { cost: 'No es un importe' }],
  [{ cost: 'x' }, { cost: 'No es un importe' }],
  [
    { stock: '2.5', minStock: '-1' },
    { stock: 'Número entero', minStock: 'Número entero' },
  ],
  [{ stock: '' }, undefined],
  [{ stock: '-2', productId: 'own' }, undefined],
])('a row with %j', (changes, errors) => {
  const tested = row('Mango', changes);
  // The base gives Mango the SKU 0006-MANGO, which is why the unchanged row passes. Undefined
  // stands for a row that isn't in the map at all.
  const { porFila } = validarHojaDeVariantes('MONSTER', [tested, OTHER], '0006', OWNERS);
  expect(porFila.get('Mango')).toEqual(errors);
});

test('the save bar names what is missing, a row that was only added included', () => {
  const missing = (name: string, rows: FilaDeLaHoja[], category = 'c') =>
    textoDeLoQueFaltaEnLaHoja(
      requisitosDeLaHoja({ category, unit: 'u' }, rows, validarHojaDeVariantes(name, rows, '0006', NOBODY), ''),
    );
  expect(missing('MONSTER', [row('Mango'), row('Fresa')])).toBeNull();
  expect(missing('M', [row('Mango')], ' ')).toBe('Revisa el nombre y la categoría.');
  expect(missing('MONSTER', [row('Mango'), row('')])).toBe('Revisa las variantes y los SKU y códigos.');
  // Without rows there are no errors, so the codes pass, while variants and prices ask for at
  // least one row.
  expect(missing('MONSTER', [])).toBe('Revisa las variantes y los precios.');
});

test('texts are read as people type them', () => {
  expect(['$5', '1,000', '', '2.5', 'abc'].map(leerEnteroDeFila)).toEqual([5, 1000, 0, null, null]);
  expect(skuEfectivo({ sku: '', variantName: 'Piña  Colada' }, ' 0006 ')).toBe('0006-PINA-COLADA');
  expect(skuEfectivo({ sku: '', variantName: 'Piña' }, ' ')).toBe('');
});

test('a stored product lends its most frequent price and the base of its codes', () => {
  // 60 and 50 appear twice each, so the lower wins; the three zeros aren't counted.
  expect(precioMasRepetido([60, 50, 60, 50, 0, 0, 0])).toBe(50);
  expect(precioMasRepetido([0])).toBe(0);
  const variants = (...skus: string[]) => skus.map((sku, at) => ({ sku, variantName: ['Mango', 'Fresa ácida'][at]! }));
  expect(baseDeSkuComun(variants('ab-MANGO', 'AB-fresa-acida'))).toBe('ab');
  expect(baseDeSkuComun(variants('0006-MANGO', 'ABC-FRESA-ACIDA'))).toBe('');
  // The suffix takes up the whole code here, so nothing is left for a base.
  expect(baseDeSkuComun(variants('-MANGO'))).toBe('');
});
