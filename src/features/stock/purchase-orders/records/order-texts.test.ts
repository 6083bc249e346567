/*
 * Checks the texts and decisions around an order that need no database: the wording of its log, a
 * typed shipping cost, the WhatsApp message, the id of a payment, and whether an answer matches
 * what was sent. The functions are called directly with data built in place. Only the payment ids
 * have state: the id is kept between calls for the same user and order, so that test is one
 * sequence whose steps rely on those before.
 */
import { describe, expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { CODIGOS_DE_PAGO_A_RENOVAR, coincideConLoEnviado, idDePagoDelPedido, renovarIdDePago } from './attempt-ids';
import { autorDelEvento, textoDelEvento } from './order-event-texts';
import type { EventoDelPedido } from './order-rows';
import { envioDeLaRecepcion, leerCostoDeEnvio } from './shipping-cost';
import { mensajeDePedidoWhatsApp } from './whatsapp-order';

/**
 * A string goes in as it stands, which lets a case carry broken JSON. The overrides come last and
 * win over the defaults.
 */
const event = (kind: string, data: unknown, more: Partial<EventoDelPedido> = {}): EventoDelPedido => ({
  id: 'e',
  orderId: 'o',
  kind,
  actorKind: 'STAFF',
  actorUserId: null,
  body: null,
  createdAt: '2026-12-01T18:00:00Z',
  amount: null,
  data: typeof data === 'string' ? data : JSON.stringify(data),
  dataPublica: null,
  ...more,
});

/**
 * Stands for a viewer who may not see amounts. The cases below show that a masked amount also
 * removes the sums written in the event's data, such as the shipping of 50 in CREATED.
 */
const masked = { amount: MASKED_AMOUNT };

describe('the log of an order', () => {
  // Each case gives the kind, the data, the overrides, then the title and detail expected. Where
  // shipping is among the changes of ADJUSTED, one change is counted as the shipping: one change
  // leaves no product and the title names shipping alone, while "a" and "b" leave 1 product. The 7
  // is not text and is dropped. An unknown kind shows its own code, and an unknown priority a
  // dash.
  test.each<[string, unknown, Partial<EventoDelPedido>, string, string | null]>([
    ['CREATED', { productos: 1, envio: 50 }, { body: ' Urge ' }, 'Pidió 1 producto', 'Incluye $50.00 de envío.\nUrge'],
    ['CREATED', { productos: 3, envio: 50 }, masked, 'Pidió 3 productos', null],
    ['CREATED', '{broken', {}, 'Levantó el pedido', null],
    ['SHIPPING_CHANGED', { from: 0, to: 150 }, {}, 'Agregó $150.00 de envío', null],
    ['SHIPPING_CHANGED', { from: 150, to: 0 }, {}, 'Quitó el envío', null],
    ['SHIPPING_CHANGED', { from: 150, to: 0 }, masked, 'Cambió el envío', null],
    [
      'ADJUSTED',
      { cambios: ['Agua: 10 → 8'], envio: {} },
      { body: 'Perdón' },
      'Cambió el envío',
      'Agua: 10 → 8\n«Perdón»',
    ],
    ['ADJUSTED', { cambios: ['a', 'b', 7], envio: {} }, {}, 'Ajustó 1 producto y el envío', 'a\nb'],
    ['ADJUSTED', { cambios: [] }, {}, 'Cambió la fecha de entrega', null],
    ['ADJUSTED', { cambios: ['Agua: $10 → $12'] }, masked, 'Ajustó el pedido', null],
    ['SHIPPED', { carrier: 'Paquete', trackingNumber: '77' }, {}, 'Lo envió', 'Paquete · guía 77'],
    ['PRIORITY_CHANGED', { from: 'LOW', to: 'x' }, {}, 'Cambió la prioridad: Baja → —', null],
    ['PAYMENT', { part: 'SHIPPING', status: 'PENDING' }, {}, 'Registró el pago del envío, pendiente', null],
    ['PAYMENT', { status: 'PAID', method: 'CARD', reference: '9' }, {}, 'Registró un pago', 'Tarjeta · ref. 9'],
    ['RECEIVED', { piezas: 1, envioAcordado: 10, envio: 12 }, masked, 'Lo recibió · 1 pieza', null],
    ['NEW_KIND', {}, { body: 'x' }, 'NEW_KIND', 'x'],
  ])('%s with %j reads well', (kind, data, more, title, detail) => {
    const { titulo, detalle } = textoDelEvento(event(kind, data, more));
    expect([titulo, detalle]).toEqual([title, detail]);
  });

  test('a receipt names at most five shortages', () => {
    // Seven shortages give five lines and "y 2 más". The first has no confirmed quantity and shows
    // a dash; no arrived quantity is given, so each reads as 0.
    const faltantes = Array.from({ length: 7 }, (_, at) => ({ producto: `P${at}`, confirmado: at === 0 ? null : 4 }));
    const { detalle } = textoDelEvento(event('RECEIVED', { faltantes, sinCatalogo: ['a'] }));
    expect(detalle?.split('\n')).toEqual([
      'P0: confirmó —, llegaron 0',
      ...[1, 2, 3, 4].map((at) => `P${at}: confirmó 4, llegaron 0`),
      'y 2 más',
      '1 producto ya no está en el catálogo: no entró al stock.',
    ]);
  });

  test('amounts and references show only to those who may see them', () => {
    // Two separate controls: a masked amount hides the sum, and conReferencias set to false
    // removes the reference but leaves the method. Without any amount there is no sum to show, not
    // a zero.
    const paid = event('PAYMENT', { status: 'PAID', method: 'TRANSFER', reference: '771' }, { amount: 80 });
    expect(textoDelEvento(paid).importe).toEqual({ leyenda: 'Pagó', monto: 80 });
    expect(textoDelEvento({ ...paid, ...masked }).importe?.monto).toBe(MASKED_AMOUNT);
    expect(textoDelEvento(paid, { conReferencias: false }).detalle).toBe('Transferencia');
    expect(textoDelEvento(event('PAYMENT', {})).importe).toBeNull();
  });

  test('names who did it', () => {
    // The name in the data comes first, trimmed. Without one the kind of actor decides.
    expect([
      autorDelEvento(event('SEEN', { actorName: ' Rosa ' })),
      autorDelEvento(event('SEEN', {}, { actorKind: 'PROVIDER' })),
      autorDelEvento(event('SEEN', {})),
    ]).toEqual(['Rosa', 'El proveedor', 'Gimnasio']);
  });
});

describe('a typed shipping cost', () => {
  // A number is the cost that was read, a text the complaint expected. The comma is accepted as a
  // thousands mark in "1,250.50" but not as a decimal one in "12,5". The last case is one cent
  // over the limit of 100,000.
  test.each([
    ['1,250.50', false, 1250.5],
    ['0', true, 0],
    ['0', false, 'El envío es mayor a $0; si no hay envío, quita la casilla.'],
    ['12,5', true, expect.stringContaining('con punto decimal')],
    ['50.123', true, expect.stringContaining('hasta dos decimales')],
    ['-1', true, 'El envío no puede ser negativo.'],
    ['100000.01', true, 'El envío admite hasta $100,000.00.'],
  ])('"%s", zero allowed %s, is read as %s', (text, permiteCero, result) => {
    const { envio, falta } = leerCostoDeEnvio(text, { permiteCero });
    // The ?? matters: a cost of 0 is a valid result, and || would skip it and compare the
    // complaint instead.
    expect(envio ?? falta).toEqual(result);
  });

  // What is sent is null when nothing changed: "150.00" equals the agreed 150 as a number. Typing
  // "0" against 150 is a change, so 0 itself is sent. With nothing agreed and no charge pending
  // agreement, the text is not even judged, so "x" raises no complaint; with such a charge, an
  // empty text does.
  test.each([
    [
      { acordado: 150, cobroSinAcordar: false, texto: '150.00' },
      { envio: 150, enviar: null },
    ],
    [
      { acordado: 150, cobroSinAcordar: false, texto: '0' },
      { envio: 0, enviar: 0 },
    ],
    [
      { acordado: 0, cobroSinAcordar: false, texto: 'x' },
      { envio: 0, falta: null, enviar: null },
    ],
    [
      { acordado: 0, cobroSinAcordar: true, texto: '' },
      { falta: expect.any(String), enviar: null },
    ],
  ])('a receipt with %j sends only a difference', (input, result) => {
    expect(envioDeLaRecepcion(input)).toMatchObject(result);
  });
});

test('the WhatsApp message is bold only where it means to be', () => {
  // Asterisks and underscores in a product's name would switch formatting on in WhatsApp, so they
  // are swapped for look-alike characters. The name is trimmed, the unit also put in lower case,
  // and a blank note adds no line.
  const renglones = [{ nombre: ' *Agua* 1_L ', cantidad: 1, unidad: ' CAJA ' }];
  expect(
    mensajeDePedidoWhatsApp({ gimnasio: 'Ánimo', folio: 'P-0007', sucursal: 'Centro', renglones, nota: ' ' }),
  ).toBe('🛒 *Pedido P-0007 · Ánimo*\n1 producto · 1 pieza\n📍 Entregar en: Centro\n\n• ∗Agua∗ 1‗L: *1 caja*');
});

describe('the id of a payment', () => {
  test('stays until its payment is known or the server gives it up', () => {
    // Asking again before the payment is known must give the same id, so that a repeated attempt
    // can be recognised as the same payment.
    const first = idDePagoDelPedido('u', 'o', []);
    expect(idDePagoDelPedido('u', 'o', [])).toEqual(first);
    expect(idDePagoDelPedido('other', 'o', []).id).not.toBe(first.id);
    // This refusal is not one that calls for a new id: null means the kept one stays.
    expect(renovarIdDePago('u', 'o', 'EXCEDE_LO_QUE_SE_DEBE', [])).toBeNull();

    // The kept id now appears among the order's payments, so that payment went through, and the
    // next one gets another id.
    const afterArrival = idDePagoDelPedido('u', 'o', [{ id: first.id, status: 'PAID' }]);
    expect([afterArrival.yaQuedo, afterArrival.id === first.id]).toEqual([true, false]);
    // A cancelled payment with the kept id does not count as made.
    expect(idDePagoDelPedido('u', 'o', [{ id: afterArrival.id, status: 'CANCELLED' }]).yaQuedo).toBe(false);

    const kept = idDePagoDelPedido('u', 'o', []);
    const renewed = renovarIdDePago('u', 'o', String(CODIGOS_DE_PAGO_A_RENOVAR[0]), []);
    expect([renewed?.yaQuedo, renewed?.id === kept.id]).toEqual([false, false]);
    // This code says by itself that the payment exists, so it counts as made although the list is
    // empty.
    expect(renovarIdDePago('u', 'o', 'PAGO_YA_REGISTRADO', [])?.yaQuedo).toBe(true);
  });
});

test.each([
  [{}, true],
  [{ shippingCost: 5 }, false],
  [{ notes: ' Urge ' }, true],
  [{ lines: [{ productId: 'a', qtyRequested: 3 }] }, true],
  [{ lines: [{ productId: 'a', qtyRequested: 4 }] }, false],
  [{ branch: null }, false],
])('the answer with %j is the order that was sent: %s', (changes, isSame) => {
  // The product is sent as two lines, 1 + 2 = 3. The answer may split them as 2 + 1 or join them
  // in one line of 3, since the sum for each product is what counts; 4 is a different order.
  const lines = [
    { productId: 'a', qty: 1 },
    { productId: 'a', qty: 2 },
  ];
  // No shipping cost is sent, so an answer that has one of 5 is not this order. Notes are compared
  // without the spaces around them.
  const sent = { id: 'o', supplierId: 's', branchId: 'b', priority: 'NORMAL', channel: 'PORTAL', notes: 'Urge', lines };
  const answer = {
    id: 'o',
    folioLabel: 'P-0001',
    status: 'REQUESTED',
    branch: { id: 'b', name: 'Centro' },
    notes: 'Urge',
    lines: [
      { productId: 'a', qtyRequested: 2 },
      { productId: 'a', qtyRequested: 1 },
    ],
    ...changes,
  };
  expect(coincideConLoEnviado(sent as Parameters<typeof coincideConLoEnviado>[0], answer)).toBe(isSame);
});
