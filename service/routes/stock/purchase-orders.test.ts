/*
 * Drives purchase orders through the API of one test gym, from creation over the supplier's
 * answers to receipt, payment and cancellation, and then checks the answers and the stored rows.
 * The gym, its users, the approval threshold of 1000 and the products are set up once, and the
 * tests share them. Stock therefore carries over from one test to the next, so a test that looks
 * at it compares with a reading taken just before. Most tests start from order(), which places an
 * order as the owner and returns helpers bound to it.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { cashRegisterSessions, expenses } from '@main/powersync/tables/cash.tables';
import { products, suppliers } from '@main/powersync/tables/products.tables';
import { purchaseOrderCosts, purchaseOrders } from '@main/powersync/tables/purchases.tables';
import { playSupplier, type SupplierStep } from '../../demo/supplier-steps';
import { drawerBody } from '../../testing/request-bodies';
import type { SignedIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const [owner, manager, cashier] = [as('owner'), as('manager'), as('cashier')];
const { gym_id } = store.get<{ gym_id: string }>('SELECT id AS gym_id FROM "GYMS"')!;

/** Orders, receives and pays, but doesn't approve. */
const buyer = withGrants(
  'resources.inventory',
  'resources.inventory.orders',
  'resources.inventory.orders.create',
  'resources.inventory.orders.manage',
  'resources.inventory.orders.receive',
  'resources.inventory.orders.pay',
);
/**
 * Sees orders but has none of the grants to act on them, nor one for expenses.
 */
const viewer = withGrants('resources.inventory', 'resources.inventory.orders');

// Set before any order is made, since the amounts in the tests are chosen around it: 100 waters at
// 10 reach 1000, 99 don't.
await owner.call('POST /expense-policies', { id: randomUUID(), purchaseApprovalThreshold: 1000 });
const category = randomUUID();
await owner.call('POST /product-categories', { id: category, name: 'Bebidas' });

async function product(name: string, cost: number | null): Promise<string> {
  const id = randomUUID();
  await owner.call('POST /products', { id, categoryId: category, name, sku: id, salePrice: 50, currentStock: 5 });
  await owner.call(`PUT /products/${id}/cost`, { cost });
  return id;
}

/**
 * Costs of 10, 15.55 and none. The null matters: an order with an unknown price can't be compared
 * with the threshold.
 */
const [water, juice, unpriced] = [await product('Agua', 10), await product('Jugo', 15.55), await product('Té', null)];
/**
 * The linked user is what makes this supplier one of the portal; the shop below has none and can
 * only be reached by WhatsApp.
 */
const portal = store.transaction(() =>
  store.insert(suppliers, { gym_id, name: 'Aqua', user_id: withGrants('reception').userId }),
);
const shop = store.transaction(() => store.insert(suppliers, { gym_id, name: 'La Central' }));

/**
 * The extra fields are spread last, so they can replace a default such as the supplier as well as
 * add a field. Each call makes a new id; to repeat a request, a test sends the same body again.
 */
const orderBody = (lines: [productId: string, qty: number][], more: object = {}) => ({
  id: randomUUID(),
  supplierId: portal,
  branchId: owner.branchId,
  priority: 'NORMAL',
  channel: 'PORTAL',
  lines: lines.map(([productId, qty]) => ({ productId, qty })),
  ...more,
});

/** An order that has been sent. */
async function order(lines: [productId: string, qty: number][] = [[water, 20]], more: object = {}) {
  // The owner may approve, so the order is sent at once, whatever its amount.
  const { status, body } = await owner.call('POST /purchase-orders', orderBody(lines, more));
  expect(status).toBe(201);
  // Sorted by position, so that lineIds[0] is the first product given, and arrived() can match its
  // quantities by place.
  const lineIds = store
    .all<{ id: string }>('SELECT id FROM purchase_order_lines WHERE order_id = ? ORDER BY position', body.id)
    .map(({ id }) => id);
  return {
    id: String(body.id),
    lineIds,
    act: (user: SignedIn, step: string, sent: object = {}) =>
      user.call(`POST /purchase-orders/${body.id}/${step}`, sent),
    // Plays the supplier's side directly on the store, without a call by a signed-in user.
    answer: (step: SupplierStep) => playSupplier(store, body.folioLabel, step),
    row: () => store.find(purchaseOrders, body.id)!,
    arrived: (...quantities: number[]) => ({
      lines: lineIds.map((lineId, at) => ({ lineId, qtyReceived: quantities[at]! })),
    }),
  };
}

/**
 * Makes a new expenseId each time, so two calls are two payments; sending one result twice is a
 * repeated payment. The fields in more win over the defaults, the amount included.
 */
const payment = (amount: number, more: object = {}) => ({
  expenseId: randomUUID(),
  method: 'TRANSFER',
  amount,
  ...more,
});

const stockOf = (id: string) => store.find(products, id)!.current_stock;
const kindsOf = (id: string) =>
  store
    .all('SELECT kind FROM purchase_order_events WHERE order_id = ? ORDER BY created_at, id', id)
    .map(({ kind }) => kind);
const paymentsOf = (id: string) => store.all('SELECT status, amount FROM "EXPENSES" WHERE purchase_order_id = ?', id);

test('an order above the threshold waits for its approval; asking again answers the same order', async () => {
  // 100 × 10 plus 50 of shipping is 1050, above the threshold, and the buyer can't approve.
  const body = orderBody([[water, 100]], { notes: 'Urge', shippingCost: 50 });
  const { body: created } = await buyer.call('POST /purchase-orders', body);
  expect(created).toMatchObject({
    folioLabel: expect.stringMatching(/^P-\d{4}$/),
    status: 'PENDING_APPROVAL',
    branch: { id: owner.branchId, name: 'Ánimo Centro' },
    lines: [{ productId: water, productName: 'Agua', qtyRequested: 100 }],
  });
  // Same id with other notes and lines: the answer must be the first order, unchanged.
  const changed = { ...body, notes: 'Otra cosa', lines: [{ productId: juice, qty: 1 }] };
  expect((await buyer.call('POST /purchase-orders', changed)).body).toEqual(created);

  const step = (user: SignedIn, name: string, sent: object = {}) =>
    user.call(`POST /purchase-orders/${created.id}/${name}`, sent);
  // Until it is approved the order takes no payment, and its buyer can't approve it either.
  expect(await step(buyer, 'payments', payment(10))).toMatchObject({ status: 409, body: { code: 'POR_APROBAR' } });
  expect((await step(buyer, 'approve')).status).toBe(403);
  expect((await step(owner, 'approve')).status).toBe(201);
  expect(await step(owner, 'reject')).toMatchObject({ status: 409, body: { code: 'NO_ESTA_POR_APROBAR' } });
  // Approving records the total it was given for, shipping included, and sends the order; sent_at
  // is set by then.
  expect(store.find(purchaseOrderCosts, created.id)).toMatchObject({ approved_total: 1050 });
  expect(store.find(purchaseOrders, created.id)).toMatchObject({ status: 'REQUESTED', sent_at: expect.any(String) });
  expect(kindsOf(created.id)).toEqual(['CREATED', 'SUBMITTED_FOR_APPROVAL', 'APPROVED', 'SENT']);
});

// The limit itself already waits: 100 × 10 is 1000 and needs approval, 99 × 10 is 990 and doesn't.
// A missing price waits even for a single piece, and an order by somebody who may approve never
// does.
test.for([
  ['reaches the threshold', [[water, 100]], buyer, 'PENDING_APPROVAL'],
  ['stays below it', [[water, 99]], buyer, 'REQUESTED'],
  ['has an unknown price', [[unpriced, 1]], buyer, 'PENDING_APPROVAL'],
  ['is made by who approves', [[water, 100]], owner, 'REQUESTED'],
] as const)('whether an order that %s needs an approval', async ([, lines, user, status]) => {
  const body = orderBody(lines.map(([id, qty]) => [id, qty]));
  expect((await user.call('POST /purchase-orders', body)).body).toMatchObject({ status });
});

test('a receipt with differences moves stock, lot, costs and drawer once, however often it is sent', async () => {
  // Cash has to come out of an open drawer, so one is opened first and its id goes with the
  // payment as sessionId.
  const drawer = drawerBody(manager, 500);
  await manager.call('POST /cash-register-sessions/open', drawer);
  const { id, lineIds, act, answer, row } = await order([
    [water, 20],
    [juice, 10],
    [unpriced, 6],
  ]);
  answer('see');
  answer('adjust');
  expect(row()).toMatchObject({ seen_at: expect.any(String), adjusted_at: expect.any(String) });
  // Taken after the supplier's answers and just before the receipt, so that the difference is the
  // receipt's alone.
  const [stockBefore, teaBefore] = [stockOf(water), stockOf(unpriced)];
  const [first, second, third] = lineIds;
  // Water comes short and keeps its price of 10, juice comes at 16 instead of 15.55, and the tea
  // without a price doesn't come, so it needs no cost. The payment covers the products only: 8 ×
  // 10 + 10 × 16 = 240, with the 40 of shipping left open.
  const receipt = {
    lines: [
      { lineId: first, qtyReceived: 8, expiryDate: '2027-12-31' },
      { lineId: second, qtyReceived: 10, unitCostReceived: 16 },
      { lineId: third, qtyReceived: 0 },
    ],
    updateCatalogCost: true,
    invoiceNumber: 'F-1',
    shippingCost: 40,
    payment: payment(240, { method: 'CASH', sessionId: drawer.id, part: 'PRODUCTS' }),
  };
  expect((await act(manager, 'receive', receipt)).status).toBe(201);
  // Gathers everything a receipt touches into one value, so the state after the second receipt can
  // be compared with the first as a whole.
  const after = () => ({
    order: row(),
    stock: [stockOf(water), stockOf(unpriced)],
    lots: store.all('SELECT quantity, expiration_date FROM product_batches WHERE product_id = ?', water),
    drawer: store.find(cashRegisterSessions, drawer.id),
    paid: paymentsOf(id),
  });
  const once = after();
  expect(once).toMatchObject({
    order: { status: 'RECEIVED', invoice_number: 'F-1' },
    stock: [stockBefore! + 8, teaBefore],
    lots: [{ quantity: 8, expiration_date: '2027-12-31' }],
    drawer: { total_cash_out: 240 },
    paid: [{ status: 'PAID', amount: 240 }],
  });
  // The juice takes the cost of the receipt, as updateCatalogCost asked.
  expect(store.get('SELECT cost FROM product_costs WHERE id = ?', juice)).toEqual({ cost: 16 });
  expect(store.get('SELECT concept FROM "EXPENSES" WHERE purchase_order_id = ?', id)).toEqual({
    concept: expect.stringContaining('productos'),
  });

  // The very same body, payment id included, is refused because the order is already received;
  // stock, lot and drawer stay as they were.
  expect(await act(manager, 'receive', receipt)).toMatchObject({ status: 409, body: { code: 'PEDIDO_RECIBIDO' } });
  expect(after()).toEqual(once);
  // 8 × 10 + 10 × 16 + 40 of shipping, less what was paid.
  expect((await manager.call(`GET /purchase-orders/${id}/cobro`)).body).toMatchObject({
    aPagar: 280,
    productos: 240,
    envio: 40,
    registrado: { productos: 240, envio: 0, sinParte: 0 },
    resumen: { pagado: 240, falta: 40 },
  });
});

// The default order is 20 waters at 10, so 200 is owed and 200.01 is one cent too much. The last
// case expects no particular code, and its empty object matches any answer.
test.for<[how: string, paid: object, refusal: object]>([
  ['more than is owed', { method: 'TRANSFER', amount: 200.01 }, { code: 'EXCEDE_LO_QUE_SE_DEBE', falta: 200 }],
  ['cash without a drawer', { method: 'CASH', amount: 10 }, { code: 'SIN_TURNO' }],
  ['a drawer that nobody opened', { method: 'CASH', amount: 10, sessionId: randomUUID() }, {}],
])('a receipt paid with %s changes nothing at all', async ([, paid, refusal]) => {
  const { id, act, arrived } = await order();
  // Whole tables are compared, not just this order's rows, so a stray row or a moved stock
  // anywhere in them would show.
  const records = () =>
    ['purchase_orders', 'purchase_order_lines', 'products', 'inventory_adjustments', 'EXPENSES'].map((table) =>
      store.all(`SELECT * FROM "${table}"`),
    );
  const before = records();
  // The amount of 1 is only a filler: each case brings its own. The route receives the goods
  // before it pays, so unchanged tables mean that the refused payment took the receipt back with
  // it.
  const answer = await act(owner, 'receive', { ...arrived(20), payment: payment(1, paid) });
  expect(answer.status).toBeGreaterThanOrEqual(400);
  expect(answer.body).toMatchObject(refusal);
  expect(records()).toEqual(before);
  expect(paymentsOf(id)).toEqual([]);
});

// A catalogue price of 0 is treated like a missing one: neither says what the goods cost, so the
// receipt has to.
test.for([
  ['without a price', unpriced],
  // As imported lists have it.
  ['with a price of 0', await product('Barra', 0)],
] as const)('a line %s is received only with its cost', async ([, id]) => {
  const { lineIds, act, arrived } = await order([[id, 2]]);
  expect((await act(owner, 'receive', arrived(2))).body).toMatchObject({
    message: expect.stringContaining('sin precio'),
  });
  // The same order is received with a cost of 7.5 a piece, which also shows that the refusal
  // before had left it open.
  const lines = [{ lineId: lineIds[0], qtyReceived: 2, unitCostReceived: 7.5 }];
  expect((await act(owner, 'receive', { lines })).status).toBe(201);
});

// Each case registers a payment, alters its expense directly in the store and sends the same
// payment again. The refusal names the state the expense is in, and the number of expenses must
// not grow.
test.for([
  ['registered', {}, 'PAGO_YA_REGISTRADO'],
  ['cancelled', { status: 'CANCELLED' }, 'PAGO_CANCELADO'],
  ['deleted', { deleted_at: '2026-01-02T00:00:00.000Z' }, 'PAGO_BORRADO'],
  ["another order's", { purchase_order_id: randomUUID() }, 'PAGO_DE_OTRO_PEDIDO'],
] as const)('a payment id that is already %s pays nothing', async ([, changes, code]) => {
  const { act } = await order();
  const first = payment(50);
  // 20 × 10 is 200, less the 50 paid.
  expect((await act(manager, 'payments', first)).body).toEqual({ payments: { falta: 150 } });
  store.transaction(() => store.update(expenses, first.expenseId, changes));
  const count = () => store.get('SELECT count(*) AS n FROM "EXPENSES"');
  const before = count();
  expect(await act(manager, 'payments', first)).toMatchObject({ status: 409, body: { code } });
  expect(count()).toEqual(before);
});

// Ordered at 90 × 10 = 900 and received at 12 each, the order now costs 1080, but only 900 of it
// was approved. That is the buyer's limit, so 1000 is refused with 900 still payable. Since 1080
// also passes the threshold of 1000, the buyer can't accept it. After the owner has, the buyer
// pays it in full.
test('what rose above the approved total is paid only by who approves, or once the new total is accepted', async () => {
  const { id, lineIds, act } = await order([[water, 90]]);
  const arrival = { lines: [{ lineId: lineIds[0], qtyReceived: 90, unitCostReceived: 12 }] };
  await act(buyer, 'receive', arrival);
  expect((await buyer.call(`GET /purchase-orders/${id}/cobro`)).body).toMatchObject({ aPagar: 1080, limite: 900 });
  expect(await act(buyer, 'payments', payment(1000))).toMatchObject({
    status: 409,
    body: { code: 'SUPERA_LO_APROBADO', falta: 900 },
  });
  expect((await act(buyer, 'accept-total')).status).toBe(403);
  expect((await act(owner, 'accept-total')).status).toBe(201);
  // The total is already accepted, so there is nothing left to accept.
  expect((await act(owner, 'accept-total')).status).toBe(409);
  expect((await act(buyer, 'payments', payment(1080))).body).toEqual({ payments: { falta: 0 } });
});

test('a new supplier starts from what was ordered, and an order with payments is not cancelled', async () => {
  const { id, lineIds, act, answer, row } = await order([
    [water, 20],
    [juice, 4],
  ]);
  answer('adjust');
  answer('decline');
  // An order its supplier has declined takes no payment.
  expect(await act(manager, 'payments', payment(5))).toMatchObject({ body: { code: 'NO_LO_PUEDE_SURTIR' } });
  expect((await act(manager, 'reassign', { supplierId: shop, note: 'Ellos sí tienen' })).status).toBe(201);
  // The old supplier's answers are wiped, both the dates here and the confirmed quantities below,
  // so the new one isn't bound by them. The channel follows as well, because the shop has no
  // portal.
  expect(row()).toMatchObject({ supplier_id: shop, channel: 'WHATSAPP', declined_at: null, adjusted_at: null });
  expect(store.get('SELECT qty_confirmed FROM purchase_order_lines WHERE id = ?', lineIds[0]!)).toEqual({
    qty_confirmed: null,
  });
  expect(() => answer('accept')).toThrow("doesn't use the portal");

  // A debt counts as a payment here although no money has moved: it blocks cancelling and
  // reassigning until its expense is cancelled.
  const later = payment(100, { method: 'PENDING' });
  await act(manager, 'payments', later);
  expect((await act(manager, 'cancel')).body).toMatchObject({ code: 'PEDIDO_CON_PAGOS' });
  expect((await act(manager, 'reassign', { supplierId: portal })).body).toMatchObject({ code: 'PEDIDO_CON_PAGOS' });
  await owner.call(`POST /expenses/${later.expenseId}/cancel`, {});
  expect((await act(manager, 'cancel', { reason: 'Ya no hace falta' })).status).toBe(201);
  // The refused steps have left no event, only those that took effect.
  expect(kindsOf(id)).toEqual('CREATED SENT ADJUSTED DECLINED REASSIGNED PAYMENT CANCELLED'.split(' '));
});

// The drawer starts with 500 and pays 200, so it closes with 300. Once it is closed the expense
// can't be cancelled any more, and with a payment the order can't be cancelled or reassigned.
// Receiving 0 pieces is the way out that the message names: nothing is owed then, and the 200
// appear as paid in excess.
test('an order paid from a drawer that has closed is settled by receiving nothing of it', async () => {
  const drawer = drawerBody(buyer, 500);
  await buyer.call('POST /cash-register-sessions/open', drawer);
  const { id, act, arrived } = await order();
  const cash = payment(200, { method: 'CASH', sessionId: drawer.id });
  await act(buyer, 'payments', cash);
  const cut = await buyer.call(`POST /cash-register-sessions/${drawer.id}/close`, { actualClosingBalance: 300 });
  expect(cut.status).toBe(201);
  expect((await owner.call(`POST /expenses/${cash.expenseId}/cancel`, {})).status).toBe(409);

  const way = { code: 'PEDIDO_CON_PAGOS', message: expect.stringContaining('recibe el pedido con 0 piezas') };
  expect((await act(buyer, 'cancel')).body).toMatchObject(way);
  expect((await act(buyer, 'reassign', { supplierId: shop })).body).toMatchObject(way);
  expect((await act(buyer, 'receive', arrived(0))).status).toBe(201);
  expect((await buyer.call(`GET /purchase-orders/${id}/cobro`)).body).toMatchObject({ resumen: { pagadoDeMas: 200 } });
});

// A received cost of 0 doesn't overwrite the catalogue's 10, even though the body asks for the
// costs to be updated.
test('what came for free keeps its cost in the catalogue', async () => {
  const { lineIds, act } = await order();
  const lines = [{ lineId: lineIds[0], qtyReceived: 20, unitCostReceived: 0 }];
  expect((await act(owner, 'receive', { lines, updateCatalogCost: true })).status).toBe(201);
  expect(store.get('SELECT cost FROM product_costs WHERE id = ?', water)).toEqual({ cost: 10 });
});

test('no amount is in what everybody in the gym receives of an order', async () => {
  // Unusual amounts, so that finding one in the text below can't be a coincidence with a quantity
  // or an id.
  const { id, lineIds, act, answer } = await order([[water, 17]], { shippingCost: 77.77 });
  answer('adjust');
  await act(owner, 'shipping', { shippingCost: 88.88 });
  await act(owner, 'receive', {
    lines: [{ lineId: lineIds[0], qtyReceived: 3, unitCostReceived: 33.33 }],
    shippingCost: 99.99,
  });
  await act(owner, 'payments', payment(44.44));
  // These columns are what everybody receives; the amounts of the same events are kept in a table
  // of their own, joined by id.
  const open = JSON.stringify(store.all('SELECT body, data_public FROM purchase_order_events WHERE order_id = ?', id));
  const full = JSON.stringify(
    store.all(
      'SELECT m.amount, m.data FROM purchase_order_event_amounts m JOIN purchase_order_events USING (id) WHERE order_id = ?',
      id,
    ),
  );
  // Each amount must be in the restricted part too, or its absence from the open part would prove
  // nothing.
  for (const amount of ['77.77', '88.88', '99.99', '44.44']) {
    expect(full).toContain(amount);
    expect(open).not.toContain(amount);
  }
  expect(open).not.toContain('$');

  // The same order made by two users: the owner gets the shipping cost back, while the buyer, who
  // may not see costs, gets no such field.
  const answers = await Promise.all(
    [owner, buyer].map((user) => user.call('POST /purchase-orders', orderBody([[water, 1]], { shippingCost: 5 }))),
  );
  expect(answers.map(({ body }) => body.shippingCost)).toEqual([5, undefined]);
});

test('a file goes only with the order that it was uploaded for, and a receipt opens only for who reads expenses', async () => {
  const [mine, other] = [await order(), await order()];
  const { body: signed } = await mine.act(manager, 'attachments/upload-url', { mimeType: 'application/pdf' });
  const receipt = { r2Key: signed.r2Key, mimeType: 'application/pdf' };
  // The address has been signed but nothing is uploaded yet, so the key alone isn't accepted.
  expect((await mine.act(manager, 'comments', { files: [receipt] })).status).toBe(400);
  await fetch(signed.uploadUrl, { method: 'PUT', body: 'paid' });
  // The file exists by now, yet its key lies in the first order's folder.
  expect((await other.act(manager, 'comments', { files: [receipt] })).status).toBe(400);
  expect((await mine.act(manager, 'payments', payment(5, { receipt }))).status).toBe(201);

  const attachment = store.get<{ id: string }>(
    'SELECT id FROM purchase_order_attachments WHERE order_id = ?',
    mine.id,
  )!;
  // The order in the path can be swapped while the attachment stays, which is how the 404 below
  // comes about. The viewer reaches the route by seeing orders, but this file is a payment receipt
  // and needs the right to read expenses.
  const open = (user: SignedIn, orderId = mine.id) =>
    user.call(`GET /purchase-orders/${orderId}/attachments/${attachment.id}/download-url`);
  expect(await (await fetch((await open(manager)).body.url)).text()).toBe('paid');
  expect((await open(manager, other.id)).status).toBe(404);
  expect((await open(viewer)).status).toBe(403);
});

// The bodies are valid for their steps, so the 403 comes from the missing right and not from the
// shape of what was sent.
test.for([
  ['approve', {}],
  ['cancel', {}],
  ['priority', { priority: 'HIGH' }],
  ['shipping', { shippingCost: 1 }],
  ['manual-status', { status: 'SHIPPED' }],
  ['payments', payment(1)],
  ['comments', { body: 'Hola' }],
] as const)('somebody who only sees orders may not %s', async ([step, body]) => {
  const { act, row } = await order();
  const before = row();
  expect((await act(viewer, step, body)).status).toBe(403);
  expect(row()).toEqual(before);
});

// Some cases fail in the schema and others in the checks of the create route, so only a status of
// 400 or more is expected. In each of them no order may be stored.
test.for<[what: string, body: ReturnType<typeof orderBody>]>([
  ['a product twice as often as allowed', orderBody([[water, 100_001]])],
  ['an unknown field', orderBody([[water, 1]], { status: 'RECEIVED' })],
  ['no lines', orderBody([])],
  ['fractions of a cent', orderBody([[water, 1]], { shippingCost: 1.005 })],
  ['a branch of nobody', orderBody([[water, 1]], { branchId: randomUUID() })],
  ['the portal of a supplier without one', orderBody([[water, 1]], { supplierId: shop })],
])('an order with %s is refused', async ([, body]) => {
  expect((await owner.call('POST /purchase-orders', body)).status).toBeGreaterThanOrEqual(400);
  expect(store.find(purchaseOrders, body.id)).toBeUndefined();
});

test('moves by hand go only forward', async () => {
  const { act, row } = await order();
  const shipped = { status: 'SHIPPED', carrier: 'Reparto', expectedDeliveryDate: '2027-01-02' };
  expect((await act(manager, 'manual-status', { status: 'PREPARING' })).status).toBe(201);
  expect((await act(manager, 'manual-status', shipped)).status).toBe(201);
  // Going back from SHIPPED to PREPARING is refused, and the carrier and date of the earlier move
  // stay.
  expect((await act(manager, 'manual-status', { status: 'PREPARING' })).status).toBe(409);
  expect(row()).toMatchObject({ status: 'SHIPPED', carrier: 'Reparto', expected_delivery_date: '2027-01-02' });
  expect((await act(cashier, 'manual-status', shipped)).status).toBe(403);
});
