/*
 * Checks the plan for saving an edited variants sheet: which fields are written, which codes are
 * refused and where new variants go. Each case loads the sheet from the same three stored
 * variants, applies an edit, and may give a different state as stored at the moment of saving.
 * That difference stands for what another desk did meanwhile. Nothing is written anywhere; the
 * tests look only at the returned plan or the error.
 */
import { expect, test } from 'vitest';
import type { Product } from '@main/powersync/tables/row-types';
import { type ContextoDeEdicion, planearEdicion } from './save-plan';
import { type FilaDeLaHoja, filaNueva, hojaDesdeGrupo, type ValoresCompartidos } from './sheet-values';

const GROUP = { id: 'g', name: 'MONSTER', optionName: 'Sabor' };

/**
 * Prices fit the branch rate of 0.16: 116 / 1.16 = 100. A case that changes `salePrice` has to
 * give a matching `basePrice` as well.
 */
const variant = (id: string, variantPosition: number, changes: Partial<Product> = {}): Product =>
  ({
    id,
    name: `MONSTER ${id}`,
    variantName: id,
    variantPosition,
    variantGroupId: 'g',
    categoryId: 'c',
    unitId: 'u',
    supplierId: null,
    description: null,
    consumptionDays: 30,
    isDiscountable: true,
    sku: `M-${id}`,
    barcode: null,
    salePrice: 116,
    basePrice: 100,
    taxMode: 'INHERIT',
    taxable: true,
    taxRate: null,
    currentStock: 4,
    minimumStock: 1,
    ...changes,
  }) as Product;

const STORED = [variant('Mango', 0), variant('Fresa', 1, { salePrice: 232, basePrice: 200 }), variant('Limón', 2)];
/**
 * Only Mango has a known cost, so emptying it is a change from 50 to null.
 */
const COSTS = new Map([['Mango', 50]]);

interface Edit {
  values?: Partial<ValoresCompartidos & { consumptionDays: number | null }>;
  /**
   * Gets a copy of the loaded rows and returns them as the user left them, in the order of the
   * sheet.
   */
  rows?: (rows: FilaDeLaHoja[]) => FilaDeLaHoja[];
  /** As stored when the sheet is saved. */
  now?: Product[];
  /** Live products that are no variants of this one, or no longer. */
  others?: Product[];
  /**
   * Applied last, so it wins over everything that `planOf` sets up.
   */
  context?: Partial<ContextoDeEdicion>;
}

/**
 * The sheet is filled from `STORED` in every case, while `now` is what the plan finds at saving.
 * The rows are cloned so that an edit cannot reach the loaded ones, which would hide the change
 * from the comparison.
 */
function planOf({ values = {}, rows = (same) => same, now = STORED, others = [], context = {} }: Edit) {
  const { compartidos, variantes } = hojaDesdeGrupo(GROUP, STORED, COSTS);
  return planearEdicion({
    values: { ...compartidos, consumptionDays: 30, ...values },
    rows: rows(structuredClone(variantes)),
    skuBase: '',
    branchRate: 0.16,
    seesCosts: true,
    loaded: { values: compartidos, rows: variantes },
    group: GROUP,
    variants: now,
    codes: [...now, ...others],
    mayChangePrices: true,
    isCostOffered: () => true,
    ...context,
  });
}

/**
 * The plan has a patch for each stored variant in the sheet, even one with no fields. Those are
 * dropped here, so `{}` means that nothing is written.
 */
const changed = (edit: Edit) =>
  Object.fromEntries(
    planOf(edit).patches.flatMap(({ id, data }) => (Object.keys(data).length > 0 ? [[id, data]] : [])),
  );

/**
 * Edits Mango's row and leaves the other two as loaded.
 */
const change = (patch: Partial<FilaDeLaHoja>) => (rows: FilaDeLaHoja[]) =>
  rows.map((row) => (row.clave === 'Mango' ? { ...row, ...patch } : row));

const FOR_ALL = (data: object) => ({ Mango: data, Fresa: data, Limón: data });

// Expected prices follow from the rate: 58 / 1.16 = 50. Where Piña was renamed elsewhere, only the
// price is written, so the other desk's name survives. Moving the last row to the top changes all
// three positions, hence three patches.
test.each<[string, Edit, Record<string, object>]>([
  ['nothing', {}, {}],
  [
    'a shared field',
    { values: { supplier: 's', consumptionDays: null } },
    FOR_ALL({ supplierId: 's', consumptionDays: null }),
  ],
  [
    'a code and the minimum',
    { rows: change({ barcode: ' 7 5 ', minStock: '3' }) },
    { Mango: { barcode: '75', minimumStock: 3 } },
  ],
  ['a cost that is emptied', { rows: change({ cost: '' }) }, { Mango: { cost: null } }],
  ['a hidden cost', { rows: change({ cost: '9' }), context: { isCostOffered: () => false } }, {}],
  ['a price', { rows: change({ price: '58' }) }, { Mango: { salePrice: 58, basePrice: 50 } }],
  ['a price without the right', { rows: change({ price: '58' }), context: { mayChangePrices: false } }, {}],
  ['the tax without the right', { values: { taxMode: 'CUSTOM' }, context: { mayChangePrices: false } }, {}],
  [
    'a name, and one that another desk left behind',
    {
      rows: change({ variantName: 'Mango  verde' }),
      now: [STORED[0]!, STORED[1]!, variant('Limón', 2, { name: 'Viejo' })],
    },
    {
      Mango: { name: 'MONSTER Mango verde', variantName: 'Mango verde' },
      Limón: { name: 'MONSTER Limón', variantName: 'Limón' },
    },
  ],
  [
    'a price, of a variant that another desk has renamed meanwhile',
    {
      rows: change({ price: '58' }),
      now: [variant('Mango', 0, { variantName: 'Piña', name: 'MONSTER Piña' }), STORED[1]!, STORED[2]!],
    },
    { Mango: { salePrice: 58, basePrice: 50 } },
  ],
  [
    'the last row moved to the top',
    { rows: ([first, second, third]) => [third!, first!, second!] },
    { Limón: { variantPosition: 0 }, Mango: { variantPosition: 1 }, Fresa: { variantPosition: 2 } },
  ],
])('saving writes only what changed: %s', (_, edit, patches) => {
  expect(changed(edit)).toEqual(patches);
});

const [MANGO, FRESA, LIMON] = STORED as [Product, Product, Product];

// In the first case Limón's own barcode cell is untouched, so its patch has no barcode; in the
// second Limón has no patch at all. Either way the plan must not clear its code to make room for
// Mango, and throws instead.
test.each<[string, Edit]>([
  ['another desk gave it that barcode', { now: [MANGO, FRESA, { ...LIMON, barcode: '75' }] }],
  ['another desk took it out of the product', { now: [MANGO, FRESA], others: [{ ...LIMON, barcode: '75' }] }],
])('a variant whose code was not changed here keeps it: %s', (_, edit) => {
  expect(() => planOf({ ...edit, rows: change({ barcode: '7 5' }) })).toThrow(
    'El código «75» ya es de «MONSTER Limón»',
  );
});

test('a new tax keeps the prices that are stored by now, and splits each anew', () => {
  // Mango was loaded at 116 and stands at 108 by now. Its price was not typed here, so the stored
  // 108 is the one to split.
  const now = [variant('Mango', 0, { salePrice: 108 }), STORED[1]!, STORED[2]!];
  const tax = { taxMode: 'CUSTOM', taxable: true, taxRate: 0.08 };
  // At 0.08 the sale prices stay and only the base prices move: 108 / 1.08 = 100, 232 / 1.08 =
  // 214.81 and 116 / 1.08 = 107.41.
  expect(changed({ values: { taxMode: 'CUSTOM', taxCustom: 'border' }, now })).toEqual({
    Mango: { ...tax, salePrice: 108, basePrice: 100 },
    Fresa: { ...tax, salePrice: 232, basePrice: 214.81 },
    Limón: { ...tax, salePrice: 116, basePrice: 107.41 },
  });
});

test('variants that left meanwhile are not created again, and new ones go to the end', () => {
  // Mango and Limón are missing from `now`, which makes the count of 2. "Ajeno" came from
  // elsewhere: it has no row and gets no patch, but its position 7 still counts, so the new ones
  // get 8 and 9.
  const plan = planOf({
    rows: (rows) => [...rows, { ...filaNueva('10', 'Uva'), sku: 'UVA' }, { ...filaNueva('10', 'Coco'), sku: 'COCO' }],
    now: [STORED[1]!, variant('Ajeno', 7)],
    values: { name: 'Monster  Energy' },
  });
  expect(plan).toMatchObject({
    goneCount: 2,
    groupName: 'Monster Energy',
    groupChanges: { name: 'Monster Energy' },
    patches: [{ id: 'Fresa', data: { name: 'Monster Energy Fresa' } }],
    added: [
      { variantName: 'Uva', variantPosition: 8, basePrice: 8.62, isActive: true, cost: null },
      { variantName: 'Coco', variantPosition: 9 },
    ],
  });
  // A new row above the stored ones counts as a reordering. Its position is then its place in the
  // sheet, 0, and not the next free one.
  const [first] = planOf({ rows: (rows) => [{ ...filaNueva('10', 'Uva'), sku: 'UVA' }, ...rows] }).added;
  expect(first!.variantPosition).toBe(0);
});
