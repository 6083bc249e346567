/*
 * Checks the rules behind the order screen without drawing it: how text is searched, how lines are
 * made and merged, how a supplier's catalogue is sorted and ticked, and when a total brings a
 * notice about approval. The catalogue tests share ITEMS and ROWS, which are built once when the
 * module loads, so a test must not alter them. A change to those fixtures moves the expected
 * orders and counts in several tests at once.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { productOf } from '../testing/catalogue-products';
import { itemOf } from '../testing/restock-items';
import { avisoDeAprobacion } from './approval-hint';
import { coincideConBusqueda, fusionarRenglones, normalizarTexto, renglonDeProducto } from './order-lines';
import {
  alternarEnElPedido,
  enCaminoPorProducto,
  filasDelCatalogo,
  filasUrgentesSinMarcar,
  FILTROS_DEL_CATALOGO,
  marcarLoUrgente,
  sugerenciasDelProveedor,
} from './supplier-catalogue';

const SUPPLIER = { id: 'agua-sa', name: 'Agua SA' };

test('searches ignore accents, capitals and blanks, but a barcode is compared as written', () => {
  expect(['Código  de Barras', ' Cod. barras', 'Jugo 100% (uva)'].map(normalizarTexto)).toEqual([
    'codigo de barras',
    'cod. barras',
    'jugo 100% uva',
  ]);
  const product = { name: 'Proteína  Vainilla', sku: 'PV-1', barcode: '750-1031' };
  // "pv 1" matches because "PV-1" is normalized to the same words. " 750-1 " is found only through
  // the barcode, trimmed but otherwise as typed, which is why "7501" misses "750-1031".
  const found = ['proteina vai', 'pv 1', ' 750-1 ', '7501', '  ', 'fresa'].map((query) =>
    coincideConBusqueda(product, query),
  );
  expect(found).toEqual([true, true, true, false, false, false]);
});

// 60000 + 50000 would be 110000 and stops at the limit of 100000. "doce" can't be read and counts
// as 0, so 5 remain. An addition of 150000 is itself unreadable, being over the limit, and leaves
// the line at "10".
test.each([
  ['60000', 50000, '100000'],
  ['doce', 5, '5'],
  ['10', 150000, '10'],
])('a line of %s that gets %d more has %s', (cantidad, added, total) => {
  const line = { ...renglonDeProducto(productOf('a', 'Agua'), SUPPLIER, 1, 'agregado'), cantidad };
  const addition = renglonDeProducto(productOf('a', 'Agua'), SUPPLIER, added, 'excel', 'fila 2 del Excel');
  // Only the quantity changes: the line keeps its origin and note, although the addition came from
  // a sheet.
  expect(fusionarRenglones([line], [addition])).toEqual([{ ...line, cantidad: total }]);
});

test('the note of a line says whose product it is', () => {
  const noteOf = (facts: Parameters<typeof productOf>[2]) =>
    renglonDeProducto(productOf('a', 'Agua', facts), SUPPLIER, 1, 'agregado').nota;
  // 4.7 is cut to 4 rather than rounded to 5, and both -3 and null read as 0.
  expect([
    noteOf({ supplierId: 'agua-sa', supplierName: 'Agua SA', currentStock: 4.7 }),
    noteOf({ supplierId: 'otro', supplierName: 'Otro', currentStock: -3 }),
    noteOf({ currentStock: null }),
  ]).toEqual(['de Agua SA · hay 4', 'su proveedor es otro · hay 0', 'sin proveedor · hay 0']);
});

const ITEMS = [
  itemOf('urgente', { level: 'urgente', suggestedQty: 12 }),
  itemOf('agotado', { level: 'agotado', suggestedQty: 0 }),
  itemOf('sin-ventas', { level: 'agotado', notSellingRecently: true }),
  itemOf('cubierto', { level: 'urgente', coveredByOrders: true, onOrder: 8, onOrderFolios: ['P-0007'] }),
  itemOf('pronto', { level: 'pronto', suggestedQty: 12000 }),
  itemOf('al-dia'),
];

/**
 * Stock equal to the minimum counts as being at the minimum, so the products with these facts fall
 * under "en-minimo".
 */
const ofSupplier = { supplierId: SUPPLIER.id, currentStock: 4, minimumStock: 4 };
const ROWS = filasDelCatalogo(
  [
    ...ITEMS.map(({ id }) => productOf(id, id, ofSupplier)),
    productOf('debe', 'Ábaco', { ...ofSupplier, currentStock: -3, minimumStock: 0 }),
    productOf('ajeno', 'ajeno', { supplierId: 'otro' }),
  ],
  SUPPLIER.id,
  sugerenciasDelProveedor(ITEMS),
  enCaminoPorProducto(ITEMS),
);

// A suggestion of 0 is raised to 1 and one of 12000 is cut to 9999. "cubierto" is urgent but gets
// null because its orders cover it, and "ajeno" is left out as another supplier's product. "Ábaco"
// comes before "al-dia", which a comparison of character codes would reverse.
test("a supplier's catalogue begins with what is most urgent, and proposes nothing that is on its way", () => {
  expect(ROWS.map(({ producto, sugerida, marcaSola }) => [producto.id, sugerida, marcaSola])).toEqual([
    ['agotado', 1, true],
    ['sin-ventas', 1, false],
    ['urgente', 12, true],
    ['pronto', 9999, false],
    ['debe', null, false],
    ['al-dia', null, false],
    ['cubierto', null, false],
  ]);
  expect(ROWS.at(-1)!.enCamino).toEqual({ texto: 'En camino 8 (P-0007)', cubre: true });
  const counts = FILTROS_DEL_CATALOGO.map(({ clave, pasa }) => [clave, ROWS.filter(pasa).length]);
  // "agotados" is 1 although two items have the level "agotado": their stock is 4, and only
  // "debe", at -3, has none.
  expect(Object.fromEntries(counts)).toEqual({ todos: 7, sugeridos: 4, 'en-minimo': 6, agotados: 1 });
});

test('ticking takes the suggestion, unticking drops the line, and the urgent ones are taken once', () => {
  const row = (id: string) => ROWS.find(({ producto }) => producto.id === id)!;
  const ticked = alternarEnElPedido([], row('urgente'), SUPPLIER);
  expect(ticked).toMatchObject([
    { productId: 'urgente', cantidad: '12', sugerida: 12, origen: 'sugerencia', nota: null },
  ]);
  expect(alternarEnElPedido([], row('al-dia'), SUPPLIER)).toMatchObject([
    { cantidad: '1', sugerida: null, origen: 'agregado' },
  ]);
  const changed = ticked.map((line) => ({ ...line, cantidad: '40' }));
  // Unticking removes the line even when its quantity was changed by hand.
  expect(alternarEnElPedido(changed, row('urgente'), SUPPLIER)).toEqual([]);

  expect(filasUrgentesSinMarcar(changed, ROWS).map(({ producto }) => producto.id)).toEqual(['agotado']);
  // "urgente" is in the order already, so it keeps the typed 40 instead of going back to 12.
  expect(marcarLoUrgente(changed, ROWS).map(({ productId, cantidad }) => [productId, cantidad])).toEqual([
    ['urgente', '40'],
    ['agotado', '1'],
  ]);
});

// Reaching the threshold is enough: 500 of 500 brings the notice and 499.99 doesn't. No notice
// appears for someone who may approve, nor where there is no threshold.
test.each([
  [499.99, 500, false, false, /^none$/],
  [500, 500, false, false, /^Pasa de \$500\.00: quedará «Por aprobar»/],
  [10, 500, false, true, /^Hay productos sin costo y no se sabe si pasa de \$500\.00: /],
  [MASKED_AMOUNT, 500, false, true, /^Si pasa de \$500\.00, quedará .* Al enviarlo te decimos cómo quedó\.$/],
  [900, 500, true, true, /^none$/],
  [900, null, false, true, /^none$/],
] as const)(
  'of a total of %j with the threshold %j (may approve: %s, lacks prices: %s)',
  (total, limit, may, lacks, text) => {
    // The absence of a notice becomes the word "none", since toMatch needs a string.
    expect(avisoDeAprobacion(total, limit, may, lacks) ?? 'none').toMatch(text);
  },
);
