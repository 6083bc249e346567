/*
 * Checks the catalogue and its sales ranking by running their real SQL on an in-memory replica,
 * and the rules for search, order, stock labels and category chips as plain functions. Rows are
 * put into the replica while the module loads and read once through the catalogue's query and
 * parser; most tests share that list of products. The ranking test adds its own sales to the same
 * replica later, which leaves the products already read unchanged. Expected values depend on the
 * exact stocks, prices and positions of these rows, so changing one can affect several tests.
 */
import { expect, test } from 'vitest';
import { mapaDeCategorias } from '@/features/inventory/categories/public/category-look';
import {
  catalogTileState,
  estadoDeGrupoDeVariantes,
  precioDesde,
  variantStockBadge,
} from '@/features/inventory/products/public/tile-state';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { productSalesRankingQuery } from './best-sellers';
import { groupByVariantGroup, variantsByGroup } from './catalog-entries';
import type { CatalogOrder } from './catalog-order';
import { CATALOG_SQL, type CatalogProduct, catalogProductOf } from './catalog-products';
import { categoryChips, chipsThatFit, splitChips } from './category-chips';
import { searchChoice } from './search-choice';
import { searchCatalog } from './use-catalog-search';

const replica = createMemoryReplica();
replica.put('product_categories', { id: 'c', name: 'Bebidas' }, { id: 'd', name: 'Café' });
// "Suero" gets three variants and "Solo uno" a single one, which must therefore appear as an
// ordinary product.
replica.put(
  'product_variant_groups',
  { id: 'g', name: 'Suero', option_name: 'Sabor' },
  { id: 'one', name: 'Solo uno' },
);
const variant = (id: string, name: string, position: number | null, stock: number, price = 25) => ({
  id,
  name: `Suero ${name}`,
  sku: id,
  category_id: 'c',
  variant_group_id: 'g',
  variant_name: name,
  variant_position: position,
  current_stock: stock,
  sale_price: price,
});
const plain = { category_id: 'c', sale_price: 10, current_stock: 5 };
// The variants go in out of order, one of them with negative stock, so that sorting and summing
// have something to get wrong. "Viejo" is inactive and must never come out of the query: six
// products remain.
replica.put(
  'products',
  variant('s2', 'Uva', 1, -3),
  variant('s1', 'Coco', 0, 4, 30),
  variant('s3', 'Mango', 2, 0),
  { ...plain, id: 'b10', name: 'Barra 10', sku: 'B-10', barcode: '7501' },
  { ...plain, id: 'b2', name: 'barra 2', sku: 'B-2', current_stock: 0 },
  { ...plain, id: 'tea', name: 'Té', sku: 'T', category_id: 'd', variant_group_id: 'one' },
  { ...plain, id: 'off', name: 'Viejo', sku: 'V', is_active: 0 },
);
const products = (replica.db.prepare(CATALOG_SQL).all() as Record<string, string>[]).map(catalogProductOf);
const find = (search: string, category = '') => searchCatalog(products, search, category);
/**
 * The groups are built from all products and not from `found`, as a group's tile must show its
 * variants even where the search missed some.
 */
const entriesOf = (found: readonly CatalogProduct[], order: CatalogOrder = 'a-z', sold: [string, number][] = []) =>
  groupByVariantGroup(found, variantsByGroup(products), order, new Map(sold));

test('a search meets names and codes however they are typed; one variant found stands for itself, several for all', () => {
  expect(find(' TE ').map(({ id }) => id)).toEqual(['tea']);
  expect(find('7501').map(({ id }) => id)).toEqual(['b10']);
  // Both bars are in category "c", so the same word finds nothing within "d".
  expect(find('barra', 'd')).toEqual([]);
  expect(entriesOf(find('uva'))).toMatchObject([{ tipo: 'producto', id: 's2' }]);
  // The stock is 4 + 0 + 0, the -3 counting as nothing. The variants follow their positions 0, 1,
  // 2, whereas the query delivers them by name: Coco, Mango, Uva.
  expect(entriesOf(find('suero'))).toMatchObject([
    { tipo: 'grupo', name: 'Suero', currentStock: 4, variantes: [{ id: 's1' }, { id: 's2' }, { id: 's3' }] },
  ]);
});

test.each([
  // Also when it can't be sold: the cashier must know, and not sell another.
  ['platano', 'plátano', undefined],
  ['licuado', 'licuado', undefined],
  ['Suero', 'grupo:g', undefined],
  ['suero uva', 'grupo:g', 's2'],
])('Enter after "%s" takes what is called exactly so, else the first match: %s', (text, entryId, variantId) => {
  // Borrows the remaining fields from the tea and drops its group, so that each one becomes a tile
  // of its own.
  const named = (id: string, name: string, currentStock = 5) => ({
    ...find('té')[0]!,
    id,
    name,
    currentStock,
    variantGroup: null,
  });
  // Sorted by name, "Licuado Plátano-avena" comes before "PLÁTANO", so taking simply the first
  // match for "platano" would pick the wrong one. "Vaso para suero uva" likewise contains the text
  // of the last case without being called so.
  const sold = [named('licuado', 'Licuado Plátano-avena'), named('plátano', 'PLÁTANO', 0), ...find('suero')];
  const choice = searchChoice(entriesOf([...sold, named('x', 'Vaso para suero uva')]), text);
  // The product is compared only in the case that names a variant; elsewhere the spread adds
  // nothing.
  expect(choice).toMatchObject({ entry: { id: entryId }, ...(variantId && { product: { id: variantId } }) });
});

// "barra 2" before "Barra 10" shows that numbers compare by value and capitals don't matter. It is
// also the sold-out one: last in both stock orders and in "menos-vendidos", but second in
// "mas-vendidos".
test.each<[CatalogOrder, string[]]>([
  ['a-z', ['b2', 'b10', 'grupo:g', 'tea']],
  ['z-a', ['tea', 'grupo:g', 'b10', 'b2']],
  // A product with variants counts what they sold together.
  ['mas-vendidos', ['grupo:g', 'b2', 'b10', 'tea']],
  ['menos-vendidos', ['b10', 'tea', 'grupo:g', 'b2']],
  ['mas-stock', ['b10', 'tea', 'grupo:g', 'b2']],
  ['menos-stock', ['grupo:g', 'b10', 'tea', 'b2']],
])('order %s', (order, ids) => {
  // Together the variants sold 2 + 2 = 4, which beats the 3 of "b2", though neither does alone.
  const sold: [string, number][] = [
    ['s1', 2],
    ['s2', 2],
    ['b2', 3],
  ];
  expect(entriesOf(products, order, sold).map(({ id }) => id)).toEqual(ids);
});

test('the ranking counts the lines of the last days, whenever their sale was, less what was cancelled or came back', () => {
  // The product is the first letter of the line's id, so "a1" and "a2" are two lines of product
  // "a".
  const line = (id: string, sale_id: string, quantity: number, created_at = '2026-03-09T10:00:00Z') => ({
    id,
    sale_id,
    quantity,
    created_at,
    item_type: 'PRODUCT',
    item_reference_id: id[0]!,
    gym_id: 'gym',
  });
  // "stored late" is a sale from long before the window whose line was created within it: for the
  // public tables the line's own time decides.
  replica.put(
    'sales_public',
    { id: 'done', status: 'COMPLETED', created_at: '2026-03-09T10:00:00Z' },
    { id: 'stored late', status: 'COMPLETED', created_at: '2025-12-24T10:00:00Z' },
    { id: 'undone', status: 'CANCELLED', created_at: '2026-03-09T10:00:00Z' },
  );
  // "d1" falls a tenth of a second before the window and "e1" on its first instant, which counts.
  // Both are written with a space instead of a "T"; compared as plain text, "e1" would sort before
  // the start and be lost.
  replica.put(
    'sale_details_public',
    line('a1', 'done', 5),
    line('a2', 'done', 2),
    line('b1', 'done', 3),
    line('c1', 'undone', 9),
    line('d1', 'done', 4, '2026-02-07 23:59:59.9Z'),
    line('e1', 'stored late', 1, '2026-02-08 00:00:00+00'),
  );
  // Only the completed return may lower the count; the two units of "a2" are merely asked for and
  // still count as sold.
  replica.put('returns', { id: 'r', status: 'COMPLETED' }, { id: 'asked', status: 'PENDING' });
  replica.put(
    'return_items',
    { id: '1', return_id: 'r', sale_detail_id: 'a1', quantity_returned: 4 },
    { id: '2', return_id: 'r', sale_detail_id: 'b1', quantity_returned: 3 },
    { id: '3', return_id: 'asked', sale_detail_id: 'a2', quantity_returned: 2 },
  );
  // The viewer's own sales come whole, and perhaps a second time without amounts.
  const at = '2026-03-09T10:00:00Z';
  // "done" is in the public tables too and must not be counted twice. "own old" lies before the
  // window although its line doesn't: for the user's own sales the sale's time decides, the
  // reverse of the public ones.
  replica.put(
    'sales',
    { id: 'done', gym_id: 'gym', status: 'COMPLETED', created_at: at },
    { id: 'own', gym_id: 'gym', status: 'COMPLETED', created_at: at },
    { id: 'own undone', gym_id: 'gym', status: 'CANCELLED', created_at: at },
    { id: 'own old', gym_id: 'gym', status: 'COMPLETED', created_at: '2026-02-07T10:00:00Z' },
  );
  replica.put(
    'sale_details',
    line('a1', 'done', 5),
    line('f1', 'own', 6),
    line('g1', 'own undone', 7),
    line('h1', 'own old', 8),
  );
  const { sql, params } = productSalesRankingQuery('gym', '2026-02-08T00:00:00Z');
  // Product "a" is (5 - 4) + 2 = 3. "b" came back whole, 3 - 3 = 0, and is dropped; "c" and "g"
  // were cancelled; "d" and "h" are too old.
  expect(replica.db.prepare(sql).all(params)).toEqual([
    { product_id: 'a', unidades: 3 },
    { product_id: 'e', unidades: 1 },
    { product_id: 'f', unidades: 6 },
  ]);
});

// A missing price outranks the stock. The tile ignores the cart while the picker subtracts it: 8 -
// 2 leaves 6, and 3 - 3 leaves none.
test.each([
  [0, 10, 0, 'Sin precio', 'Sin precio'],
  [20, -2, 0, 'Agotado', 'Agotado'],
  [20, 3, 3, 'Quedan 3', 'Sin más'],
  [20, 8, 2, '8 pzas', '6 pzas'],
])(
  'price %i, stock %i, %i in the cart: %s on the tile, %s in the picker',
  (salePrice, currentStock, units, tile, left) => {
    expect(catalogTileState({ salePrice, currentStock }).etiqueta).toBe(tile);
    expect(variantStockBadge({ salePrice, currentStock }, units).etiqueta).toBe(left);
  },
);

// Each pair is price and stock. A sold-out variant still counts in "2 sabores" but doesn't set the
// price while another can be sold. In the third case one has no stock and the other no price, so
// nothing can be sold.
test.each([
  [
    [
      [25, 0],
      [30, 5],
    ],
    '2 sabores',
    { precio: 30, desde: false },
  ],
  [
    [
      [25, 1],
      [30, 5],
    ],
    '2 sabores',
    { precio: 25, desde: true },
  ],
  [
    [
      [25, 0],
      [0, 5],
    ],
    'Agotado',
    { precio: 25, desde: false },
  ],
  [[[0, 5]], 'Sin precio', { precio: 0, desde: false }],
])('variants with price and stock %j', (pairs, label, price) => {
  const variants = pairs.map(([salePrice, currentStock]) => ({ salePrice: salePrice!, currentStock: currentStock! }));
  expect(estadoDeGrupoDeVariantes(variants, 'Sabor').etiqueta).toBe(label);
  expect(precioDesde(variants)).toEqual(price);
});

test('the category in use never hides behind the button', () => {
  const looks = mapaDeCategorias([
    { id: 'c', name: 'Bebidas' },
    { id: 'd', name: 'Café' },
    { id: 'e', name: 'Ropa' },
  ] as never);
  // Each variant counts, and so do sold-out products: three of Suero and two bars make 5. "Ropa"
  // has no products and gets no chip.
  expect(categoryChips(products, looks).map(({ id, cantidad }) => [id, cantidad])).toEqual([
    ['c', 5],
    ['d', 1],
  ]);

  const chips = Array.from('abcdefgh', (id) => ({ id })) as never[];
  const bar = { all: 50, overflow: 60, chips: chips.map(() => 40) };
  // Each chip takes 42 here, its 40 and 2 more. When all eight fit, no room is set aside for the
  // overflow button; in the next case that button takes 62 and three chips remain.
  expect(chipsThatFit({ ...bar, room: 50 + 8 * 42 + 8 })).toBe(8);
  expect(chipsThatFit({ ...bar, room: 50 + 62 + 3 * 42 + 8 })).toBe(3);
  // "e" lies beyond the three places, so it takes the last of them from "c", which joins the
  // hidden ones in its usual order.
  const { shown, hidden } = splitChips(chips, 3, 'e');
  expect([shown, hidden].map((part) => part.map(({ id }) => id).join(''))).toEqual(['abe', 'cdfgh']);
});
