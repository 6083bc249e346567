/*
 * These tests follow a product from its stored row into the form and back into the changes to
 * write, for itself and for its sibling variants. They share one stored product, one set of edited
 * values and a builder for the edit context, and vary mostly which fields count as changed and
 * which rights the user has. The remaining cases check the rules for missing fields, days to use a
 * product up and the last day of sale.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { costoOfrecido, esquemaDeDiasParaConsumir, ultimoDiaDeVenta } from '../public/product-form-rules';
import { requisitosParaGuardar, textoDeLoQueFalta } from '../public/product-requirements';
import type { ProductFormOutput } from './product-form';
import {
  type ChangedFields,
  type EditableProduct,
  formValuesOf,
  productChangesOf,
  siblingChangesOf,
} from './stored-product';

/**
 * Cast because it holds just the fields these tests need. The null tax rate makes it a product
 * without a rate of its own.
 */
const product = {
  id: 'p',
  name: 'Proteína Fresa',
  sku: 'P-1',
  categoryId: 'c',
  salePrice: 116,
  taxable: true,
  taxMode: 'CUSTOM',
  taxRate: null,
  variantName: 'Fresa',
  cost: 60,
} as EditableProduct;

/**
 * By default a product sold on its own, at a branch rate of 16 %, with every right. `more` is
 * spread last so that a case can override any of these.
 */
const context = (changed: ChangedFields, more = {}) => ({
  product,
  groupName: null,
  changed,
  branchRate: 0.16,
  seesCost: true,
  mayChangePrice: true,
  ...more,
});

/**
 * Differs from the stored product in several fields at once, so a field that leaks into the result
 * without being marked as changed makes a test fail. The price is in cents: 10,800 is 108 pesos.
 */
const values = {
  ...formValuesOf(product),
  name: 'Nueva',
  price: 10_800,
  taxCustom: 'border',
  taxCustomRate: 0,
  category: 'c2',
  cost: null,
} as ProductFormOutput;

// A null rate must read back as "other" with a blank text, not as zero tax.
test.each<[string, Partial<EditableProduct>, string, string]>([
  ['exempt', { taxable: false, taxRate: 0 }, 'exempt', ''],
  ['at the border', { taxRate: 0.08 }, 'border', ''],
  ['without tax', { taxRate: 0 }, 'zero', ''],
  ['with a rate of its own', { taxRate: 0.1234 }, 'other', '12.34'],
  ['without a stored rate', { taxRate: null }, 'other', ''],
])('the tax of a product %s reads back as chosen', (_case, stored, taxCustom, taxCustomRate) => {
  expect(formValuesOf({ ...product, ...stored })).toMatchObject({ taxMode: 'CUSTOM', taxCustom, taxCustomRate });
});

test('a product without a rate of its own keeps its tax, whatever else is saved', () => {
  // Base prices are rounded to cents: 108 / 1.16 gives 93.10, and 116 / 1.08 gives 107.41.
  expect(productChangesOf(values, context({ sku: true }))).toEqual({ sku: 'P-1' });
  // The new price is split at the branch's rate, which such a product pays.
  expect(productChangesOf(values, context({ price: true }))).toEqual({ salePrice: 108, basePrice: 93.1 });
  // The price stays as it is stored now, whatever the form still shows.
  expect(productChangesOf(values, context({ taxCustom: true }))).toEqual({
    salePrice: 116,
    basePrice: 107.41,
    taxMode: 'CUSTOM',
    taxable: true,
    taxRate: 0.08,
  });
});

test('price and tax need their right; a cost is written only when it was shown and changed', () => {
  const changed = { price: true, taxCustom: true, cost: true };
  // Price and tax drop out together, while the emptied cost is still written as null.
  expect(productChangesOf(values, context(changed, { mayChangePrice: false }))).toEqual({ cost: null });
  expect(productChangesOf(values, context(changed, { mayChangePrice: false, seesCost: false }))).toEqual({});
  // A masked amount is not offered for editing, even with true as the first argument.
  expect(costoOfrecido(true, MASKED_AMOUNT)).toBe(false);
});

test('what variants share goes to the others, each at its own price', () => {
  const ofVariant = context({ name: true, category: true, taxCustom: true }, { groupName: 'Proteína' });
  expect(productChangesOf(values, ofVariant)).toMatchObject({ name: 'Proteína Nueva', variantName: 'Nueva' });
  // The sibling's own 216 is split at the new rate: 216 / 1.08 is 200. Its name and sale price are
  // left out.
  expect(siblingChangesOf(values, ofVariant, { salePrice: 216 })).toEqual({
    categoryId: 'c2',
    taxMode: 'CUSTOM',
    taxable: true,
    taxRate: 0.08,
    basePrice: 200,
  });
  expect(siblingChangesOf(values, context({ minStock: true, price: true }), { salePrice: 216 })).toEqual({});
});

/**
 * Each value falls just short: "AB " has three characters but two once trimmed.
 */
const MISSING = { name: ' A ', category: '', sku: 'AB ', unit: '', price: 0 };

test('what is missing is named in order; one letter is enough for a variant', () => {
  expect(textoDeLoQueFalta(requisitosParaGuardar(MISSING))).toBe(
    'Faltan el nombre, la categoría, el SKU, la unidad y el precio de venta.',
  );
  const complete = { name: 'A', category: 'c', sku: 'ABC', unit: 'u', price: 1 };
  expect(textoDeLoQueFalta(requisitosParaGuardar(complete))).toBe('Falta el nombre.');
  expect(textoDeLoQueFalta(requisitosParaGuardar(complete, { label: 'Sabor', minimo: 1 }))).toBeNull();
});

// Blank means no value and gives null, which is not the same as 0 days.
test.each([
  ['', null],
  ['60', 60],
  ['7.5', 'Usa un número entero de días'],
  ['-1', 'No puede ser negativo'],
  ['366', 'Máximo 365 días'],
  ['dos', 'Escribe un número de días'],
])('days to use a product up, typed as "%s"', (typed, expected) => {
  const { data, error } = esquemaDeDiasParaConsumir.safeParse(typed);
  expect(error ? error.issues[0]!.message : data).toBe(expected);
});

// Three days is the fallback for blank or invalid text, so March 10 gives March 7. A typed 0
// counts as a value and keeps the 10th.
test.each([
  ['2025-03-10', '0', '2025-03-10'],
  ['2025-03-10', '', '2025-03-07'],
  ['2025-03-10', '1.5', '2025-03-07'],
  ['', '5', null],
])('a lot that expires on "%s" and is used up in "%s" days is last sold on %s', (expiry, days, last) => {
  expect(ultimoDiaDeVenta(expiry, days, 3)).toBe(last);
});
