/*
 * Pins down how typed receipt values become checks, totals and request lines. Typed text first
 * passes through valoresDeRecepcion, which fills the gaps according to the mode, and the resulting
 * values then go to the function under test. The first table follows one line to what is sent for
 * it, the second to the messages that refuse it, and the last test sums several lines and compares
 * their costs with the catalogue's.
 */
import { expect, test } from 'vitest';
import { cantidadesDelRenglon } from '@/common/rules/purchase-orders/order-money';
import type { FilaDeRenglon } from '../records/order-rows';
import {
  cambiosDeCostoDelCatalogo,
  type CapturaDeRecepcion,
  type ModoDeLlegada,
  renglonesRecibidos,
  totalesDeRecepcion,
  type ValoresDelRenglon,
  validarRecepcion,
  valoresDeRecepcion,
} from './receipt-lines';

/**
 * Passed in as the present day, so the expiry cases don't depend on the clock: this day itself is
 * sent, the day before it is refused.
 */
const TODAY = '2026-03-09';

/**
 * An order line of 10 pieces at 12.50 with visible costs. The changes are spread last, so they
 * replace the results of cantidadesDelRenglon without being computed again.
 */
const line = (id: string, changes: Partial<FilaDeRenglon> = {}): FilaDeRenglon => ({
  id,
  orderId: 'o',
  productId: id,
  productName: id,
  productSku: null,
  productBarcode: null,
  sinPrecio: false,
  expiryDate: null,
  costosVisibles: true,
  ...cantidadesDelRenglon({ qtyRequested: 10, unitCost: 12.5 }),
  ...changes,
});

const known = line('known');
const unpriced = line('unpriced', { unitCost: null, sinPrecio: true });
/**
 * A cost of 0 that nobody confirmed counts as missing and has to be captured. In the next line the
 * confirmed 0 makes it a real price, so nothing is asked.
 */
const neverPriced = line('never priced', { unitCost: 0 });
const free = line('free', { unitCost: 0, unitCostConfirmed: 0 });
const masked = line('masked', { unitCost: null, costosVisibles: false });
/**
 * The viewer sees no cost here either, but sinPrecio tells that there is none, so it can and must
 * be typed in.
 */
const maskedUnpriced = line('hidden', { unitCost: null, costosVisibles: false, sinPrecio: true });

/**
 * Takes one line through both steps, filling in and building the request, and gives back its only
 * entry.
 */
const sent = (one: FilaDeRenglon, typed: Partial<ValoresDelRenglon>, mode: ModoDeLlegada = 'diferencias') =>
  renglonesRecibidos([one], valoresDeRecepcion([one], { [one.id]: typed }, mode))[0];

// toEqual passes over keys that are undefined, but a cost or expiry with a value that isn't
// expected fails the case. That is how "the same cost" shows that 12.50 against a known 12.5 sends
// no unitCostReceived.
test.each<[string, FilaDeRenglon, Partial<ValoresDelRenglon>, ModoDeLlegada, object]>([
  ['as confirmed', known, {}, 'todo', { qtyReceived: 10 }],
  ['a quantity typed before "todo llegó"', known, { llego: '3', costo: '9' }, 'todo', { qtyReceived: 10 }],
  ['the same cost', known, { costo: '12.50' }, 'diferencias', { qtyReceived: 10 }],
  ['another cost', known, { costo: '1,012.5' }, 'diferencias', { qtyReceived: 10, unitCostReceived: 1012.5 }],
  ['nothing arrived', known, { llego: '0', costo: '9', caducidad: '2026-04-01' }, 'diferencias', { qtyReceived: 0 }],
  ['a missing price', unpriced, { costo: '7' }, 'todo', { qtyReceived: 10, unitCostReceived: 7 }],
  [
    'a product whose cost was never entered',
    neverPriced,
    { costo: '7' },
    'todo',
    { qtyReceived: 10, unitCostReceived: 7 },
  ],
  ['what came for free', neverPriced, { costo: '0' }, 'todo', { qtyReceived: 10, unitCostReceived: 0 }],
  ['what the supplier gives for free', free, {}, 'todo', { qtyReceived: 10 }],
  ['a masked cost', masked, { llego: '0007', costo: '7' }, 'diferencias', { qtyReceived: 7 }],
  ['its expiry', known, { caducidad: TODAY }, 'todo', { qtyReceived: 10, expiryDate: TODAY }],
])('what is sent for %s', (_case, one, typed, mode, expected) =>
  expect(sent(one, typed, mode)).toEqual({ lineId: one.id, ...expected }),
);

// The mode is always "diferencias" here, so typed quantities count. An empty list means that the
// line is accepted, as with the masked cost "x", which is dropped before it is checked.
test.each<[FilaDeRenglon, Partial<ValoresDelRenglon>, string[]]>([
  [known, { llego: '100001' }, ['Un entero de 0 en adelante.']],
  [known, { llego: '-1' }, ['Un entero de 0 en adelante.']],
  [known, { llego: '2.5' }, ['Un entero de 0 en adelante.']],
  [known, { llego: '' }, ['Un entero de 0 en adelante.']],
  [known, { costo: '12.345' }, ['Pesos con punto decimal (12.50), hasta dos decimales.']],
  [known, { costo: '' }, []],
  [masked, { costo: 'x' }, []],
  [unpriced, {}, ['Llegó sin precio: captura cuánto costó cada pieza.']],
  [neverPriced, {}, ['Llegó sin precio: captura cuánto costó cada pieza.']],
  [free, {}, []],
  [maskedUnpriced, {}, ['Llegó sin precio: captura cuánto costó cada pieza.']],
  [unpriced, { llego: '0' }, []],
  [known, { caducidad: '2026-03-08' }, ['Esa caducidad ya pasó.']],
  [known, { caducidad: '0027-03-31' }, ['Escribe el año con cuatro cifras.']],
  [known, { caducidad: '2027-02-30' }, ['Fecha no válida.']],
  [
    known,
    { caducidad: 'partial', costo: '-1' },
    ['Pesos con punto decimal (12.50), hasta dos decimales.', 'Fecha no válida.'],
  ],
])('%j with %j is refused for %j', (one, typed, messages) => {
  const values = valoresDeRecepcion([one], { [one.id]: typed }, 'diferencias');
  // The order of the messages matters too: cost comes before expiry.
  expect(validarRecepcion([one], values, TODAY).map(({ mensaje }) => mensaje)).toEqual(messages);
});

test('the receipt adds up what arrived at what it cost, and what the catalogue could take over', () => {
  const lines = [known, unpriced];
  const typed: CapturaDeRecepcion = { known: { llego: '4' }, unpriced: { costo: '0.33', llego: '3' } };
  const values = valoresDeRecepcion(lines, typed, 'diferencias');
  // 4 × 12.50 + 3 × 0.33 = 50.99, and 20 of shipping makes 70.99.
  expect(totalesDeRecepcion(lines, values, [], 20)).toMatchObject({ recibido: 50.99, aPagar: 70.99, piezas: 7 });
  // The known product still costs 12.50 in the catalogue, so it is no change. The other one is
  // absent from the map, which reads as no earlier cost.
  expect(cambiosDeCostoDelCatalogo(lines, values, new Map([['known', 12.5]]))).toEqual([
    { nombre: 'unpriced', antes: null, despues: 0.33 },
  ]);
  // A cost of 0 is valid for the receipt but must not replace the 12.50 of the catalogue.
  const gift = valoresDeRecepcion([known], { known: { costo: '0' } }, 'diferencias');
  expect(cambiosDeCostoDelCatalogo([known], gift, new Map([['known', 12.5]]))).toEqual([]);
});
