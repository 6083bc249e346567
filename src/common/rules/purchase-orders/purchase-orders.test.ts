/*
 * Pins the purchase order rules to exact figures and codes: line totals, typed quantities, the
 * approval threshold, payments, permitted actions, reasons for attention and the text for a sent
 * order. Most cases are table rows that end in the expected result, which the test title prints as
 * well. Small builders supply the fields a row leaves out, so a row shows just what decides its
 * outcome. The rules are called directly on plain objects, and the shared constants are only read,
 * so no test depends on another having run.
 */
import { describe, expect, test } from 'vitest';
import { PURCHASE_ORDER_STATUSES } from '@main/powersync/tables/enums';
import { MASKED_AMOUNT } from '../../money/money-display';
import {
  estadosManualesSiguientes,
  etiquetaDeMotivo,
  motivosDeAtencion,
  type PurchaseOrderAction,
  puedeHacerAccion,
} from './order-actions';
import {
  type CamposDeEstadoYCostos,
  type CantidadesDelRenglon,
  cantidadesDelRenglon,
  leerCantidadDelRenglon,
  pasaDelUmbral,
  resumenDelPedidoNuevo,
  sinPrecioEnElTotal,
  sumarRenglones,
  totalConEnvio,
} from './order-money';
import { estadoDelPago, limiteDelPago, resumenDePagos, validarImporteDelPago } from './order-payments';
import { subestadoDelPedido } from './order-states';

/**
 * Builds lines through the rule's own function, so the sums are tested on the shape it produces
 * and not on one written by hand.
 */
const line = (fields: Partial<CantidadesDelRenglon>) => cantidadesDelRenglon(fields);

/**
 * The default is a sent order that nobody has accepted, declined, adjusted or approved. `fields`
 * is spread last so that a row can override any of it; rows without a status rely on REQUESTED.
 */
const order = (fields: Partial<CamposDeEstadoYCostos> = {}): CamposDeEstadoYCostos => ({
  status: 'REQUESTED',
  sentAt: null,
  acceptedAt: null,
  declinedAt: null,
  adjustedAt: null,
  changesReviewedAt: null,
  approvedTotal: null,
  shippingCost: null,
  shippingCostConfirmed: null,
  ...fields,
});

describe('the totals of an order', () => {
  test('follow each line from what was asked for to what arrived', () => {
    // The first line gives 100 asked, 80 confirmed and 77 received. The second has only a
    // confirmed price, rounded to 2.35 before it is multiplied by 5: 11.75, where rounding
    // afterwards would give 11.73. The third was confirmed at 0, so its missing price doesn't
    // count, and only the fourth is left as unpriced.
    const lines = [
      line({ qtyRequested: 10, qtyConfirmed: 8, qtyReceived: 7, unitCost: 10, unitCostReceived: 11 }),
      line({ qtyRequested: 5, unitCostConfirmed: 2.345, unitCost: null }),
      line({ qtyRequested: 3, qtyConfirmed: 0 }),
      line({ qtyRequested: 1 }),
    ];
    // Pieces without a confirmed quantity fall back to what was asked for: 8 + 5 + 0 + 1 = 14.
    // Received pieces have no such fallback, hence 7.
    const totals = sumarRenglones(lines);
    expect(totals).toEqual({
      pedido: 100,
      confirmado: 91.75,
      recibido: 77,
      piezasPedidas: 19,
      piezasConfirmadas: 14,
      piezasRecibidas: 7,
      renglones: 4,
      renglonesCambiados: 3,
      renglonesSinPrecio: 1,
    });
    // The confirmed shipping of 60 wins over the first 50: 91.75 + 60 while requested, 77 + 60
    // once received, and nothing when cancelled.
    const shipping = { shippingCost: 50, shippingCostConfirmed: 60 };
    expect(
      ['REQUESTED', 'RECEIVED', 'CANCELLED'].map((status) => totalConEnvio({ status, ...shipping }, totals)),
    ).toEqual([151.75, 137, 0]);
  });

  // Adding 0.1 ten times as floating point gives 0.9999999999999999, which toBe(1) would refuse.
  test('ten lines at ten cents make one peso', () => {
    const lines = Array.from({ length: 10 }, () => line({ qtyRequested: 1, unitCost: 0.1 }));
    expect(sumarRenglones(lines).pedido).toBe(1);
  });

  // The latest known quantity decides: received before confirmed, confirmed before requested. A
  // confirmed 0 is a known quantity, unlike null, so that line needs no price.
  test.each([
    [{ qtyRequested: 4, qtyConfirmed: 0, qtyReceived: null }, false],
    [{ qtyRequested: 4, qtyConfirmed: 0, qtyReceived: 2 }, true],
    [{ qtyRequested: 4, qtyConfirmed: null, qtyReceived: null }, true],
  ])('a line without price and with %j leaves the total incomplete: %s', (quantities, isIncomplete) => {
    expect(sinPrecioEnElTotal({ sinPrecio: true, ...quantities })).toBe(isIncomplete);
  });
});

describe('a new order', () => {
  // `at` numbers the product, which lets a case check which line the message names.
  const typed = (cantidad: string, costo: Parameters<typeof resumenDelPedidoNuevo>[0][0]['costo'] = 10, at = 1) => ({
    productId: `p${at}`,
    nombre: `Producto ${at}`,
    cantidad,
    costo,
  });

  test('sums what can be read and names what must be corrected', () => {
    // '1.5' is left out of the sums but still counts as a product, and ' 3 ' is read despite its
    // spaces. Pieces are 2 + 3, the subtotal is 2 × 10 because the third line has no cost, and
    // shipping adds 15.5.
    const summary = resumenDelPedidoNuevo([typed('2'), typed('1.5', 10, 2), typed(' 3 ', null, 3)], 15.5);
    expect(summary).toMatchObject({ productos: 3, piezas: 5, subtotal: 20, total: 35.5, sinPrecio: 1 });
    expect(summary.invalidos).toEqual(['p2']);
    expect(summary.falta).toBe('Corrige la cantidad de «Producto 2» (un entero de 1 en adelante).');
  });

  // Pieces are no money, so they are still summed while the totals are masked.
  test('one hidden cost hides both totals', () => {
    const { subtotal, total, piezas } = resumenDelPedidoNuevo([typed('2'), typed('1', MASKED_AMOUNT, 2)], 5);
    expect([subtotal, total, piezas]).toEqual([MASKED_AMOUNT, MASKED_AMOUNT, 3]);
  });

  // 301 lines are one above MAX_RENGLONES_POR_PEDIDO, while 100000 is exactly
  // MAX_PIEZAS_POR_RENGLON and passes; null means that nothing is missing.
  test.each([
    [[], 'Agrega al menos un producto.'],
    [[typed(''), typed('0', 1, 2)], 'Corrige 2 cantidades (enteros de 1 en adelante), empezando por «Producto 1».'],
    [Array.from({ length: 301 }, () => typed('1')), 'Un pedido admite hasta 300 productos: pártelo en dos.'],
    [[typed('100000')], null],
  ])('case %# is missing: %2$s', (lines, missing) => {
    expect(resumenDelPedidoNuevo(lines).falta).toBe(missing);
  });

  // '1e3' is refused although Number would read it as 1000, and '100001' is one piece over the
  // limit.
  test.each(['0', '1.5', '-3', '1e3', '100001', ''])('"%s" is no quantity', (text) => {
    expect(leerCantidadDelRenglon(text)).toBeNull();
  });

  // A total equal to the threshold already waits. A missing price makes even a total of 1 wait,
  // since the real total is unknown, but neither an approver nor an order without a threshold ever
  // waits.
  test.each([
    [500, 500, false, false, true],
    [499.99, 500, false, false, false],
    [1, 500, false, true, true],
    [900, 500, true, true, false],
    [900, null, false, true, false],
  ])('of %d with the threshold %s, approver %s, unpriced %s waits for approval: %s', (...args) => {
    const [total, threshold, canApprove, lacksPrices, waits] = args;
    expect(pasaDelUmbral(total, threshold, canApprove, lacksPrices)).toBe(waits);
  });
});

describe('the payments of an order', () => {
  const payment = (amount: number, status: string) => ({ amount, status });

  test('count when paid or committed, and show what was paid too much', () => {
    // The rejected 50 and the cancelled 9 count for nothing, which leaves two payments and 500 of
    // the total covered.
    const payments = [payment(300, 'PAID'), payment(200, 'APPROVED'), payment(50, 'REJECTED'), payment(9, 'CANCELLED')];
    expect(resumenDePagos(600, payments)).toEqual({
      pagado: 300,
      pendiente: 200,
      falta: 100,
      pagadoDeMas: 0,
      pagos: 2,
    });
    expect(resumenDePagos(450.1, payments)).toMatchObject({ falta: 0, pagadoDeMas: 49.9 });
  });

  // Fits a total of 600. In the third row 1 is within `falta`, but 500 is already registered
  // against a limit of 400, so no room is left. The last row keeps `falta` at 100 to show that a
  // total of 0 is refused before the debt is looked at.
  const summary = { pagado: 300, pendiente: 200, falta: 100 };
  test.each([
    [100, 600, undefined, { ok: true }],
    [100.01, 600, undefined, { ok: false, codigo: 'EXCEDE_LO_QUE_SE_DEBE', falta: 100 }],
    [1, 600, 400, { ok: false, codigo: 'SUPERA_LO_APROBADO', falta: 0 }],
    [1, 0, undefined, { ok: false, codigo: 'NADA_QUE_PAGAR', falta: 0 }],
  ])('%d of a total of %d with the limit %s is %j', (amount, total, limit, result) => {
    expect(validarImporteDelPago(amount, summary, total, false, limit)).toEqual(result);
  });

  // In turn: the threshold is reached, missed by one peso, met by an approver, met without an
  // approved total, and met by a total that fell below the approved one. Only the first holds the
  // payment at the approved 500.
  test.each([
    [600, 500, 600, false, 500],
    [600, 500, 601, false, 600],
    [600, 500, 600, true, 600],
    [600, null, 600, false, 600],
    [400, 500, 300, false, 400],
  ])('a total of %d, approved %s, threshold %d, approver %s may be paid up to %d', (...args) => {
    const [total, approved, threshold, canApprove, limit] = args;
    expect(limiteDelPago(total, approved, threshold, canApprove)).toBe(limit);
  });

  test('a reference is shown only to those who may see it', () => {
    const paid = { status: 'PAID', paymentMethod: 'TRANSFER', paymentReference: '771' };
    expect([estadoDelPago(paid), estadoDelPago(paid, false)]).toEqual(['Transferencia · ref. 771', 'Transferencia']);
  });
});

describe('the actions of an order', () => {
  // The expected lists below are matched by position, so a new or moved status in
  // PURCHASE_ORDER_STATUSES shifts their columns.
  const states = PURCHASE_ORDER_STATUSES.map((status) => ({ status, declinedAt: null }));
  const declined = { status: 'REQUESTED', declinedAt: '2026-12-26T10:00:00Z' };
  const closed = ['PEDIDO_RECIBIDO', 'PEDIDO_CANCELADO'];
  // Fills the three columns between waiting for approval and received.
  const notWaiting = ['NO_ESTA_POR_APROBAR', 'NO_ESTA_POR_APROBAR', 'NO_ESTA_POR_APROBAR'];

  // One column for each status, in their order, and a last one for an order that the supplier declined.
  test.each<[PurchaseOrderAction, (string | undefined)[]]>([
    ['comment', ['', '', '', '', '', '', '']],
    ['approve', ['', ...notWaiting, ...closed, 'NO_ESTA_POR_APROBAR']],
    ['pay', ['POR_APROBAR', '', '', '', '', 'PEDIDO_CANCELADO', 'NO_LO_PUEDE_SURTIR']],
    ['shipping', ['', '', '', '', '', 'PEDIDO_CANCELADO', '']],
    ['receive', ['POR_APROBAR', '', '', '', ...closed, '']],
    ['reassign', ['', '', '', 'YA_ENVIADO', ...closed, '']],
    ['manual-status', ['POR_APROBAR', '', '', '', ...closed, '']],
    ['cancel', ['', '', '', '', ...closed, '']],
  ])('%s is refused with %j', (action, codes) => {
    // An empty string stands for an allowed action, which keeps each row a flat list of codes.
    const results = [...states, declined].map((state) => puedeHacerAccion(action, state));
    expect(results.map((result) => (result.ok ? '' : result.codigo))).toEqual(codes);
  });

  // An order waiting for approval offers no step, and RECEIVED is never offered, not even from
  // SHIPPED.
  test('only a step forward can be set by hand', () => {
    expect(PURCHASE_ORDER_STATUSES.map(estadosManualesSiguientes)).toEqual([
      [],
      ['PREPARING', 'SHIPPED'],
      ['SHIPPED'],
      [],
      [],
      [],
    ]);
  });
});

describe('an order needs attention', () => {
  // The two totals differ so that the received rows prove which one is used: an approved 129.99 is
  // exceeded by 130 but not by 100. An approved 130 is merely equalled, so only the overpayment
  // remains. The adjustment in the first received row raises nothing any more, and a cancelled
  // order silences every reason.
  const totals = { confirmado: 100, recibido: 130 };
  test.each([
    [{ status: 'PENDING_APPROVAL' }, 0, ['POR_APROBAR']],
    [{ declinedAt: '2026-12-26T10:00:00Z' }, 0, ['NO_LO_PUEDE_SURTIR']],
    // Both are UTC, one without saying so.
    [{ adjustedAt: '2026-12-26 10:00:00', changesReviewedAt: '2026-12-26T10:00:00Z' }, 0, []],
    [{ adjustedAt: '2026-12-26 10:00:01', changesReviewedAt: '2026-12-26T10:00:00Z' }, 0, ['AJUSTE_SIN_REVISAR']],
    [{ status: 'RECEIVED', approvedTotal: 129.99, adjustedAt: '2026-12-26 10:00:01' }, 0, ['SUBIO_EL_TOTAL']],
    [{ status: 'RECEIVED', approvedTotal: 130 }, 0.01, ['PAGADO_DE_MAS']],
    [{ status: 'CANCELLED', approvedTotal: 1 }, 50, []],
  ])('with %j and %d paid too much: %j', (fields, pagadoDeMas, reasons) => {
    expect(motivosDeAtencion(order(fields), totals, { pagadoDeMas })).toEqual(reasons);
  });

  // null means an unknown count and gets the wording without a number; 1 needs the singular.
  test('the number of changed lines is named only where it is known', () => {
    const labels = [null, 1, 3].map((renglonesCambiados) =>
      etiquetaDeMotivo('AJUSTE_SIN_REVISAR', { renglonesCambiados }),
    );
    expect(labels).toEqual(['Ajustó el pedido', 'Ajustó 1 producto', 'Ajustó 3 productos']);
  });
});

// The rows follow the precedence of the checks: a refusal hides the channel, and WhatsApp hides
// whether the order was seen. Any status other than REQUESTED gives null.
test.each([
  [{ declinedAt: '2026-12-26T10:00:00Z', channel: 'WHATSAPP' }, 'No lo puede surtir'],
  [{ channel: 'WHATSAPP', seenAt: '2026-12-26T10:00:00Z' }, 'Por WhatsApp'],
  [{ seenAt: '2026-12-26T10:00:00Z' }, 'Visto'],
  [{}, 'Sin ver'],
  [{ status: 'SHIPPED' }, null],
])('a sent order with %j reads "%s"', (fields, text) => {
  const sent = { status: 'REQUESTED', declinedAt: null, channel: 'PORTAL', seenAt: null, ...fields };
  expect(subestadoDelPedido(sent)).toBe(text);
});
