import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startService, type RunningService } from '../../start';
import { signIn, type SignedIn } from '../../testing/rest-client';

let service: RunningService;
let caja: SignedIn;
let branchId: string;

beforeAll(async () => {
  service = await startService();
  caja = await signIn(service, 'caja@animo.example');
  branchId = service.store.get<{ branch_id: string }>(
    'SELECT branch_id FROM "USERS" WHERE id = ?',
    caja.userId,
  )!.branch_id;
});
afterAll(() => service.close());

const now = () => new Date().toISOString();

async function openDrawer(openingBalance: number) {
  const id = randomUUID();
  const session = { id, registerId: 'MAIN-REGISTER', userId: caja.userId, branchId, openingBalance, openedAt: now() };
  expect((await caja.call('POST /cash-register-sessions/open', session)).status).toBe(201);
  return id;
}

const line = (total: number, itemReferenceId: string | null = null) => ({
  id: randomUUID(),
  itemType: 'VISIT',
  itemReferenceId,
  description: 'Visita',
  quantity: 1,
  unitPrice: total,
  subtotal: total,
  taxRate: 0.16,
  total,
});

const sale = (total: number, payments: object[], more: object = {}) => ({
  id: randomUUID(),
  branchId,
  subtotal: total,
  total,
  paymentMethod: 'CASH',
  status: 'COMPLETED',
  items: [line(total)],
  payments,
  ...more,
});

const cash = (amount: number, sessionId?: string) => ({ id: randomUUID(), paymentMethod: 'CASH', amount, sessionId });

const dropsOf = (rowId: string) =>
  service.store
    .all<{ reason: string }>('SELECT reason FROM _drops WHERE row_id = ?', rowId)
    .map(({ reason }) => reason);

test('a sale gets its folio and is paid by what was paid, also in parts', async () => {
  const sold = sale(300, [cash(100)], { status: 'PENDING' });
  const { body } = await caja.call('POST /sales', sold);
  expect(body).toMatchObject({ folio: 'QRO-000001', cashierUserId: caja.userId });
  expect(body).toMatchObject({ paidAmount: 100, remainingAmount: 200, paymentStatus: 'partial', status: 'PENDING' });
  const rest = { ...cash(200), saleId: sold.id };
  await caja.call('POST /sale-payments', rest);
  await caja.call('POST /sale-payments', rest);
  const read = 'SELECT paid_amount, remaining_amount, payment_status, status FROM sales WHERE id = ?';
  expect(service.store.get(read, sold.id)).toEqual({
    paid_amount: 300,
    remaining_amount: 0,
    payment_status: 'paid',
    status: 'COMPLETED',
  });
});

test('money is never refused for what the gym does not have: the link is left out and noted', async () => {
  const sold = sale(90, [cash(90, randomUUID())], { userId: randomUUID(), items: [line(90, 'no-uuid')] });
  const { status, body } = await caja.call('POST /sales', sold);
  expect([status, body.userId, body.paidAmount]).toEqual([201, null, 90]);
  expect(dropsOf(sold.id)).toEqual(['SALE_DEGRADED']);

  // Its creation may have been refused before: then no stock goes down.
  const goods = sale(90, [cash(90)], { items: [{ ...line(90, randomUUID()), itemType: 'PRODUCT' }] });
  expect((await caja.call('POST /sales', goods)).status).toBe(201);
  expect(dropsOf(goods.id)).toEqual(['SALE_DEGRADED']);
});

test('a sale keeps the time it was charged at, unless the clock that says so is ahead', async () => {
  const yesterday = new Date(Date.now() - 86_400_000).toISOString();
  const pending = sale(50, [], { status: 'PENDING', saleDateTime: yesterday });
  expect((await caja.call('POST /sales', pending)).body.createdAt).toBe(yesterday);
  const ahead = sale(50, [], { status: 'PENDING', saleDateTime: '2099-01-01T00:00:00.000Z' });
  expect((await caja.call('POST /sales', ahead)).body.createdAt < '2099').toBe(true);
  expect(dropsOf(ahead.id)).toEqual(['SALE_TIME_UNTRUSTED']);
});

test('a cut compares the count with what moved; cash that arrives later corrects it without changing it', async () => {
  const sessionId = await openDrawer(500);
  await caja.call('POST /sales', sale(1000, [cash(1000, sessionId)]));
  const movement = (transactionType: string, amount: number) => ({
    id: randomUUID(),
    sessionId,
    transactionType,
    amount,
    dateTime: now(),
  });
  await caja.call('POST /cash-register-transactions', movement('CASH_IN', 100));
  await caja.call('POST /cash-register-transactions', movement('CASH_OUT', 300));
  const count = { actualClosingBalance: 1350.5, closingNotes: null };
  const { body } = await caja.call(`POST /cash-register-sessions/${sessionId}/close`, count);
  expect(body).toMatchObject({ status: 'CLOSED', expectedClosingBalance: 1300, discrepancy: 50.5, totalSales: 1000 });
  // The same step sent again is no other step, but another count is.
  expect((await caja.call(`POST /cash-register-sessions/${sessionId}/close`, count)).status).toBe(201);
  const other = { ...count, actualClosingBalance: 1 };
  expect((await caja.call(`POST /cash-register-sessions/${sessionId}/close`, other)).status).toBe(409);

  await caja.call('POST /sales', sale(50, [cash(50, sessionId)]));
  const late = service.store.get<{ id: string }>(
    'SELECT id FROM cash_register_transactions WHERE session_id = ? AND is_post_close_adjustment = 1',
    sessionId,
  )!;
  expect(dropsOf(late.id)).toEqual(['CASH_SESSION_NOT_OPEN']);
  const read = 'SELECT discrepancy, adjusted_discrepancy FROM cash_register_sessions WHERE id = ?';
  expect(service.store.get(read, sessionId)).toEqual({ discrepancy: 50.5, adjusted_discrepancy: 0.5 });
  await caja.call(`PATCH /cash-register-sessions/${sessionId}`, { openingBalance: 400 });
  expect(service.store.get(read, sessionId)).toEqual({ discrepancy: 50.5, adjusted_discrepancy: 100.5 });
});

test('a member arrives with the new person and gets the next number of the branch', async () => {
  const member = {
    id: randomUUID(),
    branchId,
    newUserId: randomUUID(),
    firstName: 'Ximena',
    lastName: 'Robles',
    phone: '4425556677',
    joinDate: '2026-03-01',
    fitnessGoals: '["WEIGHT_LOSS"]',
    medicalClearance: true,
  };
  const { status, body } = await caja.call('POST /members', member);
  expect([status, body.userId, body.fitnessGoals]).toEqual([201, member.newUserId, '["WEIGHT_LOSS"]']);
  expect(body.memberNumber).toMatch(/^QRO-\d\d-00001$/);
  const read = 'SELECT name, last_name, gym_id FROM "USERS" WHERE id = ?';
  expect(service.store.get(read, member.newUserId)).toMatchObject({ name: 'Ximena', last_name: 'Robles' });
  const second = { id: randomUUID(), userId: member.newUserId, joinDate: '2026-03-02' };
  expect((await caja.call('POST /members', second)).status).toBe(409);
  const access = { accessControlStatus: 'ACTIVE', deviceEmployeeNo: '17' };
  const path = `PATCH /members/${member.id}/control-de-acceso`;
  expect((await caja.call(path, access)).body.deviceEmployeeNo).toBe('17');
  expect((await caja.call(path, { healthNotes: 'x' })).status).toBe(400);

  await caja.call('POST /gym-access-logs', {
    id: randomUUID(),
    userId: member.newUserId,
    branchId,
    entryTime: now(),
    accessType: 'MEMBERSHIP',
  });
  const visits = 'SELECT total_check_ins, check_in_streak FROM members WHERE id = ?';
  expect(service.store.get(visits, member.id)).toEqual({ total_check_ins: 1, check_in_streak: 1 });
});

test('every product has a cost row, whoever set the cost', async () => {
  const owner = await signIn(service, 'direccion@animo.example');
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Bebidas' });
  const product = { id: randomUUID(), name: 'Agua 1 L', sku: 'AG-1', categoryId, salePrice: 18 };
  await owner.call('POST /products', product);
  const cost = () => service.store.get('SELECT cost FROM product_costs WHERE id = ?', product.id);
  expect(cost()).toEqual({ cost: null });
  await owner.call(`PUT /products/${product.id}/cost`, { cost: 9.5 });
  expect(cost()).toEqual({ cost: 9.5 });
  expect((await owner.call(`PATCH /products/${product.id}`, { currentStock: 5 })).status).toBe(400);
  const twin = { ...product, id: randomUUID() };
  expect((await owner.call('POST /products', twin)).status).toBe(409);
});

test('stock moves without a sale too: a purchase brings its cost and its lot, and nothing leaves that is not there', async () => {
  const owner = await signIn(service, 'direccion@animo.example');
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Lácteos' });
  const id = randomUUID();
  await owner.call('POST /products', { id, name: 'Yogur', sku: 'Y-1', categoryId, salePrice: 34, currentStock: 2 });
  const move = (quantity: number, adjustmentType: string, more: object = {}) =>
    owner.call(`PATCH /products/${id}/stock`, {
      quantity,
      adjustmentType,
      reason: 'other',
      notes: '',
      userId: owner.userId,
      branchId,
      ...more,
    });
  const lot = { costPerUnit: 21.5, expirationDate: '2030-01-31' };
  expect((await move(10, 'PURCHASE', lot)).body).toMatchObject({ currentStock: 12 });
  expect((await move(-13, 'DAMAGE')).status).toBe(409);
  expect((await move(-3, 'DAMAGE')).body).toMatchObject({ currentStock: 9 });
  const { store } = service;
  expect(store.get('SELECT cost FROM product_costs WHERE id = ?', id)).toEqual({ cost: 21.5 });
  expect(store.get('SELECT quantity, expiration_date FROM product_batches WHERE product_id = ?', id)).toEqual({
    quantity: 10,
    expiration_date: '2030-01-31',
  });
  const book = 'SELECT quantity_after FROM inventory_adjustments WHERE product_id = ? ORDER BY rowid';
  expect(store.all(book, id)).toEqual([{ quantity_after: 12 }, { quantity_after: 9 }]);
});

test('a person is known by e-mail in any case and by the digits of the phone', async () => {
  const person = {
    id: randomUUID(),
    name: 'Abril',
    lastName: 'Soto',
    email: 'abril@correo.example',
    phone: '5551234567',
  };
  const { id } = (await caja.call('POST /users', { ...person, password: 'x'.repeat(32), address: null })).body;
  const ask = async (by: string, text: string) =>
    (await caja.call(`GET /users/check-${by}/${encodeURIComponent(text)}`)).body;
  const known = { exists: true, isEmployee: false, user: { id, name: 'Abril' }, rolDeLaCuenta: 'ninguno' };
  expect(await ask('email', 'Abril@Correo.example')).toMatchObject(known);
  expect(await ask('phone', '(555) 123 4567')).toMatchObject(known);
  expect(await ask('phone', '(555) 123 4568')).toEqual({ exists: false, user: null, isEmployee: false });
  expect(await ask('email', 'gerencia@animo.example')).toMatchObject({ rolDeLaCuenta: 'personal' });
  await caja.call(`DELETE /users/${id}`);
  expect(await ask('email', person.email)).toEqual({ exists: true, user: null, isEmployee: false, deleted: true });
});

test('a member is suspended, reactivated and checked in once however often somebody presses', async () => {
  const member = {
    id: randomUUID(),
    newUserId: randomUUID(),
    firstName: 'Iker',
    lastName: 'Luna',
    joinDate: '2026-01-02',
  };
  await caja.call('POST /members', member);
  const act = async (action: string, body: object = {}) =>
    (await caja.call(`POST /members/${member.id}/${action}`, body)).body;
  expect(await act('suspend', { reason: 'Adeudo' })).toMatchObject({ status: 'SUSPENDED', user: { name: 'Iker' } });
  expect(await act('reactivate')).toMatchObject({ status: 'ACTIVE' });
  await act('check-in');
  expect(await act('check-in')).toMatchObject({ totalCheckIns: 1, user: { lastName: 'Luna' } });
  const entries = 'SELECT verified_by FROM "GYM_ACCESS_LOGS" WHERE user_id = ?';
  expect(service.store.all(entries, member.newUserId)).toEqual([{ verified_by: caja.userId }]);
});

test('a count is compared with the stock; a difference waits for approval', async () => {
  const { store } = service;
  const categoryId = randomUUID();
  const owner = await signIn(service, 'direccion@animo.example');
  await owner.call('POST /product-categories', { id: categoryId, name: 'Botanas' });
  const productId = randomUUID();
  await owner.call('POST /products', {
    id: productId,
    name: 'Barra',
    sku: 'B-1',
    categoryId,
    salePrice: 45,
    currentStock: 8,
  });
  const countedLine = (countedQty?: number) => ({ id: randomUUID(), productId, countedQty, countedAt: now() });
  const lines = [countedLine(8), countedLine(6), countedLine()];
  const count = { id: randomUUID(), branchId, scope: 'SPOT', startedAt: now(), submittedAt: now(), lines };
  expect((await caja.call('POST /inventory-counts', count)).body).toMatchObject({
    status: 'PENDING_REVIEW',
    linesMatched: 1,
  });
  expect(
    store.all('SELECT status, difference_qty FROM inventory_count_lines WHERE count_id = ? ORDER BY rowid', count.id),
  ).toEqual([
    { status: 'MATCHED', difference_qty: 0 },
    { status: 'PENDING_APPROVAL', difference_qty: -2 },
    { status: 'NOT_FOUND', difference_qty: null },
  ]);
});

test('drops are kept once for the whole gym and shown to whoever may read reports', async () => {
  const event = {
    reason: 'FIELD_STRIPPED',
    occurredAt: now(),
    clientEventId: 'FIELD_STRIPPED:x:1',
    tableName: 'products',
    opType: 'PATCH',
    rowId: 'p1',
  };
  const send = { replicaId: 'r1', clientType: 'desktop', appVersion: '1.0.0-rc.20', events: [event] };
  await caja.call('POST /sync-telemetry/drops', send);
  await caja.call('POST /sync-telemetry/drops', { ...send, events: [{ ...event, occurredAt: now() }] });
  expect((await caja.call('GET /sync-telemetry/drops')).status).toBe(403);
  const owner = await signIn(service, 'direccion@animo.example');
  const { body } = await owner.call('GET /sync-telemetry/drops?days=7&reason=FIELD_STRIPPED');
  expect(body.data).toEqual([expect.objectContaining({ tableName: 'products', rowId: 'p1', userId: caja.userId })]);
});
