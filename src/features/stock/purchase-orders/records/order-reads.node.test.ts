/*
 * Runs the real statements against an in-memory replica and passes their rows through the row
 * readers, so that SQL, reader and view are checked together. One beforeAll fills the tables and
 * the tests only read them, so the tests may run in any order. The order "full" has all its
 * amounts, "partial" lacks the cost row of one line, and the other two orders are there to be left
 * out by some list. The views are built by one helper that goes from the detail statements to the
 * finished view.
 */
import { beforeAll, expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import type { SqlValue } from '@main/bridge/types/db.types';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import {
  CATALOGUE_SQL,
  DETAIL_QUERIES,
  leerFilaDeEvento,
  leerFilaDePago,
  leerFilaDePedido,
  leerFilaDeRenglon,
  leerProductoDelCatalogo,
  listQueries,
} from './order-rows';
import { aplicarModoDeCifras, armarVistaDelPedido, estadoDelCobro, totalDelPedido } from './order-view';

/**
 * The clock is fixed: NOW is exactly 24 hours after AT, so nothing in the views depends on the day
 * the tests run.
 */
const AT = '2026-12-01T18:00:00.000Z';
const NOW = Date.parse('2026-12-02T18:00:00.000Z');

const replica = createMemoryReplica();
const read = (sql: string, params: readonly SqlValue[] = []) =>
  replica.db.prepare(sql).all(params) as Record<string, SqlValue>[];

/**
 * A string is stored as it stands, so that a test can put in broken JSON; any other value is
 * serialised first.
 */
const event = (id: string, data: unknown) =>
  replica.put('purchase_order_events', {
    id,
    order_id: 'full',
    kind: 'PAYMENT',
    actor_kind: 'STAFF',
    created_at: AT,
    data_public: typeof data === 'string' ? data : JSON.stringify(data),
  });

beforeAll(() => {
  const order = { supplier_id: 's', branch_id: 'b', status: 'REQUESTED', requested_at: AT, created_at: AT };
  const line = { product_id: 'water', product_name: 'Agua', qty_requested: 10, created_at: AT };
  const payment = { purchase_order_id: 'full', amount: 40, status: 'PAID', created_at: AT };
  replica.put('BRANCHES', { id: 'b', name: 'Centro', is_active: 1, response_high_warning_minutes: 5 });
  // Deleted, and still with a portal user: its name must show on the old orders and be absent from
  // the catalogue.
  replica.put('suppliers', { id: 's', name: 'Aqua', user_id: 'portal', deleted_at: AT });
  // In SQL a null joined with || makes the whole text null, so this user shows that a missing last
  // name doesn't wipe out the name.
  replica.put('USERS', { id: 'laura', name: 'Laura', last_name: null });
  replica.put('purchase_orders', { ...order, id: 'full', folio: 7, requested_by_user_id: 'laura' });
  // Later, but its text sorts before.
  replica.put('purchase_orders', { ...order, id: 'partial', folio: 8, requested_at: '2026-12-01 18:00:01Z' });
  replica.put('purchase_orders', { ...order, id: 'elsewhere', folio: 9, branch_id: 'other' });
  replica.put('purchase_orders', { ...order, id: 'deleted', folio: 10, deleted_at: AT });
  replica.put('purchase_order_costs', { id: 'full', approved_total: 120, shipping_cost: 20, created_at: AT });
  replica.put('purchase_order_costs', { id: 'partial', approved_total: 120, created_at: AT });
  // Put in before l1 on purpose: position must decide the order, not the insertion.
  replica.put('purchase_order_lines', { ...line, id: 'l2', order_id: 'full', position: 1, sin_precio: 1 });
  replica.put('purchase_order_lines', { ...line, id: 'l1', order_id: 'full', position: 0 });
  replica.put('purchase_order_lines', { ...line, id: 'l3', order_id: 'partial', position: 0 });
  replica.put('purchase_order_lines', { ...line, id: 'l4', order_id: 'partial', position: 1, sin_precio: 1 });
  replica.put('purchase_order_line_costs', { id: 'l1', unit_cost: 10, created_at: AT });
  // This cost row arrived and holds no price. Line l4 has no cost row at all, which is the other
  // case: its costs count as not arrived.
  replica.put('purchase_order_line_costs', { id: 'l2', unit_cost: null, created_at: AT });
  replica.put('purchase_order_line_costs', { id: 'l3', unit_cost: 10, created_at: AT });
  replica.put('purchase_order_payments', { ...payment, id: 'e1' });
  replica.put('purchase_order_payments', { ...payment, id: 'e2' });
  // The JSON lacks its closing brace. It mentions e2, so that payment must come out with no part
  // instead of making the statement fail.
  event('broken', '{"expenseId": "e2"');
  event('e-1', { expenseId: 'e1', part: 'PRODUCTS' });
  event('e-2', { expenseId: 'e1', part: 'SHIPPING' });
  replica.put('purchase_order_event_amounts', {
    id: 'e-1',
    amount: 40,
    data: JSON.stringify({ expenseId: 'e1', total: 40 }),
    created_at: AT,
  });
  replica.put('products', { id: 'water', name: 'Agua', is_active: 1, supplier_id: 's' });
  replica.put('products', { id: 'class', name: 'Clase', is_active: 1, is_service: 1 });
  replica.put('products', { id: 'old', name: 'Viejo', is_active: 0 });
});

function viewOf(id: string, mode: 'show' | 'mask') {
  // The id must be of a live order: for others the statement gives no row and the reader would
  // throw.
  const [order] = read(DETAIL_QUERIES.order, [id]);
  const parts = {
    pedido: leerFilaDePedido(order!),
    renglones: read(DETAIL_QUERIES.lines, [id]).map(leerFilaDeRenglon),
    pagos: read(DETAIL_QUERIES.payments, [id]).map(leerFilaDePago),
  };
  // The mode is applied to the rows before the view is made, so the sums start from what the mode
  // left.
  return armarVistaDelPedido(aplicarModoDeCifras(mode, parts), NOW, '2026-12-02');
}

test('the list holds the live orders of the branch, newest first, or those of every branch', () => {
  const idsOf = (sql: string, params: string[]) => read(sql, params).map(({ id }) => id);
  expect(idsOf(listQueries(true).orders, ['b'])).toEqual(['partial', 'full']);
  // "elsewhere" and "full" were requested at the same instant, so the higher folio, 9 before 7,
  // decides.
  expect(idsOf(listQueries(false).orders, [])).toEqual(['partial', 'elsewhere', 'full']);
  // Compared as sets, because l1 and l3 tie in both position and creation time.
  expect(new Set(idsOf(listQueries(true).lines, ['b']))).toEqual(new Set(['l1', 'l2', 'l3', 'l4']));
  expect(idsOf(listQueries(true).payments, ['b'])).toEqual(['e1', 'e2']);
});

test('an order is shown with its sums, its deleted supplier and what of it is still to pay', () => {
  // Two payments of 40 make 80 paid, and 120 − 80 leaves 40. The shipping of 20 is not added on
  // top of the approved 120.
  const view = viewOf('full', 'show');
  expect(view).toMatchObject({
    folioLabel: 'P-0007',
    supplierName: 'Aqua',
    conPortal: true,
    requestedByName: 'Laura',
    conCostos: true,
    aPagar: 120,
    envio: 20,
    totales: { piezasPedidas: 20, renglonesSinPrecio: 1 },
    resumen: { pagado: 80, falta: 40 },
  });
  expect(view.renglones.map(({ id }) => id)).toEqual(['l1', 'l2']);
  expect(estadoDelCobro(view).estado).toBe('Falta pagar $40.00');
});

test('one line whose cost did not arrive hides every amount, and pieces still count', () => {
  // The approved total of 120 did arrive, yet it is masked too, because l4 has no costs. The
  // pieces need no cost: 10 + 10 = 20.
  const view = viewOf('partial', 'show');
  expect(view).toMatchObject({
    conCostos: false,
    aPagar: MASKED_AMOUNT,
    totales: { pedido: MASKED_AMOUNT, piezasPedidas: 20, renglonesCambiados: null, renglonesSinPrecio: 1 },
  });
  expect(totalDelPedido(view)).toBe(MASKED_AMOUNT);
});

test('a role that hides amounts sees neither them nor the payments', () => {
  // All the costs of this order are in the replica, so here the mode alone hides them.
  const view = viewOf('full', 'mask');
  expect(view).toMatchObject({ conCostos: false, pagos: [], resumen: MASKED_AMOUNT, approvedTotal: MASKED_AMOUNT });
  expect(view.renglones.every(({ unitCost }) => unitCost === null)).toBe(true);
});

test('the part that a payment covers comes from the log, where one event is unreadable', () => {
  // Two events name e1, with PRODUCTS and SHIPPING; MAX keeps the later in text order, SHIPPING.
  const payments = read(DETAIL_QUERIES.payments, ['full']).map(leerFilaDePago);
  expect(payments.map(({ id, part }) => [id, part])).toEqual([
    ['e1', 'SHIPPING'],
    ['e2', null],
  ]);
});

test('an event without its amounts shows its public data', () => {
  const events = read(DETAIL_QUERIES.events, ['full']).map(leerFilaDeEvento);
  const byId = Object.fromEntries(events.map((one) => [one.id, one]));
  // The data of the amounts row replaces the public text whole: "part" is gone from it.
  expect([byId['e-1']!.amount, byId['e-1']!.data]).toEqual([40, '{"expenseId":"e1","total":40}']);
  expect([byId['e-2']!.amount, byId['e-2']!.data]).toEqual([MASKED_AMOUNT, '{"expenseId":"e1","part":"SHIPPING"}']);
});

test('a new order offers active products that have stock; a deleted supplier is not named', () => {
  // The supplier's id comes from the product and stays; only its name depends on the supplier
  // being live. No cost row was stored for the product, hence the mask.
  const catalogue = read(CATALOGUE_SQL).map(leerProductoDelCatalogo);
  expect(catalogue).toMatchObject([{ id: 'water', supplierId: 's', supplierName: null, cost: MASKED_AMOUNT }]);
});
