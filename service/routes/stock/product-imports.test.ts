/*
 * Sends batches of spreadsheet rows to the import route of a test gym and compares the answers
 * with what the tables then hold. `row` builds a valid row that a test bends with its own fields,
 * and `send` posts rows under an import id. Repeating that id continues or resends the same
 * import, while a fresh one starts another, and several tests turn on this difference. The gym and
 * its store are shared by the whole file, so products of earlier tests are still there in later
 * ones.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { gyms } from '@main/powersync/tables/gym.tables';
import { productCategories, products } from '@main/powersync/tables/products.tables';
import { startTestGym } from '../../testing/test-gym';

/**
 * Names and codes must stay distinct between tests, because nothing is emptied in between.
 */
const { store, as, withGrants } = await startTestGym();
const owner = as('owner');

/**
 * Raised before use, so the first row built gets number 3. It also goes into the name and the SKU,
 * which keeps rows from clashing unless a test wants them to.
 */
let lastRow = 2;
/**
 * `fields` is spread last and so overrides any default. The default prices fit a tax of 16 %: 20 ×
 * 1.16 = 23.2.
 */
const row = (fields: object = {}) => {
  lastRow++;
  return {
    rowNumber: lastRow,
    name: `Producto ${lastRow}`,
    sku: `SKU-${lastRow}`,
    skuGenerado: false,
    barcode: null,
    categoryName: 'Bebidas',
    supplierName: null,
    unitId: null,
    salePrice: 23.2,
    basePrice: 20,
    cost: null,
    taxMode: 'INHERIT',
    taxRate: null,
    taxable: true,
    isDiscountable: true,
    currentStock: 0,
    minimumStock: 0,
    expirationDate: null,
    consumptionDays: null,
    description: null,
    ...fields,
  };
};

/**
 * Leaving out the import id, or passing `undefined` to reach `user`, makes a new import with each
 * call.
 */
const send = (rows: object[], importacionId: string = randomUUID(), user = owner) =>
  user.call('POST /products/import-batch', { importacionId, rows });

const productOf = (id: string) => store.get('SELECT * FROM products WHERE id = ?', id)!;
/**
 * Deleted products are counted too, as there is no filter on `deleted_at`.
 */
const countsOf = (...tables: string[]) => tables.map((table) => store.get(`SELECT count(*) AS n FROM ${table}`)!.n);

test('a batch whose answer was lost is sent again in other batches: the answers are the same and everything exists once', async () => {
  const importId = randomUUID();
  const water = row({ supplierName: 'Aguas del Bajío', currentStock: 24, expirationDate: '2031-03-31', cost: 9.5 });
  const variant = (variantName: string) =>
    row({ name: `Barra ${variantName}`, variantGroupName: 'Barra', variantName, variantOptionName: 'Sabor' });
  // ' bebídas ' must land in the category 'Bebidas' of the other rows: blanks, case and accents
  // make no new category. That is why `categoriasCreadas` holds one name below.
  const rows = [water, variant('Nuez'), variant('Coco'), row({ categoryName: ' bebídas ' })];
  const { status, body: first } = await send(rows, importId);
  expect({ status, ...first }).toMatchObject({
    status: 201,
    rows: rows.map(({ rowNumber, sku }) => ({ rowNumber, sku, outcome: 'imported' })),
    categoriasCreadas: ['Bebidas'],
    proveedoresCreados: ['Aguas del Bajío'],
    productosConVariantesCreados: ['Barra'],
    costosIgnorados: 0,
  });
  const id = first.rows[0].productId;
  // The 24 pieces show up in three places: the product's stock, a first entry in the adjustments,
  // and a batch with the expiry date.
  expect(productOf(id)).toMatchObject({ name: water.name, current_stock: 24, sale_price: 23.2, tax_mode: 'INHERIT' });
  expect(store.all('SELECT quantity_after, reason FROM inventory_adjustments WHERE product_id = ?', id)).toEqual([
    { quantity_after: 24, reason: 'Existencia inicial' },
  ]);
  expect(store.all('SELECT quantity, expiration_date FROM product_batches WHERE product_id = ?', id)).toEqual([
    { quantity: 24, expiration_date: '2031-03-31' },
  ]);
  expect(store.get('SELECT cost FROM product_costs WHERE id = ?', id)).toEqual({ cost: 9.5 });
  // Variants are numbered from 0 in the order of their rows. The query needs no filter because
  // 'Barra' is the only group at this point.
  expect(
    store.all(`SELECT variant_name, variant_position, option_name FROM products p
      JOIN product_variant_groups g ON g.id = p.variant_group_id ORDER BY variant_position`),
  ).toEqual([
    { variant_name: 'Nuez', variant_position: 0, option_name: 'Sabor' },
    { variant_name: 'Coco', variant_position: 1, option_name: 'Sabor' },
  ]);

  const TABLES = ['products', 'product_categories', 'suppliers', 'product_variant_groups', 'inventory_adjustments'];
  // Counted before the deletion on purpose: a deleted product keeps its row, so the numbers must
  // still match after the resend.
  const before = countsOf(...TABLES, 'product_batches', 'product_costs');
  // Somebody may have sold or removed it in the meantime.
  await owner.call(`DELETE /products/${id}`);
  // The four rows go out again as one and three under the same import id. Joined, their answers
  // must equal the first ones, even for the water that has been deleted since, and it must not be
  // created anew.
  const again = [await send(rows.slice(0, 1), importId), await send(rows.slice(1), importId)];
  expect(again.flatMap(({ body }) => body.rows)).toEqual(first.rows);
  // The resend stores nothing, yet it names the category and the supplier that the import created
  // the first time.
  expect(again[0]!.body).toMatchObject({ categoriasCreadas: ['Bebidas'], proveedoresCreados: ['Aguas del Bajío'] });
  expect(countsOf(...TABLES, 'product_batches', 'product_costs')).toEqual(before);

  // The same import id and row number with another price is not a resend. It must fail instead of
  // changing the product or adding a second one.
  const other = await send([{ ...rows[1]!, salePrice: 99 }], importId);
  expect(other.body.rows).toEqual([
    { rowNumber: rows[1]!.rowNumber, outcome: 'failed', error: expect.stringContaining('otros datos') },
  ]);
});

// `known` stays and `gone` is deleted before the second batch, so that batch meets one pair of
// codes in use and one pair that is free again.
test('codes of live products are skipped, a generated one is replaced, and those of deleted products are free', async () => {
  const [known, gone] = [row({ sku: 'PROD-0041', barcode: '7501' }), row({ barcode: '7502' })];
  const { body } = await send([known, gone]);
  await owner.call(`DELETE /products/${body.rows[1].productId}`);
  const answer = await send([
    row({ sku: known.sku }),
    row({ barcode: '7501' }),
    row({ sku: 'PROD-0041', skuGenerado: true }),
    row({ sku: 'PROD-0042', skuGenerado: true }),
    row({ sku: gone.sku, barcode: '7502' }),
    row({ unitId: randomUUID() }),
  ]);
  // The third row asks for PROD-0041, which `known` has. PROD-0042 is asked for by the row after
  // it, so it gets PROD-0043 and the fourth keeps its own. A code that was not generated is never
  // swapped: the first row is skipped.
  expect(answer.body.rows).toMatchObject([
    { outcome: 'skipped', error: `Ya existe «${known.name}» con el SKU PROD-0041` },
    { outcome: 'skipped', error: `Ya existe «${known.name}» con el código 7501` },
    { outcome: 'imported', sku: 'PROD-0043' },
    { outcome: 'imported', sku: 'PROD-0042' },
    { outcome: 'imported', sku: gone.sku },
    { outcome: 'failed', error: expect.stringContaining('unidad') },
  ]);
  // Creating a single product has no such skipping or renumbering: a SKU in use is answered with a
  // 409.
  const twin = { id: randomUUID(), name: 'Otro', sku: known.sku, salePrice: 1 };
  const categoryId = productOf(body.rows[0].productId).category_id;
  expect((await owner.call('POST /products', { ...twin, categoryId })).status).toBe(409);
});

// Three import ids stand for three runs over the same four names, cut into batches that overlap.
// The order of the calls below is what is being tested.
test('of one list that two desks import at the same time, each product exists once', async () => {
  const list = Array.from({ length: 4 }, (_, at) =>
    row({ name: `Doble ${at}`, sku: `PROD-9${at}00`, skuGenerado: true }),
  );
  // The second desk read the file while the first one was importing, so it found other codes free.
  const renumbered = list.map((one, at) => ({ ...one, sku: `PROD-8${at}00` }));
  // `list` has the codes PROD-9000 to PROD-9300 and `renumbered` PROD-8000 to PROD-8300 for the
  // same names, so between these two a code can't reveal the double.
  const [first, second, third] = [randomUUID(), randomUUID(), randomUUID()];
  const outcomesOf = async (rows: object[], importId: string) =>
    (await send(rows, importId)).body.rows.map(({ outcome }: { outcome: string }) => outcome);

  expect(await outcomesOf(list.slice(0, 2), first)).toEqual(['imported', 'imported']);
  // Same names and same generated codes: these are skipped, not given new codes as in the test
  // above, where the code belonged to a product of another name.
  expect(await outcomesOf(list.slice(0, 2), second)).toEqual(['skipped', 'skipped']);
  // 'Doble 2' comes in through the third import while the first one still has it ahead.
  expect(await outcomesOf(renumbered.slice(2, 3), third)).toEqual(['imported']);
  // 'Doble 2' has appeared since the first import began, so it is skipped although its code
  // PROD-9200 is free. 'Doble 3' is new and goes in.
  expect(await outcomesOf(list.slice(2), first)).toEqual(['skipped', 'imported']);
  // The same the other way round: the first import has just stored 'Doble 3', after the third one
  // began.
  expect(await outcomesOf(renumbered.slice(3), third)).toEqual(['skipped']);
  // Whoever includes a name that was there before the review wants a second product.
  expect(await outcomesOf(renumbered.slice(3), randomUUID())).toEqual(['imported']);
});

// The clash is reported as 'failed', not as 'skipped' with the product's name, which is the answer
// within one's own gym. The third row shows that failures don't hold back the rest of the batch.
test('of a code that another gym uses, nobody learns its product', async () => {
  // The other gym is written straight to the store, since the users of this test belong to the
  // first gym.
  store.transaction(() => {
    const gym_id = store.insert(gyms, { name: 'Otro gimnasio' });
    const category_id = store.insert(productCategories, { gym_id, name: 'De ellos' });
    const theirs = { gym_id, category_id, name: 'Secreto', sale_price: 1 };
    store.insert(products, { ...theirs, sku: 'ELLOS-1', barcode: '7509' });
  });
  const { body } = await send([row({ sku: 'ELLOS-1' }), row({ barcode: '7509' }), row()]);
  expect(body.rows.map(({ outcome }: { outcome: string }) => outcome)).toEqual(['failed', 'failed', 'imported']);
  expect(JSON.stringify(body)).not.toContain('Secreto');
});

// The second variant arrives in a later import with another category, another supplier and the
// default tax. None of these may win over what its product already has.
test('a further variant is sold with the category and the tax of its product', async () => {
  const variant = (variantName: string, more: object) =>
    row({ name: `Té ${variantName}`, variantGroupName: 'Té', variantName, ...more });
  const own = { taxMode: 'CUSTOM', taxRate: 0.08, salePrice: 54, basePrice: 50, categoryName: 'Infusiones' };
  await send([variant('Verde', { ...own, consumptionDays: 30, description: 'Caja' })]);
  const { body } = await send([variant('Negro', { categoryName: 'Otra', supplierName: 'Otro', salePrice: 27 })]);
  // 'Otra' and 'Otro' must not be created either, as nothing would use them.
  expect(body).toMatchObject({ categoriasCreadas: [], proveedoresCreados: [], productosConVariantesCreados: [] });
  const [green, black] = store.all(`SELECT * FROM products WHERE name LIKE 'Té %' ORDER BY variant_position`);
  const common = ['category_id', 'variant_group_id', 'tax_mode', 'tax_rate', 'consumption_days', 'description'];
  expect(common.map((column) => black![column])).toEqual(common.map((column) => green![column]));
  // The base price is worked out again from the inherited rate: 27 / 1.08 = 25, not the 20 that
  // the row carried.
  expect(black).toMatchObject({ sale_price: 27, base_price: 25, supplier_id: null });
});

// One of the two rows has a cost, so one is counted as ignored. The product still gets its cost
// row, holding null.
test('who may not see costs imports without them, and who may not create products imports nothing', async () => {
  const clerk = withGrants('resources.inventory', 'resources.inventory.import');
  const { body } = await send([row({ cost: 12 }), row()], undefined, clerk);
  expect(body.costosIgnorados).toBe(1);
  expect(store.get('SELECT cost FROM product_costs WHERE id = ?', body.rows[0].productId)).toEqual({ cost: null });
  expect((await send([row()], undefined, as('trainer'))).status).toBe(403);
});

// Each case breaks one rule and keeps the others: the price of 0 has a base price of 0 too, so
// that it fails for not being positive and not for the order of the two prices.
test.for([
  ['an unknown field', [row({ imageUrl: 'x' })]],
  ['a lot without stock', [row({ expirationDate: '2031-01-01' })]],
  ['a price of 0', [row({ salePrice: 0, basePrice: 0 })]],
  ['a price below the one without tax', [row({ basePrice: 24 })]],
  ['half a piece', [row({ currentStock: 1.5 })]],
  ['a variant without its product', [row({ variantName: 'Mango' })]],
  ['a row number twice', [row({ rowNumber: 3 }), row({ rowNumber: 3 })]],
  ['more than 50 rows', Array.from({ length: 51 }, () => row())],
] as const)('%s is refused, and nothing of its batch is stored', async ([, rows]) => {
  const before = countsOf('products');
  // A valid row goes first, so an unchanged count proves that good rows are not stored either when
  // another is refused.
  expect((await send([row(), ...rows])).status).toBe(400);
  expect(countsOf('products')).toEqual(before);
});
