/*
 * Exercises the plain functions behind the shopping list, without drawing any component. The first
 * three tests share ITEMS and follow a product from its default tick through grouping to a new
 * projection. The last two share LINES and OPTIONS and compare the written message character by
 * character. LINES is itself made by renglonesDeLaLista, so a change in how entries become lines
 * also shows up in the text tests.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { itemOf } from '../testing/restock-items';
import { costoEstimado, type OpcionesDelTexto, resumenDeRenglones, textoDeLaLista } from './list-text';
import {
  cantidadDeLaLista,
  cantidadSugerida,
  estadoDelGrupo,
  gruposDeLaLista,
  reconciliarSeleccion,
  renglonesDeLaLista,
  seleccionPorOmision,
} from './selection';

/**
 * The phone is null unless a test needs one.
 */
const supplier = (id: string, name: string, phone: string | null = null) => ({ id, name, phone });

/**
 * Each product stands for one rule: 'toalla' isn't urgent enough to start ticked, 'barra' is
 * covered by orders, 'jabón' has a supplier with a blank name, 'guante' hasn't sold recently and
 * 'hielo' needs no restocking.
 */
const ITEMS = [
  itemOf('toalla', { level: 'pronto', supplier: supplier('b', 'Proveedor 10', ' 5512345678 '), suggestedQty: 3 }),
  itemOf('agua', { level: 'urgente', supplier: supplier('b', 'Proveedor 10', ' 5512345678 '), suggestedQty: 24 }),
  itemOf('barra', { level: 'urgente', supplier: supplier('c', 'proveedor 9'), coveredByOrders: true, suggestedQty: 6 }),
  itemOf('jabón', { level: 'agotado', supplier: supplier('d', ' '), suggestedQty: 0 }),
  itemOf('guante', { level: 'agotado', notSellingRecently: true, suggestedQty: 2 }),
  itemOf('hielo', { supplier: supplier('c', 'proveedor 9'), suggestedQty: 0 }),
];

/**
 * Ids come out in the order in which the map got them, so the expected lists depend on the order
 * of ITEMS.
 */
const tickedOf = (selection: ReturnType<typeof seleccionPorOmision>) =>
  [...selection].filter(([, { checked }]) => checked).map(([id]) => id);

test('only what is urgent, sells and is not on its way starts ticked', () => {
  const selection = seleccionPorOmision(ITEMS);
  expect(tickedOf(selection)).toEqual(['agua', 'jabón']);
  // Having no entry differs from being unticked: a product with enough stock and no entry isn't
  // listed at all.
  expect(selection.has('hielo')).toBe(false);
  // Both ends are brought into the range that the parser below accepts: 0 becomes 1 and 12000
  // becomes 9999.
  expect([0, 7, 12000].map((suggestedQty) => cantidadSugerida(itemOf('x', { suggestedQty })))).toEqual([
    '1',
    '7',
    '9999',
  ]);
  // Outer spaces are trimmed, but what remains must be digits. '1e3' is refused even though Number
  // would read it as 1000.
  expect(['1', ' 9999 ', '0', '10000', '1.5', '', '1e3'].map(cantidadDeLaLista)).toEqual([
    1,
    9999,
    null,
    null,
    null,
    null,
    null,
  ]);
});

test('groups are by supplier, the most urgent first, with numbers in names compared as numbers', () => {
  // 'hielo' has enough stock, so it needs an entry added by hand to be listed.
  const selection = new Map([...seleccionPorOmision(ITEMS), ['hielo', { checked: true, qty: '1' }] as const]);
  const groups = gruposDeLaLista(ITEMS, selection);
  // 'barra' and 'agua' are equally urgent, so the names decide and 9 goes before 10. The group
  // without a supplier is last whatever its urgency, and 'jabón' falls into it because its
  // supplier's name is blank.
  expect(groups.map(({ key, items }) => [key, items.map(({ id }) => id)])).toEqual([
    ['c', ['barra', 'hielo']],
    ['b', ['agua', 'toalla']],
    ['sin-proveedor', ['jabón', 'guante']],
  ]);
  // What is covered counts neither as left out nor as all.
  expect(groups.map(({ items }) => estadoDelGrupo(items, selection))).toEqual([
    { estado: true, marcados: 1, marcables: 1 },
    { estado: 'indeterminate', marcados: 1, marcables: 2 },
    { estado: 'indeterminate', marcados: 1, marcables: 2 },
  ]);
});

test('a new projection changes what the user left alone, and what was just ordered waits until it shows there', () => {
  // 'gone' is not among the products. It has to disappear, because reconciling walks the
  // projection's products and not the old selection.
  const own = new Map([
    ['toalla', { checked: true, qty: '40' }],
    ['agua', { checked: false, qty: '24' }],
    ['hielo', { checked: true, qty: '2' }],
    ['gone', { checked: true, qty: '2' }],
  ]);
  // Nobody touched 'jabón', so its quantity must follow the new suggestion of 9.
  const next = ITEMS.map((item) => (item.id === 'jabón' ? { ...item, suggestedQty: 9 } : item));
  // By default 'jabón' would be ticked. The order's folio is not in its onOrderFolios yet, so it
  // is unticked to avoid buying it again.
  const ordered = new Map([['jabón', 'P-0003']]);
  const selection = reconciliarSeleccion(own, next, new Set(own.keys()), ordered);
  expect(tickedOf(selection)).toEqual(['toalla', 'hielo']);
  expect(selection.get('toalla')!.qty).toBe('40');
  expect(selection.get('jabón')).toEqual({ checked: false, qty: '9' });

  // Once the folio shows up, the order no longer holds the product back and the projection decides
  // again. The touched set is empty this time, so 'agua' returns to its default tick while
  // 'toalla' and 'hielo' lose theirs.
  const arrived = next.map((item) => (item.id === 'jabón' ? { ...item, onOrderFolios: ['P-0003'] } : item));
  expect(tickedOf(reconciliarSeleccion(selection, arrived, new Set(), ordered))).toEqual(['agua', 'jabón']);
});

/**
 * The spaces and asterisks in the name and the note check trimming, and that a name can't break
 * the bold marks of WhatsApp.
 */
const OPTIONS: OpcionesDelTexto = {
  gymName: ' Gym *Norte* ',
  dateLabel: '05/03/2026',
  groupBy: 'categoria',
  format: 'whatsapp',
  includeStock: true,
  includeCost: true,
  note: ' Antes del viernes ',
};

/**
 * The first line costs 3 × 0.335 = 1.005, which the text rounds to $1.01. Its negative stock is
 * written as 0. The second has no unit, which becomes 'pz', and no cost, which is counted as
 * missing.
 */
const { lines: LINES } = renglonesDeLaLista(
  [
    itemOf('a', { name: 'Jabón_neutro', unitAbbreviation: ' KG ', stock: -2, cost: 0.335 }),
    itemOf('b', { name: 'Agua 1 L', category: { id: 'x', name: 'Bebidas' }, unitAbbreviation: null, cost: null }),
  ],
  new Map([
    ['a', { checked: true, qty: '3' }],
    ['b', { checked: true, qty: '1' }],
  ]),
);

test('the text for WhatsApp, for an e-mail and for one supplier', () => {
  expect(textoDeLaLista(LINES, OPTIONS)).toBe(
    `🛒 *Lista de compras · Gym ∗Norte∗*
📅 05/03/2026 · 2 productos

*Bebidas*
• Agua 1 L: *1 pz* (quedan 5)

*Sin categoría*
• Jabón‗neutro: *3 kg* (quedan 0)

💰 Costo estimado: $1.01 (1 producto sin costo registrado)
📝 Antes del viernes`,
  );
  // Plain text keeps the underscore as it is. Without grouping, the lines follow their own order,
  // whereas by category the one without a category went last.
  expect(
    textoDeLaLista(LINES, { ...OPTIONS, format: 'texto', groupBy: 'ninguno', gymName: null, includeCost: false }),
  ).toBe(
    `Lista de compras
Fecha: 05/03/2026 · 2 productos

- Jabón_neutro: 3 kg (quedan 0)
- Agua 1 L: 1 pz (quedan 5)

Nota: Antes del viernes`,
  );
  // OPTIONS asks for stock, cost and categories, and the supplier's version shows none of them. A
  // blank gym name leaves no trace in the title.
  expect(textoDeLaLista(LINES.slice(0, 1), { ...OPTIONS, audience: 'pedido', gymName: ' ', note: '' })).toBe(
    `🛒 *Pedido*
📅 05/03/2026 · 1 producto · 3 kg

• Jabón‗neutro: *3 kg*`,
  );
});

test('pieces are summed in one unit only, and one hidden cost hides the estimate', () => {
  // The last case mixes kg and pz, so no total is given.
  expect([[], LINES.slice(1), LINES].map(resumenDeRenglones)).toEqual([
    '0 productos · 0 piezas',
    '1 producto · 1 pieza',
    '2 productos',
  ]);
  // One masked cost among three masks the whole total. The missing count is still 1, from the line
  // whose cost is null.
  const masked = [...LINES, { ...LINES[0]!, unitCost: MASKED_AMOUNT }];
  expect(costoEstimado(masked)).toEqual({ total: MASKED_AMOUNT, missing: 1 });
  expect(textoDeLaLista(masked, OPTIONS)).not.toContain('Costo');
});
