/*
 * Runs the product service, the code lookups and the list filters against an in-memory replica of
 * the local database. Writes go through the service and are checked with plain SQL, while rows the
 * service would not produce, such as deleted ones, are put in directly. List tests turn the rows
 * of the list query into items and hand them to selectProducts, which filters, sorts and pages
 * them. The replica and the session are shared by the tests and reset before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { useAuthStore } from '@/common/session/session';
import type { ProjectionLot } from '@/features/inventory/projections/public/expiry';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { expiryDaysFrom } from './expiry-days';
import {
  contarFiltrosActivos,
  filtrosAParametros,
  filtrosDeParametros,
  type ProductFilters,
} from './public/product-filters';
import { PRODUCT_LIST_SQL, productListItemOf } from './public/product-list-item';
import { buscarProductoPorCodigo, skuEnUso } from './public/product-reads';
import { type ProductChanges, productsLocalService } from './public/products-local-service';
import { selectProducts } from './public/use-products-query';

/**
 * Replaced before each test, so helpers must read this variable when called and not keep an
 * earlier replica.
 */
let replica = createMemoryReplica();

beforeEach(() => {
  replica = createMemoryReplica();
  // The service finds its database through this registration. Without repeating it, writes would
  // go to the replica of the previous test while the checks read the new one.
  registerReplicaAdapter(replica.adapter);
  // One test raises this to true; the session store outlives a test, so it is set back here.
  useAuthStore.setState({ isSuperAdmin: false });
});

/**
 * Reads the tables past the service, to show what was really stored.
 */
const rows = (sql: string) => replica.db.prepare(sql).all() as Record<string, unknown>[];

/**
 * Stores a valid product, with the input laid over the defaults, and returns its id. A refusal is
 * thrown, so a failed setup ends the test with the service's own message.
 */
async function create(input: ProductChanges = {}): Promise<string> {
  const answer = await productsLocalService.create({
    categoryId: 'c',
    name: 'Agua',
    sku: 'A-1',
    salePrice: 15,
    ...input,
  });
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data.id;
}

test('a product is stored with its cost row, in full or not at all', async () => {
  // The blanks around the barcode are meant to be trimmed, and the 0 must count as a given cost.
  const id = await create({ barcode: ' 750 ', cost: 0 });
  expect(rows('SELECT * FROM products')).toMatchObject([
    {
      id,
      barcode: '750',
      tax_mode: 'CUSTOM',
      tax_rate: null,
      is_active: 1,
      is_service: 0,
      current_stock: 0,
      is_synced: 0,
    },
  ]);
  expect(rows('SELECT id, cost FROM product_costs')).toEqual([{ id, cost: 0 }]);

  // Without a cost, and for a user who may not see costs, no cost row is written: the count stays
  // at 1.
  await create({ sku: 'A-2' });
  expect(rows('SELECT id FROM product_costs')).toHaveLength(1);

  // With the cost view gone, the second write of the creation fails. The product must vanish with
  // it, which shows that both belong to one transaction.
  replica.db.exec('DROP VIEW product_costs');
  expect(
    await productsLocalService.create({ categoryId: 'c', name: 'Té', sku: 'T', salePrice: 9, cost: 3 }),
  ).toMatchObject({
    success: false,
  });
  expect(rows("SELECT id FROM products WHERE name = 'Té'")).toEqual([]);
});

// For a user who sees costs, a row with null is written. A product with no cost row at all reads
// as one whose cost is hidden.
test('whoever may see costs sees that a new product has none, not that it is hidden', async () => {
  useAuthStore.setState({ isSuperAdmin: true });
  const id = await create();
  expect(rows('SELECT id, cost FROM product_costs')).toEqual([{ id, cost: null }]);
});

test('an edit writes what it names: the cost alone, a cleared code, nothing', async () => {
  const id = await create({ barcode: '750' });
  // No cost row exists yet, so this edit has to create one; the barcode, which it doesn't name,
  // must survive.
  await productsLocalService.update(id, { cost: 7 });
  expect(rows('SELECT barcode, is_synced FROM products')).toEqual([{ barcode: '750', is_synced: 0 }]);
  // A blank barcode is stored as null, and a cost of null empties the cost row without removing
  // it.
  await productsLocalService.update(id, { barcode: ' ', cost: null });
  expect(rows('SELECT cost FROM product_costs')).toEqual([{ cost: null }]);
  expect(rows('SELECT barcode, name FROM products')).toEqual([{ barcode: null, name: 'Agua' }]);
  // An edit that names nothing still succeeds and answers with the id.
  expect(await productsLocalService.update(id, {})).toEqual({ success: true, data: { id } });
});

test('codes are looked up among live products only', async () => {
  replica.put('product_categories', { id: 'c', name: 'Bebidas', is_discountable: 0 });
  // Inactive products are still found by their code; deletion is what hides one.
  const id = await create({ sku: 'ABC ', barcode: '750', isActive: false });
  replica.put('products', { id: 'old', name: 'Viejo', sku: 'OLD', barcode: '751', deleted_at: '2026-01-01' });
  expect(await buscarProductoPorCodigo('750')).toMatchObject({
    id,
    isActive: false,
    category: { isDiscountable: false },
  });
  expect(await buscarProductoPorCodigo('751')).toBeNull();
  // These two barcodes differ in case alone. The exact spelling wins when there is one; a third
  // spelling matches without regard to case and may give either product.
  for (const barcode of ['ABC-1x', 'abc-1X']) await create({ name: barcode, sku: `S-${barcode}`, barcode });
  for (const code of ['ABC-1x', 'abc-1X']) expect(await buscarProductoPorCodigo(code)).toMatchObject({ barcode: code });
  expect(await buscarProductoPorCodigo('abc-1x')).toMatchObject({ barcode: expect.stringMatching(/abc-1x/i) });
  expect(await skuEnUso(' ABC')).toEqual({ exists: true, productId: id, productName: 'Agua' });
  // Four ways to be free: the product itself is left out, the case differs, the owner is deleted,
  // or the code is blank. Unlike barcodes, SKUs are compared with case.
  for (const free of [skuEnUso('ABC', id), skuEnUso('abc'), skuEnUso('OLD'), skuEnUso(' ')])
    expect(await free).toEqual({ exists: false });
});

/**
 * A raw table row that passes as a well-stocked active product: 4 in stock over a minimum of 3.
 * Each test changes just the columns it is about.
 */
const product = (id: string, changes: Record<string, string | number | null> = {}) => ({
  id,
  name: id,
  sku: id,
  category_id: 'c',
  sale_price: 100,
  current_stock: 4,
  minimum_stock: 3,
  barcode: '1',
  image_url: 'k',
  created_at: '2026-03-10T02:00:00Z',
  ...changes,
});

/**
 * Each product stands for one case: sold out, at its minimum, inactive in a deleted category, a
 * service, and deleted. Just two have a cost row, and one of those holds null; the others
 * therefore read as hidden.
 */
function putCatalogue() {
  replica.put('product_categories', { id: 'c', name: 'Bebidas' }, { id: 'x', name: 'Vieja', deleted_at: '2026-01-01' });
  replica.put('suppliers', { id: 's', name: 'Proteicos' });
  replica.put('product_costs', { id: 'empty', cost: 60 }, { id: 'low', cost: null });
  replica.put(
    'products',
    product('empty', { current_stock: 0 }),
    product('low', { current_stock: 3, supplier_id: 's', created_at: '2026-03-10 07:00:00+00' }),
    product('plenty', { category_id: 'x', is_active: 0, created_at: 'unknown' }),
    product('service', { is_service: 1, current_stock: 0, barcode: null }),
    product('gone', { deleted_at: '2026-01-01' }),
  );
  return rows(PRODUCT_LIST_SQL).map((row) => productListItemOf(row as never));
}

/**
 * The zone decides on which day a product was made: 02:00 UTC on the 10th is 20:00 on the 9th
 * here, while 07:00 UTC is 01:00 on the 10th.
 */
const ZONE = 'America/Mexico_City';

// The stock states overlap: a product at 0 is sold out and also at its minimum. A service has no
// stock state, and a product whose category was deleted counts as having none.
test.each<[ProductFilters, string[]]>([
  [{}, ['empty', 'low', 'plenty', 'service']],
  [{ existencias: ['AGOTADO'] }, ['empty']],
  [{ existencias: ['EN_MINIMO'] }, ['empty', 'low']],
  [{ existencias: ['SUFICIENTE'] }, ['plenty']],
  [{ estado: ['ACTIVO'], tipo: ['PRODUCTO'] }, ['empty', 'low']],
  [{ categorias: ['__sin_categoria__'] }, ['plenty']],
  [{ proveedor: '__sin_proveedor__', tipo: ['SERVICIO'] }, ['service']],
  // Of the others the cost is hidden, which is not the same as missing.
  [{ faltan: ['COSTO'] }, ['low']],
  // In the gym the first one was still made on the 9th.
  [{ altaDesde: '2026-03-10', altaHasta: '2026-03-10' }, ['low']],
])('filter %j', (filters, ids) => {
  // Filters travel under keys with the prefix pf., as the list parameters hold them.
  const record = Object.fromEntries(Object.entries(filters).map(([field, value]) => [`pf.${field}`, value]));
  const answer = selectProducts(putCatalogue(), { filters: record }, ZONE);
  expect(answer.data.map(({ id }) => id)).toEqual(ids);
  // The two ends of a date range count as one filter, so the range case has 2 keys but counts 1.
  expect(contarFiltrosActivos(filtrosDeParametros(record))).toBe(
    Object.keys(filters).length - Number(Boolean(filters.altaDesde)),
  );
});

test('the expiry filters go by what is left of each lot', () => {
  // Lot dates are counted from the current day in this zone, so the cases hold whatever day the
  // test runs.
  const today = todayInZone(ZONE);
  const lot = (productId: string, days: number, quantity = 4): ProjectionLot => ({
    id: `${productId} ${days}`,
    productId,
    quantity,
    expirationDate: addDaysToDay(today, days),
    createdAt: null,
    status: 'ACTIVE',
  });
  replica.put('product_categories', { id: 'c', name: 'Bebidas' });
  const names = ['expired', 'today', 'in 30 days', 'in 31 days', 'no lots'];
  replica.put('products', ...names.map((id) => product(id)), product('service', { is_service: 1 }));
  const catalogue = rows(PRODUCT_LIST_SQL).map((row) => productListItemOf(row as never));
  // The lot that expired first is taken to be sold.
  const lots = [lot('expired', -1), lot('today', -3), lot('today', 0), lot('in 30 days', 30), lot('in 31 days', 31)];

  // With null for the projection, the expiry days come from the lots themselves.
  const found = (filters: ProductFilters, expiryDaysOf = expiryDaysFrom(lots, null)) =>
    selectProducts(catalogue, { filters: filtrosAParametros(filters) }, ZONE, expiryDaysOf).data.map(({ id }) => id);
  expect(found({ caducidad: ['CADUCADO'] })).toEqual(['expired']);
  // Soon means from today up to 30 days ahead. The product with 31 days appears in neither this
  // list nor the expired one.
  expect(found({ caducidad: ['CADUCA_PRONTO'] })).toEqual(['in 30 days', 'today']);
  // The service has no lots either, but is left out, since expiry doesn't concern it.
  expect(found({ caducidad: ['SIN_FECHA'] })).toEqual(['no lots']);
  expect(found({ caducaDesde: today, caducaHasta: today })).toEqual(['today']);
  expect(contarFiltrosActivos({ caducidad: ['CADUCADO'], caducaDesde: today, caducaHasta: today })).toBe(2);

  // The projection knows better, but only about active products.
  const projected = expiryDaysFrom(lots, []);
  // An empty projection is an answer, unlike null: it says that no active product has a dated lot.
  expect(found({ caducidad: ['SIN_FECHA'] }, projected)).toEqual([
    'expired',
    'in 30 days',
    'in 31 days',
    'no lots',
    'today',
  ]);
  // An inactive product isn't covered by the projection, so its lots are still used.
  expect(projected({ id: 'expired', isActive: false, currentStock: 4 })).toEqual([addDaysToDay(today, -1)]);
});

// The search also covers the supplier, since PROTE matches Proteicos. Just one margin is known, so
// that product leads even in descending order. With isActive ascending, the inactive product and
// the first two active ones fill page 1, and the total stays 4.
test('the list searches, sorts with missing figures last, and counts before it cuts', () => {
  const catalogue = putCatalogue();
  const found = (params: Parameters<typeof selectProducts>[1]) => {
    const { data, totalRecords } = selectProducts(catalogue, params, ZONE);
    return [data.map(({ id }) => id), totalRecords];
  };
  expect(found({ globalFilter: 'PROTE' })).toEqual([['low'], 1]);
  expect(found({ sorting: [{ id: 'margin', desc: true }], pageSize: 1 })).toEqual([['empty'], 4]);
  expect(found({ sorting: [{ id: 'isActive', desc: false }], page: 2, pageSize: 3 })).toEqual([['service'], 4]);
});

// Values that aren't known are dropped, repeats are merged and a single text is taken as a list of
// one. A bad date, a blank supplier and a key without the prefix leave no trace.
test('a stale record of filters gives what it holds of use', () => {
  expect(
    filtrosDeParametros({
      'pf.estado': ['ACTIVO', 'OTRO', 'ACTIVO'],
      'pf.tipo': 'SERVICIO',
      'pf.altaDesde': 'ayer',
      'pf.proveedor': '  ',
      name: 'x',
    }),
  ).toEqual({ estado: ['ACTIVO'], tipo: ['SERVICIO'] });
});
